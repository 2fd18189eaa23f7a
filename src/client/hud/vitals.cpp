#include "client/hud/vitals.h"

#include <algorithm>

#include "sim/match/match.h"

namespace zrv {
namespace {

float part(double of, double whole) {
  return static_cast<float>(std::clamp(of / std::max(1.0, whole), 0.0, 1.0));
}

// A replica has no loadout, and hears of caps other than 100 only.
int armor_cap(const ZrvActor& fighter) {
  int cap = 100;
  if (fighter.armor_max > 0)
    cap = fighter.armor_max;
  else if (fighter.loadout != GameLoadout{})
    cap = ZrvHeavy::armor_cap(fighter);
  return std::max(cap, fighter.armor);
}

// What is left of the fuse. It shows as full from the moment that the control is held.
float cook_left(const ZrvMatch& match, const ZrvActor& fighter, bool held) {
  if (!fighter.alive() || !ZrvRules::row(fighter.throwable).cooks) return -1.0f;
  if (fighter.cook_tick >= 0)
    return 1.0f - part(match.tick - fighter.cook_tick, ZrvRules::GRENADE_FUSE_TICKS);
  return held && fighter.throwable_count() > 0 && fighter.mounted < 0 ? 1.0f : -1.0f;
}

float reload_done(const ZrvMatch& match, const ZrvActor& fighter) {
  const int left = fighter.weapon.reload_until_tick - match.tick;
  if (!fighter.alive() || left <= 0) return -1.0f;
  return 1.0f - part(left, ZrvRules::stats(fighter.weapon).reload_ticks);
}

}  // namespace

Vitals make_vitals(const ZrvMatch& match, const ZrvActor& fighter, bool grenade_held) {
  Vitals vitals{.life_id = fighter.life_id,
                .alive = fighter.alive(),
                .health = fighter.health,
                .max_health = fighter.max_health,
                .health_part = part(fighter.health, fighter.max_health),
                .armor = fighter.armor,
                .armor_cap = armor_cap(fighter),
                .cook_left = cook_left(match, fighter, grenade_held),
                .reload = reload_done(match, fighter)};
  const auto gun = static_cast<std::size_t>(fighter.mounted);
  if (fighter.mounted >= 0 && gun < match.combat.turrets.size()) {
    vitals.mounted = fighter.alive();
    vitals.heat = part(match.combat.turrets[gun].heat, ZrvHeavy::MOUNTED.overheat);
    vitals.locked = match.combat.turrets[gun].locked;
  }
  return vitals;
}

std::string_view heavy_prompt(const ZrvMatch& match, const ZrvActor& fighter) {
  const std::string_view prompt = match.combat.prompt_for(&fighter);
  return prompt == "mount" ? "MOUNT" : prompt == "dismount" ? "LEAVE" : prompt == "drop" ? "DROP" : "";
}

}  // namespace zrv
