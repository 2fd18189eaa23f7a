#include <algorithm>
#include <array>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double EYE_DROP = 0.2;   // from the eye height of the rules
constexpr double MARK_DROP = 0.4;  // the part of an enemy that is looked for
constexpr double FELT = 6.0;       // so near nobody is missed
constexpr double HEARD = 30.0;
constexpr int HEARD_TICKS = 30;
constexpr double BEHIND = -0.25;  // cosine, about 104 degrees
constexpr double KEPT = 1000.0;   // the present target is looked for first
constexpr int CALM_TICKS = 150;
constexpr std::size_t SIGHT_RAYS = 2;

struct Candidate {
  double rank;
  const ZrvActor* actor;
};

bool notices(const ZrvActor& bot, const ZrvActor& other, double distance, int tick) {
  if (distance <= FELT) return true;
  if (distance < HEARD && other.next_shot_tick > std::max(0, tick - HEARD_TICKS)) return true;
  return glm::dot(forward(bot.yaw), (other.position() - bot.position()) / distance) >= BEHIND;
}

}  // namespace

// Keeps up with where a visible target is, and forgets one that is dead.
void ZrvBots::track_target(const Turn& turn) {
  BotMemory& memory = turn.memory;
  if (memory.target == 0) return;
  const ZrvActor* target = match_.get_actor(memory.target);
  if (!target || !target->alive())
    forget_threat(turn);
  else if (memory.visible)
    memory.position = target->position();
}

// The bot looks at the nearest enemies only, at no more than SIGHT_RAYS of them; others stay unseen.
const ZrvActor* ZrvBots::spot_enemy(const Turn& turn) const {
  const ZrvActor& actor = turn.actor;
  // An enemy whom he would let go at once for being too far away isn't worth a look.
  const double reach = minds_zones(turn) ? BotTuning::fire_metres : BotTuning::vision_metres;
  std::array<Candidate, ZrvRules::MAX_ACTORS> found;
  std::size_t count = 0;
  std::size_t rays = SIGHT_RAYS;
  for (const auto& other : match_.actors) {
    if (!other->alive() || !match_.hostile(actor, *other)) continue;
    const double distance = glm::distance(actor.position(), other->position());
    const bool current = other->actor_id == turn.memory.target;
    if (distance >= reach) continue;
    if (!current && !notices(actor, *other, distance, turn.tick)) continue;
    rays += current;
    found[count++] = {distance - (current ? KEPT : 0.0), other.get()};
  }
  const auto end = found.begin() + static_cast<std::ptrdiff_t>(count);
  std::sort(found.begin(), end, [](const Candidate& a, const Candidate& b) {
    return a.rank != b.rank ? a.rank < b.rank : a.actor->actor_id < b.actor->actor_id;
  });

  const Vec3 eye = actor.position() + UP * (ZrvHeavy::eye_height(actor) - EYE_DROP);
  const auto last = found.begin() + static_cast<std::ptrdiff_t>(std::min(count, rays));
  const auto seen = std::find_if(found.begin(), last, [&](const Candidate& candidate) {
    const ZrvActor& other = *candidate.actor;
    return match_.arena.visible_between(eye,
                                        other.position() + UP * (ZrvHeavy::eye_height(other) - MARK_DROP));
  });
  return seen == last ? nullptr : seen->actor;
}

void ZrvBots::sense(const Turn& turn) {
  BotMemory& memory = turn.memory;
  memory.next_sense_tick = turn.tick + BotTuning::perception_interval_ticks;
  const ZrvActor* enemy = spot_enemy(turn);
  if (!enemy) {
    memory.visible = false;
    return;
  }
  if (!memory.visible || memory.target != enemy->actor_id) memory.seen_tick = turn.tick;
  // A bot is startled by a new threat, but not by every head that bobs up in a fight.
  if (!memory.position && turn.tick - memory.last_seen > CALM_TICKS) memory.met_tick = turn.tick;
  memory.target = enemy->actor_id;
  memory.visible = true;
  memory.last_seen = turn.tick;
  memory.position = enemy->position();
  memory.target_hidden = enemy->cover_id >= 0;
}

}  // namespace zrv
