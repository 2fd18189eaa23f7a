// Whether there may be an offer: the backend's rules, the build, the study, the player's consent.
#include <algorithm>

#include "base/clock.h"
#include "client/offers/ads.h"
#include "client/offers/consent_state.h"
#include "client/offers/pending_reward_recovery.h"
#include "client/offers/release_ads_policy.h"
#include "client/offers/reward_presenter.h"
#include "net/api_client.h"
#include "sim/wire/contracts.h"

namespace zrv {
namespace {

constexpr std::string_view TIMED_OUT =
    R"({"can_request_ads":false,"privacy_options_required":false,"analytics_allowed":false,)"
    R"("error_code":"consent_timeout"})";

bool holds(const std::vector<std::string>& list, std::string_view word) {
  return std::ranges::find(list, word) != list.end();
}

bool knows_production(const ZrvAds* ads) {
  return ads && ads->has_native_method("get_production_policy_hash") &&
         ads->has_native_method("configure_production_ads");
}

}  // namespace

bool ZrvRewardPresenter::serves(std::string_view domain) const {
  const std::string address = "https://" + std::string(domain);
  return parts_.api.base_url() == address || parts_.api.base_url() == address + ":443";
}

bool ZrvRewardPresenter::production_stands() const {
  return !production_hash_.empty() && serves(production_domain_) && knows_production(parts_.ads) &&
         parts_.ads->get_production_policy_hash() == production_hash_;
}

std::string_view ZrvRewardPresenter::config_reason() const {
  const std::int64_t age = parts_.clock.ms() - config_ms_;
  if (!config_ || config_ms_ < 0 || age < 0 || age >= MAX_CONFIG_AGE_MS) return "configuration_stale";
  constexpr int PROTOCOL = ZrvContracts::PROTOCOL;
  if (config_->schema_version != 1 || config_->minimum_protocol > PROTOCOL ||
      config_->maximum_protocol < PROTOCOL)
    return "version_mismatch";
  const bool off = config_->maintenance || holds(config_->disabled_features, "ads") ||
                   !holds(config_->allowed_placements, PLACEMENT);
  return off ? "placement_disabled" : "";
}

std::string_view ZrvRewardPresenter::policy_reason() const {
  if (!configured_ || mode_ == AdsMode::Disabled) return "disabled";
  if (mode_ == AdsMode::Production && !production_stands()) return "production_not_configured";
  if (mode_ == AdsMode::Test && !parts_.features.debug) return "audience_not_allowed";
  if (suspended_) return "suspended";
  if (!is_complete(parts_.ads)) return "native_unavailable";
  return config_reason();
}

std::string_view ZrvRewardPresenter::offer_reason() const {
  if (!study_reason_.empty()) return study_reason_;
  if (const std::string_view reason = policy_reason(); !reason.empty()) return reason;
  if (match_id_.empty()) return "result_unconfirmed";
  if (content_hash_ != config_->content_hash) return "version_mismatch";
  if (!parts_.consent.snapshot().can_request_ads) return "consent_required";
  if (consent_.pending()) return "consent_pending";
  if (!parts_.pending.healthy()) return "storage_unavailable";
  if (display_.unresolved) return "native_unresolved";
  return granted_.contains(match_id_) ? "already_granted" : "";
}

// For an advertisement that was refused, or lost without being shown.
void ZrvRewardPresenter::forget_ad() {
  ad_ = Ad::none;
  ad_wanted_ = true;
}

// --- The ad network is on exactly while there may be advertisements.

void ZrvRewardPresenter::tell_ads(bool on) {
  ads_on_ = on;
  forget_ad();
  if (!is_complete(parts_.ads)) return;
  if (mode_ == AdsMode::Production && knows_production(parts_.ads))
    parts_.ads->configure_production_ads(production_hash_, on);
  else
    parts_.ads->configure_test_ads(on, on);
}

void ZrvRewardPresenter::switch_ads() {
  if (const bool on = policy_reason().empty(); on != ads_on_) tell_ads(on);
}

bool ZrvRewardPresenter::authorize_production(const std::string& body) {
  if (ads_on_ && mode_ == AdsMode::Production) tell_ads(false);
  production_hash_.clear();
  if (!configured_ || !knows_production(parts_.ads)) return false;
  const std::string hash = parts_.ads->get_production_policy_hash();
  const auto policy = ZrvReleaseAdsPolicy::validate(body, hash);
  if (!policy || !serves(policy->api_domain)) return false;
  production_domain_ = policy->api_domain;
  production_hash_ = hash;
  return true;
}

void ZrvRewardPresenter::apply_policy(AdsMode mode, const std::optional<BackendConfig>& config,
                                      std::int64_t received_ms) {
  if (mode != mode_ && ads_on_) tell_ads(false);
  ++policy_version_;
  mode_ = mode;
  config_ = config;
  config_ms_ = received_ms;
  forget_ad();
  switch_ads();
  publish();
}

void ZrvRewardPresenter::set_study_offer_gate(std::string_view reason) {
  if (reason == study_reason_) return;
  study_reason_ = reason;
  ++policy_version_;
  forget_ad();
  publish();
}

// --- Consent

void ZrvRewardPresenter::open_consent() {
  consent_ = {.open = true,
              .deadline_ms = parts_.clock.ms() + CONSENT_MS,
              .from = {.context = context_, .focus_id = focus_id_}};
  forget_ad();
}

bool ZrvRewardPresenter::request_consent() {
  if (!policy_reason().empty() || consent_.pending() || display_.unresolved ||
      !parts_.consent.begin_refresh())
    return false;
  open_consent();
  parts_.ads->refresh_consent();
  publish();
  return true;
}

bool ZrvRewardPresenter::request_privacy_options() {
  const ConsentSnapshot known = parts_.consent.snapshot();
  if (!configured_ || suspended_ || !is_complete(parts_.ads) || !known.privacy_options_required ||
      known.refresh_in_flight || consent_.pending() || display_.unresolved)
    return false;
  open_consent();
  parts_.ads->privacy_options();
  return true;
}

void ZrvRewardPresenter::take_consent(const std::string& payload) {
  if (!configured_) return;
  parts_.consent.apply_native(payload);
  consent_.open = false;
  if (!consent_.on_screen) consent_.deadline_ms = 0;
  forget_ad();
  publish();
}

void ZrvRewardPresenter::close_consent() {
  const ConsentRequest closed = std::exchange(consent_, {});
  hold_lock(false);
  if (closed.on_screen) restore_focus(closed.from);
}

void ZrvRewardPresenter::take_lifecycle(const std::string& value) {
  if (value == "Closed") return close_display();
  if (!configured_) return;
  if (value == "Impression" && display_.unresolved) tell("ad_impression");
  if (value == "ConsentShowing" && consent_.open) {
    consent_.on_screen = true;
    hold_lock(true);
  }
  if (value == "ConsentClosed" && consent_.pending()) close_consent();
  publish();
}

// --- Advertisements are loaded ahead.

bool ZrvRewardPresenter::preload_offer() {
  maintain();
  if (!offer_reason().empty() || ad_ == Ad::loading || http_busy_) return false;
  ad_wanted_ = false;
  if (ad_ == Ad::loaded) return true;
  ad_ = Ad::loading;
  parts_.ads->preload_rewarded();
  publish();
  return true;
}

void ZrvRewardPresenter::take_availability(const std::string& value) {
  if (!configured_) return;
  const bool waits = offer_.state == OfferState::unavailable || offer_.state == OfferState::failed;
  if (value == "Available") {
    if (ad_ == Ad::loading && offer_reason().empty()) {
      ad_ = Ad::loaded;
      if (waits) offer_ = {.state = OfferState::available};
    }
  } else if (value == "Disabled" || value == "ConsentRequired" || value == "NoFill" ||
             value == "Unavailable") {
    ad_ = Ad::none;
    if (waits || offer_.state == OfferState::available)
      offer_ = {.reason = value == "NoFill" ? "no_fill" : ""};
  }
  publish();
}

void ZrvRewardPresenter::maintain() {
  if (!configured_) return;
  switch_ads();
  const std::int64_t now = parts_.clock.ms();
  if (now >= window_.end_ms) window_.end_ms = 0;
  if (consent_.deadline_ms > 0 && now >= consent_.deadline_ms) {
    parts_.consent.apply_native(std::string(TIMED_OUT));
    close_consent();
  }
  if (!display_.finished && now >= display_.deadline_ms) finish_display();
}

}  // namespace zrv
