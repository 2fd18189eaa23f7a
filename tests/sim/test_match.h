// A match on a flat, empty arena of 80 by 80 metres, with fighters placed where a test wants them.
#pragma once

#include <memory>
#include <vector>

#include "sim/match/match.h"

namespace zrv {

// What bots are in a test: targets that stand still for want of tuning, or the ones that are shipped.
enum class BotMinds : std::uint8_t { none, shipped };

// The files of the empty arena, and a match's content read from them.
const Content& test_content(BotMinds minds = BotMinds::none);

class TestMatch {
 public:
  explicit TestMatch(Mode mode = Mode::tdm, bool active = true, BotMinds minds = BotMinds::none);

  // Unprotected, standing, looking at yaw 0 (-z).
  ZrvActor& add(Team team, const Vec3& at, bool bot = false);
  // A wall or any other solid box of the level.
  void wall(const Vec3& centre, const Vec3& size);

  // Neutral for the next tick, with the fighter's view and slot.
  Command command(const ZrvActor& actor) const;
  // Gives the command in the next tick; false when it was not accepted.
  bool act(ZrvActor& actor, const Command& command);
  void step(int ticks = 1);

  // Yaw and pitch from the fighter's shooting height to a point.
  void look_at(ZrvActor& actor, const Vec3& point);

  // What was confirmed since the last call.
  std::vector<ConfirmedEvent> take_events();
  template <class T>
  std::vector<T> take() {
    std::vector<T> found;
    for (const ConfirmedEvent& event : take_events())
      if (const T* details = event.as<T>()) found.push_back(*details);
    return found;
  }

  ZrvMatch match;

 private:
  std::vector<ConfirmedEvent> events_;
  Connection connection_;
  std::int64_t sequence_ = 0;
};

}  // namespace zrv
