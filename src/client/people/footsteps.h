// Steps: when a foot comes down, and what is heard of the others'.
#pragma once

#include <map>

#include "base/random.h"
#include "client/played/played_match.h"
#include "client/services.h"
#include "engine/sound/player.h"

namespace zrv {

class Stride {
 public:
  // True when a foot comes down in these seconds. `speed` is in m/s over the ground.
  bool step(bool grounded, double speed, double seconds);

 private:
  double walked_ = 0.0;  // metres since the last step
};

// Of everybody but the player, who hears his own from his own body.
class Footsteps : public Node3D {
 public:
  // Both outlive it. Stands in the world's origin.
  Footsteps(const Services& services, const PlayedMatch& played);

 protected:
  void on_frame(double seconds) override;

 private:
  struct Feet {
    Stride stride;
    SoundPlayer3D* sound = nullptr;  // from the first step on
  };
  void play(Feet& feet, const Vec3f& at);

  const Services services_;
  const PlayedMatch& played_;
  Random random_{1};
  std::map<int, Feet> feet_;  // by the fighter's id
};

}  // namespace zrv
