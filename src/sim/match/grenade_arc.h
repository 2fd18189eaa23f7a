// How thrown things fly, bounce and roll: the match moves them with it, and the aim preview draws with it.
#pragma once

#include <span>

#include "sim/collide/world.h"
#include "sim/rules/constants.h"

namespace zrv::ZrvGrenadeArc {

inline constexpr double GRAVITY = ZrvRules::GRAVITY;
inline constexpr double HZ = ZrvRules::HZ;
inline constexpr double RESTITUTION = 0.38;
inline constexpr double TANGENT_KEEP = 0.72;
inline constexpr double ROLL_FRICTION = 0.9;
inline constexpr double REST_SPEED = 0.25;
inline constexpr double ROLL_START = 1.4;
inline constexpr double RADIUS = 0.06;
inline constexpr double THROW_SPEED = ZrvRules::GRENADE_THROW_SPEED;
inline constexpr double LOFT = 0.18;
inline constexpr double HAND_UP = 1.5;
inline constexpr double HAND_UP_CROUCHED = 1.05;
inline constexpr double HAND_RIGHT = 0.28;
inline constexpr double HAND_AHEAD = 0.32;

struct Flight {
  Vec3 position{0.0};
  Vec3 velocity{0.0};
  bool rolling = false;
};

Vec3 hand(const Vec3& feet, double yaw, bool crouched);
Vec3 launch(double yaw, double pitch, const Vec3& carrier_velocity);
Vec3 reflect(const Vec3& velocity, const Vec3& normal);
// One tick; true when it touched something.
bool step(Flight& flight, const CollisionWorld& world);
// Writes every `stride`-th place into `out` and returns how many it wrote.
int trace(const Vec3& origin, const Vec3& velocity, int ticks, int stride, const CollisionWorld& world,
          std::span<Vec3> out, bool stop_on_impact = false);

}  // namespace zrv::ZrvGrenadeArc
