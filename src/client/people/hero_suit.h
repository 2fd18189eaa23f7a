// What heroes wear: their colour, and whatever else their packaged model is made of.
#pragma once

#include "engine/resources/assets.h"
#include "engine/scene/material.h"

namespace zrv {

// In `color` where the model says so. `assets` has the folds that all people's clothes share.
MaterialPtr hero_suit(const Color& color, Assets& assets);

}  // namespace zrv
