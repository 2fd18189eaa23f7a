// What turns a hero's packaged model into the hero: his colour, his weapon, and the movements that all people
// share, fitted to his bones.
#pragma once

#include <string_view>

#include "engine/anim/clip.h"
#include "engine/anim/skeleton.h"
#include "engine/resources/assets.h"

namespace zrv::OriginalHeroLook {

// `scene` has the model as its child "Model". What is missing is logged, and the scene keeps what it has got
// by then. The movements play in "Model/AnimationPlayer", as "zrv/idle", "zrv/run", "zrv/attack", "zrv/enter"
// and "zrv/exit".
void set_up(Node3D& scene, std::string_view hero_id, Assets& assets);

// A bone of the heroes' rig by its name in the shared one; empty when it has none.
std::string hero_bone(std::string_view shared_name);

}  // namespace zrv::OriginalHeroLook
