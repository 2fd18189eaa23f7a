// Makes a steady level of what a phone says of its heat, and closes the game before the phone does.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

#include "base/clock.h"
#include "base/signal.h"

namespace zrv {

class ZrvPlatform;

class ZrvThermalGuard {
 public:
  static constexpr int SHUTDOWN_SECONDS = 60;
  static constexpr int WARM = 2, HOT = 3, CRITICAL = 4;  // levels

  // `platform` is null where nobody measures; then it stays cool.
  ZrvThermalGuard(const Clock& clock, ZrvPlatform* platform);

  Signal<int> state_changed;     // the new level
  Signal<int> shutdown_started;  // once, with the seconds until `quit`

  // In every frame.
  void tick();

  int level() const { return level_; }  // 0 normal to 6
  std::string_view state_name() const;
  int raw() const { return raw_; }  // the last reading; -1: none
  // Until the game closes; -1 while it does not.
  int seconds_left() const;

  // What makes an end to the game.
  std::function<void()> quit;
  // In place of what the phone says: for trying out.
  std::function<std::optional<int>()> source;

  // The level for a battery's temperature; below 0 it is no reading.
  static int battery_status(double celsius);

 private:
  std::int64_t now_ms() const { return clock_.us() / 1000; }
  int read_status() const;
  void poll(std::int64_t now);
  void follow(int status, std::int64_t now);
  void set_level(int level);
  void watch_severe(std::int64_t now);

  const Clock& clock_;
  ZrvPlatform* const platform_;
  const std::int64_t started_ms_;
  std::int64_t next_poll_ms_ = 0;
  int level_ = 0;
  int raw_ = -1;
  int pending_ = -1;  // a higher reading, and how often in a row it was made
  int pending_count_ = 0;
  std::optional<std::int64_t> lower_since_ms_;
  std::optional<std::int64_t> severe_since_ms_;
  std::optional<std::int64_t> ends_ms_;
  bool shutting_down_ = false;
};

}  // namespace zrv
