#include <cmath>

#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float GATE = 5.6f;  // half the width of the gap through which cars come

// A stretch of wall from x = 0 to `length`, its street side at z = 0 facing +z, two metres thick.
void stretch(Scene& scene, const glm::mat4& at, float length, float height) {
  const auto part = [&](Look look, glm::vec3 size, glm::vec3 middle, glm::vec4 colour) {
    scene.add("Things", look, coloured(box(size), colour), at * moved_to(middle));
  };
  const float x = length / 2;
  part(Look::brick, {length, height - 0.75f, 2}, {x, 0.5f + (height - 0.75f) / 2, -1}, tint(0xb98f78));
  part(Look::concrete, {length, 0.55f, 2.1f}, {x, 0.275f, -0.99f}, tint(0x8d939b));
  part(Look::concrete, {length, 0.25f, 2.24f}, {x, height - 0.125f, -1}, tint(0xa5abb3));
  const int fields = std::max(1, int(std::lround(length / 6)));
  for (int i = 0; i <= fields; i++) {
    const float pier = std::clamp(length * float(i) / float(fields), 0.35f, length - 0.35f);
    part(Look::brick, {0.7f, height - 0.4f, 0.3f}, {pier, (height - 0.4f) / 2, 0.02f}, tint(0xa27a66));
    part(Look::concrete, {0.9f, 0.34f, 2.5f}, {pier, height + 0.02f, -0.92f}, tint(0xb4bac2));
  }
}

void gate(Scene& scene, const glm::mat4& at, float height) {
  for (const float side : {-1.0f, 1.0f}) {
    scene.add("Things", Look::concrete,
              coloured(bevelled_box({1.1f, height + 1.5f, 2.4f}, 0.06f), tint(0x9aa0a8)),
              at * moved_to({side * (GATE + 0.1f), (height + 1.5f) / 2, -1}));
    for (int i = 0; i < 4; i++)  // warning stripes
      scene.add("Things", Look::plain,
                coloured(box({1.12f, 0.22f, 2.42f}), i % 2 ? tint(0x16181c) : tint(0xd9a520)),
                at * moved_to({side * (GATE + 0.1f), 0.35f + 0.22f * float(i), -1}));
    scene.add("Street", Look::amber, cylinder(0.11f, 0.2f, 10),
              at * moved_to({side * (GATE + 0.1f), height + 1.5f, -0.2f}));
  }
  scene.add("Things", Look::metal, coloured(box({GATE * 2, 0.5f, 0.4f}), tint(0x3d444c)),
            at * moved_to({0, height + 0.9f, -1}));
  // Nobody walks out this way: a broad hatched line says so.
  scene.add("Markings", Look::plain, coloured(box({GATE * 2, 0.006f, 0.3f}), tint(0xd0a23c, 0.8f)),
            at * moved_to({0, 0.008f, 0.15f}));
  for (float x = -GATE + 0.4f; x < GATE; x += 1.2f)
    scene.add("Markings", Look::plain, coloured(box({0.22f, 0.006f, 1.7f}), tint(0xd0a23c, 0.8f)),
              at * moved_to({x, 0.008f, -0.85f}, 0.5f));
}

}  // namespace

void add_boundary(Scene& scene, const ZrvMapData& map) {
  const float hx = float(map.half.x), hz = float(map.half.y), height = float(map.wall_height);
  constexpr float PI = 3.14159265f;
  // North and south are open where the drive-by street leaves; east and west are whole.
  for (const bool south : {false, true}) {
    const glm::mat4 side = moved_to({0, 0, south ? hz - 1 : 1 - hz}, south ? PI : 0);
    stretch(scene, side * moved_to({GATE, 0, 0}), hx + 1 - GATE, height);
    stretch(scene, side * moved_to({-hx - 1, 0, 0}), hx + 1 - GATE, height);
    gate(scene, side, height);
  }
  for (const bool east : {false, true})
    stretch(scene,
            moved_to({east ? hx - 1 : 1 - hx, 0, 0}, east ? -PI / 2 : PI / 2) * moved_to({1 - hz, 0, 0}),
            2 * hz - 2, height);
}

}  // namespace zrv::assets
