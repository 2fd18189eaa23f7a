// Who has won a match that is just over. Online its result comes later.
#pragma once

namespace zrv {

class ZrvMatch;
struct MatchResult;

MatchResult final_result(const ZrvMatch& match);

}  // namespace zrv
