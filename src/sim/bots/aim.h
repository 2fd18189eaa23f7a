// The arithmetic of a bot's hands: pure numbers, apart from who aims at whom.
#pragma once

#include "base/math.h"

namespace zrv::BotAim {

// The yaw that looks along a level direction.
inline double yaw_along(const Vec3& way) {
  return std::atan2(-way.x, -way.z);
}
// How far off the aim may be for a shot: what 0.9 m look like at that distance, within bounds.
double gate(double distance);
// The pitch that throws a grenade to a place so far away and so much higher.
double lob_pitch(double flat, double rise);
// How far the hand turns in this tick of the `difference` that is left: most of a small one, never more than
// `fastest`.
double turn_step(double difference, double fastest, double share);

}  // namespace zrv::BotAim
