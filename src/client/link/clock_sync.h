// What the client knows of the server's tick, and the tick that its next command is for.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

namespace zrv {

struct ClockPong;

// Learns from pings and their replies. Times are monotonic ms.
class ZrvClockSync {
 public:
  static constexpr std::int64_t TIMEOUT_MS = 2000;
  // More than are sent in that time. With fewer, those that a cut line has lost would keep others from being
  // sent, and the player from playing, for long after it is back.
  static constexpr std::size_t MAX_PENDING = 24;

  // The nonce of the next ping; nothing while too many wait for their reply.
  std::optional<std::int64_t> request(std::int64_t now_ms);
  // False for a reply that tells nothing new.
  bool accept(const ClockPong& pong, std::int64_t now_ms, std::string_view match_id);
  void clear() { *this = {}; }

  // The server's tick, with fraction, when what is sent now arrives. Evened out over the last replies: a
  // single one is off by its own delay and by up to a tick, and commands would jump to and fro between ticks.
  double arrival(std::int64_t now_ms) const;

  bool ready = false;
  double rtt_ms = 0.0;
  // The server was at this tick when it sent the reply that came at `received_ms`.
  std::int64_t server_tick = 0;
  std::int64_t received_ms = 0;

 private:
  std::map<std::int64_t, std::int64_t> pending_;  // nonce to send time
  std::vector<double> samples_;                   // round trips, oldest first
  std::vector<double> offsets_;                   // server time less arrival time of the last replies
  double lead_ms_ = 0.0;  // server time at the arrival of what is sent, less the time of sending
  std::int64_t nonce_ = 0;
};

namespace ZrvCommandClock {

inline constexpr double MAX_SNAPSHOT_AGE_MS = 250.0;
inline constexpr double MAX_RTT_MS = 2000.0;

// The server's tick when a command that is sent now arrives; -1 when the clock is too old to tell.
std::int64_t arrival_tick(std::int64_t anchor_tick, double age_ms, double rtt_ms);
// The tick for that command. -1: none is free that the server would take.
std::int64_t schedule(std::int64_t anchor_tick, double age_ms, double rtt_ms, std::int64_t last_sent_tick);

}  // namespace ZrvCommandClock

// Gives each command the tick after the last one, however unevenly frames make them: where ticks are left out
// the server goes on by itself, and the fighter is not where the player sees him.
class CommandPace {
 public:
  // The tick for a command that would arrive at `arrival`. -1: none, so that the commands don't run ahead of
  // the server.
  std::int64_t next(double arrival);
  // Whether a command for `tick` comes in better time now than after another frame.
  static bool due(std::int64_t tick, double arrival, double frame_seconds);

  std::int64_t last_tick() const { return last_; }
  void clear() { *this = {}; }

 private:
  static constexpr double NONE = 1e9;

  std::int64_t last_ = -1;
  double least_early_ = NONE;  // of the last commands, in ticks
  int commands_ = 0;
};

}  // namespace zrv
