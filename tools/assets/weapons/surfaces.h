// Pictures of what guns are made of. They tile, and the game lays them on by place, x along the barrel.
#pragma once

#include "assets/lib/image.h"

namespace zrv::assets {

Image gun_steel();  // brushed along the barrel, scratched; brighter is rougher, too
Image gun_wood();   // oiled, its grain along the barrel
Image gun_paint();  // fine grains, rubbed in places

}  // namespace zrv::assets
