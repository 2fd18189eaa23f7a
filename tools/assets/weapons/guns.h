// The guns of the game. All are drawn in metres, grip at the origin, barrel along +x.
#pragma once

#include <string>
#include <vector>

#include "assets/lib/model.h"

namespace zrv::assets {

struct Gun {
  std::string file;  // below Art/Weapons/
  Model model;
};

std::vector<Gun> guns();

}  // namespace zrv::assets
