#include "tools/map_tool/floor_path.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "tools/map_tool/passage.h"

namespace zrv::map_tool {

namespace {

constexpr double TIGHT = 5.0;  // what a cell without room costs, in cells
constexpr double FAR = std::numeric_limits<double>::infinity();

std::size_t place_of(int index) {
  return static_cast<std::size_t>(index);
}

}  // namespace

FloorWays::FloorWays(const ZrvArena& arena, const Floor& floor)
    : arena_(arena), floor_(floor), steps_(floor.spots().size()) {
  for (std::array<int, SIDES>& sides : steps_) sides.fill(UNKNOWN);
  for (const Floor::Spot& spot : floor.spots())
    weights_.push_back((room(arena, spot.feet) > 0.0 ? 1.0 : TIGHT) * Floor::CELL);
}

int FloorWays::step(int at, int side) {
  constexpr std::array<Vec3, SIDES> WAYS{{{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}}};
  int& to = steps_[place_of(at)][place_of(side)];
  if (to != UNKNOWN) return to;
  const Vec3& feet = floor_.spots()[place_of(at)].feet;
  const Floor::Spot* next = floor_.at(feet + WAYS[place_of(side)] * Floor::CELL);
  // Down a ledge and not up again is no way.
  const bool leads = next && next->access == Floor::Access::walk && walks(arena_, feet, next->feet) &&
                     walks(arena_, next->feet, feet);
  return to = leads ? index_of(*next) : NONE;
}

void FloorWays::reach(int spot, int from, double cost) {
  costs_[place_of(spot)] = cost;
  before_[place_of(spot)] = from;
  open_.emplace_back(cost, spot);
  std::ranges::push_heap(open_, std::greater<>());
}

void FloorWays::go_out(const std::vector<Vec3>& starts, double limit) {
  costs_.assign(floor_.spots().size(), FAR);
  before_.assign(floor_.spots().size(), NONE);
  for (const Vec3& start : starts)
    if (const Floor::Spot* spot = floor_.at(start)) reach(index_of(*spot), index_of(*spot), 0.0);
  while (!open_.empty()) {
    std::ranges::pop_heap(open_, std::greater<>());
    const auto [cost, at] = open_.back();
    open_.pop_back();
    if (cost > costs_[place_of(at)]) continue;
    for (int side = 0; side < SIDES; ++side) {
      const int next = step(at, side);
      if (next == NONE) continue;
      const double total = cost + weights_[place_of(next)];
      if (total <= limit && total < costs_[place_of(next)]) reach(next, at, total);
    }
  }
}

double FloorWays::cost(const Vec3& goal) const {
  const Floor::Spot* spot = floor_.at(goal);
  return spot ? costs_[place_of(index_of(*spot))] : FAR;
}

std::vector<Vec3> FloorWays::path(const Vec3& goal) const {
  if (cost(goal) == FAR) return {};
  int at = index_of(*floor_.at(goal));
  std::vector<Vec3> path{floor_.spots()[place_of(at)].feet};
  for (; before_[place_of(at)] != at; at = before_[place_of(at)])
    path.push_back(floor_.spots()[place_of(before_[place_of(at)])].feet);
  std::ranges::reverse(path);
  return path;
}

std::vector<Vec3> floor_path(FloorWays& ways, const std::vector<Vec3>& starts,
                             const std::vector<Vec3>& goals) {
  ways.go_out(starts, FAR);
  const auto goal = std::ranges::min_element(goals, {}, [&](const Vec3& at) { return ways.cost(at); });
  return goal == goals.end() ? std::vector<Vec3>{} : ways.path(*goal);
}

}  // namespace zrv::map_tool
