#include <algorithm>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr std::size_t TRIED = 5;
constexpr double AT_GOAL = 0.4;
constexpr double LAST_STEP = 9.0;  // from the last node to a goal beside the graph

}  // namespace

bool ZrvBots::straight_way(const Vec3& from, const Vec3& to) const {
  constexpr double STEPS = 3.0, STREET = 0.3, KNEE = 0.45, STRIDE = 0.6, STEP = 0.2, DROP = 0.5;
  const ZrvArena& arena = match_.arena;
  const bool clear = glm::distance(from, to) < STEPS
                         ? arena.visible_between(from + UP * ZrvArena::CHEST, to + UP * ZrvArena::CHEST)
                         : arena.segment_clear(from, to);
  if (!clear) return false;
  if (from.y < STREET && to.y < STREET) return arena.visible_between(from + UP * KNEE, to + UP * KNEE);
  const int strides = static_cast<int>(glm::distance(from, to) / STRIDE) + 1;
  for (int i = 1; i < strides; ++i) {
    const Vec3 at = from + (to - from) * (static_cast<double>(i) / strides);
    const bool ledge = !arena.visible_between(at + UP * ZrvArena::CHEST, at + UP * STEP);
    if (ledge || arena.visible_between(at + UP * STEP, at - UP * DROP)) return false;
  }
  return std::abs(to.y - from.y) <= flat_distance(from, to) + DROP;
}

// Of the points of the graph around a place the first in the given order that he can walk to, else the
// first with nothing in between, else -1.
int ZrvBots::reachable(const Vec3& place, std::span<const RouteGraph::Near> nodes) const {
  int seen = -1;
  for (const RouteGraph::Near& near : nodes) {
    const Vec3& node = map_->routes.position(near.node);
    if (straight_way(place, node)) return near.node;
    if (seen < 0 && match_.arena.segment_clear(place, node)) seen = near.node;
  }
  return seen;
}

std::vector<Vec3> ZrvBots::plan_route(const Vec3& from, const Vec3& goal, int avoid_node,
                                      int goal_node) const {
  const RouteGraph& routes = map_->routes;
  const auto nearest = [&](const Vec3& place, int avoided) {
    std::vector<RouteGraph::Near> nodes = routes.nearest_nodes(place, avoided);
    nodes.resize(std::min(nodes.size(), TRIED));
    return nodes;
  };
  const bool entry = goal_node >= 0 && routes.has(goal_node);
  // The nearest point may lie behind a wall from the goal.
  if (!entry) goal_node = reachable(goal, nearest(goal, -1));
  if (goal_node < 0) goal_node = routes.closest(goal);

  // Where the whole way is shortest: who started with the nearest point would often turn back first.
  std::vector<RouteGraph::Near> starts = nearest(from, avoid_node);
  std::ranges::sort(starts, {}, [&](const RouteGraph::Near& near) {
    return std::sqrt(near.distance_squared) + routes.length(near.node, goal_node);
  });
  const int start = reachable(from, starts);
  if (start < 0) return {};
  std::vector<Vec3> path = routes.path(start, goal_node);
  if (path.empty()) return path;
  const Vec3 last = path.back();
  const double rest = glm::distance(last, goal);
  if (rest > AT_GOAL && (entry || (rest <= LAST_STEP && match_.arena.segment_clear(last, goal))))
    path.push_back(goal);
  return path;
}

}  // namespace zrv
