#include "client/offers/interstitial_gate.h"

#include <algorithm>
#include <limits>

#include "base/clock.h"
#include "client/offers/ads.h"

namespace zrv {
namespace {

constexpr std::size_t REMEMBERED = 32;            // matches
constexpr std::int64_t LONGEST_SHOW_MS = 120000;  // without a word from the network
constexpr const char* SECTION = "interstitial";
constexpr const char* KEY = "matches_since";

}  // namespace

ZrvInterstitialGate::ZrvInterstitialGate(Files& files, const Clock& clock, ZrvAds* ads,
                                         std::function<bool()> allowed)
    : clock_(clock), ads_(ads), allowed_(std::move(allowed)), settings_(files, "zrv-interstitial.cfg") {
  constexpr std::int64_t ANY = std::numeric_limits<std::int32_t>::max();
  const auto stored = read_whole(settings_.get(SECTION, KEY), -ANY, ANY).value_or(0);
  matches_since_ = static_cast<int>(std::clamp<std::int64_t>(stored, 0, EVERY));
  if (ads)
    results_ = ads->interstitial.connect([this](const std::string& result) {
      showing_ = false;
      outcome.emit(result);
    });
}

bool ZrvInterstitialGate::permitted() const {
  return ads_ && ads_->has_native_method("show_interstitial") && allowed_();
}

void ZrvInterstitialGate::count(int matches) {
  matches_since_ = matches;
  settings_.set(SECTION, KEY, matches);
  settings_.save();
}

void ZrvInterstitialGate::match_finished(const std::string& match_id) {
  if (match_id.empty() || std::ranges::count(counted_, match_id) > 0) return;
  counted_.push_back(match_id);
  if (counted_.size() > REMEMBERED) counted_.pop_front();
  count(std::min(EVERY, matches_since_ + 1));
  if (!due() || preloaded_ || !permitted() || !ads_->has_native_method("preload_interstitial")) return;
  preloaded_ = true;
  ads_->preload_interstitial();
}

bool ZrvInterstitialGate::between_matches(bool in_match) {
  const std::int64_t now = clock_.ms();
  if (now - showing_since_ms_ > LONGEST_SHOW_MS) showing_ = false;
  if (in_match || showing_ || !due() || !permitted()) return false;
  showing_ = true;
  showing_since_ms_ = now;
  preloaded_ = false;
  count(0);
  ads_->show_interstitial();
  return true;
}

}  // namespace zrv
