#include "client/link/connection_trace.h"

#include <algorithm>
#include <array>

#include "base/json.h"
#include "base/log.h"

namespace zrv {

namespace {

constexpr std::int64_t POLL_LINE_MS = 1000;

// A server's own code may be anything.
std::string_view known_reason(std::string_view reason) {
  constexpr std::array<std::string_view, 8> KNOWN{"unavailable",      "disconnected", "timeout",
                                                  "invalid_response", "forbidden",    "played_elsewhere",
                                                  "cancelled",        "closed"};
  return std::ranges::find(KNOWN, reason) == KNOWN.end() ? "other" : reason;
}

}  // namespace

Json fault_record(const std::optional<TransportFault>& fault) {
  if (!fault) return Json::object();
  return {{"reason", fault->reason},
          {"at_ms", fault->at_ms},
          {"packet_bytes", fault->packet_bytes},
          {"window_packets", fault->window_packets},
          {"window_age_ms", fault->window_age_ms},
          {"poll_iteration", fault->poll_iteration},
          {"max_poll_gap_ms", fault->max_poll_gap_ms}};
}

void ConnectionTrace::count_command(std::string_view reason) {
  ++(reason == "sent" ? sent_ : rejections_[reason]);
}

void ConnectionTrace::polled(std::int64_t began_us, const ConnectionState& state) {
  if (previous_poll_us_ >= 0) max_poll_gap_us_ = std::max(max_poll_gap_us_, began_us - previous_poll_us_);
  previous_poll_us_ = began_us;
  max_poll_us_ = std::max(max_poll_us_, state.now_us - began_us);
  if (state.now_ms < next_poll_line_ms_ || timing_lines_ >= MAX_TIMING_LINES - 1) return;
  next_poll_line_ms_ = state.now_ms + POLL_LINE_MS;
  print_timing("poll", "", state);
}

void ConnectionTrace::stopped(std::string_view reason, const ConnectionState& state,
                              const std::optional<TransportFault>& fault) {
  if (stop_lines_ >= MAX_STOP_LINES) return;
  ++stop_lines_;
  print_diagnostic({{"zrv_stage", "client_transport_stop"},
                    {"reason", known_reason(reason)},
                    {"at_ms", state.now_ms},
                    {"latest_tick", state.latest_tick},
                    {"snapshot_age_ms", state.snapshot_age_ms},
                    {"transport", fault_record(fault)}});
}

void ConnectionTrace::closed(std::string_view stage, std::string_view reason, const ConnectionState& state) {
  previous_poll_us_ = -1;
  if (timing_lines_ < MAX_TIMING_LINES) print_timing(stage, known_reason(reason), state);
}

void ConnectionTrace::print_timing(std::string_view stage, std::string_view reason,
                                   const ConnectionState& state) {
  ++timing_lines_;
  Json rejections = Json::object();
  for (const auto& [name, count] : rejections_) rejections[std::string(name)] = count;
  print_diagnostic({{"zrv_stage", "client_transport_timing"},
                    {"stage", stage},
                    {"reason", reason},
                    {"now_ms", state.now_ms},
                    {"unix_ms", state.unix_ms},
                    {"process_frame", state.frame},
                    {"physics_frame", state.tick},
                    {"closed", state.closed},
                    {"has_actor", state.has_actor},
                    {"latest_tick", state.latest_tick},
                    {"last_sent_tick", state.last_sent_tick},
                    {"snapshots", snapshots_},
                    {"clock_accepted", clock_accepted_},
                    {"clock_ready", state.clock_ready},
                    {"clock_tick", state.clock_tick},
                    {"clock_age_ms", state.clock_age_ms},
                    {"snapshot_age_ms", state.snapshot_age_ms},
                    {"rtt_ms", state.rtt_ms},
                    {"sent", sent_},
                    {"rejections", std::move(rejections)},
                    {"max_poll_gap_ms", max_poll_gap_us_ / 1000},
                    {"max_poll_us", max_poll_us_}});
}

}  // namespace zrv
