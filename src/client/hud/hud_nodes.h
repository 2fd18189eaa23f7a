// Every control of the HUD, in the order in which they are drawn.
#pragma once

#include <array>

#include "base/table.h"
#include "client/hud/banner.h"
#include "client/hud/bar.h"
#include "client/hud/call_status_cards.h"
#include "client/hud/caption_line.h"
#include "client/hud/combat_hud.h"
#include "client/hud/crosshair.h"
#include "client/hud/damage_numbers.h"
#include "client/hud/hit_feedback.h"
#include "client/hud/kill_feed.h"
#include "client/hud/layout/layout_input.h"
#include "client/hud/minimap.h"
#include "client/hud/objective_panel.h"
#include "client/hud/practice_guide.h"
#include "client/hud/reload_ring.h"
#include "client/hud/round_button.h"
#include "client/hud/score_panel.h"
#include "client/hud/touch_controls.h"
#include "client/hud/vignettes.h"
#include "client/services.h"
#include "sim/rules/call_ins.h"

namespace zrv {

struct HudNodes {
  // They become children of `hud` and live as long.
  HudNodes(Control& hud, const Services& services, ZrvInputRouter& router, bool practice);

  Vignettes& vignettes;
  DamageMarks& damage_marks;  // texts stay readable over them
  ZrvCrosshair& crosshair;
  CallStatusCards& call_status;
  ZrvObjectiveDirectionPanel& objective;
  ZrvHudWidgets::Minimap& minimap;
  ScorePanel& score;
  std::array<Label*, 3> zones;
  ZrvHudWidgets::Bar& health_bar;
  ZrvHudWidgets::Bar& armor_bar;
  Label& health;
  Label& ammunition;
  Label& effects;
  CaptionLine& caption;
  Label& input_hint;
  Scroll& feed_viewport;
  ZrvHudWidgets::KillFeed& kill_feed;
  ZrvHudWidgets::Banner& banner;
  Label& respawn;
  HitMarker& hit_marker;
  DamageNumbers& damage_numbers;
  ReloadRing& reload_ring;
  ZrvHudWidgets::RoundButton& menu;
  ZrvHudWidgets::RoundButton& cover;  // switches the cover run
  TouchControls& touch;
  Table<CallIn, ZrvHudWidgets::RoundButton*> calls;  // `none` has none
  Label& streak;
  Label& call_hint;
  ZrvCombatHud& combat;
  Label& version;
  ZrvPracticeGuide* guide;  // null outside practice

  PerPart<Control*> parts{};  // the same by their place in the layout
  bool short_zones = false;   // their names
};

}  // namespace zrv
