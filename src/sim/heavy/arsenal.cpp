/*
 * Gives a fighter any gun, vest or mounted gun by its text id, without a spot on the map. The id
 * is tried as a mounted gun, then as armour, then as a weapon model; an unknown one changes
 * nothing and returns false.
 */
#include <algorithm>

#include "sim/heavy/combat.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

void give_model(ZrvActor& actor, Model model) {
  const Slot slot = ZrvRules::row(model).slot;
  GameLoadout& loadout = actor.loadout;
  (slot == Slot::sidearm ? loadout.sidearm : slot == Slot::rifle ? loadout.rifle : loadout.close) = model;
  WeaponState& stored = actor.inventory[static_cast<std::size_t>(slot)];
  stored = ZrvRules::weapon(slot, model, loadout.mag(slot));
  // The gun in the hand is a copy of its own, so without this the old one would stay there until
  // the next switch.
  if (actor.weapon.id == slot) actor.weapon = stored;
}

}  // namespace

bool ZrvCombatSim::spawn_mounted(ZrvActor& actor) {
  // Must come before the removal below, which may take the very gun that the fighter sits at.
  if (actor.mounted >= 0) dismount(actor);
  const auto spawned = [](const Turret& turret) { return turret.spawned; };
  if (std::ranges::count_if(turrets, spawned) >= ZrvHeavy::MAX_SPAWNED_TURRETS)
    remove_turret(static_cast<int>(std::ranges::find_if(turrets, spawned) - turrets.begin()));
  // The seat lies SEAT_BACK behind a gun, so a gun put that far ahead has its seat where the
  // fighter stands.
  return mount(actor,
               add_turret(actor.position() + forward(actor.yaw) * ZrvHeavy::SEAT_BACK, actor.yaw, true));
}

bool ZrvCombatSim::spawn_weapon(std::string_view id, ZrvActor* actor) {
  if (world.server || !actor || !actor->alive()) return false;
  if (id == "mounted_mg") return spawn_mounted(*actor);
  if (const auto vest = from_text<Armor>(id); vest && *vest != Armor::none) {
    // The loadout goes first, because armor_cap reads it.
    actor->loadout.armor = *vest;
    actor->armor = ZrvHeavy::armor_cap(*actor);
    return true;
  }
  const auto model = from_text<Model>(id);
  if (!model || *model == Model::none) return false;
  if (*model == Model::belt_mg) {
    if (actor->mounted >= 0) dismount(*actor);
    // Takes back the old bonus, so that give_belt grants it afresh instead of returning early.
    drop_belt(*actor, false);
    give_belt(*actor, ZrvRules::weapon(Slot::special, Model::belt_mg));
    emit(HeavyEvent::Action::belt, actor, -1);
  } else if (*model == Model::rpg) {
    drop_belt(*actor, false);
    actor->discard_special();
    actor->special = ZrvRules::weapon(Slot::special, Model::rpg);
    actor->select_weapon(SPECIAL_SLOT, world.tick);
    world.emit(
        PickupEvent{.item = PickupEvent::Item::rpg, .actor_id = actor->actor_id, .from_arsenal = true});
  } else {
    give_model(*actor, *model);
  }
  return true;
}

}  // namespace zrv
