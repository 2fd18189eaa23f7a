// Plays as somebody who has played before, but not this game: he does what the tutorial says, sees late, aims
// roughly and runs where the fight is.
#pragma once

#include <string_view>
#include <vector>

#include "base/random.h"
#include "tools/playthrough/hands.h"

namespace zrv {

class Beginner {
 public:
  // Both outlive him.
  Beginner(PlayedGame& game, Hands& hands, std::uint64_t seed = 1)
      : game_(game), hands_(hands), random_(seed) {}

  // Moves the hands. Call it before each frame of a match.
  void act(double seconds);
  // Lets go of everything.
  void rest();

 private:
  const ZrvActor* seen_enemy() const;
  Vec3 next_place();
  void look_at(const Vec3& point, double seconds);
  void think();
  void follow_tips();
  bool told(std::string_view step) const;
  double off(const Vec3& point) const;

  PlayedGame& game_;
  Hands& hands_;
  Random random_;
  int enemy_ = 0;
  double seen_for_ = 0.0;
  double thinks_in_ = 0.0;
  Vec3 shaky_{0.0};  // where he aims beside his target
  std::vector<Vec3> way_;
  Vec3 was_at_{0.0};
  double stuck_ = 0.0;
};

}  // namespace zrv
