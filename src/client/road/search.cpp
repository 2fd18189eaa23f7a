// From the search for a match to its result. The shell polls; nothing here has a timer of its own.
#include "base/main_loop.h"
#include "base/random.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/road/app_coordinator.h"
#include "net/api_client.h"
#include "sim/wire/contracts.h"

namespace zrv {

Task<bool> ZrvAppCoordinator::queue(std::string region, std::string input_type) {
  if (cancel_requested || requires_resume_confirmation) {
    begin_recovery(cancel_requested ? "cancellation_pending" : "resume_search_available");
    co_return false;
  }
  Json body = with_mode("QueueRequest", {{"region", region}, {"input_type", input_type}});
  const ApiResponse response = co_await request(calls::queue, std::move(body));
  if (!response.ok) co_return false;
  room.reset();  // his crew goes on without him
  allocation = read_allocation(response.body);
  show(OnlineScreen::Queue);
  co_return true;
}

Task<bool> ZrvAppCoordinator::poll_allocation() {
  if (!allocation) co_return false;
  if (cancel_requested) {
    Task<bool> cancelling = cancel_queue();
    co_return co_await std::move(cancelling);
  }
  if (requires_resume_confirmation) co_return false;
  const std::string id = allocation->allocation_id;
  const ApiResponse response = co_await read(calls::allocation, id);
  if (place().allocation_id != id || cancel_requested || requires_resume_confirmation) co_return false;
  if (!response.ok && !gone(response)) {
    recover(response);
    co_return false;
  }
  const bool had_seat = allocation->status == AllocationStatus::ready;
  if (response.ok) allocation = read_allocation(response.body);
  if (gone(response) || allocation->status == AllocationStatus::failed) {
    lose_allocation(!response.ok ? "unavailable" : had_seat ? "reconnect_expired" : "server_unavailable");
    co_return false;
  }
  if (allocation->status == AllocationStatus::ready) {
    Task<bool> connecting = connect_match();
    co_return co_await std::move(connecting);
  }
  // After a failure it is Recovery that is shown, where nobody asks for the search.
  if (screen == OnlineScreen::Queue) {
    changed.emit();
  } else {
    show(OnlineScreen::Queue);
  }
  co_return true;
}

// Forgets a search that has failed: kept, it would lead every retry back here.
void ZrvAppCoordinator::lose_allocation(std::string_view code) {
  forget_allocation();
  save_navigation_hint();
  recovery_reason.clear();  // it takes the place of any other reason
  begin_recovery(code);
}

Task<bool> ZrvAppCoordinator::connect_match() {
  if (busy || suspended || cancel_requested || requires_resume_confirmation || !allocation ||
      allocation->status != AllocationStatus::ready) {
    co_return false;
  }
  const std::string id = allocation->allocation_id;
  if (!is_uuid(id) || !is_uuid(allocation->match_id)) {
    error_code = "invalid_response";
    changed.emit();
    co_return false;
  }
  show(OnlineScreen::Connecting);
  const ApiResponse response = co_await request(calls::admission, Json::object(), allocation->match_id);
  if (place().allocation_id != id || cancel_requested || requires_resume_confirmation) co_return false;
  if (gone(response)) {
    lose_allocation("reconnect_expired");  // the match goes on without him
  } else if (!response.ok) {
    recover(response);
  }
  if (!response.ok) co_return false;
  const Allocation to = *allocation;
  admission_ready.emit(to, read_ticket(response.body));
  co_return true;
}

void ZrvAppCoordinator::renew_admission() {
  forget_key(calls::admission);
}

void ZrvAppCoordinator::match_admitted(std::string_view match_id) {
  if (suspended || cancel_requested || requires_resume_confirmation || screen != OnlineScreen::Connecting)
    return;
  if (allocation && allocation->match_id == match_id) show(OnlineScreen::Match);
}

void ZrvAppCoordinator::match_finished(std::string_view match_id) {
  if (!allocation || allocation->match_id != match_id) return;
  result = OnlineResult{.match_id = allocation->match_id};
  show(OnlineScreen::Results);
}

Task<bool> ZrvAppCoordinator::refresh_result(bool recovering_terminal) {
  return ask_result(recovering_terminal ? ResultRead::probe : ResultRead::poll);
}

// Who asks decides what an answer does:
//             match runs (202)        failure                     unreadable answer
//   poll      shown as pending        Recovery, except on Results Recovery, except on Results
//   probe     nothing                 nothing                     Recovery, except on Results
//   resume    back into the match     Recovery                    Recovery, except on Results
Task<bool> ZrvAppCoordinator::ask_result(ResultRead mode) {
  const Place before = place();
  const int generation = generation_;
  if (before.match_id.empty()) co_return false;
  const ApiResponse response = co_await read(calls::result, before.match_id);
  if (!current(generation) || place() != before || cancel_requested ||
      (mode == ResultRead::resume && requires_resume_confirmation)) {
    co_return false;
  }
  if (response.status == 410) co_return take_cancellation(response);
  const bool on_results = screen == OnlineScreen::Results;
  if (!response.ok) {
    if (mode == ResultRead::resume || (mode == ResultRead::poll && !on_results)) recover(response);
    co_return false;
  }
  const bool running = response.status == 202;
  std::optional<OnlineResult> next = result_in(response, running ? "ResultPendingDto" : "ResultDto");
  if (!next) {
    if (!on_results) begin_recovery(error_code);
    co_return false;
  }
  if (running && mode == ResultRead::resume) {
    Task<bool> returning = poll_allocation();
    co_return co_await std::move(returning);
  }
  if (running && mode == ResultRead::probe) co_return false;
  if (running && confirmed(next->match_id)) co_return true;
  result = std::move(next);
  show(OnlineScreen::Results);
  if (result_confirmed()) tasks_.run(refresh_profile());
  co_return true;
}

// Nothing for an answer that makes no sense here.
std::optional<OnlineResult> ZrvAppCoordinator::result_in(const ApiResponse& response,
                                                         std::string_view record) {
  const std::optional<Json> body = contracts_.from_value(record, response.body);
  if (body && field(*body, "match_id") == allocation->match_id) {
    OnlineResult next = read_result(*body);
    next.match.mode = allocation->mode;
    return next;
  }
  error_code = "invalid_response";
  return std::nullopt;
}

bool ZrvAppCoordinator::confirmed(std::string_view match_id) const {
  return result_confirmed() && result->match_id == match_id;
}

bool ZrvAppCoordinator::take_cancellation(const ApiResponse& response) {
  std::optional<OnlineResult> next = result_in(response, "MatchCancelledDto");
  if (!next || may_be_booked()) return false;
  result = std::move(next);
  lose_allocation("match_cancelled");
  return true;
}

// A backend that was away when the match ended has given it up, and books it once the server comes through.
bool ZrvAppCoordinator::may_be_booked() {
  if (!result || result->match_id != allocation->match_id) return false;
  const std::int64_t now = loop_.clock().ms();
  if (given_up_ms_ < 0) given_up_ms_ = now;
  return now - given_up_ms_ < RESULT_GRACE_MS;
}

Task<bool> ZrvAppCoordinator::cancel_queue() {
  if (!allocation) co_return false;
  const Place before = place();
  const int generation = generation_;
  cancel_requested = true;
  requires_resume_confirmation = false;
  if (cancel_started_ms < 0) cancel_started_ms = loop_.clock().ms();
  if (session) save_navigation_hint();
  if (busy) {
    begin_recovery("cancellation_pending");
    co_return false;
  }
  const ApiResponse response = co_await request(calls::cancel_queue, Json::object(), before.allocation_id);
  if (!current(generation) || place().allocation_id != before.allocation_id) co_return false;
  if (response.ok || gone(response)) {
    forget_allocation();
    recovery_reason.clear();
    error_code.clear();
    show(room ? OnlineScreen::Room : OnlineScreen::Home);
    co_return true;
  }
  if (!suspended) {
    recovery_reason.clear();  // it takes the place of any other reason
    begin_recovery("cancellation_pending");
  }
  co_return false;
}

Task<bool> ZrvAppCoordinator::resume_pending() {
  if (cancel_requested || !allocation) co_return false;
  requires_resume_confirmation = false;
  recovery_reason.clear();
  error_code.clear();
  show(OnlineScreen::Queue);
  Task<bool> resuming = resume_allocation();
  co_return co_await std::move(resuming);
}

Task<bool> ZrvAppCoordinator::resume_allocation() {
  if (!allocation->match_id.empty() && confirmed(allocation->match_id)) {
    show(OnlineScreen::Results);
    co_return true;
  }
  Task<bool> next = allocation->match_id.empty() ? poll_allocation() : ask_result(ResultRead::resume);
  co_return co_await std::move(next);
}

}  // namespace zrv
