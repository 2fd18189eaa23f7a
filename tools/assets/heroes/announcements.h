// What is heard over the street when a hero arrives: each a short call of its own.
#pragma once

#include "assets/sound/samples.h"

namespace zrv::assets {

Samples ashline_call();     // a flare goes up
Samples brickline_call();   // hammer on iron
Samples mural_call();       // a spray can, shaken and pressed
Samples nightshift_call();  // a siren that thinks better of it
Samples switchyard_call();  // current jumps a gap
Samples undertow_call();    // a hydrant bursts

}  // namespace zrv::assets
