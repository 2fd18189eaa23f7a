// The cloth in his side's colour that every fighter wears.
#pragma once

#include "engine/anim/skeleton.h"
#include "engine/color.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh.h"
#include "sim/rules/constants.h"

namespace zrv {

Color team_color(Team team);

// What hides the face. One for all heads, so that a street full of them is one draw call.
MeshPtr make_bandana(Assets& assets);

// Over the face, round the arms and in a pocket; tagged "team_attachment". The skeleton is the model's.
void add_team_cloth(const Node3D& model, Skeleton& skeleton, const MeshPtr& bandana, Team team);

}  // namespace zrv
