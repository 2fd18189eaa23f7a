#include "client/device/thermal_guard.h"

#include <algorithm>
#include <array>

#include "client/device/platform.h"

namespace zrv {
namespace {

constexpr std::int64_t GRACE_MS = 10000;  // the first readings of a run mean nothing
constexpr std::int64_t POLL_MS = 2000;
constexpr int POLLS_TO_RISE = 2;
constexpr std::int64_t COOLS_MS = 20000;
constexpr std::int64_t HOT_TOO_LONG_MS = 180000;

}  // namespace

ZrvThermalGuard::ZrvThermalGuard(const Clock& clock, ZrvPlatform* platform)
    : clock_(clock), platform_(platform), started_ms_(clock.us() / 1000) {}

std::string_view ZrvThermalGuard::state_name() const {
  constexpr std::array<std::string_view, 7> NAMES{"Normal",   "Light",     "Warm",    "Hot",
                                                  "Critical", "Emergency", "Shutdown"};
  return NAMES[static_cast<std::size_t>(std::clamp(level_, 0, 6))];
}

int ZrvThermalGuard::seconds_left() const {
  if (!ends_ms_) return -1;
  return static_cast<int>(std::max<std::int64_t>(0, (*ends_ms_ - now_ms() + 999) / 1000));
}

int ZrvThermalGuard::battery_status(double celsius) {
  if (celsius < 0.0) return -1;
  return celsius >= 48.0 ? 4 : celsius >= 45.0 ? 3 : celsius >= 42.0 ? 2 : celsius >= 39.0 ? 1 : 0;
}

int ZrvThermalGuard::read_status() const {
  if (source)
    if (const auto status = source()) return *status;
  if (ZrvNativeMethods::supports(platform_, "get_thermal_status"))
    if (const auto status = platform_->get_thermal_status(); status && *status >= 0) return *status;
  if (ZrvNativeMethods::supports(platform_, "get_battery_temperature"))
    if (const auto celsius = platform_->get_battery_temperature()) return battery_status(*celsius);
  return -1;
}

void ZrvThermalGuard::tick() {
  const std::int64_t now = now_ms();
  if (ends_ms_ && now >= *ends_ms_ && !shutting_down_) {
    shutting_down_ = true;
    if (quit) quit();
    return;
  }
  if (now < next_poll_ms_) return;
  next_poll_ms_ = now + POLL_MS;
  if (now - started_ms_ >= GRACE_MS) poll(now);
}

void ZrvThermalGuard::poll(std::int64_t now) {
  raw_ = read_status();
  if (raw_ < 0) return;
  follow(raw_, now);
  watch_severe(now);
}

// Up when two readings agree, down when it has been cooler for a while.
void ZrvThermalGuard::follow(int status, std::int64_t now) {
  if (status > level_) {
    lower_since_ms_.reset();
    pending_count_ = status == pending_ ? pending_count_ + 1 : 1;
    pending_ = status;
    if (pending_count_ >= POLLS_TO_RISE) set_level(status);
    return;
  }
  pending_ = -1;
  if (status == level_) {
    lower_since_ms_.reset();
  } else if (!lower_since_ms_) {
    lower_since_ms_ = now;
  } else if (now - *lower_since_ms_ >= COOLS_MS) {
    lower_since_ms_.reset();
    set_level(status);
  }
}

void ZrvThermalGuard::set_level(int level) {
  pending_ = -1;
  if (std::exchange(level_, level) != level) state_changed.emit(level);
}

void ZrvThermalGuard::watch_severe(std::int64_t now) {
  if (level_ < HOT)
    severe_since_ms_.reset();
  else if (!severe_since_ms_)
    severe_since_ms_ = now;
  const bool too_long = severe_since_ms_ && now - *severe_since_ms_ >= HOT_TOO_LONG_MS;
  if (ends_ms_ || (level_ < CRITICAL && !too_long)) return;
  ends_ms_ = now + SHUTDOWN_SECONDS * 1000;
  shutdown_started.emit(SHUTDOWN_SECONDS);
}

}  // namespace zrv
