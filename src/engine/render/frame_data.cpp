#include "engine/render/frame_data.h"

#include <algorithm>

#include "engine/render/finish.h"
#include "engine/render/linear_color.h"

namespace zrv {
namespace {

Vec4f light_of(const Color& c, float energy, float w) {
  return Vec4f(to_linear(c) * energy, w);
}

}  // namespace

FrameBlock frame_block(const Stage& stage, const Camera& camera, float aspect, const DrawList& list,
                       double seconds) {
  const Environment& e = *stage.environment;
  FrameBlock b{};
  b.view_projection = camera.projection(aspect) * camera.view();
  b.shadow_matrix = list.sun_shadow.matrices;
  b.eye = Vec4f(camera.eye().origin, static_cast<float>(seconds));
  b.eye_forward = Vec4f(camera.forward(), SunShadow::NEAR_SPLIT);
  if (list.sun) {
    b.to_sun = Vec4f(list.sun->to_sun, list.sun->shadows ? stage.quality.shadow_distance : 0.0f);
    b.sun_light = Vec4f(list.sun->light, 0.0f);
  }
  // Lit streets and walls light each other; without that share nights are too dark to play in.
  constexpr float BOUNCED = 1.6f;
  b.ambient = light_of(e.ambient_color, e.ambient_energy * BOUNCED, e.reflection_energy);
  b.sky_top = light_of(e.sky.top, e.sky.energy, 1.0f / e.sky.curve);
  b.sky_horizon = light_of(e.sky.horizon, e.sky.energy, e.mirrored_energy);
  b.sky_ground_horizon = light_of(e.sky.ground_horizon, e.sky.ground_energy, 1.0f / e.sky.ground_curve);
  b.sky_ground = light_of(e.sky.ground, e.sky.ground_energy, 0.0f);
  const Environment::Fog& fog = e.fog;
  b.fog = light_of(fog.color, fog.energy, fog.on ? fog.density : 0.0f);
  const float span = fog.end > fog.begin ? 1.0f / (fog.end - fog.begin) : 0.0f;
  b.fog_range = {fog.begin, span, fog.on ? fog.on_sky : 0.0f, fog.aerial};
  b.grid = Vec4f(list.lamps.corner(), 1.0f / GRID_CELL, 0.0f);
  b.grade = Finish::grade_of(e);
  return b;
}

LampBlock lamp_block(const LightGrid& grid) {
  LampBlock b{};
  for (std::size_t i = 0; i < grid.lamps().size(); ++i) {
    const Lamp& lamp = grid.lamps()[i];
    b.place[i] = Vec4f(lamp.position, lamp.range);
    b.light[i] = Vec4f(lamp.light, lamp.cone);
    b.aim[i] = Vec4f(lamp.direction, 0.0f);
  }
  return b;
}

std::vector<Vec4f> pose_rows(const std::vector<std::vector<Transform>>& poses) {
  std::vector<Vec4f> rows(poses.size() * MAX_BONES * 3);
  for (std::size_t p = 0; p < poses.size(); ++p)
    for (std::size_t i = 0; i < std::min<std::size_t>(poses[p].size(), MAX_BONES); ++i) {
      const Transform& bone = poses[p][i];
      const Mat3 across = glm::transpose(bone.basis);
      for (int r = 0; r < 3; ++r)
        rows[(p * MAX_BONES + i) * 3 + static_cast<std::size_t>(r)] = Vec4f(across[r], bone.origin[r]);
    }
  return rows;
}

}  // namespace zrv
