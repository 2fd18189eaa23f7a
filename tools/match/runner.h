// Plays matches of eight bots as fast as it goes.
#pragma once

#include <cstdio>
#include <memory>

#include "tools/match/options.h"
#include "tools/match/totals.h"

namespace zrv {

// Makes a match that is ready to step, with its warm-up done. The same options and number always give the
// same match.
std::unique_ptr<ZrvMatch> make_bot_match(const Content& content, const RunOptions& options, int number);

// Writes everything that a server would send, one object a line, and the result.
void stream_match(ZrvMatch& match, std::FILE* out);

// Prints the result in a line and who stood about, of a single match also who did what; false when the
// picture can't be written.
bool watch_match(ZrvMatch& match, const RunOptions& options, Totals& totals);

}  // namespace zrv
