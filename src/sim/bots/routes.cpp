#include <algorithm>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double CHEST = 0.9;
constexpr std::size_t TRIED_NODES = 5;
constexpr double AT_GOAL = 0.4;
constexpr double LAST_STEP = 9.0;  // from the last node to a goal beside the graph

}  // namespace

bool ZrvBots::straight_way(const Vec3& from, const Vec3& to) const {
  constexpr double STREET = 0.3, KNEE = 0.45, STRIDE = 1.0, DROP = 0.5;
  const ZrvArena& arena = match_.arena;
  if (!arena.segment_clear(from, to)) return false;
  if (from.y < STREET && to.y < STREET) return arena.visible_between(from + UP * KNEE, to + UP * KNEE);
  const int strides = static_cast<int>(glm::distance(from, to) / STRIDE) + 1;
  for (int i = 1; i < strides; ++i) {
    const Vec3 at = from + (to - from) * (static_cast<double>(i) / strides);
    if (arena.visible_between(at + UP * CHEST, at - UP * DROP)) return false;
  }
  return std::abs(to.y - from.y) <= flat_distance(from, to) + DROP;
}

std::vector<Vec3> ZrvBots::plan_route(const Vec3& from, const Vec3& goal, int avoid_node,
                                      int goal_node) const {
  const RouteGraph& routes = map_->routes;
  const std::vector<RouteGraph::Near> near = routes.nearest_nodes(from, avoid_node);
  const auto end = near.begin() + static_cast<std::ptrdiff_t>(std::min(near.size(), TRIED_NODES));
  const auto start = std::find_if(near.begin(), end, [&](const RouteGraph::Near& candidate) {
    return match_.arena.segment_clear(from, routes.position(candidate.node));
  });
  if (start == end) return {};
  const bool entry = goal_node >= 0 && routes.has(goal_node);
  std::vector<Vec3> path = routes.path(start->node, entry ? goal_node : routes.closest(goal));
  if (path.empty()) return path;
  const Vec3 last = path.back();
  const double rest = glm::distance(last, goal);
  if (rest > AT_GOAL && (entry || (rest <= LAST_STEP && match_.arena.segment_clear(last, goal))))
    path.push_back(goal);
  return path;
}

}  // namespace zrv
