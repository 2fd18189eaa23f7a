// Things that stand in the street as models of their own.
#pragma once

#include "assets/lib/output.h"

namespace zrv::assets {

Model barrel();
Model tree();
Model street_lamp();

// A fire engine, 4.95 m long, its cab to -z. The nodes "FrontAxle" and "RearAxle" roll, "BeaconRed" and
// "BeaconWhite" flash.
Model fire_engine();

// The call-in car, 4.8 m long, nose to -z, open at the sides so that its riders are seen. "FrontAxle" and
// "RearAxle" roll. The game dresses all of it in one paint picture, so every part finds its colour there.
Model call_in_car();
Image car_paint(std::uint32_t colour, std::uint32_t stripe);

}  // namespace zrv::assets
