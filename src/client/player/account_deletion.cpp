#include "client/player/account_deletion.h"

#include <cassert>

#include "base/json.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "net/api_client.h"

namespace zrv {
namespace {

// The backend has read the request and does not do it.
bool refused(const ApiResponse& answer) {
  const bool clear = answer.status == 400 || answer.status == 403 || answer.status == 409;
  return clear && answer.code != "unauthenticated";
}

}  // namespace

bool ZrvAccountDeletion::enter(State state, std::string code) {
  state_ = state;
  error_code_ = std::move(code);
  changed.emit();
  return state == State::queued;
}

void ZrvAccountDeletion::forget() {
  assert(!busy());
  job_id_.clear();
  enter(State::idle);
}

Task<ApiResponse> ZrvAccountDeletion::send(const BackendCall& call, Json body) {
  return api_.send_request(make_request(call, std::move(body)));
}

Task<bool> ZrvAccountDeletion::confirm() {
  constexpr const char* UNCONFIRMED = "confirmation_unavailable";
  if (busy() || over()) co_return false;
  enter(State::confirming);
  const std::string whose = api_.authenticated_player_id();
  const bool renewed = co_await api_.refresh();
  // He may have signed in to another account meanwhile, which nobody has asked to delete.
  if (!renewed || whose != api_.authenticated_player_id()) co_return enter(State::failed, UNCONFIRMED);
  Json proof{{"confirm", true}, {"refresh_token", api_.refresh_token()}};
  const ApiResponse confirmation = co_await send(calls::confirm_deletion, std::move(proof));
  if (!confirmation.ok)
    co_return enter(State::failed, confirmation.code.empty() ? UNCONFIRMED : confirmation.code);

  enter(State::submitting);
  Json order{{"confirm", true}, {"confirmation_token", text_of(confirmation.body, "confirmation_token")}};
  const ApiResponse answer = co_await send(calls::delete_account, std::move(order));
  if (answer.ok) {
    job_id_ = text_of(answer.body, "job_id");
    co_return enter(State::queued);
  }
  co_return refused(answer) ? enter(State::failed, answer.code.empty() ? "unavailable" : answer.code)
                            : enter(State::uncertain, "acknowledgement_unavailable");
}

}  // namespace zrv
