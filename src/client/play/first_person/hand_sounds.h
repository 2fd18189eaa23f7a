// What the player hears of his own hands and feet.
#pragma once

#include <optional>
#include <string>

#include "base/random.h"
#include "client/people/footsteps.h"
#include "client/services.h"
#include "engine/sound/player.h"
#include "sim/actor/actor.h"

namespace zrv {

// How much of the call is over, 0 to 1.
double phone_progress(const ZrvActor& actor, double tick);

class HandSounds : public Node {
 public:
  explicit HandSounds(const Services& services);

  // Each frame. The step of a reload that is heard from now on: 0 the magazine comes out, 1 another goes in,
  // 2 a round is chambered.
  std::optional<int> reload(const ZrvActor& actor, int tick);
  void phone(const ZrvActor& actor, int tick);
  void walk(const ZrvActor& actor, double speed, double seconds);

 private:
  void play(const std::string& id, float volume_db);

  const Services services_;
  Random random_{1};
  SoundPlayer& steps_;
  Stride stride_;
  int reload_stage_ = -1;
  int phone_stage_ = -1;
};

}  // namespace zrv
