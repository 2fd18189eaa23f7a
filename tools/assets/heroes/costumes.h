// What heroes wear: each is known by his outline from across the street. The game lays his colour
// over what takes it.
#pragma once

#include "assets/people/tailor.h"

namespace zrv::assets {

std::vector<Piece> ashline_costume(const Build& build);     // a hood and a cape, flares across the chest
std::vector<Piece> brickline_costume(const Build& build);   // a welder's mask and plates on the shoulders
std::vector<Piece> mural_costume(const Build& build);       // hood, goggles and a mask against paint
std::vector<Piece> nightshift_costume(const Build& build);  // a wide hat and a long coat
std::vector<Piece> switchyard_costume(const Build& build);  // insulators stand on the shoulders
std::vector<Piece> undertow_costume(const Build& build);    // a diver's helmet, and air on the back

// What isn't sewn. `hand` has the middle of the weapon at its origin, x leads there from the fist and y where
// the fingers point.
Mesh ashline_gear(const glm::mat4& hand);    // a cracked mask, flares, a beacon
Mesh brickline_gear(const glm::mat4& hand);  // a grin of bricks, a girder, a piece of wall to hit with

}  // namespace zrv::assets
