// Who has won a match that is just over. Online its result comes later.
#pragma once

#include "sim/match/match.h"

namespace zrv {

MatchResult final_result(const ZrvMatch& match);

}  // namespace zrv
