// The GLSL sources of the renderer, in the dialect that desktop, phone and browser share. GlProgram adds the
// first lines and the defines.
#pragma once

#include <string_view>

namespace zrv::shaders {

// What the `Frame` and `Lamps` blocks hold, and helpers on them; goes before every shader that draws the
// scene.
extern const std::string_view SCENE;

// Defines: SKINNED, and for the fragments TEXTURE, NORMAL_MAP, ROUGHNESS_MAP, EMISSION_MAP, TRIPLANAR, CUT,
// UNLIT, SHADOWS, LAMP_HIGHLIGHTS, COATED, NEAR_FADE, CUSTOM (a shader of our own follows), BAKED
// (ground, which is wet), REFLECTED (as that ground shows it) and DIRECT (no float picture to draw into).
extern const std::string_view SURFACE_VERTEX;
extern const std::string_view SURFACE_FRAGMENT;
extern const std::string_view SURFACE_MAIN;
extern const std::string_view DEPTH_FRAGMENT;

extern const std::string_view SKY_VERTEX;
extern const std::string_view SKY_FRAGMENT;

// Passes over the whole picture.
extern const std::string_view SCREEN_VERTEX;
extern const std::string_view GLOW_DOWN_FRAGMENT;
extern const std::string_view GLOW_UP_FRAGMENT;
extern const std::string_view GLOW_ROUND_FRAGMENT;
extern const std::string_view GRADE;
extern const std::string_view FINISH_FRAGMENT;
extern const std::string_view FXAA_FRAGMENT;

}  // namespace zrv::shaders
