// The way over the floor where no routes are known yet.
#pragma once

#include <array>
#include <utility>
#include <vector>

#include "tools/map_tool/floor.h"

namespace zrv::map_tool {

// Goes in steps of one cell, rather through the middle of open places than along walls and edges.
class FloorWays {
 public:
  FloorWays(const ZrvArena& arena, const Floor& floor);

  // Looks for the ways from the nearest of the starts to everywhere that costs no more than `limit`, in
  // metres.
  void go_out(const std::vector<Vec3>& starts, double limit);
  // Infinite when nobody gets there on foot.
  double cost(const Vec3& goal) const;
  std::vector<Vec3> path(const Vec3& goal) const;

 private:
  static constexpr int SIDES = 4;
  static constexpr int NONE = -1, UNKNOWN = -2;

  int index_of(const Floor::Spot& spot) const { return static_cast<int>(&spot - floor_.spots().data()); }
  int step(int at, int side);
  void reach(int spot, int from, double cost);

  const ZrvArena& arena_;
  const Floor& floor_;
  std::vector<std::array<int, SIDES>> steps_;  // to which spot one gets from each
  std::vector<double> weights_;                // what it costs to enter a spot
  std::vector<double> costs_;
  std::vector<int> before_;
  std::vector<std::pair<double, int>> open_;
};

// The cheapest of the ways from a start to a goal. Empty when nobody gets there on foot.
std::vector<Vec3> floor_path(FloorWays& ways, const std::vector<Vec3>& starts,
                             const std::vector<Vec3>& goals);

}  // namespace zrv::map_tool
