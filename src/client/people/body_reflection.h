// What wet ground mirrors of somebody: a box for each limb, which goes where the limb goes.
#pragma once

#include "engine/anim/skeleton.h"
#include "sim/rules/constants.h"

namespace zrv {

void add_body_reflection(Skeleton& skeleton, Team team);

}  // namespace zrv
