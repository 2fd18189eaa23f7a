// An ad network for debug builds and tests. What it would show stands in shown(); a window draws that and
// tells what the player does with it. Watched advertisements it tells the backend, also after a crash.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/settings.h"
#include "client/offers/ads.h"

namespace zrv {

class Clock;

class DebugAds : public ZrvAds {
 public:
  static constexpr std::int64_t REWARD_MS = 5000;  // of watching

  enum class Shown : std::uint8_t { nothing, consent_form, rewarded, interstitial };

  // What goes wrong, in the network's words.
  struct Faults {
    std::vector<std::string> missing;        // methods that this build lacks
    bool silent_consent = false;             // no answer ever comes
    std::string consent;                     // this answer comes in place of the true one
    std::string availability = "Available";  // empty: no answer
    std::string outcome;                     // how a rewarded one ends, whatever the player does
  };

  // Keeps the player's consent, and what the backend has not heard yet. Both outlive it.
  DebugAds(Files& files, const Clock& clock) : clock_(clock), settings_(files, "debug-ads.cfg") {}

  Faults faults;
  // Custom data of watched advertisements, until the backend has heard of them; also after a crash.
  std::vector<std::string> waiting() const;
  void forget(std::string_view custom_data);

  Shown shown() const { return shown_; }
  Signal<> shown_changed;
  // Until the reward is earned.
  std::int64_t left_ms() const;
  // The player answers the form, or closes the advertisement.
  void answer(bool allows_ads);
  void close();

  // --- ZrvAds
  bool has_native_method(std::string_view name) const override;
  std::string get_consent_state() override;
  void refresh_consent() override;
  void privacy_options() override;
  void configure_test_ads(bool enabled, bool eligible_audience) override;
  void preload_rewarded() override;
  void show_rewarded(const std::string& custom_data) override;
  void preload_interstitial() override {}
  void show_interstitial() override;

 private:
  void show(Shown what);
  void tell_consent();
  void keep(std::vector<std::string> custom_data);

  const Clock& clock_;
  Settings settings_;
  bool on_ = false;
  Shown shown_ = Shown::nothing;
  std::int64_t shown_ms_ = 0;
  std::string custom_data_;
};

}  // namespace zrv
