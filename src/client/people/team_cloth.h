// The cloth in his side's colour that every fighter wears.
#pragma once

#include <string_view>

#include "engine/anim/skeleton.h"
#include "engine/color.h"
#include "sim/rules/rules.h"

namespace zrv {

Color team_color(Team team);

// Over the face, round the arms and in a pocket; tagged "team_attachment". `base` names the body.
void add_team_cloth(Skeleton& skeleton, Team team, std::string_view base);

}  // namespace zrv
