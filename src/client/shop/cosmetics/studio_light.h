// Light for things that stand still and are looked at closely.
#pragma once

#include "engine/scene/material.h"
#include "engine/scene/stage.h"

namespace zrv {

// How far shadows are seen, in metres. Somebody who stands three metres away lies in the farther half, whose
// shadows keep more distance from what throws them: the nearer ones would stain his clothes.
inline constexpr float GUN_SHADOWS = 6.0f, BODY_SHADOWS = 5.2f;

// Guns stand closer to the lamps than bodies, and their paint would be paler than its swatch. Phones are held
// in brighter places.
inline constexpr float GUN_EXPOSURE = 0.65f, BODY_EXPOSURE = 0.75f, ON_PHONES = 1.2f;

// Puts soft panels and small windows around, as photographers have them, for polished things to mirror.
void mirror_studio(Environment& air);
// What stands behind the studio, which is clear itself.
TexturePtr backdrop_texture();
// A clear ground on which everything throws a soft shadow.
MaterialPtr studio_ground();
// Air, lamps and reflections.
void light_studio(Stage& stage);

}  // namespace zrv
