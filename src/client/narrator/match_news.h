// What is made of the things that happen in a match: a line for the announcer, big words, a piece of music.
#pragma once

#include <string>
#include <string_view>

#include "engine/ui/theme.h"
#include "sim/map/map_data.h"
#include "sim/wire/events.h"

namespace zrv {

struct MatchNews {
  std::string line;  // as ZrvNarrator::say takes it; each part may be empty
  std::string banner;
  Color color = Theme::GOLD;
  std::string_view stinger;
};

// A kill by the player, and what it means to him.
struct OwnKill {
  Cause cause = Cause::rifle;
  int streak = 0;            // that this kill has brought him to; 0 when it didn't count
  std::size_t in_a_row = 1;  // within seconds
  bool payback = false;
};

MatchNews kill_news(const OwnKill& kill, const ZrvMapData& map);
// `own`: the player's team.
MatchNews call_news(CallIn call, bool ours, Team own, const ZrvMapData& map);
MatchNews capture_news(const CaptureEvent& capture, Team own, const ZrvMapData& map);
MatchNews pickup_news(PickupEvent::Item item);
MatchNews start_news(Mode mode, const ZrvMapData& map);

}  // namespace zrv
