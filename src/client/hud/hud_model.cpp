#include "client/hud/hud_model.h"

#include <algorithm>
#include <cmath>

#include "base/table.h"
#include "client/hud/countdown.h"
#include "client/input/controller_prompts.h"
#include "client/input/input_router.h"
#include "client/menu/colors.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr Color WHITE;
constexpr Color LOW = Color::hex(0xff5a4a);

// --- The top of the screen

std::string clock_text(const HudSource& from) {
  if (from.match.phase == Phase::warmup) return from.texts.message("Warmup");
  const int left = ZrvModes::remaining_seconds(from.match.mode, from.match.active_ticks);
  return std::to_string(left / 60) + (left % 60 < 10 ? ":0" : ":") + std::to_string(left % 60);
}

void tell_score(const HudSource& from, HudModel& to) {
  const ZrvMatch& match = from.match;
  const bool teams = ZrvModes::has_teams(match.mode);
  const auto score = [&](std::string_view sentence, int value) {
    return from.texts.message(sentence, {{"score", value}});
  };
  to.left = teams ? HudModel::Score{score("RED {score}", match.red_score), ZrvHudWidgets::RED}
                  : HudModel::Score{score("YOU {score}", from.fighter.kills), ZrvHudWidgets::GOLD};
  to.right = teams ? HudModel::Score{score("{score} BLUE", match.blue_score), ZrvHudWidgets::BLUE}
                   : HudModel::Score{score("{score} TOP", match.leader_kills().first), WHITE};
  to.clock = clock_text(from);
  to.goal = from.texts.message("{mode} · First to {limit}",
                               {{"mode", from.texts.message(ZrvModes::display_name(match.mode))},
                                {"limit", ZrvModes::score_limit(match.mode)}});
}

// In steps, so that a pulse doesn't draw the pill anew each tick.
Color in_steps(const Color& color) {
  const auto step = [](float value) { return std::round(value * 20.0f) / 20.0f; };
  return {step(color.r), step(color.g), step(color.b), step(color.a)};
}

Color zone_fill(const ZoneState& zone, std::int64_t now_ms) {
  const Color resting = ZrvHudWidgets::team_color(zone.owner).alpha(zone.owner == Team::none ? 0.35f : 0.75f);
  if (!zone.contested && zone.capture_ticks == 0) return in_steps(resting);
  const Color taker =
      zone.capturing_team == Team::none ? WHITE : ZrvHudWidgets::team_color(zone.capturing_team);
  const double pulse = 0.5 + 0.5 * std::sin(static_cast<double>(now_ms) / 140.0);
  return in_steps(mix(resting, taker, static_cast<float>(pulse) * 0.6f));
}

std::string zone_state(const ZoneState& zone, const ZrvTextCatalog& texts) {
  constexpr Table<Team, std::string_view> OWNERS{{"Neutral", "RED", "BLUE"}};
  const std::string owner = texts.message(OWNERS[zone.owner]);
  if (zone.contested) return texts.message("{owner} · Contested", {{"owner", owner}});
  return zone.capture_ticks > 0 ? texts.message("{owner} · Capturing", {{"owner", owner}}) : owner;
}

void tell_zones(const HudSource& from, HudModel& to) {
  if (!ZrvModes::has_zones(from.match.mode)) return;
  const ZrvMapData& map = from.match.arena.map();
  for (std::size_t i = 0; i < to.zones.size(); ++i) {
    const ZoneState& zone = from.match.zones[i];
    const int index = static_cast<int>(i);
    const bool inside = map.zone_contains(from.fighter.position(), index);
    to.zones[i] = {from.texts.message("{zone}\n{state}", {{"zone", map.zone_title(index)},
                                                          {"state", zone_state(zone, from.texts)}}),
                   zone_fill(zone, from.now_ms), WHITE.alpha(inside ? 0.6f : 0.18f)};
  }
}

// --- The fighter

void tell_ammunition(const HudSource& from, HudModel& to) {
  const ZrvActor& fighter = from.fighter;
  if (fighter.mounted >= 0) {
    to.ammunition = from.texts.message("Mounted MG · belt-fed");
    to.ammunition_color = ZrvHudWidgets::GOLD;
    return;
  }
  const ModelRow gun = ZrvRules::stats(fighter.weapon);
  const std::string name = from.texts.message(gun.name);
  const int ammo = from.shown_ammo >= 0 ? from.shown_ammo : fighter.weapon.ammo;
  to.ammunition_color = ammo <= gun.magazine / 4 ? LOW : WHITE;
  if (!fighter.dual_active(from.match.tick)) {
    to.ammunition = from.texts.message("{weapon} · {ammo} / {capacity}",
                                       {{"weapon", name}, {"ammo", ammo}, {"capacity", gun.magazine}});
    return;
  }
  const int left = from.shown_offhand_ammo >= 0 ? from.shown_offhand_ammo
                   : fighter.offhand            ? fighter.offhand->ammo
                                                : 0;
  to.ammunition = from.texts.message("{weapon} · L {left} | R {right}",
                                     {{"weapon", name}, {"left", left}, {"right", ammo}});
}

void tell_state(const HudSource& from, HudModel& to) {
  const ZrvActor& fighter = from.fighter;
  const int tick = from.match.tick;
  const bool returns = !fighter.alive() && from.match.phase != Phase::finishing;
  to.health = returns ? from.texts.message("Respawning") : "♥ " + std::to_string(fighter.health);
  const auto add = [&](const char* name, int until) {
    if (until <= tick) return;
    if (!to.effects.empty()) to.effects += " · ";
    to.effects += name + std::to_string(seconds_left(until - tick)) + "s";
  };
  add("SHOES ", fighter.shoes_until);
  add("DUAL ", fighter.dual_until);
  if (returns)
    to.respawn = "DROPPED · BACK IN " +
                 std::to_string(seconds_left(ZrvRules::RESPAWN_TICKS - (tick - fighter.death_tick)));
  to.snitched = fighter.alive() && from.match.revealed_to_enemies(fighter);
}

std::string input_hint(const HudSource& from) {
  using namespace ZrvControllerPrompts;
  const bool gamepad = from.router.active_input() == ActiveInput::gamepad;
  const std::string_view input = gamepad ? "Controller" : from.touch_device ? "Touch" : "Keyboard / mouse";
  std::string hint = from.texts.message("{mode} · {input}",
                                        {{"mode", from.texts.message(from.practice ? "Practice" : "Online")},
                                         {"input", from.texts.message(input)}});
  if (!gamepad) return hint;
  const auto glyph = [&](Action action) {
    return get_glyph(action, from.router.controller_layout(), from.router.preferences).accessible_name;
  };
  return hint + "\n" + glyph(Action::fire) + " · " + glyph(Action::reload);
}

}  // namespace

HudModel make_hud_model(const HudSource& from) {
  HudModel model{.mode = from.match.mode};
  tell_score(from, model);
  tell_zones(from, model);
  model.objective = nearest_objective(from.match, from.fighter, from.router.yaw(), from.texts);
  tell_state(from, model);
  tell_ammunition(from, model);
  model.vitals = make_vitals(from.match, from.fighter, from.router.grenade_hold());
  // On phones these cards take the place of the news, where a player who has been dropped reads who did it.
  if (from.fighter.alive()) model.call_status = call_status_rows(from.match, from.fighter);
  model.input_hint = input_hint(from);
  tell_buttons(from, model);
  return model;
}

}  // namespace zrv
