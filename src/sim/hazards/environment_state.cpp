/*
 * Turns barrels, the truck and its crew into a state to send, and rebuilds them from such a state.
 * Barrels are matched by index, so both ends must have built the same list in the same order.
 * Applying a view also updates the collision world, so that bodies agree with the records.
 */
#include <algorithm>

#include "sim/hazards/environment.h"
#include "sim/match/match.h"

namespace zrv {

EnvironmentState ZrvEnvironmentSim::snapshot() const {
  EnvironmentState state;
  for (const Barrel& barrel : barrels) state.barrels.push_back({barrel.health, barrel.fuse});
  if (!truck) return state;
  state.truck = EnvironmentState::Truck{.p = snap_milli(truck->position),
                                        .yaw = sent_yaw(truck->yaw),
                                        .phase = truck->phase,
                                        .until = truck->until,
                                        .target = truck->target};
  for (const Firefighter& person : firefighters)
    state.truck->people.push_back({person.id, snap_milli(person.position), person.health});
  return state;
}

void ZrvEnvironmentSim::apply_view(const EnvironmentState& state) {
  CollisionWorld& collision = world.arena.world();
  for (std::size_t i = 0; i < std::min(barrels.size(), state.barrels.size()); ++i) {
    Barrel& barrel = barrels[i];
    barrel.health = state.barrels[i].health;
    barrel.fuse = state.barrels[i].fuse;
    barrel.exploded = barrel.health == 0;
    // Without layers a spent barrel no longer meets sweeps and rays, yet its body stays and can
    // get its layer back from a later view.
    collision.set_layers(barrel.body, barrel.exploded ? 0 : ENVIRONMENT_LAYER);
  }
  if (!state.truck) {
    remove_truck();
    return;
  }
  // Clients aren't told the route and when the phase began.
  const BodyId body = truck ? truck->body : BodyId::none;
  // The whole record is replaced, so the body's handle has to be carried over, or the body would
  // stay in the world with nothing to remove it by.
  truck = Truck{.position = state.truck->p,
                .target = state.truck->target,
                .phase = state.truck->phase,
                .until = state.truck->until,
                .yaw = state.truck->yaw,
                .body = body};
  if (body == BodyId::none)
    truck->body = add_truck_body(*truck);
  else
    move_truck_body();
  // The crew is built anew on each view, which also drops whoever is no longer listed.
  remove_firefighters();
  for (const auto& person : state.truck->people) add_firefighter(person.id, person.p, person.health);
}

}  // namespace zrv
