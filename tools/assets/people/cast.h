// Who the people are: build, face, colours, clothes and hair.
#pragma once

#include <string>

#include "assets/people/hair.h"
#include "assets/people/outfits.h"

namespace zrv::assets {

struct Person {
  std::string name;
  Build build;
  Face face;
  std::vector<std::uint32_t> colours;  // one for each Tone from `top` on; missing ones repeat the last
  std::vector<Piece> (*dress)(const Build& build);
  std::vector<Piece> (*hair)(const Field& head);
};

const std::vector<Person>& people();

}  // namespace zrv::assets
