#include "client/shop/cosmetics/studio_light.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "engine/scene/light.h"
#include "engine/scene/panorama.h"

namespace zrv {
namespace {

constexpr float BOXES = 3.0f;  // light of the panels
constexpr float WINDOWS = 15.0f;
constexpr float BRIGHTEST = WINDOWS + 6.0f;  // of all there is

struct Panel {
  Vec3f color, axis, up;
  float half_width, half_height, energy;
};

const std::array<Panel, 5>& panels() {
  constexpr Vec3f UP{0.0f, 1.0f, 0.0f};
  constexpr Vec3f WHITE{1.0f, 0.97f, 0.92f};
  static const std::array<Panel, 5> PANELS{{
      // Weaker: the flat side of a gun mirrors it straight into the eye, and would have no colour left.
      {WHITE, glm::normalize(Vec3f(0.15f, 0.2f, 1.0f)), UP, 1.1f, 0.45f, BOXES * 0.35f},
      {WHITE, glm::normalize(Vec3f(0.15f, 0.2f, -1.0f)), UP, 1.1f, 0.45f, BOXES},
      {{0.85f, 0.9f, 1.0f}, UP, {0.0f, 0.0f, 1.0f}, 0.6f, 0.6f, BOXES * 0.7f},
      {{1.0f, 0.82f, 0.6f}, glm::normalize(Vec3f(-1.0f, 0.1f, 0.35f)), UP, 0.08f, 0.9f, BOXES * 1.4f},
      {{0.75f, 0.85f, 1.0f}, glm::normalize(Vec3f(1.0f, 0.2f, -0.4f)), UP, 0.06f, 0.8f, BOXES},
  }};
  return PANELS;
}

Vec3f shine(const Panel& panel, const Vec3f& direction) {
  const float ahead = glm::dot(direction, panel.axis);
  if (ahead <= 0.0f) return Vec3f(0.0f);
  constexpr float SOFT = 0.85f;
  const Vec3f right = glm::normalize(glm::cross(panel.up, panel.axis));
  const float x = std::abs(glm::dot(direction, right) / ahead) / panel.half_width;
  const float y = glm::dot(direction, panel.up) / ahead / panel.half_height;
  const float inside =
      (1.0f - glm::smoothstep(SOFT, 1.0f, x)) * (1.0f - glm::smoothstep(SOFT, 1.0f, std::abs(y)));
  return panel.color * inside * (0.75f + 0.25f * y) * panel.energy;  // hung from above
}

Vec3f studio_light(const Vec3f& direction) {
  const float y = direction.y;
  const float band = glm::smoothstep(-0.12f, 0.0f, y) * (1.0f - glm::smoothstep(0.04f, 0.22f, y));
  const float floor = 1.0f - glm::smoothstep(-0.2f, -0.05f, y);
  Vec3f light = Vec3f(0.8f, 0.84f, 0.9f) * band + Vec3f(0.1f, 0.105f, 0.115f) * floor;
  constexpr Panes ACROSS{-1.2f, 0.19f, 0.1f, 12}, ABOVE{-0.125f, 0.17f, 0.085f, 5};  // on the side of the eye
  light += Vec3f(1.0f, 0.97f, 0.92f) * WINDOWS * ACROSS.at(std::atan2(direction.x, direction.z)) *
           ABOVE.at(std::asin(y));
  for (const Panel& panel : panels()) light += shine(panel, direction);
  return light;
}

Light& add_lamp(Stage& stage, const char* name, Light::Kind kind, const Color& color, float energy) {
  auto& lamp = stage.add<Light>(name, kind);
  lamp.color = color;
  lamp.energy = energy;
  lamp.range = 5.0f;
  return lamp;
}

}  // namespace

void mirror_studio(Environment& air) {
  static const TexturePtr LIGHTS = make_panorama(studio_light, BRIGHTEST);
  air.mirrored = LIGHTS;
  air.mirrored_energy = BRIGHTEST;
}

TexturePtr backdrop_texture() {
  constexpr int SIDE = 256;
  constexpr float MIDDLE = 0.55f;
  constexpr Color NEAR = Color::hex(0x4a5262), BETWEEN = Color::hex(0x262b36), FAR = Color::hex(0x12141a);
  constexpr Vec2f CENTRE{0.5f, 0.42f}, EDGE{1.05f, 1.05f};
  Image image(SIDE, SIDE, 3);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      const Vec2f at = (Vec2f(x, y) + 0.5f) / static_cast<float>(SIDE);
      const float way = glm::distance(at, CENTRE) / glm::distance(EDGE, CENTRE);
      image.set_color(x, y,
                      way < MIDDLE ? mix(NEAR, BETWEEN, way / MIDDLE)
                                   : mix(BETWEEN, FAR, std::min(1.0f, (way - MIDDLE) / (1.0f - MIDDLE))));
    }
  return std::make_shared<Texture>(std::move(image), Texture::Options{.mipmaps = false}, "studio backdrop");
}

