// What the HUD says in one tick: texts, colours and flags, made from the match and the player's fighter.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/table.h"
#include "client/hud/call_status.h"
#include "client/hud/objective.h"
#include "client/hud/vitals.h"
#include "engine/color.h"
#include "sim/rules/call_ins.h"
#include "sim/rules/gear.h"
#include "sim/rules/modes.h"

namespace zrv {

class ZrvInputRouter;
class ZrvTextCatalog;

// On the buttons, and read aloud.
inline constexpr Table<CallIn, std::string_view> CALL_LABELS{{"", "SNITCH", "HOMIES", "DRIVE-BY", "HERO"}};

struct HudSource {
  const ZrvMatch& match;
  const ZrvActor& fighter;
  const ZrvInputRouter& router;
  const ZrvTextCatalog& texts;
  std::int64_t now_ms = 0;
  bool practice = false;
  bool touch_device = false;
  // Rounds as the player has fired them; -1: as the match knows them.
  int shown_ammo = -1;
  int shown_offhand_ammo = -1;
};

struct HudModel {
  struct Score {
    std::string text;
    Color color;
  };
  struct Zone {
    std::string text;  // two lines
    Color fill;
    Color edge;
  };
  struct Gun {
    std::string text;  // short; empty where he carries none
    std::string name;
    std::string accessible_name;
    bool selected = false;
  };
  struct Button {
    std::string caption;
    bool disabled = false;
  };
  struct Call {
    std::string caption;
    bool shown = true;
    bool ready = false;
    float progress = 0.0f;
  };

  Mode mode = Mode::turf;
  Score left, right;
  std::string clock;
  std::string goal;
  std::array<Zone, 3> zones;  // only in modes with zones
  std::optional<Objective> objective;

  std::string health;
  std::string ammunition;
  Color ammunition_color;
  std::string effects;  // power-ups, with the seconds that they last
  Vitals vitals;
  std::string respawn;  // empty while he lives
  bool snitched = false;

  Table<Slot, Gun> guns;
  Button grenade, throwable, medkit, view;
  bool third_person = false;
  std::string grenade_tip;
  std::string prompt;     // what interact does at a heavy weapon
  bool interact = false;  // whether it does anything at all
  bool crouched = false;
  bool sprints = false;  // by the button on the screen

  std::string streak;
  Table<CallIn, Call> calls;  // `none` has no button
  std::string hero_name;      // what a screen reader calls the last of them
  std::string call_hint;
  std::vector<CallStatusRow> call_status;
  std::string input_hint;
};

HudModel make_hud_model(const HudSource& from);
// The part of it that buttons show.
void tell_buttons(const HudSource& from, HudModel& to);

}  // namespace zrv
