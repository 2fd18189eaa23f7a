// Tells on standard output how a connection to a game server goes and why it ended, in a bounded number of
// lines.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/json_fwd.h"
#include "net/transport.h"

namespace zrv {

// How the connection stands at one moment. Ages are -1 for what never happened.
struct ConnectionState {
  std::int64_t now_ms = 0;
  std::int64_t now_us = 0;
  std::int64_t unix_ms = 0;
  std::int64_t frame = 0;
  std::int64_t tick = 0;
  bool closed = true;
  bool has_actor = false;
  std::int64_t latest_tick = 0;
  std::int64_t last_sent_tick = -1;
  bool clock_ready = false;
  std::int64_t clock_tick = 0;
  std::int64_t clock_age_ms = -1;
  std::int64_t snapshot_age_ms = -1;
  double rtt_ms = 0.0;
};

Json fault_record(const std::optional<TransportFault>& fault);

class ConnectionTrace {
 public:
  static constexpr int MAX_STOP_LINES = 16;
  static constexpr int MAX_TIMING_LINES = 96;  // the last one is kept for an end

  void count_snapshot() { ++snapshots_; }
  void count_clock() { ++clock_accepted_; }
  void count_command(std::string_view reason);

  // The poll that began then has ended now.
  void polled(std::int64_t began_us, const ConnectionState& state);
  void stopped(std::string_view reason, const ConnectionState& state,
               const std::optional<TransportFault>& fault);
  // `stage` is "stop" or "close".
  void closed(std::string_view stage, std::string_view reason, const ConnectionState& state);

 private:
  void print_timing(std::string_view stage, std::string_view reason, const ConnectionState& state);

  int stop_lines_ = 0;
  int timing_lines_ = 0;
  std::int64_t next_poll_line_ms_ = 0;
  std::int64_t previous_poll_us_ = -1;
  std::int64_t max_poll_gap_us_ = 0;
  std::int64_t max_poll_us_ = 0;
  int snapshots_ = 0;
  int clock_accepted_ = 0;
  int sent_ = 0;
  std::map<std::string_view, int> rejections_;  // by reason
};

}  // namespace zrv
