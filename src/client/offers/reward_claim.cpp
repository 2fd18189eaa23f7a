// From the wish for the reward to the backend's word that it is there.
#include <algorithm>

#include "base/clock.h"
#include "base/random.h"
#include "client/offers/ads.h"
#include "client/offers/pending_reward_recovery.h"
#include "client/offers/reward_intent.h"
#include "client/offers/reward_presenter.h"
#include "client/player/calls.h"
#include "client/player/request_gate.h"
#include "net/api_client.h"

namespace zrv {
namespace {

// How long an intent rests after each question of a window.
constexpr std::array<std::int64_t, 8> BACKOFF_MS{500, 1000, 2000, 4000, 8000, 8000, 8000, 8000};

// What players may be told of a failure.
std::string reason_of(const ApiResponse& response) {
  constexpr std::array<std::string_view, 8> KNOWN{"invalid_request", "invalid_response", "forbidden",
                                                  "unauthenticated", "not_found",        "conflict",
                                                  "rate_limited",    "cancelled"};
  return std::ranges::find(KNOWN, response.code) == KNOWN.end() ? "unavailable" : response.code;
}

// What the ad network accepts.
bool is_custom_data(std::string_view text) {
  constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
  return text.size() >= 32 && text.size() <= 128 && text.find_first_not_of(LETTERS) == std::string_view::npos;
}

}  // namespace

// --- Taking the offer

Task<bool> ZrvRewardPresenter::accept_offer() {
  maintain();
  if (!offer_reason().empty() || ad_ != Ad::loaded || http_busy_) co_return false;
  const std::string match_id = match_id_;
  const PendingReward* known = parts_.pending.for_match(match_id);
  if (known && !known->intent_id.empty()) {
    verify(match_id, {.intent_id = known->intent_id});
    begin_recovery_window();
    co_return false;
  }
  // The key is on the disk before anybody is asked: a repeated question has the same one, so it is the same
  // reward.
  const std::string key = known ? known->request_key : make_uuid();
  if (!parts_.pending.begin(match_id, key)) {
    offer_ = {OfferState::failed, "storage_unavailable", "", ""};
    publish();
    co_return false;
  }
  const int epoch = epoch_, context = context_, policy_version = policy_version_;
  http_busy_ = true;
  offer_ = {.reason = "reserving"};
  publish();
  Json body{{"match_id", match_id}, {"placement", PLACEMENT}};
  ApiRequest request = make_request(calls::reserve_reward, std::move(body));
  request.request_key = key;
  const ApiResponse response = co_await parts_.api.send_request(std::move(request));
  if (epoch != epoch_) co_return false;
  http_busy_ = false;
  if (!response.ok) {
    if (shows(match_id, context)) offer_ = {OfferState::failed, reason_of(response), "", ""};
    publish();
    co_return false;
  }
  const RewardIntent intent = read_reward_intent(response.body);
  if (!parts_.pending.attach_intent(match_id, intent.intent_id, intent.offer_expires_at)) {
    verify(match_id, {.reason = "storage_unavailable"});
    co_return false;
  }
  if (intent.state != "Reserved") {
    take_intent(match_id, intent);
  } else if (may_show(intent, context, policy_version) && shows(match_id, context)) {
    show_ad(intent);
    co_return true;
  } else {
    verify(match_id, {.reason = "offer_unavailable", .intent_id = intent.intent_id});
  }
  begin_recovery_window();
  co_return false;
}

// Much may have changed since the player said yes.
bool ZrvRewardPresenter::may_show(const RewardIntent& intent, int context, int policy_version) const {
  return context == context_ && policy_version == policy_version_ && offer_reason().empty() &&
         ad_ == Ad::loaded &&
         static_cast<double>(offer_end(intent.offer_expires_at)) > parts_.clock.unix_seconds() &&
         is_custom_data(intent.custom_data);
}

void ZrvRewardPresenter::show_ad(const RewardIntent& intent) {
  display_ = {.unresolved = true,
              .finished = false,
              .deadline_ms = parts_.clock.ms() + DISPLAY_MS,
              .from = {context_, focus_id_},
              .match_id = match_id_,
              .intent_id = intent.intent_id,
              .told = {}};
  offer_ = {OfferState::showing, "", intent.intent_id, ""};
  ad_ = Ad::none;
  hold_lock(true);
  publish();
  tell("ad_requested");
  parts_.ads->show_rewarded(intent.custom_data);
}

// The player has done his part; from here on the backend is asked for the reward.
void ZrvRewardPresenter::verify(const std::string& match_id, Offer offer) {
  offer.state = OfferState::verifying;
  if (shows(match_id, context_)) offer_ = std::move(offer);
  publish();
}

// --- The advertisement on the screen

void ZrvRewardPresenter::tell(std::string_view event) {
  if (shows(display_.match_id, display_.from.context) && display_.told.insert(event).second)
    measurement_event.emit(event, std::string(display_.intent_id));
}

// Takes the network's word for how it ended, though the backend alone decides on the reward.
void ZrvRewardPresenter::take_outcome(const std::string& value) {
  constexpr std::array<std::string_view, 4> KNOWN{"Earned", "Dismissed", "Failed", "Unavailable"};
  if (!configured_ || !display_.unresolved || std::ranges::find(KNOWN, value) == KNOWN.end()) return;
  if (value == "Earned") tell("sdk_reward");
  finish_display();
}

void ZrvRewardPresenter::close_display() {
  if (!display_.unresolved) return;
  finish_display();
  display_.unresolved = false;
  publish();
}

// Ends the display by its outcome, its closing or its time, whichever comes first.
void ZrvRewardPresenter::finish_display() {
  if (std::exchange(display_.finished, true)) return;
  const Place from = display_.from;
  if (shows(display_.match_id, from.context)) {
    const bool granted = granted_.contains(match_id_);
    offer_ = {granted ? OfferState::granted : OfferState::verifying, "", display_.intent_id, ""};
  }
  hold_lock(false);
  publish();
  restore_focus(from);
  refresh_profile();
  begin_recovery_window();
}

bool ZrvRewardPresenter::has_unresolved_native_display() const {
  return display_.unresolved || consent_.pending();
}

// --- Asking the backend

void ZrvRewardPresenter::begin_recovery_window() {
  if (!configured_) return;
  window_ = {.end_ms = parts_.clock.ms() + WINDOW_MS, .polls = {}, .cursor = 0};
  tick();
}

// The place of the next intent to ask for, in turn; that behind the last one when there is none.
std::size_t ZrvRewardPresenter::next_due() const {
  const auto& records = parts_.pending.records();
  for (std::size_t i = 0; i < records.size(); ++i) {
    const std::size_t at = (window_.cursor + i) % records.size();
    const std::string& id = records[at].intent_id;
    if (id.empty()) continue;
    const auto asked = window_.polls.find(id);
    if (asked == window_.polls.end()) return at;
    const Polls& polls = asked->second;
    if (polls.count < std::ssize(BACKOFF_MS) && parts_.clock.ms() >= polls.due_ms) return at;
  }
  return records.size();
}

Task<bool> ZrvRewardPresenter::poll_once() {
  maintain();
  const std::size_t at = next_due();
  const auto& records = parts_.pending.records();
  if (!configured_ || window_.end_ms == 0 || suspended_ || http_busy_ || at == records.size())
    co_return false;
  const PendingReward owed = records[at];
  window_.cursor = at + 1;
  const int count = window_.polls[owed.intent_id].count++;
  const int epoch = epoch_;
  http_busy_ = true;
  ApiRequest request = make_request(calls::reward, Json::object(), owed.intent_id);
  const ApiResponse response = co_await parts_.api.send_request(std::move(request));
  if (epoch != epoch_) co_return false;
  http_busy_ = false;
  // A window that has opened meanwhile counts anew.
  window_.polls[owed.intent_id].due_ms =
      parts_.clock.ms() +
      BACKOFF_MS[static_cast<std::size_t>(std::min<std::ptrdiff_t>(count, std::ssize(BACKOFF_MS) - 1))];
  const RewardIntent intent = read_reward_intent(response.body);
  if (!response.ok)
    verify(owed.match_id, {.reason = reason_of(response), .intent_id = owed.intent_id});
  else if (intent.intent_id != owed.intent_id)
    verify(owed.match_id, {.reason = "invalid_response", .intent_id = owed.intent_id});
  else
    take_intent(owed.match_id, intent);
  co_return true;
}

void ZrvRewardPresenter::take_intent(const std::string& match_id, const RewardIntent& intent) {
  if (intent.state != "Granted")
    return verify(match_id, {.reason = intent.state == "ReviewRequired" ? "review_required" : "",
                             .intent_id = intent.intent_id,
                             .support_reference = intent.support_reference});
  const bool news = settled_.insert(intent.intent_id).second;
  granted_[match_id] = intent.intent_id;
  // If that fails, the next window asks again.
  static_cast<void>(parts_.pending.remove_granted(intent.intent_id));
  if (shows(match_id, context_)) offer_ = {OfferState::granted, "", intent.intent_id, ""};
  publish();
  if (!news) return;
  grant_confirmed.emit(match_id, intent.intent_id);
  refresh_profile();
}

}  // namespace zrv
