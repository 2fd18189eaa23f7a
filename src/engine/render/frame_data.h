// The uniform blocks of a frame, laid out as the shaders read them (std140).
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/render/draw_list.h"

namespace zrv {

// The upper halves of four floats, which the shaders unpack: right to a 250th.
using Halves = std::array<std::uint32_t, 2>;

struct FrameBlock {
  Mat4 view_projection;
  std::array<Mat4, 2> shadow_matrix;
  Vec4f eye, grade;
  Halves sky_top, sky_horizon, sky_ground, sky_ground_horizon;
  Halves to_sun, sun_light;
  Halves ambient, fog;
  Halves fog_range, grid;
  Halves eye_forward, unused;
};

struct LampBlock {
  std::array<std::array<std::uint32_t, 4>, MAX_LAMPS> lights, aims;
};

FrameBlock frame_block(const Stage& stage, const Camera& camera, const DrawList& list, double seconds);
LampBlock lamp_block(const LightGrid& grid);

// Three rows a bone, each pose padded to POSE_SIZE so that blocks can start at any of them.
inline constexpr int MAX_BONES = 64;
inline constexpr std::size_t POSE_SIZE = MAX_BONES * 3 * sizeof(Vec4f);
std::vector<Vec4f> pose_rows(const std::vector<std::vector<Transform>>& poses);

}  // namespace zrv
