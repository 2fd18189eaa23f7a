/*
 * Asks the backend two questions in a row: whether a study runs and, if the player permits it, on
 * which side of it he is. tick starts refresh, which awaits ask and hands the answer to say, and
 * listeners hear of a new reason through changed. Every restart goes through ask_anew, which
 * raises epoch_, so the answer to an older question finds current(epoch) false and changes
 * nothing. Until set_active and set_result have named a match, tick and retry do nothing.
 */
#include "client/offers/study_offer_gate.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "base/random.h"
#include "client/offers/measurement_client.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "net/api_client.h"

namespace zrv {
namespace {

constexpr std::string_view PENDING = "study_pending", NO_PERMISSION = "study_permission",
                           CONTROL = "study_control", UNAVAILABLE = "study_unavailable";

// One to 64 characters from LETTERS: "trial-1" passes, while an empty id, a space or a slash
// fails.
bool is_study(std::string_view id) {
  constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789._-";
  return !id.empty() && id.size() <= 64 && id.find_first_not_of(LETTERS) == std::string_view::npos;
}

}  // namespace

void ZrvStudyOfferGate::say(std::string_view reason) {
  // reason_ is a view and owns no text, so callers must pass constants or literals. The same
  // reason twice emits nothing.
  if (std::exchange(reason_, reason) != reason) changed.emit();
}

void ZrvStudyOfferGate::ask_anew() {
  ++epoch_;
  // A request may still be under way. Clearing busy_ lets a new one start beside it, and next_ms_
  // at 0 lets tick start it without a wait.
  busy_ = known_ = false;
  leave_ = next_ms_ = 0;
  say(active_ ? PENDING : "");
}

void ZrvStudyOfferGate::set_active(bool active) {
  if (std::exchange(active_, active) != active) set_result(std::string(match_id_));
}

void ZrvStudyOfferGate::set_result(const std::string& match_id) {
  match_id_ = match_id;
  study_id_.clear();
  last_choice_ = choice_();
  ask_anew();
}

void ZrvStudyOfferGate::set_suspended(bool suspended) {
  if (std::exchange(suspended_, suspended) != suspended) ask_anew();
}

bool ZrvStudyOfferGate::permitted() const {
  // With leave_ at 1000, second 999.5 is permitted and 1000 is not. A leave_ of 0 permits nothing.
  return choice_() && clock_.unix_seconds() < static_cast<double>(leave_);
}

void ZrvStudyOfferGate::tick() {
  if (!current(epoch_)) return;
  const bool choice = choice_();
  const bool changed_mind = std::exchange(last_choice_, choice) != choice;
  const bool lapsed = leave_ > 0 && clock_.unix_seconds() >= static_cast<double>(leave_);
  // A change of mind matters while the answer is open or a study runs; if none runs, the choice
  // makes no difference. Without the test for leave_ > 0, a leave of 0 would count as lapsed and
  // start anew in every frame.
  if ((changed_mind && (!known_ || !study_id_.empty())) || lapsed) ask_anew();
  if (!known_ && !busy_ && clock_.ms() >= next_ms_) tasks_.run(refresh());
}

void ZrvStudyOfferGate::retry() {
  if (busy_ || !current(epoch_)) return;
  ask_anew();
  tasks_.run(refresh());
}

Task<> ZrvStudyOfferGate::refresh() {
  const int epoch = epoch_;
  busy_ = true;
  // The wait counts from the start of the request: begun at 10000 ms and failed at 12000, it is
  // repeated from 40000.
  next_ms_ = clock_.ms() + RETRY_MS;
  const std::string_view answer = co_await ask(epoch);
  // busy_ belongs to the newer question by now, so a late answer must not clear it.
  if (!current(epoch)) co_return;
  busy_ = false;
  say(answer);
}

// The reason, if the question is still of interest by then.
Task<std::string_view> ZrvStudyOfferGate::ask(int epoch) {
  ApiRequest question = make_request(calls::measurement, Json::object());
  question.request_key = make_uuid();
  const auto wanted = [this, epoch] { return current(epoch); };
  const ApiResponse measured = co_await player_.api.send_optional_request(std::move(question), wanted);
  if (!current(epoch) || !measured.ok) co_return UNAVAILABLE;
  const MeasurementContext context = read_measurement_context(measured.body);
  const bool sound = context.experiment_id.empty() || is_study(context.experiment_id);
  // A sound answer settles the question even if permission is missing or the second call fails.
  // tick then waits for a change of mind or the end of the leave.
  known_ = sound;
  study_id_ = sound ? context.experiment_id : "";
  if (!sound || study_id_.empty()) co_return sound ? "" : UNAVAILABLE;
  const bool own = player_.session && player_.session->play_session_id == context.play_session_id;
  if (!choice_() || !context.analytics_allowed || !own || !is_fresh(context, clock_)) co_return NO_PERMISSION;
  leave_ = context.expires;

  ApiRequest request = make_request(calls::experiment, Json::object(), study_id_);
  request.path += "?match_id=" + match_id_;
  request.request_key = make_uuid();
  const auto allowed = [this, epoch] { return current(epoch) && permitted(); };
  const ApiResponse assigned = co_await player_.api.send_optional_request(std::move(request), allowed);
  // The player may have withdrawn, or the leave ended, during the wait.
  if (!current(epoch) || !permitted()) co_return NO_PERMISSION;
  const std::string arm = text_of(assigned.body, "arm");
  if (!assigned.ok || text_of(assigned.body, "experiment_id") != study_id_) co_return UNAVAILABLE;
  co_return arm == "fixed_offer" ? "" : arm == "no_offer" ? CONTROL : UNAVAILABLE;
}

}  // namespace zrv
