#include "client/play/practice_match.h"

namespace zrv {

PracticeMatch::PracticeMatch(const Content& content, const PracticeChoice& choice, ZrvLocalFeel& feel)
    : world(content, {.mode = choice.mode, .map = choice.map}), whereabouts_(world, &feel) {
  world.practice_clock = true;
  if (const ZrvActor* own = world.spawn_human("practice-local", Team::red)) own_id_ = own->actor_id;
  world.fill_bots();
  whereabouts_.tick(fighter());
}

void PracticeMatch::pause(bool paused) {
  paused_ = paused;
  if (paused) whereabouts_.stand_still();
}

void PracticeMatch::act(const Command& command) {
  if (paused_) return;
  world.submit(own_id_, command);
  world.step();
  whereabouts_.tick(fighter());
}

}  // namespace zrv
