/*
 * Sends a fire engine along a map route to a burning area, lets its crew put the fire out and
 * drives it off again. A new fire comes in through consider_fire, which picks the route and the
 * stop; from then on step_truck goes through the phases, with drive moving the engine and arrive
 * setting out the crew. The engine and its crew have bodies in the collision world, which must be
 * removed together with their records.
 */
#include <algorithm>

#include "sim/hazards/environment.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr Vec3 TRUCK_SIZE{2.0, 2.5, 4.8};
// Larger than the body by 0.05 on each side and at each end, so the engine halts just before it
// touches something.
constexpr Vec3 TRAVEL_SIZE{2.1, 2.5, 4.9};
constexpr Vec3 TRUCK_MIDDLE{0.0, 1.3, 0.0};
constexpr double PERSON_RADIUS = 0.35;
constexpr double PERSON_HEIGHT = 1.8;
constexpr Vec3 PERSON_MIDDLE{0.0, PERSON_HEIGHT / 2, 0.0};
constexpr double PERSON_SPEED = 2.5;
constexpr double STEP_OUT = 1.6;
// Sweeps give the free share of the way, 1 for all of it; the small margin forgives rounding.
constexpr double CLEAR = 0.999;
constexpr int RESPONSE_TICKS = 900;
constexpr int HOSE_TICKS = 45;
constexpr int BOARD_TICKS = 20;

// Projects `to` onto the line and clamps the share to the ends. With a at x 0, b at x 10 and `to`
// at x 4, z 3, the share is 40 / 100 = 0.4 and the result x 4, z 0. A route of no length gives a,
// which avoids dividing by zero.
Vec3 nearest_on(const Vec3& a, const Vec3& b, const Vec3& to) {
  const Vec3 way = b - a;
  const double length = glm::dot(way, way);
  return length > 0.0 ? a + way * std::clamp(glm::dot(to - a, way) / length, 0.0, 1.0) : a;
}

// Lands exactly on the goal once it is within one step, so it neither overshoots nor divides by a
// distance of zero.
Vec3 toward(const Vec3& from, const Vec3& to, double step) {
  const double distance = glm::distance(from, to);
  return distance <= step ? to : from + (to - from) * (step / distance);
}

// Lengthwise along the axis that the route follows more.
bool route_clear(const CollisionWorld& collision, const MapEnvironment::Route& route) {
  const bool along_x = std::abs(route.b.x - route.a.x) > std::abs(route.b.z - route.a.z);
  return collision.sweep_box(TRUCK_SIZE, along_x ? PI / 2 : 0.0, route.a + TRUCK_MIDDLE,
                             route.b + TRUCK_MIDDLE, WORLD_LAYER) >= CLEAR;
}

}  // namespace

void ZrvEnvironmentSim::consider_fire(const ZrvFireSim::Area& area) {
  // The random draw comes last, so none is used up while an engine is out or the cooldown runs.
  if (truck || world.tick < next_dispatch || random_.real(0.0, 1.0) >= dispatch_chance) return;
  const MapEnvironment::Route* best = nullptr;
  Vec3 stop{0.0};
  double nearest = HOSE_RANGE;
  for (const MapEnvironment::Route& route : world.arena.map().environment.routes) {
    const Vec3 at = nearest_on(route.a, route.b, area.position);
    const double distance = glm::distance(at, area.position);
    // A later route must be strictly nearer, so the earlier one wins a tie. The test of `best`
    // lets in a first route at exactly HOSE_RANGE.
    if (distance > HOSE_RANGE || (best && distance >= nearest)) continue;
    if (!world.arena.visible_between(at + UP * 1.7, area.position + UP * 0.3)) continue;
    if (!route_clear(world.arena.world(), route)) continue;
    best = &route;
    stop = at;
    nearest = distance;
  }
  if (!best) return;
  // Set only once a route is found; a fire that no engine can reach doesn't hold back the next.
  next_dispatch = world.tick + COOLDOWN;
  // Comes in by the end closer to the stop and drives on through the other. With a at x 0, b at x
  // 40 and the stop at x 10, it enters at a and leaves by b.
  const bool from_a = glm::distance(best->a, stop) <= glm::distance(best->b, stop);
  const Vec3 entry = from_a ? best->a : best->b;
  const Vec3 exit = from_a ? best->b : best->a;
  // `until` covers the whole visit, not just the way in. Yaw 0 looks toward negative z: from z 0
  // to z -10 gives atan2(0, 10) = 0.
  truck = Truck{.position = entry,
                .entry = entry,
                .exit = exit,
                .stop = stop,
                .target = area.id,
                .since = world.tick,
                .until = world.tick + RESPONSE_TICKS,
                .yaw = std::atan2(entry.x - exit.x, entry.z - exit.z)};
  truck->body = add_truck_body(*truck);
}

BodyId ZrvEnvironmentSim::add_truck_body(const Truck& engine) {
  return world.arena.world().add({.shape = box_shape(TRUCK_SIZE),
                                  .centre = engine.position + TRUCK_MIDDLE,
                                  .axes = yaw_axes(engine.yaw),
                                  .layers = ENVIRONMENT_LAYER,
                                  .fixed = false,
                                  .environment_kind = EnvironmentKind::truck});
}

void ZrvEnvironmentSim::move_truck_body() {
  world.arena.world().move(truck->body, truck->position + TRUCK_MIDDLE, truck->yaw);
}