// As from a wide lamp: the sun's shadow around each place, thinning out towards the edge of the ground.
MaterialPtr studio_ground() {
  static const auto SHADER = std::make_shared<const Shader>(Shader{"studio ground", R"(
void shade(inout Surface s) {
  float dark = 0.0;
#ifdef SHADOWS
  const float TAPS = 32.0, WIDTH = 0.085;
  const mat2 TURN = mat2(-0.737369, 0.675490, -0.675490, -0.737369);
  bool far_map = dot(position - eye.xyz, halves(eye_forward).xyz) > halves(eye_forward).w;
  mat4 to_map = shadow_matrix[far_map ? 1 : 0];
  vec3 middle = (to_map * vec4(position + vec3(0.0, 0.01, 0.0), 1.0)).xyz * 0.5 + 0.5;
  vec3 across = to_map[0].xyz * 0.5 * WIDTH, along = to_map[2].xyz * 0.5 * WIDTH;
  // The samples are turned differently in each pixel, or thin barrels would leave combs.
  float turned = 6.283185 * fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
  vec2 way = vec2(cos(turned), sin(turned));
  for (float i = 0.5; i < TAPS; i += 1.0) {
    way = TURN * way;
    vec3 at = middle + sqrt(i / TAPS) * (across * way.x + along * way.y);
    at.x = (clamp(at.x, 0.002, 0.998) + (far_map ? 1.0 : 0.0)) * 0.5;
    dark += (1.0 - texture(shadow_map, at)) / TAPS;
  }
#endif
  s.alpha *= dark * (1.0 - smoothstep(0.7, 1.9, length(position.xz)));
})"});
  const MaterialPtr material = shader_material(SHADER);
  material->color = {0.0f, 0.0f, 0.0f, 0.7f};
  material->lit = false;
  material->blend = Material::Blend::alpha;
  return material;
}

void light_studio(Stage& stage) {
  Environment& air = *stage.environment;
  air.background = Environment::Background::clear;
  mirror_studio(air);
  air.ambient_color = Color{0.95f, 0.97f, 1.0f};
  air.ambient_energy = 0.3f;
  air.reflection_energy = 0.5f;
  air.white = 6.0f;
  air.saturation = 1.12f;  // as in a match
  air.glow = {.on = true, .threshold = 1.6f, .intensity = 0.15f};

  auto& key = add_lamp(stage, "Key", Light::Kind::sun, {1.0f, 0.95f, 0.88f}, 1.15f);
  key.set_rotation(0.55f, -0.75f);
  key.shadows = true;
  stage.quality.samples = 4;
  add_lamp(stage, "Fill", Light::Kind::omni, {0.72f, 0.82f, 1.0f}, 0.8f).set_position({-1.4f, 0.5f, 1.2f});
  auto& rim = add_lamp(stage, "Rim", Light::Kind::spot, {1.0f, 0.86f, 0.62f}, 3.5f);
  rim.angle = 35.0f;
  rim.set_position({0.3f, 1.3f, -1.5f});
  rim.look_at(Vec3f(0.0f));
}

}  // namespace zrv
