// The clothes of the nine people, one function each.
#pragma once

#include "assets/people/tailor.h"

namespace zrv::assets {

std::vector<Piece> hoodie_and_shorts(const Build& build);
std::vector<Piece> tee_and_jeans(const Build& build);
std::vector<Piece> bomber(const Build& build);
std::vector<Piece> worker(const Build& build);
std::vector<Piece> tracksuit(const Build& build);
std::vector<Piece> sleeveless(const Build& build);
std::vector<Piece> padded(const Build& build);
std::vector<Piece> crop_jacket(const Build& build);
std::vector<Piece> office_shirt(const Build& build);

}  // namespace zrv::assets
