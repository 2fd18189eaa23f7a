// The uniform blocks of a frame, laid out as the shaders read them (std140).
#pragma once

#include <array>
#include <vector>

#include "engine/render/draw_list.h"

namespace zrv {

struct FrameBlock {
  Mat4 view_projection;
  std::array<Mat4, 2> shadow_matrix;
  Vec4f eye, eye_forward, to_sun, sun_light, ambient;
  Vec4f sky_top, sky_horizon, sky_ground_horizon, sky_ground;
  Vec4f fog, fog_range, grid, grade;
};

struct LampBlock {
  std::array<Vec4f, MAX_LAMPS> place, light, aim;
};

FrameBlock frame_block(const Stage& stage, const Camera& camera, float aspect, const DrawList& list,
                       double seconds);
LampBlock lamp_block(const LightGrid& grid);

// Three rows a bone, each pose padded to POSE_SIZE so that blocks can start at any of them.
inline constexpr int MAX_BONES = 64;
inline constexpr std::size_t POSE_SIZE = MAX_BONES * 3 * sizeof(Vec4f);
std::vector<Vec4f> pose_rows(const std::vector<std::vector<Transform>>& poses);

}  // namespace zrv
