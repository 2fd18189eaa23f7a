// The cloth in his side's colour that every fighter wears.
#pragma once

#include <string_view>

#include "engine/anim/skeleton.h"
#include "engine/color.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh.h"
#include "sim/rules/rules.h"

namespace zrv {

Color team_color(Team team);

// What hides the face. One for all heads, so that a street full of them is one draw call.
MeshPtr make_bandana(Assets& assets);

// Over the face, round the arms and in a pocket; tagged "team_attachment". `base` names the body.
void add_team_cloth(Skeleton& skeleton, const MeshPtr& bandana, Team team, std::string_view base);

}  // namespace zrv
