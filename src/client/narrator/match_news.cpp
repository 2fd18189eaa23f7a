#include "client/narrator/match_news.h"

#include "base/table.h"

namespace zrv {
namespace {

// The teams' colours, a little lighter than the HUD's, to be read over the street.
constexpr Color RED = Color::hex(0xff4d4d), BLUE = Color::hex(0x4da6ff);
constexpr Color DANGER = Color::hex(0xff7a1a);

constexpr Color color_of(Team team) {
  return team == Team::red ? RED : BLUE;
}

}  // namespace

MatchNews kill_news(const OwnKill& kill, const ZrvMapData& map) {
  if (kill.streak == 10) return {"killstreak_10", "UNTOUCHABLE"};
  if (kill.streak == 7) return {"", "RUNNING " + map.place_name};
  if (kill.streak == 5) return {"killstreak_5", "RAMPAGE"};
  if (kill.in_a_row >= 3) return {"multikill_3", "TRIPLE KILL"};
  if (kill.in_a_row == 2) return {"multikill_2", "DOUBLE KILL"};
  if (kill.payback) return {"revenge", "PAYBACK"};
  if (kill.cause == Cause::grenade) return {"grenade_kill", ""};
  return {};
}

MatchNews call_news(CallIn call, bool ours, Team own, const ZrvMapData& map) {
  struct Banners {
    std::string ours, theirs;
  };
  const Table<CallIn, Banners> banners{
      {{},
       {"SNITCH CALLED IN · ENEMIES REVEALED", "SOMEBODY SNITCHED · YOU'RE ON THEIR MAP"},
       {"HOMIES PULLING UP", "ENEMY HOMIES ON " + map.place_name},
       {"DRIVE-BY ROLLING OUT", "DRIVE-BY! GET OFF THE STREET"},
       {"YOUR HERO IS ARRIVING · 30 SECONDS", "ENEMY HERO INCOMING · TAKE COVER"}}};
  return {std::string(text(call)) + (ours ? "_ours" : "_theirs"),
          ours ? banners[call].ours : banners[call].theirs, ours ? color_of(own) : DANGER};
}

MatchNews capture_news(const CaptureEvent& capture, Team own, const ZrvMapData& map) {
  const bool ours = capture.team == own;
  const std::string_view event = ours ? "capture" : "capture_lost";
  return {std::string(event), (ours ? "WE TOOK " : "THEY TOOK ") + std::string(map.zone_name(capture.zone)),
          color_of(capture.team), event};
}

MatchNews pickup_news(PickupEvent::Item item) {
  switch (item) {
    case PickupEvent::Item::rpg:
      return {"rpg_pickup", "RPG IN HAND"};
    case PickupEvent::Item::shoes:
      return {"shoes_pickup", "RUNNING SHOES · 60s", Color::hex(0xc7fa68)};
    case PickupEvent::Item::dual:
      return {"dual_pickup", "DUAL WIELD · 60s", Color::hex(0x6bdfff)};
  }
  return {};
}

MatchNews start_news(Mode mode, const ZrvMapData& map) {
  if (mode == Mode::ffa) return {"match_start", "EVERYBODY'S A TARGET"};
  if (mode == Mode::tdm) return {"match_start", "BODY THE OTHER CREW"};
  return {"match_start", "TAKE OVER " + map.place_name};
}

}  // namespace zrv
