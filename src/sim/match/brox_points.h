// Keeps count of the deeds that are rewarded after the match.
#pragma once

#include "sim/rules/brox_rewards.h"
#include "sim/rules/cause.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

namespace ZrvBroxPoints {

// Whether an attack counts: two fighters of their own, hostile, and a cause that a player has in his hands.
bool direct(const ZrvMatch& world, const ZrvActor* attacker, const ZrvActor& target, Cause cause);
void damage(const ZrvMatch& world, ZrvActor& target, const ZrvActor* attacker, Cause cause);
void defeated(ZrvMatch& world, ZrvActor& target, ZrvActor* attacker, Cause cause);
BroxStats stats(const ZrvActor& actor);

}  // namespace ZrvBroxPoints
}  // namespace zrv
