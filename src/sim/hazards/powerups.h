// Running shoes and dual wield: four spots a map, each taken once a match.
#pragma once

#include <vector>

#include "sim/map/map_data.h"
#include "sim/wire/snapshot.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

class ZrvPowerupSim {
 public:
  static constexpr int DURATION_TICKS = 1800;
  static constexpr int LACE_TICKS = 45;
  static constexpr double SHOES_SPEED = 1.25;
  static constexpr double RANGE = 1.3;

  explicit ZrvPowerupSim(ZrvMatch& match) : world(match) {}

  ZrvMatch& world;
  std::vector<PowerupSpot> spots;
  int taken_mask = 0;

  void build();
  bool check_actor(ZrvActor& fighter);
  void step();
  void apply_actor_view(ZrvActor& fighter, const ActorState& state, int tick);
};

}  // namespace zrv
