// The people of the game, ready to be written or looked at.
#pragma once

#include "assets/lib/model.h"
#include "assets/people/cast.h"

namespace zrv::assets {

// Skeleton, one mesh and the materials NAME_body, NAME_head and NAME_opacity; the last one is the hair.
Model model_of(const Person& person);
std::vector<Model> all_models();  // of people(), in that order, made side by side

}  // namespace zrv::assets
