#include "client/people/body_kit.h"

#include <cmath>
#include <numbers>

#include "client/people/team_cloth.h"

namespace zrv {

// Fades towards its rim by the colours of its corners: dearer ways would be felt on weak devices.
MeshPtr make_shade(float darkest) {
  constexpr int CORNERS = 16;
  struct Ring {
    float radius, dark;  // dark: part of the darkest
  };
  constexpr std::array<Ring, 4> RINGS{{{0.0f, 1.0f}, {0.16f, 0.8f}, {0.34f, 0.3f}, {0.55f, 0.0f}}};
  Surface disc;
  const auto corner = [&](const Ring& ring, int i) {
    const float angle = 2.0f * std::numbers::pi_v<float> * static_cast<float>(i) / CORNERS;
    return Vertex{.position = {ring.radius * std::sin(angle), 0.0f, ring.radius * std::cos(angle)},
                  .color = {1.0f, 1.0f, 1.0f, darkest * ring.dark}};
  };
  for (std::size_t r = 1; r < RINGS.size(); ++r)
    for (int i = 0; i < CORNERS; ++i) {
      const Vertex in = corner(RINGS[r - 1], i), out = corner(RINGS[r], i), next = corner(RINGS[r], i + 1);
      disc.add_triangle(in, out, next);
      if (r > 1) disc.add_triangle(in, next, corner(RINGS[r - 1], i + 1));
    }
  disc.material = plain_material({0.0f, 0.0f, 0.0f});
  disc.material->lit = false;
  disc.material->blend = Material::Blend::alpha;
  return std::make_shared<Mesh>(std::move(disc));
}

namespace {

MaterialPtr make_xray() {
  static const auto SHADER = std::make_shared<const Shader>(Shader{"xray", R"(
void shade(inout Surface s) {
  float rim = pow(1.0 - clamp(dot(s.normal, view), 0.0, 1.0), 1.6);
  float pulse = 0.65 + 0.35 * sin(6.0 * time);
  s.albedo = vec3(1.0, 0.15, 0.1) * (0.45 + 2.4 * rim) * pulse;
  s.alpha = 1.0;
})"});
  MaterialPtr xray = shader_material(SHADER);
  xray->lit = xray->depth_test = false;
  xray->blend = Material::Blend::add;
  return xray;
}

}  // namespace

BodyKit::BodyKit(const ClipLibrary& movements, const HeldWeapon::Workshop& guns)
    : clips(movements),
      workshop(guns),
      bandana(make_bandana(guns.assets)),
      shade(make_shade()),
      xray(make_xray()) {}

}  // namespace zrv
