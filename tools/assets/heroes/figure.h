// A hero as the game loads him: somebody larger than life on the heroes' rig.
#pragma once

#include <string_view>

#include "assets/heroes/drape.h"
#include "assets/heroes/fabric.h"
#include "assets/lib/model.h"

namespace zrv::assets {

struct Figure {
  std::string_view name;
  Build build;
  const Wardrobe& wardrobe;
  std::vector<Piece> (*costume)(const Build& build);
  // What isn't sewn. `bar` has its origin in the middle of the weapon, as the game makes it; y leads out
  // along it.
  Mesh (*gear)(const glm::mat4& bar);
  float reach;              // metres from the wrist to the middle of the weapon, which the game adds
  const Drape& (*drape)();  // null: nothing hangs
};

// Without pictures: his corners say what he is made of.
Model model_of(const Figure& figure);

}  // namespace zrv::assets
