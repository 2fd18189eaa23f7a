// An advertisement between two online matches, after every third and only with the player's consent. Nobody
// waits for it.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <string>

#include "base/settings.h"
#include "base/signal.h"

namespace zrv {

class Clock;
class ZrvAds;

class ZrvInterstitialGate {
 public:
  static constexpr int EVERY = 3;  // matches

  // `ads` is null where there are none; `allowed` is asked before anything is loaded or shown. Both outlive
  // it.
  ZrvInterstitialGate(Files& files, const Clock& clock, ZrvAds* ads, std::function<bool()> allowed);

  // A confirmed match has ended. Each counts once, however often it is told.
  void match_finished(const std::string& match_id);
  // The player leaves the results. True when an advertisement was shown.
  bool between_matches(bool in_match);

  bool due() const { return matches_since_ >= EVERY; }
  bool permitted() const;
  Signal<std::string> outcome;  // what the ad network says of one

 private:
  void count(int matches);

  const Clock& clock_;
  ZrvAds* const ads_;
  const std::function<bool()> allowed_;
  Settings settings_;
  int matches_since_ = 0;  // the last one was shown
  std::deque<std::string> counted_;
  bool preloaded_ = false;
  bool showing_ = false;
  std::int64_t showing_since_ms_ = 0;
  Connection results_;
};

}  // namespace zrv
