// What the match runner is asked to play.
#pragma once

#include <optional>
#include <string>

#include "sim/bots/tuning.h"
#include "sim/rules/modes.h"

namespace zrv {

struct RunOptions {
  std::string map{ZrvModes::DEFAULT_MAP};
  Mode mode = Mode::turf;
  Difficulty difficulty = Difficulty::normal;
  int seed = 0;
  int matches = 1;
  std::string stream;  // a file, "-" for standard output, empty for the summary
};

inline constexpr const char* RUN_USAGE =
    "zrv_match [--map block] [--mode turf|ffa|tdm] [--difficulty easy|normal|hard] [--seed N] [--matches K] "
    "[--stream FILE|-]";

// Nothing, after a line on standard error, for arguments that it does not understand.
std::optional<RunOptions> parse_run_options(int argc, char** argv);

}  // namespace zrv
