// Writes received snapshots into a match that nobody steps, so that views and HUD read it like any other.
#pragma once

#include "sim/match/match.h"

namespace zrv {

class Replica {
 public:
  explicit Replica(ZrvMatch& match) : match_(match) {}

  // What the player himself brought: snapshots don't tell the weight of his armour, which his prediction
  // needs, nor the guns that he doesn't hold.
  GameLoadout local_loadout;

  // Everything but the movement of the local fighter, whom his prediction reconciles; seen for the first time
  // he is placed at once. Answers how many fighters came with it.
  int apply(const Snapshot& snapshot, int local_actor_id);

 private:
  void apply_match(const Snapshot& snapshot);
  void apply_actor(ZrvActor& actor, const ActorState& state, int tick, bool local);

  ZrvMatch& match_;
};

}  // namespace zrv
