#include "sim/match/replica.h"

#include <algorithm>

#include "sim/actor/cover.h"
#include "sim/heavy/spots.h"

namespace zrv {

namespace {

void apply_weapon(ZrvActor& actor, const ActorState& state) {
  const WeaponState fresh = ZrvRules::weapon(state.weapon_id, state.model, state.mag);
  WeaponState& held = actor.weapon;
  if (held.id != fresh.id || held.model != fresh.model || held.mag != fresh.mag) held = fresh;
  held.ammo = state.ammo;
  held.reload_until_tick = state.reload_until;
  actor.weapon_slot = state.weapon_slot;
  actor.shot_sequence = state.shot_sequence;
  actor.special.reset();
  if (state.rpg > 0 && state.weapon_id != Slot::special) actor.special = ZrvRules::weapon(Slot::special);
}

// Name, look and cosmetic identity keep what was received last.
void apply_looks(ZrvActor& actor, const ActorState& state, const ZrvCosmetics& catalogue) {
  actor.set_name_from_wire(state.name);
  actor.skin_view = state.skin ? catalogue.id_at(*state.skin) : "";
  actor.style_view = ZrvCosmetics::style_from_wire(state.skf);
  if (!state.cos.empty()) actor.set_look_cosmetics(catalogue.identity_from_wire(state.cos));
  if (const auto avatar = avatar_from_wire(state.avatar)) actor.set_avatar(*avatar);
}

}  // namespace

int Replica::apply(const Snapshot& snapshot, int local_actor_id) {
  int created = 0;
  apply_match(snapshot);
  match_.release_departed();
  for (const ZrvActor* actor : match_.actor_list())
    if (std::ranges::find(snapshot.actors, actor->actor_id, &ActorState::actor_id) == snapshot.actors.end())
      match_.remove_actor(actor->actor_id);
  for (const ActorState& state : snapshot.actors) {
    ZrvActor* actor = match_.get_actor(state.actor_id);
    const bool local = state.actor_id == local_actor_id;
    if (!actor) {
      actor = match_.spawn_view(state);
      created += actor != nullptr;
      if (actor && local) {
        actor->loadout = local_loadout;
        actor->reset_inventory();
      }
    }
    if (actor) apply_actor(*actor, state, snapshot.tick, local);
  }
  // The guns come last: they look at the fighters, who know by now which gun they hold.
  match_.combat.apply_view(snapshot.heavy, snapshot.tick);
  match_.combat.follow_gunners();
  return created;
}

void Replica::apply_match(const Snapshot& snapshot) {
  if (!snapshot.map.empty()) match_.set_map(snapshot.map, true);
  match_.match_id = snapshot.match_id;
  match_.mode = snapshot.mode;
  match_.tick = snapshot.tick;
  match_.phase = snapshot.phase;
  match_.active_ticks = snapshot.active_ticks;
  match_.red_score = snapshot.red_score;
  match_.blue_score = snapshot.blue_score;
  match_.zones = snapshot.zones;
  match_.snitch_until = snapshot.snitch;
  match_.grenade_view = snapshot.grenades;
  match_.fire_view = snapshot.fires;
  match_.powerups.taken_mask = snapshot.powerups;
  match_.environment_sim.apply_view(snapshot.environment);
  match_.hero_sim.apply_view(snapshot.heroes);
  match_.hero_sim.apply_authorizations(snapshot.hero_fallbacks);
  ZrvHeavy::show_ready_spots(match_.rpg_available_at, snapshot.rpg, snapshot.tick);
  match_.drivebys.clear();
  for (const DrivebyState& car : snapshot.drivebys)
    match_.drivebys.push_back(
        {.id = car.id,
         .team = car.team,
         .owner = car.owner,
         .side = ZrvModes::has_teams(snapshot.mode) ? Side(car.team) : Side::of_fighter(car.owner),
         .lane = car.lane,
         .direction = car.direction,
         .start_tick = car.start_tick,
         .end_tick = car.end_tick});
}

void Replica::apply_actor(ZrvActor& actor, const ActorState& state, int tick, bool local) {
  if (actor.alive() && state.health <= 0) actor.death_tick = tick;
  actor.health = state.health;
  actor.yaw = state.yaw;
  actor.pitch = state.pitch;
  apply_weapon(actor, state);
  actor.protection_until = state.protection_until;
  static_cast<Tally&>(actor) = state;
  match_.powerups.apply_actor_view(actor, state, tick);
  match_.combat.apply_actor_view(actor, state);
  apply_looks(actor, state, match_.content.cosmetics);
  if (state.equipped_cosmetic_id.empty())
    match_.presentation_tags.erase(state.player_id);
  else
    match_.presentation_tags[state.player_id] = state.equipped_cosmetic_id;
  if (local) return;
  actor.place(state.position, state.velocity, state.grounded);
  actor.life_id = state.life_id;
  actor.spawn_tick = state.spawn_tick;
  if (actor.homie_owner > 0) actor.expire_tick = ZrvRules::homies_leave(state.spawn_tick);
  actor.state_tick = state.tick;
  ZrvCover::read_wire(actor, state.cv);
}

}  // namespace zrv