// Someone with no health gets a body too, without layers, so that each record has one to remove.
void ZrvEnvironmentSim::add_firefighter(int id, const Vec3& at, int health) {
  const BodyId body = world.arena.world().add({.shape = capsule_shape(PERSON_RADIUS, PERSON_HEIGHT),
                                               .centre = at + PERSON_MIDDLE,
                                               .layers = health > 0 ? ENVIRONMENT_LAYER : 0,
                                               .fixed = false,
                                               .environment_kind = EnvironmentKind::firefighter,
                                               .environment_id = id});
  firefighters.push_back({.id = id, .position = at, .health = health, .body = body});
}

void ZrvEnvironmentSim::remove_truck() {
  remove_firefighters();
  if (truck) world.arena.world().remove(truck->body);
  truck.reset();
}

void ZrvEnvironmentSim::remove_firefighters() {
  for (const Firefighter& person : firefighters) world.arena.world().remove(person.body);
  firefighters.clear();
}

// Restarts the clock of the phase but leaves `until` alone.
void ZrvEnvironmentSim::enter_phase(TruckPhase phase) {
  truck->phase = phase;
  truck->since = world.tick;
}

// Needs a truck. The deadline comes before everything else, so an engine that is held up for good
// still disappears, in whichever phase it is.
void ZrvEnvironmentSim::step_truck() {
  if (world.tick >= truck->until) {
    remove_truck();
    return;
  }
  const bool answering = truck->phase == TruckPhase::enter || truck->phase == TruckPhase::extinguish;
  // The fire may burn out or be pushed out of the list meanwhile. The check stands before in_phase
  // is worked out, so that boarding counts from 0. An engine still on its way turns to boarding
  // with no crew and then leaves from where it is.
  if (answering && !world.fire_sim.area(truck->target)) enter_phase(TruckPhase::board);
  const int in_phase = world.tick - truck->since;
  switch (truck->phase) {
    case TruckPhase::enter:
      if (drive(truck->stop)) arrive();
      break;
    case TruckPhase::leave:
      if (drive(truck->exit)) remove_truck();
      break;
    case TruckPhase::extinguish:
      // Also true of an empty crew: if nobody found room to step out, the fire is left burning.
      if (std::ranges::none_of(firefighters, [](const Firefighter& f) { return f.health > 0; })) {
        enter_phase(TruckPhase::board);
      } else if (in_phase >= HOSE_TICKS) {
        world.fire_sim.put_out(truck->target);
        enter_phase(TruckPhase::board);
      }
      break;
    case TruckPhase::board:
      for (Firefighter& person : firefighters) {
        if (person.health <= 0) continue;
        person.position = toward(person.position, truck->position, PERSON_SPEED / ZrvRules::HZ);
        world.arena.world().move(person.body, person.position + PERSON_MIDDLE);
      }
      // Boarding goes by the clock, not by who has reached the engine. The crew must be gone
      // before it leaves, as their bodies would block the drive.
      if (in_phase < BOARD_TICKS) break;
      remove_firefighters();
      enter_phase(TruckPhase::leave);
      break;
  }
}

// One tick on the way; true on arrival. Whoever stands in the way holds it up.
bool ZrvEnvironmentSim::drive(const Vec3& destination) {
  const Vec3 next = toward(truck->position, destination, SPEED / ZrvRules::HZ);
  // The engine's own body is left out, since the sweep starts inside it.
  const double free = world.arena.world().sweep_box(
      TRAVEL_SIZE, truck->yaw, truck->position + TRUCK_MIDDLE, next + TRUCK_MIDDLE,
      WORLD_LAYER | FIGHTER_LAYER | ENVIRONMENT_LAYER, {&truck->body, 1});
  // A step is taken whole or not at all; the engine tries again on the next tick.
  if (free < CLEAR) return false;
  truck->position = next;
  move_truck_body();
  return glm::distance(next, destination) < 0.01;
}

void ZrvEnvironmentSim::arrive() {
  enter_phase(TruckPhase::extinguish);
  // One on each side. The engine is 2.0 wide, so 1.6 from its middle with a radius of 0.35 leaves
  // a gap of 0.25.
  for (const double side : {-STEP_OUT, STEP_OUT}) {
    const Vec3 at = truck->position + turned({side, 0.0, 0.0}, truck->yaw);
    // Half the height is 0.9; the extra 0.05 keeps the ground itself from counting as an obstacle.
    if (world.arena.world().capsule_overlaps(PERSON_RADIUS, PERSON_HEIGHT, at + UP * 0.95, WORLD_LAYER))
      continue;
    add_firefighter(next_firefighter_++, at, 100);
  }
}

void ZrvEnvironmentSim::damage_firefighter(int id, int amount, ZrvActor* owner, Cause cause) {
  const auto person = std::ranges::find(firefighters, id, &Firefighter::id);
  // Someone already down is passed over, so a defeat counts and pays only once.
  if (amount <= 0 || person == firefighters.end() || person->health <= 0) return;
  person->health = std::max(0, person->health - amount);
  if (person->health > 0) return;
  // The body only loses its layers here; remove_firefighters takes it away later.
  world.arena.world().set_layers(person->body, 0);
  if (!owner || owner->is_bot || !points_eligible(cause)) return;
  ++owner->firefighter_defeats;
  world.emit(BroxPointsEvent{owner->actor_id, world.content.brox_rewards.firefighter, id});
}

}  // namespace zrv
