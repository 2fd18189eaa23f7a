// What heroes wear: each is known by his outline from across the street. The game paints them in one colour,
// so all that tells cloth from gear is how dark it is.
#pragma once

#include "assets/people/tailor.h"

namespace zrv::assets {

std::vector<Piece> ashline_costume(const Build& build);     // a hood and a cape, flares across the chest
std::vector<Piece> brickline_costume(const Build& build);   // a welder's mask and plates on the shoulders
std::vector<Piece> mural_costume(const Build& build);       // hood, goggles and a mask against paint
std::vector<Piece> nightshift_costume(const Build& build);  // a wide hat and a long coat
std::vector<Piece> switchyard_costume(const Build& build);  // insulators stand on the shoulders
std::vector<Piece> undertow_costume(const Build& build);    // a diver's helmet, and air on the back

}  // namespace zrv::assets
