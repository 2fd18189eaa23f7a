// What heroes wear: each is known by his outline from across the street. The game lays his colour
// over what takes it.
#pragma once

#include "assets/heroes/drape.h"
#include "assets/people/tailor.h"

namespace zrv::assets {

std::vector<Piece> ashline_costume(const Build& build);     // a white mask under a hood, a burning cape
std::vector<Piece> brickline_costume(const Build& build);   // a welder's mask, plates, an apron
std::vector<Piece> mural_costume(const Build& build);       // a hood, a jacket that drips
std::vector<Piece> nightshift_costume(const Build& build);  // a wide hat and a long coat
std::vector<Piece> switchyard_costume(const Build& build);  // a socket for a face, insulators on the back
std::vector<Piece> undertow_costume(const Build& build);    // a diver's helmet with eyes and a mouth

// What isn't sewn, with what he holds. `bar` has its origin in the middle of the weapon; y leads out along
// it.
Mesh ashline_gear(const glm::mat4& bar);     // flares, a beacon
Mesh brickline_gear(const glm::mat4& bar);   // a girder, a piece of wall to hit with
Mesh mural_gear(const glm::mat4& bar);       // a spray can, its nozzle
Mesh nightshift_gear(const glm::mat4& bar);  // a clock, a searchlight
Mesh switchyard_gear(const glm::mat4& bar);  // horns with a spark between them, a clamp
Mesh undertow_gear(const glm::mat4& bar);    // teeth, a hydrant

// What of it swings.
const Drape& ashline_cape();
const Drape& brickline_apron();
const Drape& nightshift_coat();

}  // namespace zrv::assets
