#include "tools/match/surprises.h"

#include <algorithm>
#include <cmath>

namespace zrv {

namespace {

constexpr int PAUSE = 3 * ZrvRules::HZ;  // after it a fight is over, and an enemy forgotten
constexpr int HALF_A_LIFE = 50;
constexpr double NEAR = 2.0;   // metres at which a bullet is heard
constexpr double STEPS = 7.0;  // nearer than that, another's steps are louder than one's own
// From the first sign of an enemy to the first shot at him. The made-up person, at his best, needs as long.
constexpr int TO_SHOOT = ZrvRules::HZ / 2;
constexpr double TO_TURN_ROUND = ZrvRules::HZ / 2.0;

bool walks(const ZrvActor& actor) {
  constexpr double SILENT = 0.6;  // metres a second
  return actor.grounded() && std::hypot(actor.velocity().x, actor.velocity().z) > SILENT;
}

double miss(const ShotEvent& shot, const Vec3& at) {
  const Vec3 way = shot.impact - shot.origin;
  const double along = glm::dot(at - shot.origin, way) / std::max(glm::dot(way, way), 1e-6);
  return glm::distance(at, shot.origin + way * std::clamp(along, 0.0, 1.0));
}

}  // namespace

void Surprises::warn_of(const ZrvActor& enemy) {
  Threat& threat = threats_[enemy.actor_id];
  if (match_.tick - threat.last > PAUSE) threat = {.since = match_.tick, .aside = player_.aside(enemy)};
  threat.last = match_.tick;
}

bool Surprises::can_answer(const ZrvActor& enemy) const {
  const Threat& threat = threats_.at(enemy.actor_id);
  return match_.tick - threat.since >= TO_SHOOT + TO_TURN_ROUND * threat.aside / PI;
}

void Surprises::hurt(const ZrvActor& enemy, int damage) {
  if (match_.tick - hurt_tick_ > PAUSE) surprise_ = 0;
  hurt_tick_ = match_.tick;
  if (!can_answer(enemy)) surprise_ += damage;
}

void Surprises::look() {
  if (!own_.alive()) return;
  left_ = own_.health + own_.armor;
  for (const auto& other : match_.actors) {
    if (!other->alive() || !match_.hostile(own_, *other)) continue;
    const bool heard = walks(*other) && glm::distance(other->position(), own_.position()) < STEPS;
    if (heard || player_.sees(*other)) warn_of(*other);
  }
}

void Surprises::hear(const ShotEvent& shot) {
  const ZrvActor* shooter = match_.get_actor(shot.actor_id);
  if (!shooter || !own_.alive() || !match_.hostile(own_, *shooter)) return;
  const bool hit = std::ranges::find(shot.hits, own_.actor_id) != shot.hits.end();
  if (!hit && miss(shot, own_.position() + UP * ZrvHeavy::shot_height(own_.crouched)) > NEAR) return;
  warn_of(*shooter);
  player_.shot_at_by(*shooter);
  const int left = own_.health + own_.armor;
  if (hit) hurt(*shooter, left_ - left);
  left_ = left;
}

// The kill is told before the shot that did it.
bool Surprises::end_life(const KillEvent& kill) {
  const ZrvActor* killer = match_.get_actor(kill.killer);
  bool helpless = false;
  if (killer) {
    warn_of(*killer);
    hurt(*killer, left_);
    helpless = surprise_ >= HALF_A_LIFE && !can_answer(*killer);
  }
  threats_.clear();
  surprise_ = 0;
  return helpless;
}

}  // namespace zrv
