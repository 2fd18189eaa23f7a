#include "engine/render/frame_data.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <glm/common.hpp>

#include "engine/render/finish.h"
#include "engine/render/linear_color.h"

namespace zrv {
namespace {

std::uint32_t upper_half(float v) {
  return (glm::floatBitsToUint(v) + 0x8000u) >> 16;
}
Halves halves(const Vec4f& v) {
  return {upper_half(v.x) | upper_half(v.y) << 16, upper_half(v.z) | upper_half(v.w) << 16};
}

Vec3f light_of(const Color& c, float energy) {
  return to_linear(c) * energy;
}

void write_air(const Environment& e, const Vec2f& grid_corner, float thinnest, FrameBlock& b) {
  // Lit streets and walls light each other; without that share nights are too dark to play in.
  constexpr float BOUNCED = 1.6f;
  b.ambient = halves({light_of(e.ambient_color, e.ambient_energy * BOUNCED), e.reflection_energy});
  const Vec3f horizon = light_of(e.sky.horizon, e.sky.energy);
  b.sky_top = halves({light_of(e.sky.top, e.sky.energy), 1.0f / e.sky.curve});
  b.sky_horizon = halves({horizon, e.mirrored_energy});
  b.sky_ground = halves({light_of(e.sky.ground, e.sky.ground_energy), 1.0f / e.sky.ground_curve});
  b.sky_ground_horizon = halves({light_of(e.sky.ground_horizon, e.sky.ground_energy), 0.0f});
  const Environment::Fog& fog = e.fog;
  const float span = fog.end > fog.begin ? 1.0f / (fog.end - fog.begin) : 0.0f;
  const float density = !fog.on ? 0.0f : span > 0.0f ? fog.density : fog.density / std::numbers::ln2_v<float>;
  b.fog = halves({glm::mix(light_of(fog.color, fog.energy), horizon, fog.aerial), density});
  b.fog_range = halves({fog.begin, span, fog.on ? fog.on_sky : 0.0f, thinnest});
  b.grid = halves({grid_corner, 0.0f, 0.0f});
}

// Two whole numbers of steps in one word.
std::uint32_t counts(float low, float high) {
  const auto count = [](float v) { return static_cast<std::uint32_t>(std::clamp(v + 0.5f, 0.0f, 65535.0f)); };
  return count(low) | count(high) << 16;
}

}  // namespace

FrameBlock frame_block(const Stage& stage, const Camera& camera, const DrawList& list, double seconds) {
  FrameBlock b{};
  b.view_projection = camera.projection() * camera.view();
  b.shadow_matrix = list.sun_shadow.matrices;
  // Clocks may have run for weeks; a float tells milliseconds for an hour.
  b.eye = Vec4f(camera.eye().origin, static_cast<float>(std::fmod(seconds, 4096.0)));
  b.eye_forward = halves({camera.forward(), SunShadow::split(stage.quality.shadow_distance)});
  if (list.sun) {
    b.to_sun = halves({list.sun->to_sun, list.sun->shadows ? stage.quality.shadow_distance : 0.0f});
    b.sun_light = halves({list.sun->light, 0.0f});
  }
  // On the smallest pictures wires would be a web of beams.
  const float thinnest = std::min(0.45f / list.pixels, 0.0016f);
  write_air(*stage.environment, list.lamps.corner(), thinnest, b);
  b.grade = Finish::grade_of(*stage.environment);
  return b;
}

LampBlock lamp_block(const LightGrid& grid) {
  // Places are counted in steps of 5 mm, from 80 m before the grid's corner: lamps beyond its edge still
  // shine into it.
  const auto steps = [](float v) { return (v + 80.0f) / 0.005f; };
  const auto part = [](float v) { return (v + 1.0f) * 32768.0f; };
  LampBlock b{};
  for (std::size_t i = 0; i < grid.lamps().size(); ++i) {
    const Lamp& lamp = grid.lamps()[i];
    const bool spot = lamp.cone > -1.0f;
    const Vec3f aim = spot ? lamp.direction : Vec3f(0.0f);
    // The light fades in over the outer third of the cone.
    const float sharpness = spot ? 1.0f / (0.35f * (1.0f - lamp.cone)) : 1.0f;
    const Halves light = halves({lamp.light, sharpness});
    b.lights[i] = {counts(steps(lamp.position.x - grid.corner().x), steps(lamp.position.z - grid.corner().y)),
                   counts(steps(lamp.position.y), 0.0f) | upper_half(1.0f / lamp.range) << 16, light[0],
                   light[1]};
    b.aims[i] = {counts(part(aim.x), part(aim.y)), counts(part(aim.z), part(lamp.cone))};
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
