// How cover pulls a fighter in, holds and protects him: the same for players, bots and homies.
#pragma once

#include "sim/actor/actor.h"
#include "sim/map/cover_map.h"
#include "sim/rules/cause.h"

namespace zrv::ZrvCover {

inline constexpr double SNAP_RADIUS = 0.9;
inline constexpr double ENTER_PUSH = 0.8;
inline constexpr double HOLD_RADIUS = 1.6;
inline constexpr double LEAN = 0.75;
inline constexpr double GLIDE = 0.35;
inline constexpr int REENTRY_TICKS = 12;
inline constexpr double LOW_HIDDEN_SCALE = 0.35;
inline constexpr double HIGH_HIDDEN_SCALE = 0.25;

// The motion to use in place of the wished one; takes the fighter into and out of cover on the way.
Vec3 steer(ZrvActor& actor, const Command& command, const Vec3& motion, int tick);
// +1 leans left, -1 right.
int peek_side(const ZrvCoverMap& cover, int i, double yaw);
// The share of damage from `from` that reaches the fighter.
double damage_scale(const ZrvActor& target, const Vec3& from, Cause cause);

// The held point and the peek as one whole number, 2 to 513; 0 for a free fighter.
int write_wire(const ZrvActor& actor);
void read_wire(ZrvActor& actor, int value);
inline bool valid_wire(std::int64_t value) {
  return value >= 2 && value <= 513;
}

}  // namespace zrv::ZrvCover
