#include "client/play/practice_match.h"

#include <array>
#include <cstdint>

#include "base/random.h"

namespace zrv {

int PracticeMatch::any_bot() {
  constexpr int FIRST = 9, LAST = 90;  // lower ones are players' seats; companions begin at 100
  std::array<std::uint8_t, 1> chance{};
  secure_bytes(chance);
  return FIRST + chance[0] % (LAST - FIRST + 1);
}

PracticeMatch::PracticeMatch(const Content& content, const PracticeChoice& choice, ZrvLocalFeel& feel,
                             int first_bot)
    : world(content, {.mode = choice.mode, .map = choice.map}), whereabouts_(world, &feel) {
  world.practice_clock = true;
  if (const ZrvActor* own = world.spawn_human("practice-local", Team::red)) own_id_ = own->actor_id;
  world.next_actor_id = first_bot;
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
