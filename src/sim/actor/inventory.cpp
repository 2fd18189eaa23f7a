#include <algorithm>
#include <utility>

#include "sim/actor/actor.h"
#include "sim/hazards/powerups.h"

namespace zrv {

namespace {

std::size_t index(Slot slot) {
  return static_cast<std::size_t>(slot);
}

ConsumableStock within_caps(const ConsumableStock& stock) {
  constexpr ConsumableStock CAPS = ZrvRules::CONSUMABLE_CAPS;
  return {.grenade = std::clamp(stock.grenade, 0, CAPS.grenade),
          .medkit = std::clamp(stock.medkit, 0, CAPS.medkit),
          .hollow_points = std::clamp(stock.hollow_points, 0, CAPS.hollow_points)};
}

}  // namespace

std::optional<int> ZrvActor::cook(bool held, int tick) {
  constexpr int FUSE = ZrvRules::GRENADE_FUSE_TICKS;
  held = held && tick >= phone_until && mounted < 0;
  const bool latched = std::exchange(grenade_latch, held);
  if (cook_tick >= 0) {
    const int cooked = tick - cook_tick;
    if (held && (!ZrvRules::row(throwable).cooks || cooked < FUSE)) return std::nullopt;
    cook_tick = -1;
    return std::min(cooked, FUSE);
  }
  if (held && !latched && throwable_count() > 0 && tick >= next_grenade_tick && alive()) cook_tick = tick;
  return std::nullopt;
}

bool ZrvActor::select_weapon(int slot, int tick) {
  if (slot < 0 || slot > SPECIAL_SLOT || (slot == SPECIAL_SLOT && !special)) return false;
  if (slot != weapon_slot) {
    if (offhand) offhand_inventory[index(offhand->id)] = offhand;
    if (weapon.id == Slot::special)
      special = weapon;
    else
      inventory[index(weapon.id)] = weapon;
    weapon_slot = slot;
    weapon = slot == SPECIAL_SLOT ? *special : inventory[static_cast<std::size_t>(slot)];
  }
  weapon = ZrvRules::complete_reload(weapon, tick);
  if (dual_until > tick) sync_offhand(tick);
  return true;
}

void ZrvActor::select_throwable(Throwable kind) {
  if (cook_tick < 0) throwable = kind;
}

void ZrvActor::begin_dual(int tick) {
  dual_until = tick + ZrvPowerupSim::DURATION_TICKS;
  turns = {.next_tick = static_cast<double>(tick)};
  for (const WeaponState& stored : inventory) offhand_inventory[index(stored.id)] = stored;
  offhand_inventory[index(Slot::special)] = special;
  offhand_inventory[index(weapon.id)] = weapon;
  offhand = weapon;
}

void ZrvActor::sync_offhand(int tick) {
  if (!offhand || offhand->id != weapon.id || offhand->model != weapon.model) {
    const auto& stored = offhand_inventory[index(weapon.id)];
    offhand = stored && stored->model == weapon.model ? *stored : weapon;
  }
  offhand = ZrvRules::complete_reload(*offhand, tick);
}

void ZrvActor::discard_special() {
  special.reset();
  offhand_inventory[index(Slot::special)].reset();
  if (offhand && offhand->id == Slot::special) offhand.reset();
  if (weapon.id != Slot::special) return;
  const bool spent_rpg = weapon.model == Model::rpg && weapon.ammo == 0;
  weapon_slot = RIFLE_SLOT;
  weapon = inventory[RIFLE_SLOT];
  // Only a spent launcher ends the pause after the last shot; other weapons that are put away leave it as it
  // is.
  if (spent_rpg) next_shot_tick = weapon.next_fire_tick;
}

void ZrvActor::end_dual() {
  // An RPG that only lasted for its second tube is empty in the right hand.
  const std::optional<WeaponState> carried = weapon.id == Slot::special ? weapon : special;
  if (carried && carried->model == Model::rpg && carried->ammo == 0) discard_special();
  dual_until = 0;
  offhand.reset();
  offhand_inventory.fill(std::nullopt);
  turns = {};
}

std::optional<FiredShot> ZrvActor::fire_carried(int tick) {
  const bool dual = dual_active(tick);
  if (dual) sync_offhand(tick);
  const std::optional<Hand> hand = ZrvRules::fire_hands(weapon, dual ? &*offhand : nullptr, turns, tick);
  if (!hand) return std::nullopt;
  lace_until = 0;
  next_shot_tick = weapon.next_fire_tick;
  shot_hand = *hand;
  return FiredShot{*hand == Hand::left ? *offhand : weapon, *hand, dual};
}

void ZrvActor::reset_inventory() {
  end_dual();
  for (const Slot slot : {Slot::sidearm, Slot::rifle, Slot::close})
    inventory[index(slot)] = ZrvRules::weapon(slot, loadout.model(slot), loadout.mag(slot));
  special.reset();
  if (weapon_slot == SPECIAL_SLOT) weapon_slot = RIFLE_SLOT;
  weapon = inventory[static_cast<std::size_t>(weapon_slot)];
}

void ZrvActor::apply_loadout(const std::optional<GameLoadout>& values, const ConsumableStock& consumables) {
  loadout = values.value_or(GameLoadout{});
  stock = within_caps(consumables);
  damage_mult = stock.hollow_points > 0 ? ZrvRules::HOLLOW_POINT_MULT : 1.0;
  if (stock.hollow_points > 0) used.hollow_points = 1;
  refill_life();
  reset_inventory();
}

void ZrvActor::refill_life() {
  brox_damage.clear();
  armor = ZrvRules::row(loadout.armor).points;
  for (std::size_t i = 0; i < CARRIED.size(); ++i) this->*CARRIED.at(i) = ZrvRules::THROWABLES.at(i).free;
  free_grenades = grenades;
  throwable = Throwable::grenade;
  count_grenades();
  medkits = std::max(0, stock.medkit - used.medkit);
  shoes_until = 0;
  lace_until = 0;
  end_dual();
}

void ZrvActor::count_grenades() {
  grenades = free_grenades + std::max(0, stock.grenade - used.grenade);
}

}  // namespace zrv
