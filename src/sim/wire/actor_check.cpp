#include "sim/wire/actor_check.h"

#include <algorithm>

#include "base/utf8.h"
#include "sim/actor/cover.h"
#include "sim/content.h"
#include "sim/hazards/powerups.h"
#include "sim/rules/avatar.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

bool sound_life(const ActorState& a, int tick) {
  return a.spawn_tick <= a.tick && a.tick <= tick && a.alive == (a.health > 0) && std::abs(a.yaw) <= PI &&
         std::abs(a.pitch) <= ZrvRules::MAX_PITCH;
}

bool sound_person(const ActorState& a) {
  if (a.is_bot) return a.equipped_cosmetic_id.empty();
  return ZrvContracts::uuid(a.player_id) &&
         (a.equipped_cosmetic_id.empty() || !ZrvCosmeticLabels::label(a.equipped_cosmetic_id).empty());
}

bool sound_weapons(const ActorState& a, int tick) {
  if (a.weapon_slot != static_cast<int>(a.weapon_id)) return false;
  if (a.model != Model::none && ZrvRules::row(a.model).slot != a.weapon_id) return false;
  if (a.mag != ZrvRules::mag_for(a.weapon_id, a.mag)) return false;
  const int capacity = ZrvRules::weapon(a.weapon_id, a.model, a.mag).ammo;
  const bool dual = a.dual_until > tick;
  return a.ammo <= capacity && a.offhand_ammo.has_value() == dual && a.offhand_ammo.value_or(0) <= capacity &&
         (dual || a.offhand_reload_until == 0);
}

bool sound_powerups(const ActorState& a, int tick) {
  return a.shoes_until <= tick + ZrvPowerupSim::DURATION_TICKS &&
         a.dual_until <= tick + ZrvPowerupSim::DURATION_TICKS &&
         a.lace_until <= tick + ZrvPowerupSim::LACE_TICKS;
}

bool sound_looks(const ActorState& a, const Content& content) {
  const ZrvCosmetics& catalogue = content.cosmetics;
  if (count_characters(a.name) > 16) return false;
  if (!a.avatar.empty() && !avatar_from_wire(a.avatar)) return false;
  if (!a.cos.empty() && !catalogue.valid_identity_wire(a.cos)) return false;
  if (a.skin && !catalogue.slot_for(catalogue.id_at(*a.skin)).starts_with("weapon_skin.")) return false;
  return a.skf == 0 || (a.skin && ZrvCosmetics::style_from_wire(a.skf));
}

}  // namespace

bool sound_actor(const ActorState& a, int tick, const Content& content) {
  return sound_life(a, tick) && sound_person(a) && sound_weapons(a, tick) && sound_powerups(a, tick) &&
         sound_looks(a, content) && (a.hero_id.empty() || content.heroes.known(a.hero_id)) &&
         (a.cv == 0 || ZrvCover::valid_wire(a.cv));
}

}  // namespace zrv
