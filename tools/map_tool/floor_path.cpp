#include "tools/map_tool/floor_path.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <utility>

#include "tools/map_tool/passage.h"

namespace zrv::map_tool {

namespace {

constexpr double TIGHT = 5.0;  // what a cell without room costs, in cells

class Search {
 public:
  Search(const ZrvArena& arena, const Floor& floor)
      : arena_(arena),
        floor_(floor),
        costs_(floor.spots().size(), std::numeric_limits<double>::infinity()),
        before_(floor.spots().size()) {}

  std::vector<Vec3> find(const std::vector<Vec3>& starts, const std::vector<Vec3>& goals) {
    std::vector<bool> is_goal(costs_.size());
    for (const Vec3& goal : goals)
      if (const Floor::Spot* spot = floor_.at(goal)) is_goal[index_of(*spot)] = true;
    for (const Vec3& start : starts)
      if (const Floor::Spot* spot = floor_.at(start)) reach(index_of(*spot), index_of(*spot), 0.0);
    while (!open_.empty()) {
      std::ranges::pop_heap(open_, std::greater<>());
      const auto [cost, at] = open_.back();
      open_.pop_back();
      if (is_goal[at]) return path_to(at);
      if (cost == costs_[at]) go_on(at);
    }
    return {};
  }

 private:
  std::size_t index_of(const Floor::Spot& spot) const {
    return static_cast<std::size_t>(&spot - floor_.spots().data());
  }

  void reach(std::size_t spot, std::size_t from, double cost) {
    costs_[spot] = cost;
    before_[spot] = from;
    open_.emplace_back(cost, spot);
    std::ranges::push_heap(open_, std::greater<>());
  }

  void go_on(std::size_t at) {
    const Vec3& feet = floor_.spots()[at].feet;
    for (const Vec3& side : {Vec3{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}}) {
      const Floor::Spot* next = floor_.at(feet + side * Floor::CELL);
      if (!next || next->access != Floor::Access::walk) continue;
      const double cost = costs_[at] + (room(arena_, next->feet) > 0.0 ? 1.0 : TIGHT);
      // Down a ledge and not up again is no way.
      if (cost < costs_[index_of(*next)] && walks(arena_, feet, next->feet) &&
          walks(arena_, next->feet, feet))
        reach(index_of(*next), at, cost);
    }
  }

  std::vector<Vec3> path_to(std::size_t at) const {
    std::vector<Vec3> path{floor_.spots()[at].feet};
    for (; before_[at] != at; at = before_[at]) path.push_back(floor_.spots()[before_[at]].feet);
    std::ranges::reverse(path);
    return path;
  }

  const ZrvArena& arena_;
  const Floor& floor_;
  std::vector<double> costs_;
  std::vector<std::size_t> before_;
  std::vector<std::pair<double, std::size_t>> open_;
};

}  // namespace

std::vector<Vec3> floor_path(const ZrvArena& arena, const Floor& floor, const std::vector<Vec3>& starts,
                             const std::vector<Vec3>& goals) {
  return Search(arena, floor).find(starts, goals);
}

}  // namespace zrv::map_tool
