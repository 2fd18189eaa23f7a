#include "client/assist/cover_runner.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "sim/bots/aim.h"
#include "sim/match/match.h"
#include "sim/rules/command.h"

namespace zrv {

void CoverRunner::start(const ZrvMatch& match, const ZrvActor& fighter, const RunTarget& target) {
  constexpr double NEAR = 10.0;
  const Vec3 &from = fighter.position(), &goal = target.position;
  destination_ = target;
  route_.clear();
  if (glm::distance(from, goal) >= NEAR || !match.bots.straight_way(from, goal))
    route_ = way_to_destination(match, from);
  if (route_.empty()) route_ = {goal};
  replanned_ = false;
  progress_at_ = from;
  progress_tick_ = match.tick;
}

void CoverRunner::cancel() {
  destination_.reset();
  route_.clear();
}

// Empty when there is none.
std::vector<Vec3> CoverRunner::way_to_destination(const ZrvMatch& match, const Vec3& from) const {
  constexpr double SAME = 0.3;
  const auto& cover = match.arena.map().cover;
  const Vec3& goal = destination_->position;
  const int entry = destination_->is_cover() ? cover->point(destination_->id).entry : -1;
  std::vector<Vec3> way = match.bots.plan_route(from, goal, -1, entry);
  if (!way.empty() && glm::distance(way.back(), goal) > SAME) way.push_back(goal);
  return way;
}

void CoverRunner::drive(Command& command, const ZrvMatch& match, const ZrvActor& fighter) {
  constexpr double PUSHED = 0.3, PASSED = 0.75;
  if (!destination_) return;
  const Vec3& at = fighter.position();
  const bool own_steps = std::hypot(command.move_x, command.move_y) > PUSHED || command.jump;
  if (own_steps || !fighter.alive()) return cancel();
  while (route_.size() > 1 && flat_distance(at, route_.front()) <= PASSED) route_.erase(route_.begin());
  if (arrived(at)) return cancel();
  take_shortcut(match, at);
  if (!gets_on(match, at)) return cancel();
  steer(command, fighter);
}

// At cover the match itself draws him to the wall.
bool CoverRunner::arrived(const Vec3& at) const {
  return route_.size() == 1 && flat_distance(at, route_.front()) <= (destination_->is_cover() ? 0.3 : 0.8);
}

void CoverRunner::take_shortcut(const ZrvMatch& match, const Vec3& at) {
  constexpr int EVERY = 10;  // ticks
  if (match.tick % EVERY == 0 && route_.size() > 1 && match.bots.straight_way(at, route_[1]))
    route_.erase(route_.begin());
}

bool CoverRunner::gets_on(const ZrvMatch& match, const Vec3& at) {
  constexpr double STEP = 0.6;
  constexpr int PATIENCE = 45;  // ticks
  if (glm::distance(at, progress_at_) > STEP) {
    progress_at_ = at;
    progress_tick_ = match.tick;
  }
  if (match.tick - progress_tick_ <= PATIENCE) return true;
  if (std::exchange(replanned_, true)) return false;
  progress_tick_ = match.tick;
  route_ = way_to_destination(match, at);
  return !route_.empty();
}

void CoverRunner::steer(Command& command, const ZrvActor& fighter) const {
  constexpr double SLOW_DOWN = 1.2, SLOWEST = 0.35, FAR = 7.0, AHEAD = 0.6;
  const Vec3 to = (route_.front() - fighter.position()) * Vec3(1.0, 0.0, 1.0);
  const double distance = glm::length(to);
  if (distance < 0.001) return;
  const Vec3 way = to / distance;
  const double speed = route_.size() > 1 ? 1.0 : std::clamp(distance / SLOW_DOWN, SLOWEST, 1.0);
  const Vec3 own = turned(way * speed, -command.yaw);
  command.move_x = std::clamp(own.x, -1.0, 1.0);
  command.move_y = std::clamp(own.z, -1.0, 1.0);

  double left = distance;
  for (std::size_t i = 1; i < route_.size(); ++i) left += glm::distance(route_[i - 1], route_[i]);
  const bool ahead = std::abs(wrap_angle(BotAim::yaw_along(way) - command.yaw)) < AHEAD;
  // Sprinting lets go of the wall that he stands at.
  const bool leaves_cover =
      fighter.cover_id >= 0 && !(destination_->is_cover() && destination_->id == fighter.cover_id);
  command.sprint = leaves_cover || (left > FAR && ahead && !command.fire && !command.aim);
}

}  // namespace zrv
