// Burning ground: lit by molotovs and barrels, burns fighters, barrels and firefighters.
#pragma once

#include <vector>

#include "sim/rules/side.h"
#include "sim/wire/snapshot.h"

namespace zrv {

class ZrvMatch;

class ZrvFireSim {
 public:
  static constexpr int MAX_AREAS = 16;
  static constexpr int DURATION = 300;
  static constexpr double RADIUS = 3.0;
  static constexpr int INTERVAL = 15;
  static constexpr int DAMAGE = 12;

  struct Area {
    int id = 0;
    Vec3 position{0.0};
    int owner = 0;
    Side side;
    int until = 0;
    int next_damage = 0;
  };

  explicit ZrvFireSim(ZrvMatch& match) : world(match) {}

  ZrvMatch& world;
  std::vector<Area> areas;  // oldest first

  void ignite(const Vec3& at, int owner, Side side);
  void put_out(int id);
  const Area* area(int id) const;
  void step();
  std::vector<FireAreaView> snapshot() const;
  // What is seen burning, on clients too.
  std::vector<FireAreaView> burning() const;

 private:
  void pulse(const Area& area);
  int next_id_ = 1;
};

}  // namespace zrv
