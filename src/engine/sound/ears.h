// How a sound reaches a listener from where it is.
#pragma once

#include <array>
#include <limits>

#include "engine/math.h"

namespace zrv {

// Where a voice sounds from, and how far it carries.
struct SoundPlace {
  Vec3f position{0.0f};
  float unit_size = 10.0f;     // metres at which it has its own loudness
  float max_distance = 60.0f;  // silent beyond; fades over the last fifth
};

// Left and right.
using Ears = std::array<float, 2>;

struct Arrival {
  Ears gain{1.0f, 1.0f};
  Ears highest{EVERYTHING, EVERYTHING};  // hertz; what is higher gets lost on the way

  static constexpr float EVERYTHING = std::numeric_limits<float>::infinity();
};

struct Listener {
  Vec3f position{0.0f};
  Vec3f right{1.0f, 0.0f, 0.0f};

  Arrival hear(const SoundPlace& place) const;
};

}  // namespace zrv
