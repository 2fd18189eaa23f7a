#include "client/play/practice_lesson.h"

#include <utility>

#include "sim/match/match.h"

namespace zrv {

PracticeLesson::PracticeLesson(ZrvPracticeFlow& flow, PlayedMatch& played, const ZrvInputRouter& router,
                               ZrvMatchHud& hud)
    : Node("PracticeLesson"),
      flow_(flow),
      played_(played),
      router_(router),
      hud_(hud),
      position_(played.fighter()->position()),
      look_(router.yaw(), router.pitch()) {
  flow_.begin(played.match().mode);
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) {
    const ShotEvent* shot = event.as<ShotEvent>();
    if (shot && shot->actor_id == played_.fighter()->actor_id) flow_.record(Checkpoint::fire);
  });
}

bool PracticeLesson::reached_objective(const ZrvActor& fighter) const {
  const ZrvMatch& match = played_.match();
  if (!ZrvModes::has_zones(match.mode)) return fighter.kills > 0;
  const int zone = nearby_zone(match, fighter);
  if (zone < 0) return false;
  const ZoneState& state = match.zones[static_cast<std::size_t>(zone)];
  return state.capture_ticks > 0 || state.owner == fighter.team;
}

// Whoever comes back with a full gun has nothing to load, and is still told to: his press is enough.
bool PracticeLesson::reloads(const ZrvActor& fighter) const {
  return fighter.weapon.reload_until_tick > played_.match().tick ||
         (fighter.held_command && fighter.held_command->reload);
}

void PracticeLesson::on_tick() {
  constexpr double STEP = 0.05, TURN = 0.02;  // metres and radians that are no accident
  const ZrvActor& fighter = *played_.fighter();
  const bool same_life = std::exchange(life_, fighter.life_id) == fighter.life_id;
  const Vec3 from = std::exchange(position_, fighter.position());
  const Vec2 before = std::exchange(look_, Vec2(router_.yaw(), router_.pitch()));
  if (same_life && flat_distance(from, position_) > STEP) flow_.record(Checkpoint::move);
  if (same_life && glm::distance(before, look_) > TURN) flow_.record(Checkpoint::look);
  if (reloads(fighter)) flow_.record(Checkpoint::reload);
  if (reached_objective(fighter)) flow_.record(Checkpoint::objective);
  if (flow_.state().complete() && --praise_ticks_ == 0) flow_.skip();  // nobody has to put the card away
  hud_.set_practice_state(flow_.state());
}

}  // namespace zrv
