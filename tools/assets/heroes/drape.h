// Cloth that follows no leg: the game lets it swing on strands of bones of its own, "cloth_0_0", "cloth_0_1"
// from above and so on.
#pragma once

#include <string>
#include <vector>

#include "assets/lib/field.h"
#include "assets/people/skeleton.h"
#include "assets/people/tailor.h"

namespace zrv::assets {

struct Drape {
  Field cloth;                // what the strands lie on
  std::string from;           // the bone that they hang on
  float top, low;             // metres above the ground
  float middle;               // radians from his back to his left
  std::vector<float> around;  // of each strand, from there
  int links;                  // of each strand
};

// They come after bones(), and count their parents accordingly.
std::vector<Bone> strands(const Drape& drape);
Piece draped(Piece piece, const Drape& drape);

}  // namespace zrv::assets
