// Plays one match of eight bots as fast as it goes.
#pragma once

#include <cstdio>
#include <memory>

#include "sim/match/match.h"
#include "tools/match/options.h"

namespace zrv {

// Ready to step, warm-up done. The same options and number always give the same match.
std::unique_ptr<ZrvMatch> make_bot_match(const Content& content, const RunOptions& options, int number);

// Everything that a server would send, one object a line, and the result.
void stream_match(ZrvMatch& match, Difficulty difficulty, std::FILE* out);

// One line a match: result, scores, kills and how long it took.
void summarise_match(ZrvMatch& match);

}  // namespace zrv
