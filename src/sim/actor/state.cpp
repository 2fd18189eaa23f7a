#include <algorithm>

#include "sim/actor/actor.h"
#include "sim/actor/cover.h"
#include "sim/heavy/geometry.h"
#include "sim/wire/snapshot.h"

namespace zrv {

namespace {

// Both just inside of what clients accept.
constexpr double MAX_SENT_YAW = 3.1415;
constexpr double MAX_SENT_PITCH = 1.4835;

double sent_angle(double angle, double limit) {
  return std::clamp(std::round(angle * 10000.0) / 10000.0 + 0.0, -limit, limit);
}

}  // namespace

void ZrvActor::write_weapons(ActorState& out) const {
  out.ammo = weapon.ammo;
  out.weapon_id = weapon.id;
  out.weapon_slot = static_cast<int>(weapon.id);
  out.shot_sequence = shot_sequence;
  out.reload_until = weapon.reload_until_tick;
  if (weapon.model != ZrvRules::model_for(weapon.id, Model::none)) out.model = weapon.model;
  out.mag = weapon.mag;
  out.rpg = carries_special();
  out.belt = ZrvHeavy::carrying_belt(*this);
  out.shot_hand = shot_hand;
  if (dual_until <= state_tick) return;
  // Clients expect the second weapon as long as dual wield lasts, also in the moment after a switch.
  const bool matches = offhand && offhand->id == weapon.id && offhand->model == weapon.model;
  const WeaponState& second = matches ? *offhand : weapon;
  out.offhand_ammo = second.ammo;
  out.offhand_reload_until = second.reload_until_tick;
}

void ZrvActor::write_stock(ActorState& out) const {
  if (armor > 0 && ZrvHeavy::armor_cap(*this) != 100) out.armor_max = ZrvHeavy::armor_cap(*this);
  if (cook_tick >= 0) out.cook = cook_tick;
  out.shoes_until = shoes_until;
  out.dual_until = dual_until;
  out.lace_until = lace_until;
}

void ZrvActor::write_looks(ActorState& out, const ZrvCosmetics& catalogue, bool identity) const {
  const int skin = catalogue.index_of(held_skin());
  if (skin >= 0) {
    out.skin = skin;
    const SkinStyle style = held_style();
    if (style != SkinStyle{}) out.skf = ZrvCosmetics::style_wire(style.finish, style.tier);
  }
  if (!identity) return;
  out.name = shown_name();
  if (avatar) out.avatar = avatar_wire(*avatar);
  if (!look_cosmetics.empty()) out.cos = catalogue.identity_wire(look_cosmetics);
}

ActorState ZrvActor::snapshot(const ZrvCosmetics& catalogue, bool identity) const {
  ActorState out{.actor_id = actor_id,
                 .life_id = life_id,
                 .spawn_tick = spawn_tick,
                 .tick = state_tick,
                 .player_id = player_id,
                 .team = team,
                 .is_bot = is_bot,
                 .position = position(),
                 .velocity = velocity(),
                 .grounded = grounded(),
                 .health = health,
                 .alive = alive(),
                 .protection_until = protection_until,
                 .yaw = sent_angle(yaw, MAX_SENT_YAW),
                 .pitch = sent_angle(pitch, MAX_SENT_PITCH),
                 .sequence = last_sequence};
  out.homie_owner = homie_owner;
  out.cv = ZrvCover::write_wire(*this);
  out.crouch = crouched;
  out.mounted = mounted + 1;
  out.max_health = max_health;
  static_cast<Tally&>(out) = *this;
  write_weapons(out);
  write_stock(out);
  write_looks(out, catalogue, identity);
  return out;
}

}  // namespace zrv
