#include "client/offers/debug_ads.h"

#include <algorithm>

#include "base/clock.h"

namespace zrv {
namespace {

constexpr const char *CONSENT = "consent", *ALLOWED = "allowed";
constexpr const char *NETWORK = "network", *WATCHED = "watched";

}  // namespace

bool DebugAds::has_native_method(std::string_view name) const {
  return name.find("production") == std::string_view::npos &&
         std::ranges::find(faults.missing, name) == faults.missing.end();
}

void DebugAds::show(Shown what) {
  shown_ = what;
  shown_ms_ = clock_.ms();
  shown_changed.emit();
}

// --- Consent

std::string DebugAds::get_consent_state() {
  if (!faults.consent.empty()) return faults.consent;
  const Json& allowed = settings_.get(CONSENT, ALLOWED);
  return to_text({{"can_request_ads", allowed == true},
                  {"privacy_options_required", true},
                  {"analytics_allowed", false},
                  {"error_code", ""}});
}

void DebugAds::tell_consent() {
  if (!faults.silent_consent) consent_state.emit(get_consent_state());
}

// The form comes only for a player who was not asked before.
void DebugAds::refresh_consent() {
  if (settings_.get(CONSENT, ALLOWED).is_null())
    privacy_options();
  else
    tell_consent();
}

void DebugAds::privacy_options() {
  show(Shown::consent_form);
  ad_lifecycle.emit("ConsentShowing");
}

void DebugAds::answer(bool allows_ads) {
  if (shown_ != Shown::consent_form) return;
  settings_.set(CONSENT, ALLOWED, allows_ads);
  settings_.save();
  show(Shown::nothing);
  ad_lifecycle.emit("ConsentClosed");
  tell_consent();
}

// --- Advertisements. One that is shown goes on to its end when they are switched off.

void DebugAds::configure_test_ads(bool enabled, bool eligible_audience) {
  on_ = enabled && eligible_audience;
}

void DebugAds::preload_rewarded() {
  const std::string answer = on_ ? faults.availability : "Disabled";
  if (!answer.empty()) availability.emit(answer);
}

void DebugAds::show_rewarded(const std::string& custom_data) {
  if (!on_ || shown_ != Shown::nothing) {
    ad_outcome.emit("Unavailable");
    ad_lifecycle.emit("Closed");
    return;
  }
  custom_data_ = custom_data;
  show(Shown::rewarded);
  ad_lifecycle.emit("Impression");
}

void DebugAds::show_interstitial() {
  if (on_ && shown_ == Shown::nothing)
    show(Shown::interstitial);
  else
    interstitial.emit("Unavailable");
}

std::int64_t DebugAds::left_ms() const {
  return std::max<std::int64_t>(0, shown_ms_ + REWARD_MS - clock_.ms());
}

void DebugAds::close() {
  const Shown closed = shown_;
  if (closed != Shown::rewarded && closed != Shown::interstitial) return;
  const std::string end = !faults.outcome.empty() ? faults.outcome : left_ms() > 0 ? "Dismissed" : "Earned";
  show(Shown::nothing);
  if (closed == Shown::interstitial) return interstitial.emit("Closed");
  if (end == "Earned") {
    std::vector<std::string> all = waiting();
    all.push_back(custom_data_);
    keep(std::move(all));
  }
  ad_outcome.emit(end);
  ad_lifecycle.emit("Closed");
}

// --- What the backend has to hear

std::vector<std::string> DebugAds::waiting() const {
  std::vector<std::string> all;
  for (const Json& one : settings_.get(NETWORK, WATCHED)) all.push_back(read_text(one).value_or(""));
  return all;
}

void DebugAds::keep(std::vector<std::string> custom_data) {
  settings_.set(NETWORK, WATCHED, std::move(custom_data));
  settings_.save();
}

void DebugAds::forget(std::string_view custom_data) {
  std::vector<std::string> all = waiting();
  std::erase(all, custom_data);
  keep(std::move(all));
}

}  // namespace zrv
