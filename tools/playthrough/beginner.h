// Plays as somebody who has held a mouse before, but not this game: he sees late, aims roughly and runs where
// the fight is. All that he does goes through the window.
#pragma once

#include <vector>

#include "base/random.h"
#include "tools/playthrough/played_game.h"

namespace zrv {

class Beginner {
 public:
  explicit Beginner(PlayedGame& game, std::uint64_t seed = 1) : game_(game), random_(seed) {}

  // Before each frame of a match.
  void act(double seconds);

 private:
  const ZrvActor* seen_enemy() const;
  Vec3 next_place();
  void look_at(const Vec3& point, double seconds);
  void hold(int key, bool held, bool& state);
  double off(const Vec3& point) const;

  PlayedGame& game_;
  Random random_;
  int enemy_ = 0;
  double seen_for_ = 0.0;
  double thinks_in_ = 0.0;
  Vec3 shaky_{0.0};  // where he aims beside his target
  std::vector<Vec3> way_;
  Vec3 was_at_{0.0};
  double stuck_ = 0.0;
  bool runs_ = false, sprints_ = false, fires_ = false, sidesteps_ = false;
};

}  // namespace zrv
