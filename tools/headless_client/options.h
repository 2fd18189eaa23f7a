// The arguments of zrv_headless_client.
#pragma once

#include <cstdint>
#include <optional>

#include "sim/rules/modes.h"
#include "tools/local/udp_relay.h"

namespace zrv {

inline constexpr const char* HEADLESS_USAGE =
    "zrv_headless_client [--clients N] [--mode turf|ffa|tdm] [--delay MS] [--jitter MS] [--loss PERCENT]\n"
    "                    [--meet queue|room] [--cut SECONDS] [--server-process ID]\n"
    "--delay is that of a round trip. With --cut the first player loses his connection once, so long after\n"
    "the start. --server-process measures the processor time of the game server.\n";

struct HeadlessOptions {
  int clients = 1;
  Mode mode = Mode::turf;
  bool room = false;  // they meet in a room, not by quick match
  LinkConditions line;
  std::int64_t cut_after_s = 0;
  int server_process = 0;
};

// Reads the arguments. Nothing, and the usage on standard error, when they make no sense.
std::optional<HeadlessOptions> parse_headless_options(int count, const char* const* values);

}  // namespace zrv
