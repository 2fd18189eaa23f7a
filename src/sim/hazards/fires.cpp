/*
 * Keeps a short list of burning areas and hurts what stands in them at fixed intervals. A call to
 * ignite sets a fire on the ground and offers it to the fire engine; step drops the fires that are
 * over and pulses those that are due. A pulse can light further fires through the barrels, so the
 * list may change while step is still at work.
 */
#include "sim/hazards/fires.h"

#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double SEARCH_UP = 0.12;
constexpr double SEARCH_DOWN = 8.0;
constexpr double STEEPEST = 0.5;  // upward part of the ground's normal
constexpr double LIFT = 0.035;
constexpr double FLAME_HEIGHT = 1.6;
constexpr int OWN_DAMAGE = ZrvFireSim::DAMAGE / 2;

}  // namespace

void ZrvFireSim::ignite(const Vec3& at, int owner, Side side) {
  // Starting a little above finds the ground even when the point lies right on it. With no ground
  // within SEARCH_DOWN, or only a steep face, nothing is lit.
  const auto ground = world.arena.world().ray(at + UP * SEARCH_UP, at - UP * SEARCH_DOWN, WORLD_LAYER);
  if (!ground || ground->normal.y < STEEPEST) return;
  if (areas.size() >= MAX_AREAS) areas.erase(areas.begin());
  const Area area{.id = next_id_++,
                  .position = ground->point + UP * LIFT,
                  .owner = owner,
                  .side = side,
                  .until = world.tick + DURATION,
                  .next_damage = world.tick + INTERVAL};
  areas.push_back(area);
  world.environment_sim.consider_fire(area);
}

// The pointer leads into `areas`, so it holds only until the list next changes.
const ZrvFireSim::Area* ZrvFireSim::area(int id) const {
  const auto found = std::ranges::find(areas, id, &Area::id);
  return found == areas.end() ? nullptr : &*found;
}

void ZrvFireSim::put_out(int id) {
  std::erase_if(areas, [&](const Area& area) { return area.id == id; });
}

void ZrvFireSim::step() {
  // Expiry goes first: a fire lit at tick 0 and stepped each tick pulses at 15, 30 and so on to
  // 285, which is 19 times, and not at 300.
  std::erase_if(areas, [&](const Area& area) { return world.tick >= area.until; });
  // A pulse may blow up a barrel, whose fire may push the oldest out of the list.
  std::array<Area, MAX_AREAS> due;
  std::size_t count = 0;
  for (Area& area : areas) {
    if (world.tick < area.next_damage) continue;
    area.next_damage = world.tick + INTERVAL;
    due[count++] = area;
  }
  // Skips a fire that an earlier pulse in this same step has pushed out.
  for (std::size_t i = 0; i < count; ++i)
    if (area(due[i].id)) pulse(due[i]);
}

void ZrvFireSim::pulse(const Area& area) {
  world.environment_sim.burn(area, DAMAGE);
  ZrvActor* owner = world.get_actor(area.owner);
  for (ZrvActor* actor : world.actor_list()) {
    if (!actor->alive() || actor->protection_until > world.tick) continue;
    // Fighters on the side that lit the fire are spared, except the one who lit it, who takes
    // half: 6 in place of 12.
    if (actor != owner && world.side(*actor) == area.side) continue;
    const Vec3& feet = actor->position();
    if (std::abs(feet.y - area.position.y) > FLAME_HEIGHT || flat_distance(feet, area.position) > RADIUS)
      continue;
    if (!world.arena.visible_between(area.position + UP * 0.2, feet + UP * 0.9)) continue;
    world.apply_damage(*actor, actor == owner ? OWN_DAMAGE : DAMAGE, owner, Cause::molotov);
  }
}

std::vector<FireAreaView> ZrvFireSim::snapshot() const {
  std::vector<FireAreaView> views;
  for (const Area& area : areas)
    views.push_back(
        {.id = area.id, .p = snap_centi(area.position), .t = area.until, .o = area.owner, .s = area.side});
  return views;
}

std::vector<FireAreaView> ZrvFireSim::burning() const {
  // A match with no areas of its own falls back on the fires it was sent. Both kinds are then cut
  // off at the same tick at which step would drop them.
  std::vector<FireAreaView> fires = areas.empty() ? world.fire_view : snapshot();
  std::erase_if(fires, [this](const FireAreaView& fire) { return fire.t <= world.tick; });
  return fires;
}

}  // namespace zrv
