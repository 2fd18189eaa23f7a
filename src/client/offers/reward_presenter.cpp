#include "client/offers/reward_presenter.h"

#include "base/text.h"
#include "client/offers/ads.h"
#include "client/offers/consent_state.h"
#include "client/offers/pending_reward_recovery.h"
#include "client/player/play_records.h"

namespace zrv {

ZrvRewardPresenter::ZrvRewardPresenter(const Parts& parts) : parts_(parts) {
  if (!parts.ads) return;
  const auto hear = [&](Signal<std::string>& signal, void (ZrvRewardPresenter::*take)(const std::string&)) {
    connections_.push_back(signal.connect([this, take](const std::string& value) { (this->*take)(value); }));
  };
  hear(parts.ads->consent_state, &ZrvRewardPresenter::take_consent);
  hear(parts.ads->availability, &ZrvRewardPresenter::take_availability);
  hear(parts.ads->ad_outcome, &ZrvRewardPresenter::take_outcome);
  hear(parts.ads->ad_lifecycle, &ZrvRewardPresenter::take_lifecycle);
}

ZrvRewardPresenter::~ZrvRewardPresenter() = default;

void ZrvRewardPresenter::configure() {
  teardown();
  configured_ = true;
  settled_.clear();
  granted_.clear();
  if (is_complete(parts_.ads)) parts_.consent.apply_native(parts_.ads->get_consent_state());
  publish();
}

void ZrvRewardPresenter::teardown() {
  ++epoch_;
  ++context_;
  configured_ = false;
  if (ads_on_) tell_ads(false);
  forget_ad();
  mode_ = AdsMode::Disabled;
  production_hash_.clear();
  config_.reset();
  study_reason_.clear();
  match_id_.clear();
  offer_ = {};
  http_busy_ = held_refresh_ = false;
  consent_ = {};
  window_ = {};
  // An advertisement that is still shown belongs to nobody now, and blocks until it is closed.
  display_ = {.unresolved = display_.unresolved};
  view_ = make_view();
  hold_lock(false);
}

// --- Results

bool ZrvRewardPresenter::set_result(const OnlineResult& result, std::string focus_id) {
  if (result.state != ResultState::confirmed || result.match.reason == EndReason::cancelled) {
    leave_result();
    return false;
  }
  ++context_;
  match_id_ = lower_case(result.match_id);
  content_hash_ = result.content_hash;
  focus_id_ = std::move(focus_id);
  offer_ = {};
  ad_wanted_ = true;
  const PendingReward* owed = parts_.pending.for_match(match_id_);
  if (owed && !owed->intent_id.empty()) offer_ = {OfferState::verifying, "", owed->intent_id, ""};
  if (const auto granted = granted_.find(match_id_); granted != granted_.end())
    offer_ = {OfferState::granted, "", granted->second, ""};
  publish();
  return true;
}

void ZrvRewardPresenter::leave_result() {
  ++context_;
  match_id_.clear();
  focus_id_.clear();
  offer_ = {};
  forget_ad();
  hold_lock(false);
  publish();
}

bool ZrvRewardPresenter::shows(std::string_view match_id, int context) const {
  return !match_id_.empty() && match_id_ == match_id && context == context_;
}

RewardView ZrvRewardPresenter::make_view() const {
  RewardView view{.state = offer_.state,
                  .reason_code = offer_.reason,
                  .match_id = match_id_,
                  .intent_id = offer_.intent_id,
                  .support_reference = offer_.support_reference,
                  .message = offer_.state == OfferState::verifying ? PENDING : ""};
  if (offer_.state == OfferState::unavailable || offer_.state == OfferState::available) {
    const std::string_view reason = offer_reason();
    const bool there = reason.empty() && ad_ == Ad::loaded;
    view.state = there ? OfferState::available : OfferState::unavailable;
    if (!reason.empty()) view.reason_code = reason;
  }
  return view;
}

void ZrvRewardPresenter::publish() {
  RewardView next = make_view();
  if (next == view_) return;
  view_ = std::move(next);
  changed.emit();
}

// --- Time

void ZrvRewardPresenter::tick() {
  maintain();
  if (ad_wanted_) preload_offer();
  if (window_.end_ms > 0 && !suspended_ && !http_busy_ && next_due() < parts_.pending.records().size())
    tasks_.run(poll_once());
  publish();
}

void ZrvRewardPresenter::suspend() {
  suspended_ = true;
  ++policy_version_;
  forget_ad();
  switch_ads();
  publish();
}

void ZrvRewardPresenter::resume() {
  suspended_ = false;
  if (!configured_) return;
  switch_ads();
  restore_focus(std::exchange(held_focus_, {}));
  if (std::exchange(held_refresh_, false)) refresh_profile();
  begin_recovery_window();
}

void ZrvRewardPresenter::hold_lock(bool held) {
  if (std::exchange(locked_, held) != held) interaction_lock_changed.emit(held);
}

// Gives the focus back only while the player is where he was.
void ZrvRewardPresenter::restore_focus(const Place& place) {
  if (place.focus_id.empty() || place.context != context_) return;
  if (suspended_)
    held_focus_ = place;
  else
    focus_restore_requested.emit(std::string(place.focus_id));
}

void ZrvRewardPresenter::refresh_profile() {
  if (suspended_)
    held_refresh_ = true;
  else
    profile_refresh_requested.emit();
}

}  // namespace zrv
