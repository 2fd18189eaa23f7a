// The way to where a bot wants to stand, as a list of points, kept up while he walks it.
#include <algorithm>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double PROGRESS = 0.25;
constexpr double AT_GOAL = 0.5;
constexpr double ELBOW_ROOM = 2.5;
constexpr double NEAR_END = 1.2;
constexpr double GOAL_SHIFT = 1.5;
constexpr double DIRECT = 12.0;
constexpr double PASSED = 0.65;
constexpr double RISE = 0.3;
constexpr double AT_FOOT = 0.3;
constexpr double BESIDE = 0.6;
constexpr double LEVEL = 0.15;
constexpr double STOREY = 1.5;  // a goal right above or below isn't reached
constexpr int SHORTCUTS = 3;

}  // namespace

void ZrvBots::navigate(const Turn& turn) {
  const Vec3& at = turn.actor.position();
  BotMemory& memory = turn.memory;
  memory.next_navigation_tick = turn.tick + BotTuning::navigation_interval_ticks;
  if (memory.path.empty() || glm::distance(at, memory.last_position) >= PROGRESS) {
    memory.last_position = at;
    memory.last_progress_tick = turn.tick;
  }
  accept_cover(turn);
  // A bot who fights without cover has arrived from further away, so that he can sidestep.
  const double there = memory.visible && memory.cover_target < 0 ? ELBOW_ROOM : AT_GOAL;
  if (!memory.move_goal || turn.actor.mounted >= 0 || reached(at, *memory.move_goal, there)) {
    memory.path.clear();
    return;
  }
  if (turn.tick < memory.detour_until) return;
  if (!memory.path.empty() && turn.tick - memory.last_progress_tick >= BotTuning::stuck_ticks) {
    memory.path = plan_route(at, *memory.move_goal, map_->routes.closest(memory.path.front()));
    memory.last_progress_tick = turn.tick;
    memory.cover_target = memory.claim = -1;
  } else if (memory.path.empty() || !memory.planned_for ||
             glm::distance(*memory.move_goal, *memory.planned_for) > GOAL_SHIFT ||
             !match_.arena.visible_between(at + UP * ZrvArena::CHEST,
                                           memory.path.front() + UP * ZrvArena::CHEST)) {
    plan(turn);
  }
  pass_waypoints(turn);
  cut_corner(turn);
  if (memory.path.size() != 1) return;
  // Where the way ends short of the goal, its last point needn't be met exactly.
  const bool short_of_goal = glm::distance(memory.path.front(), *memory.move_goal) > AT_GOAL;
  if (reached(at, memory.path.front(), short_of_goal ? NEAR_END : AT_GOAL)) memory.path.clear();
}

// Where two cover points lie side by side the other one may take the bot in. It is as good, so he stays.
void ZrvBots::accept_cover(const Turn& turn) const {
  constexpr double SIDE_BY_SIDE = 1.5;
  BotMemory& memory = turn.memory;
  const int held = turn.actor.cover_id;
  if (held < 0 || memory.cover_target < 0 || held == memory.cover_target || !memory.path.empty()) return;
  const Vec3& at = map_->cover->point(held).position;
  if (glm::distance(at, map_->cover->point(memory.cover_target).position) > SIDE_BY_SIDE) return;
  memory.cover_target = memory.claim = held;
  memory.move_goal = at;
}

void ZrvBots::plan(const Turn& turn) {
  constexpr double AT_POINT = 0.1;
  const Vec3& at = turn.actor.position();
  BotMemory& memory = turn.memory;
  const Vec3 goal = *memory.move_goal;
  int goal_node = -1;
  if (map_->cover && memory.cover_target >= 0) {
    const ZrvCoverMap::Point& point = map_->cover->point(memory.cover_target);
    if (glm::distance(point.position, goal) <= AT_POINT) goal_node = point.entry;
  }
  if (glm::distance(at, goal) <= DIRECT && straight_way(at, goal))
    memory.path.assign(1, goal);
  else
    memory.path = usual_way(turn, goal, goal_node);
  if (memory.path.empty()) memory.path = way_out(at);
  memory.planned_for = goal;
  // The nearest point of the graph often lies behind him.
  for (int i = 0; i < SHORTCUTS && cut_corner(turn); ++i) {
  }
}

// On a bridge the nearest points of the graph may all lie below, and no way begins there. He goes to one
// further off then.
std::vector<Vec3> ZrvBots::way_out(const Vec3& from) const {
  constexpr std::size_t AROUND = 20;
  for (const RouteGraph::Near& near : map_->routes.nearest_nodes(from, -1, AROUND))
    if (const Vec3& node = map_->routes.position(near.node); straight_way(from, node)) return {node};
  return {};
}

// Each life has its own places to come by on a long way, or all would walk in one line.
std::vector<Vec3> ZrvBots::usual_way(const Turn& turn, const Vec3& goal, int goal_node) const {
  constexpr int PLACES = 8;
  constexpr double LONG = 25.0, APART = 8.0, DETOUR = 1.2, GAIN = 0.6;
  const RouteGraph& routes = map_->routes;
  const Vec3& at = turn.actor.position();
  if (turn.memory.state != BotState::objective || glm::distance(at, goal) < LONG)
    return plan_route(at, goal, -1, goal_node);
  const int start = routes.closest(at), end = routes.closest(goal);
  const double direct = routes.length(start, end);
  for (int i = 0; i < PLACES; ++i) {
    const double draw = turn.noise(71 + i, turn.memory.life);
    const int place = routes.ids()[static_cast<std::size_t>(draw * static_cast<double>(routes.ids().size()))];
    const double there = routes.length(start, place), on = routes.length(place, end);
    // Only places that bring the bot nearer to his goal, or a new plan on the way might send him back.
    if (there < APART || on < APART || there + on > DETOUR * direct || on > direct - GAIN * there) continue;
    std::vector<Vec3> way = plan_route(at, routes.position(place), -1, place);
    const std::vector<Vec3> rest = plan_route(routes.position(place), goal, -1, goal_node);
    if (way.empty() || rest.empty()) break;
    way.insert(way.end(), rest.begin(), rest.end());
    return way;
  }
  return plan_route(at, goal, -1, goal_node);
}

// Goes for the second point as soon as nothing is in between: nobody walks from one mark to the next.
bool ZrvBots::cut_corner(const Turn& turn) {
  std::vector<Vec3>& path = turn.memory.path;
  if (path.size() < 2 || !straight_way(turn.actor.position(), path[1])) return false;
  path.erase(path.begin());
  return true;
}

void ZrvBots::pass_waypoints(const Turn& turn) {
  std::vector<Vec3>& path = turn.memory.path;
  const Vec3& at = turn.actor.position();
  const auto passed = [&] {
    // A slope is met at its foot, or he would walk along its side.
    const double radius = path[1].y - path[0].y > RISE ? AT_FOOT : PASSED;
    // Who is on a slope has passed neither what lies beside it nor its top.
    const double above = at.y - path[0].y;
    return above > -LEVEL && above < BESIDE && reached(at, path[0], radius);
  };
  while (path.size() > 1 && passed()) path.erase(path.begin());
}

bool ZrvBots::reached(const Vec3& at, const Vec3& point, double radius) {
  return flat_distance(at, point) <= radius && std::abs(at.y - point.y) < STOREY;
}

}  // namespace zrv
