#include <algorithm>
#include <type_traits>
#include <utility>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double AT_GOAL = 0.4;
constexpr double LAST_STEP = 9.0;  // from the last node to a goal beside the graph
constexpr double ANKLE = 0.15;
constexpr double DROP = 0.55;  // what somebody steps down without a thought

// The nearest few points of the graph, those with the lowest rank first.
template <class Rank>
std::vector<int> ranked_nodes(const RouteGraph& routes, const Vec3& place, int avoided, Rank&& rank) {
  using Ranked = std::pair<std::invoke_result_t<Rank, const RouteGraph::Near&>, int>;
  std::vector<Ranked> ranked;
  for (const RouteGraph::Near& near : routes.nearest_nodes(place, avoided, RouteGraph::TRIED))
    ranked.emplace_back(rank(near), near.node);
  std::ranges::stable_sort(ranked, {}, &Ranked::first);
  std::vector<int> nodes;
  for (const Ranked& one : ranked) nodes.push_back(one.second);
  return nodes;
}

std::optional<RayHit> floor_below(const ZrvArena& arena, const Vec3& feet) {
  return arena.world().ray(feet + UP * ZrvArena::CHEST, feet - UP * DROP, WORLD_LAYER);
}

// Whether feet get from one piece of floor up to the next. Two slopes may meet in between, as long as they
// form no step.
bool steps_up(const ZrvArena& arena, RayHit from, RayHit to) {
  constexpr double STEP = 0.12, EDGE = 0.03;
  while (from.normal != to.normal && flat_distance(from.point, to.point) > EDGE) {
    const auto middle = floor_below(arena, (from.point + to.point) / 2.0);
    if (!middle) return false;
    (middle->normal == to.normal ? to : from) = *middle;
  }
  // The step is what the next floor lies above its own slope, drawn on from where the feet are.
  return glm::dot(to.point - from.point, to.normal) <= STEP * to.normal.y;
}

// A slope has to be as broad as he is, or its side would hold him by the shoulder.
bool takes_shoulders(const ZrvArena& arena, const RayHit& floor, const Vec3& stride) {
  constexpr double LEVEL = 0.999, HALF = 0.35;
  const double length = std::hypot(stride.x, stride.z);
  if (floor.normal.y > LEVEL || length == 0.0) return true;
  const Vec3 shoulder = turned(stride / length * HALF, PI / 2);
  const auto carries = [&](const Vec3& at) {
    const auto beside = floor_below(arena, at);
    return beside && steps_up(arena, *beside, floor);
  };
  return carries(floor.point + shoulder) && carries(floor.point - shoulder);
}

// Whether the floor leads from one place to the other: up slopes, but not up their sides, and over no edge.
bool floor_leads(const ZrvArena& arena, const Vec3& from, const Vec3& to) {
  constexpr double STRIDE = 0.5;
  const int strides = static_cast<int>(flat_distance(from, to) / STRIDE) + 1;
  const Vec3 stride{(to.x - from.x) / strides, 0.0, (to.z - from.z) / strides};
  auto floor = floor_below(arena, from);
  for (int i = 0; floor && i < strides; ++i) {
    const auto next = floor_below(arena, floor->point + stride);
    if (!next || !steps_up(arena, *floor, *next)) return false;
    const bool checked = next->normal == floor->normal && i + 1 < strides;  // slopes have straight sides
    if (!checked && !takes_shoulders(arena, *next, stride)) return false;
    floor = next;
  }
  return floor && std::abs(floor->point.y - to.y) < DROP;
}

}  // namespace

bool ZrvBots::straight_way(const Vec3& from, const Vec3& to) const {
  constexpr double STEPS = 3.0, STREET = 0.1;
  const ZrvArena& arena = match_.arena;
  const bool clear =
      glm::distance(from, to) < STEPS
          ? !arena.world().blocked(from + UP * ZrvArena::CHEST, to + UP * ZrvArena::CHEST, WALK_MASK)
          : arena.segment_clear(from, to, WALK_MASK);
  if (!clear) return false;
  // On the street nothing but what stands on it can be in the way.
  const bool street = from.y < STREET && to.y < STREET;
  return street ? arena.visible_between(from + UP * ANKLE, to + UP * ANKLE) : floor_leads(arena, from, to);
}

