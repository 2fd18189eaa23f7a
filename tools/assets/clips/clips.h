// The movements of all people: 30 keys a second for each bone's turn and for the hips' place.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/clips/stance.h"
#include "assets/lib/model.h"

namespace zrv::assets {

struct Movement {
  std::string name;
  float seconds;
  std::function<Stance(float seconds)> at;
  bool loop = false;
};

const std::vector<Movement>& movements();

Stance aim_stance();  // the pistol in both hands, forearm level: guns continue it

// Movements that stay in place or play once.
std::vector<Movement> gestures();
// Walking and running on the spot; the left foot comes down at 0.
std::vector<Movement> gaits();

// The skeleton with one clip.
Model clip_model(const Movement& movement);

}  // namespace zrv::assets
