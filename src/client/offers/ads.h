// The advertisements of a phone's ad network, with its forms for the player's consent. A phone build provides
// them; everywhere else there are none, and everybody does without.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "base/signal.h"

namespace zrv {

// Builds of it differ in what they can do. What a build lacks does nothing.
class ZrvAds {
 public:
  virtual ~ZrvAds() = default;
  virtual bool has_native_method(std::string_view name) const = 0;

  // --- Consent. What it says is for ZrvConsentState. Both may show a form, and end with `consent_state`.
  virtual std::string get_consent_state() { return {}; }
  virtual void refresh_consent() {}
  virtual void privacy_options() {}
  Signal<std::string> consent_state;

  // --- Which advertisements there are: none unless one of these has switched them on.
  virtual void configure_test_ads(bool /*enabled*/, bool /*eligible_audience*/) {}
  virtual std::string get_production_policy_hash() { return {}; }
  virtual void configure_production_ads(const std::string& /*policy_hash*/, bool /*enabled*/) {}

  // --- Rewarded ones. The network tells the backend by `custom_data` that one was watched.
  virtual void preload_rewarded() {}
  virtual void show_rewarded(const std::string& /*custom_data*/) {}
  Signal<std::string> availability;  // "Available", "Disabled", "ConsentRequired", "NoFill", "Unavailable"
  Signal<std::string> ad_outcome;    // "Earned", "Dismissed", "Failed", "Unavailable": before "Closed"
  Signal<std::string> ad_lifecycle;  // "Impression", "ConsentShowing", "ConsentClosed", "Closed"

  // --- Those between two matches. The result comes when it is over, whatever it is.
  virtual void preload_interstitial() {}
  virtual void show_interstitial() {}
  Signal<std::string> interstitial;
};

// Whether it can do all that an offer needs.
inline bool is_complete(const ZrvAds* ads) {
  constexpr std::array<std::string_view, 6> NEEDED{"get_consent_state", "configure_test_ads",
                                                   "refresh_consent",   "privacy_options",
                                                   "preload_rewarded",  "show_rewarded"};
  for (const std::string_view method : NEEDED)
    if (!ads || !ads->has_native_method(method)) return false;
  return true;
}

}  // namespace zrv
