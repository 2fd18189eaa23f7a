// Everybody in a match and what he has done so far, the best first; in matches of two sides one side after the
// other.
#pragma once

#include "client/services.h"
#include "engine/ui/containers.h"
#include "sim/match/match.h"

namespace zrv {

class MatchRoster : public Grid {
 public:
  // As the match stands now. `own` is null for somebody who only watches.
  MatchRoster(const Services& services, const ZrvMatch& match, const ZrvActor* own);
  std::string_view type_name() const override { return "MatchRoster"; }
};

}  // namespace zrv
