// What the match runner is asked to play.
#pragma once

#include <optional>
#include <string>

#include "sim/bots/tuning.h"
#include "sim/rules/modes.h"
#include "tools/match/average_player.h"

namespace zrv {

struct RunOptions {
  std::string map{ZrvModes::DEFAULT_MAP};  // "all" when a player takes part
  Mode mode = Mode::turf;
  Difficulty difficulty = Difficulty::normal;
  int seed = 0;
  int matches = 1;                    // on each map
  std::optional<PlayerSkill> player;  // a made-up person takes part, and his fate is told
  std::string stream;                 // a file, "-" for standard output, empty for what happened
  std::string picture;                // a file for the match from above, the last one of several
  int follow = 0;                     // the bot whose thoughts are told
  // Seconds that bound the picture and the thoughts. A player's matches end there, too.
  int from = 0;
  int to = 100000;
};

inline constexpr const char* RUN_USAGE =
    "zrv_match [--map block|all] [--mode turf|ffa|tdm] [--difficulty easy|normal|hard] [--seed N] [--matches "
    "K] "
    "[--player novice|average|good] "
    "[--stream FILE|-] [--picture FILE.png] [--follow BOT] [--from SECOND] [--to SECOND]";

// Reads the arguments. Nothing, after a line on standard error, when it does not understand them.
std::optional<RunOptions> parse_run_options(int argc, char** argv);

}  // namespace zrv
