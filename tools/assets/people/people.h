// The people of the game, ready to be written or looked at.
#pragma once

#include <string_view>

#include "assets/lib/model.h"
#include "assets/people/cast.h"

namespace zrv::assets {

// A model with the skeleton, one mesh and the materials NAME_body, NAME_head, NAME_opacity, which is the
// hair, and NAME_skull_head, which is clear until the hair goes.
Model model_of(const Person& person);
const std::vector<Model>& all_models();  // of people(), in that order; made once, side by side
const Model& model_named(std::string_view person);

}  // namespace zrv::assets