// Whether a step that way would end below the roof.
bool ZrvBots::at_edge(const Vec3& at, const Vec3& move) const {
  constexpr double AHEAD = 0.7;
  return at.y > DROP && !floor_below(match_.arena, at + move * AHEAD);
}

// Of the points of the graph around a place the first in the given order that he can walk to, else the
// first with nothing in between, else -1.
int ZrvBots::reachable(const Vec3& place, std::span<const int> nodes) const {
  int seen = -1;
  for (const int node : nodes) {
    const Vec3& at = map_->routes.position(node);
    if (straight_way(place, at)) return node;
    if (seen < 0 && match_.arena.segment_clear(place, at)) seen = node;
  }
  return seen;
}

// The nearest point may lie behind a wall from the goal. Of two as near the one on his side counts, or a
// team's ways would differ from the other's on a map that is the same for both.
int ZrvBots::node_before(const Vec3& goal, const Vec3& from) const {
  const RouteGraph& routes = map_->routes;
  const int here = routes.closest(from);
  const auto rank = [&](const RouteGraph::Near& near) {
    return std::pair(std::round(near.distance_squared * 10.0), routes.length(near.node, here));
  };
  return reachable(goal, ranked_nodes(routes, goal, -1, rank));
}

// The start is the point from which the whole way is shortest: from the nearest one bots would often turn
// back first.
int ZrvBots::node_after(const Vec3& from, int goal_node, int avoid_node) const {
  const RouteGraph& routes = map_->routes;
  const auto rank = [&](const RouteGraph::Near& near) {
    return std::sqrt(near.distance_squared) + routes.length(near.node, goal_node);
  };
  return reachable(from, ranked_nodes(routes, from, avoid_node, rank));
}

// The point from which cover is usually entered may lie behind a wall from where he starts. Then another one
// leads there much sooner.
int ZrvBots::near_entry(int start, const Vec3& goal, int entry) const {
  constexpr double GAIN = 5.0;
  const RouteGraph& routes = map_->routes;
  const auto whole_way = [&](int node) {
    return routes.length(start, node) + glm::distance(routes.position(node), goal);
  };
  double shortest = whole_way(entry) - GAIN;
  if (shortest <= glm::distance(routes.position(start), goal)) return entry;
  for (const RouteGraph::Near& near : routes.nearest_nodes(goal, -1, RouteGraph::TRIED)) {
    const double length = whole_way(near.node);
    const Vec3& node = routes.position(near.node);
    if (length >= shortest || !match_.arena.segment_clear(node, goal) || !straight_way(node, goal)) continue;
    shortest = length;
    entry = near.node;
  }
  return entry;
}

std::vector<Vec3> ZrvBots::plan_route(const Vec3& from, const Vec3& goal, int avoid_node,
                                      int goal_node) const {
  const RouteGraph& routes = map_->routes;
  const bool entry = goal_node >= 0 && routes.has(goal_node);
  if (!entry) goal_node = node_before(goal, from);
  if (goal_node < 0) goal_node = routes.closest(goal);
  int start = node_after(from, goal_node, avoid_node);
  if (start < 0) return {};
  if (const int nearer = entry ? near_entry(start, goal, goal_node) : goal_node; nearer != goal_node) {
    goal_node = nearer;
    start = node_after(from, goal_node, avoid_node);
  }
  std::vector<Vec3> path = routes.path(start, goal_node);
  if (path.empty()) return path;
  const Vec3 last = path.back();
  const double rest = glm::distance(last, goal);
  if (rest > AT_GOAL && (entry || (rest <= LAST_STEP && match_.arena.segment_clear(last, goal))))
    path.push_back(goal);
  return path;
}

}  // namespace zrv
