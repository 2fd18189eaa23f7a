/*
 * Moves a thrown thing one tick at a time, either flying or rolling. Both ways go through
 * `advance`, which stops at the first surface and turns the velocity; `step` then decides whether
 * the thing starts to roll or leaves the floor again. `trace` runs the same steps on a flight of
 * its own, so the path it draws follows the same rules.
 */
#include "sim/match/grenade_arc.h"

#include <algorithm>

namespace zrv::ZrvGrenadeArc {

namespace {

constexpr double FLOOR_NORMAL = 0.7;
constexpr double PROBE_UP = 0.05;
constexpr double PROBE_DOWN = 0.25;
constexpr int ROLLING_POINTS = 6;

// Moves on to the next place, or to the surface that lies before it.
bool advance(Flight& flight, const CollisionWorld& world, Vec3* normal) {
  const Vec3 next = flight.position + flight.velocity / HZ;
  const auto hit = world.ray(flight.position, next, SHOT_MASK);
  // Rests one radius off the surface, so the next ray does not begin inside it. What was left of
  // this tick's way is dropped.
  flight.position = hit ? hit->point + hit->normal * RADIUS : next;
  if (!hit) return false;
  flight.velocity = reflect(flight.velocity, hit->normal);
  *normal = hit->normal;
  return true;
}

void roll_on_floor(Flight& flight, const CollisionWorld& world) {
  // Looks from 0.05 above the centre to 0.25 below. A floor there sets the height, 2.06 over a
  // floor at 2; without one the thing falls again from the next tick.
  const auto floor = world.ray(flight.position + UP * PROBE_UP, flight.position - UP * PROBE_DOWN, SHOT_MASK);
  flight.rolling = floor.has_value();
  if (floor) flight.position.y = floor->point.y + RADIUS;
  if (std::hypot(flight.velocity.x, flight.velocity.z) < REST_SPEED) flight.velocity = Vec3{0.0};
}

}  // namespace

Vec3 hand(const Vec3& feet, double yaw, bool crouched) {
  return feet + UP * (crouched ? HAND_UP_CROUCHED : HAND_UP) + turned({HAND_RIGHT, 0.0, -HAND_AHEAD}, yaw);
}

Vec3 launch(double yaw, double pitch, const Vec3& carrier_velocity) {
  // Aims a little above the line of sight, with the sum kept short of straight up: a pitch of 1.4
  // would make 1.58 and is held at 1.45.
  return aim_direction(yaw, std::clamp(pitch + LOFT, -1.4, 1.45)) * THROW_SPEED + carrier_velocity * 0.5;
}

// `normal` must have length one. Landing on a level floor with (10, -5, 0) gives (7.2, 1.9, 0):
// 0.72 of the speed along the floor and 0.38 of the speed into it, turned round.
Vec3 reflect(const Vec3& velocity, const Vec3& normal) {
  const Vec3 into = normal * glm::dot(velocity, normal);
  return (velocity - into) * TANGENT_KEEP - into * RESTITUTION;
}

bool step(Flight& flight, const CollisionWorld& world) {
  Vec3 normal{0.0};
  if (flight.rolling) {
    flight.velocity = {flight.velocity.x * ROLL_FRICTION, 0.0, flight.velocity.z * ROLL_FRICTION};
    const bool touched = advance(flight, world, &normal);
    roll_on_floor(flight, world);
    return touched;
  }
  flight.velocity.y += GRAVITY / HZ;
  const bool touched = advance(flight, world, &normal);
  // The velocity has already been turned here, so this asks how high it would bounce. Hitting
  // level floor at 3 leaves 1.14 and starts a roll; 4 leaves 1.52 and bounces on.
  if (touched && normal.y > FLOOR_NORMAL && flight.velocity.y < ROLL_START) {
    flight.velocity.y = 0.0;
    flight.rolling = true;
  }
  return touched;
}

int trace(const Vec3& origin, const Vec3& velocity, int ticks, int stride, const CollisionWorld& world,
          std::span<Vec3> out, bool stop_on_impact) {
  Flight flight{origin, velocity};
  std::size_t written = 0;
  int rolling = 0;
  for (int i = 1; i <= ticks; ++i) {
    if (step(flight, world) && stop_on_impact) break;
    if (i % stride == 0 && written < out.size()) out[written++] = flight.position;
    if (!flight.rolling) continue;
    // Ends the path at the seventh rolling tick, or once the speed is below 0.01.
    if (++rolling > ROLLING_POINTS || glm::dot(flight.velocity, flight.velocity) < 0.0001) break;
  }
  // Adds the place where the path ended if there is room: 10 ticks with a stride of 4 give the
  // places at 4, 8 and 10.
  if (written < out.size()) out[written++] = flight.position;
  return static_cast<int>(written);
}

}  // namespace zrv::ZrvGrenadeArc
