// Points that kills, assists and defeated firefighters are worth outside the match.
#pragma once

#include "sim/rules/cause.h"

namespace zrv {

class Resources;
class ZrvActor;
class ZrvMatch;

struct BroxRewards {
  // Clients accept this very value only, so another one in the file is refused and logged.
  static constexpr int FIREFIGHTER = 250;

  int kill = 0;
  int assist = 0;
  int capture = 0;
  int firefighter = FIREFIGHTER;

  static BroxRewards load(const Resources& resources);
};

struct BroxStats {
  int eligible_kills = 0;
  int assists = 0;
  int firefighters = 0;

  bool operator==(const BroxStats&) const = default;
};

namespace ZrvBroxPoints {

// Whether an attack counts: two fighters of their own, hostile, and a cause that a player has in his hands.
bool direct(const ZrvMatch& world, const ZrvActor* attacker, const ZrvActor& target, Cause cause);
void damage(const ZrvMatch& world, ZrvActor& target, const ZrvActor* attacker, Cause cause);
void defeated(ZrvMatch& world, ZrvActor& target, ZrvActor* attacker, Cause cause);
BroxStats stats(const ZrvActor& actor);

}  // namespace ZrvBroxPoints
}  // namespace zrv
