// Stances between key stances, along smooth curves.
#pragma once

#include <vector>

#include "assets/clips/stance.h"

namespace zrv::assets {

struct Key {
  float at;  // seconds
  Stance stance;
};

// The stance at a time. It rests before the first and after the last key.
Stance along(const std::vector<Key>& keys, float seconds);

}  // namespace zrv::assets
