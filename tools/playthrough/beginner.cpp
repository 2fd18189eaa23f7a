/*
 * Decides what a player wants and passes it on through the hands. A slower thought, about three
 * times a second, picks the enemy, the error of the aim and whether he is stuck; in between, each
 * call to act steers, aims and fires by what that thought left behind. The enemy is kept as an id,
 * with 0 for nobody, and the way as a list of points that is used up from the front.
 */
#include "tools/playthrough/beginner.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/label.h"
#include "sim/heavy/geometry.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr double THINKS_EVERY = 0.3;        // seconds
constexpr double REACTION = 0.4;            // seconds until he shoots at whom he sees
constexpr double HAND = 6.0;                // of what is left to turn, a second
constexpr double FASTEST = 5.0;             // radians a second
constexpr double SEES = 40.0, FIELD = 1.2;  // metres, and radians to each side
constexpr double GOOD_ENOUGH = 0.06;        // radians off the target at which he pulls the trigger

}  // namespace

// The angle still to turn, positive to the left. Yaw 0 looks along -z, so a point straight to the
// left, at -x, gives atan2(1, 0), a quarter turn.
double Beginner::off(const Vec3& point) const {
  const Vec3 way = point - game_.fighter().position();
  return wrap_angle(std::atan2(-way.x, -way.z) - game_.app.input().yaw());
}

// Null when he sees nobody. The distance to beat starts at 40 and shrinks with each find, and the
// line of sight is tested last, just for those who are nearer and within his field.
const ZrvActor* Beginner::seen_enemy() const {
  const ZrvMatch& match = game_.match();
  const ZrvActor& own = game_.fighter();
  const ZrvActor* nearest = nullptr;
  double best = SEES;
  for (const auto& other : match.actors) {
    if (!other->alive() || !match.hostile(own, *other)) continue;
    const double distance = glm::distance(other->position(), own.position());
    if (distance >= best || std::abs(off(other->position())) > FIELD) continue;
    if (!match.arena.visible_between(own.position() + UP * 1.5, other->position() + UP * 1.2)) continue;
    nearest = other.get();
    best = distance;
  }
  return nearest;
}

// The next point on the way to the nearest zone that isn't his, or to the nearest enemy.
Vec3 Beginner::next_place() {
  const ZrvMatch& match = game_.match();
  const ZrvActor& own = game_.fighter();
  while (!way_.empty() && flat_distance(way_.front(), own.position()) < 1.2) way_.erase(way_.begin());
  // A way once chosen is walked to its end, even if the zones change meanwhile, unless he dies or
  // gets stuck.
  if (!way_.empty()) return way_.front();
  Vec3 goal = own.position();
  double nearest = 1e9;
  // Places within 4 metres are passed over, so that he isn't sent to where he already stands.
  const auto offer = [&](const Vec3& place) {
    const double distance = glm::distance(place, own.position());
    if (distance > 4.0 && distance < nearest) {
      goal = place;
      nearest = distance;
    }
  };
  if (ZrvModes::has_zones(match.mode))
    for (std::size_t i = 0; i < match.zones.size(); ++i)
      if (match.zones[i].owner != own.team) offer(match.arena.map().zones[i].at);
  // Still at 1e9 when no zone was accepted, so the enemies are offered instead, seen or not.
  if (nearest > 1e8)
    for (const auto& other : match.actors)
      if (other->alive() && match.hostile(own, *other)) offer(other->position());
  const RouteGraph& routes = match.arena.map().routes;
  way_ = routes.path(routes.closest(own.position()), routes.closest(goal));
  // The goal is added even when the route is empty, so front() has something to return; with no
  // goal found it is his own position.
  way_.push_back(goal);
  return way_.front();
}

void Beginner::look_at(const Vec3& point, double seconds) {
  const Vec3 eye = game_.fighter().position() + UP * ZrvHeavy::eye_height(game_.fighter());
  const Vec3 way = point - eye;
  const double pitch = std::atan2(way.y, std::hypot(way.x, way.z));
  // Fast at first and slower near the target: in a frame of 1/30 second he turns a fifth of what
  // is left, 0.1 of 0.5 radians, but at most 0.167. The limit of 1.0 keeps a long frame from
  // overshooting.
  const auto step = [&](double left) {
    return std::clamp(left * std::min(HAND * seconds, 1.0), -FASTEST * seconds, FASTEST * seconds);
  };
  hands_.turn({step(off(point)), step(pitch - game_.app.input().pitch())}, seconds);
}

// Whether the card over the match wants this next.
bool Beginner::told(std::string_view step) const {
  const auto* card = game_.app.display().ui().find<Label>("PracticeProgress");
  return card && card->on_screen() && card->text().ends_with(step);
}

void Beginner::follow_tips() {
  if (told("Reload")) hands_.reload();
}

void Beginner::think() {
  const ZrvActor& own = game_.fighter();
  const ZrvActor* enemy = seen_enemy();
  const int id = enemy ? enemy->actor_id : 0;
  // The time starts anew for another enemy and also when he loses sight of one, so he has to react
  // again.
  if (std::exchange(enemy_, id) != id) seen_for_ = 0.0;
  shaky_ = {random_.real(-0.3, 0.3), random_.real(-0.3, 0.3), random_.real(-0.3, 0.3)};
  // Less than 0.3 metres between two thoughts counts as standing. The fourth in a row makes 1.2
  // seconds, and he drops his way and jumps.
  stuck_ = glm::distance(was_at_, own.position()) < 0.3 ? stuck_ + THINKS_EVERY : 0.0;
  was_at_ = own.position();
  if (stuck_ > 1.0) {
    way_.clear();
    hands_.jump();
  }
  follow_tips();
}

void Beginner::rest() {
  hands_.fire(false);
  hands_.sprint(false);
  hands_.walk(Vec2f(0.0f));
  // The second is there because a gamepad divides the turn by the time, which may not be 0.
  hands_.turn(Vec2(0.0), 1.0);
}

void Beginner::act(double seconds) {
  if (!game_.fighter().alive()) {
    way_.clear();
    return;
  }
  thinks_in_ -= seconds;
  if (thinks_in_ <= 0.0) {
    thinks_in_ = THINKS_EVERY;
    think();
  }
  seen_for_ += seconds;
  // Looked up anew by id, since the thought that chose him may be several frames old.
  const ZrvActor* enemy = enemy_ ? game_.match().get_actor(enemy_) : nullptr;
  const Vec3 place = next_place();
  const Vec3 target = enemy ? enemy->position() + UP * 1.1 + shaky_ : place + UP * 1.5;
  look_at(target, seconds);
  // Only the sideways angle is tested: 0.06 radians is about 0.6 metres at a distance of 10.
  const bool sure = enemy && seen_for_ > REACTION && std::abs(off(target)) < GOOD_ENOUGH;
  hands_.fire(sure || told("Fire"));
  // Against an enemy he steps to the right for one second and stands for the next.
  const float aside = enemy && std::fmod(seen_for_, 2.0) < 1.0 ? 1.0f : 0.0f;
  // He turns towards his place first and walks once it is less than 1 radian off.
  hands_.walk({aside, !enemy && std::abs(off(place)) < 1.0 ? 1.0f : 0.0f});
  hands_.sprint(!enemy && way_.size() > 2);
}

}  // namespace zrv
