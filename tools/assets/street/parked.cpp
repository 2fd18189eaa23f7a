// Cars and vans that stand in the street.
#include <array>
#include <cmath>

#include "assets/street/prop.h"

namespace zrv::assets {
namespace {

constexpr glm::vec4 PANE{0.02f, 0.03f, 0.04f, 1};  // nobody sees in at night

void wheels(const Prop& p, float radius, float from_end) {
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f}) {
      const glm::mat4 axle = p.at *
                             moved_to({x * (p.size.x / 2 - from_end), radius, z * (p.size.z / 2 - 0.105f)},
                                      z > 0 ? 0 : 3.14159265f) *
                             glm::mat4(1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1);
      p.scene.add("Things", Look::plain, coloured(cylinder(radius, 0.12f, 16), tint(0x0d0e10)), axle);
      p.scene.add("Things", Look::metal, coloured(cylinder(radius * 0.58f, 0.13f, 10), tint(0x9aa1a8)), axle);
    }
}

}  // namespace

void van(const Prop& p) {
  const float l = p.size.x, h = p.size.y, w = p.size.z;
  const std::array side{glm::vec2(-l / 2, 0.32f),    glm::vec2(l / 2, 0.32f), glm::vec2(l / 2, 1.0f),
                        glm::vec2(l * 0.40f, 1.16f), glm::vec2(l * 0.28f, h), glm::vec2(-l / 2 + 0.06f, h),
                        glm::vec2(-l / 2, h - 0.1f)};
  p.put(Look::metal, extruded(side, w, 0.07f), {0, 0, 0}, p.colour * 1.6f);  // seen by lamps, from above
  p.block(Look::plain, {l - 0.2f, 0.2f, w - 0.24f}, {0, 0.26f, 0}, tint(0x0e1013));
  for (const float z : {-1.0f, 1.0f}) {
    const std::array door{glm::vec2(l * 0.12f, 1.18f), glm::vec2(l * 0.365f, 1.18f),
                          glm::vec2(l * 0.265f, h - 0.24f), glm::vec2(l * 0.12f, h - 0.24f)};
    p.put(Look::metal, extruded(door, 0.02f), {0, 0, z * (w / 2 + 0.004f)}, PANE);
    p.block(Look::plain, {l * 0.9f, 0.09f, 0.02f}, {0, 0.8f, z * (w / 2 + 0.004f)}, tint(0x1b1d21));
    p.block(Look::red, {0.05f, 0.3f, 0.16f}, {-l / 2 - 0.005f, 0.9f, z * (w / 2 - 0.2f)}, glm::vec4(1));
    p.block(Look::plain, {0.05f, 0.18f, 0.3f}, {l / 2 - 0.005f, 0.78f, z * (w / 2 - 0.3f)}, tint(0xe9edf0));
  }
  const glm::mat4 pane = p.at * moved_to({l * 0.343f, (1.16f + h) / 2, 0});
  const float lean = std::atan2(h - 1.16f, l * 0.12f);
  Mesh glass = box({std::hypot(h - 1.16f, l * 0.12f) * 0.82f, 0.02f, w - 0.34f});
  const float c = std::cos(lean), s = std::sin(lean);
  p.scene.add("Things", Look::metal, coloured(glass, PANE),
              pane * glm::mat4(-c, s, 0, 0, s, c, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1));
  wheels(p, 0.36f, 0.85f);
}

void add_car(Scene& scene, const glm::mat4& at, glm::vec3 size, glm::vec4 colour) {
  const Prop p{scene, at, size, colour};
  const float l = size.x / 2, h = size.y, w = size.z;
  const std::array body{
      glm::vec2(-l + 0.05f, 0.26f), glm::vec2(l - 0.08f, 0.26f),  glm::vec2(l, 0.42f),
      glm::vec2(l - 0.03f, 0.66f),  glm::vec2(l * 0.42f, 0.84f),  glm::vec2(l * 0.30f, 0.88f),
      glm::vec2(-l * 0.62f, 0.90f), glm::vec2(-l + 0.04f, 0.82f), glm::vec2(-l, 0.60f)};
  p.put(Look::metal, extruded(body, w, 0.07f), {0, 0, 0}, colour);
  const std::array cabin{glm::vec2(l * 0.36f, 0.84f), glm::vec2(l * 0.08f, h), glm::vec2(-l * 0.42f, h),
                         glm::vec2(-l * 0.70f, 0.86f)};
  p.put(Look::metal, extruded(cabin, w - 0.16f, 0.06f), {0, 0, 0}, PANE);
  const std::array roof{glm::vec2(l * 0.06f, h - 0.05f), glm::vec2(l * 0.06f, h), glm::vec2(-l * 0.41f, h),
                        glm::vec2(-l * 0.41f, h - 0.05f)};
  p.put(Look::metal, extruded(roof, w - 0.2f, 0.015f), {0, 0.012f, 0}, colour);
  for (const float z : {-1.0f, 1.0f}) {
    for (const float x : {0.2f, -0.16f, -0.53f})  // pillars
      p.block(Look::metal, {0.06f, h - 0.88f, 0.03f}, {l * x, (h + 0.86f) / 2, z * (w / 2 - 0.075f)}, colour);
    p.block(Look::plain, {0.04f, 0.14f, 0.34f}, {l - 0.012f, 0.56f, z * (w / 2 - 0.3f)}, tint(0xe9edf0));
    p.block(Look::plain, {0.04f, 0.12f, 0.36f}, {-l + 0.015f, 0.66f, z * (w / 2 - 0.3f)}, tint(0x8a1414));
    p.block(Look::metal, {size.x * 0.7f, 0.03f, 0.02f}, {0, 0.55f, z * (w / 2 + 0.004f)}, tint(0xb7bec6));
  }
  p.block(Look::metal, {0.06f, 0.1f, w * 0.92f}, {l - 0.01f, 0.36f, 0}, tint(0xaab1b9), 0.02f);
  p.block(Look::metal, {0.06f, 0.1f, w * 0.92f}, {-l + 0.01f, 0.38f, 0}, tint(0xaab1b9), 0.02f);
  wheels(p, 0.31f, 0.78f);
}

}  // namespace zrv::assets
