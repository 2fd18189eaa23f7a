// What fighters walk on above the ground: decks, bridges, roofs and the ways up.
#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/noise.h"
#include "assets/street/lamps.h"
#include "assets/street/prop.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t STEEL = 0x3a4148, WARNING = 0xd9a520;

// Bridges would be black from below: a tube every few metres lights those who pass.
void light_underside(const Prop& p) {
  constexpr float HEAD = 2, APART = 6;
  if (p.at[3].y < HEAD) return;
  const bool along = p.size.x > p.size.z;
  const float length = std::max(p.size.x, p.size.z);
  const int tubes = std::max(1, int(length / APART));
  for (int i = 0; i < tubes; i++) {
    const float off = ((float(i) + 0.5f) / float(tubes) - 0.5f) * length;
    const glm::mat4 at = p.at * moved_to({along ? off : 0, -0.04f, along ? 0 : off});
    p.scene.add("Street", Look::warm, box({along ? 0.9f : 0.12f, 0.06f, along ? 0.12f : 0.9f}), at);
    p.scene.lamp("Under", glow(0xffc890, 3.2f, 7), at * glm::vec4(0, -0.3f, 0, 1));
  }
}

}  // namespace

// A slab with steel edges and a yellow line where one falls off. A high one lies on brick walls.
void deck(const Prop& p) {
  constexpr float SLAB = 0.4f;
  const glm::vec3 s = p.size;
  light_underside(p);
  const float foot = s.y > 2 * SLAB ? s.y - SLAB : 0, high = s.y - foot, middle = foot + high / 2;
  if (foot > 0) p.block(Look::brick, {s.x - 0.1f, foot, s.z - 0.1f}, {0, foot / 2, 0}, tint(0xa9785f));
  p.block(Look::concrete, {s.x - 0.06f, high - 0.02f, s.z - 0.06f}, {0, middle, 0}, tint(0xa4a8ae));
  for (const float side : {-1.0f, 1.0f}) {
    p.block(Look::metal, {s.x, high, 0.07f}, {0, middle, side * (s.z / 2 - 0.035f)}, tint(STEEL));
    p.block(Look::metal, {0.07f, high, s.z}, {side * (s.x / 2 - 0.035f), middle, 0}, tint(STEEL));
    p.block(Look::plain, {s.x - 0.2f, 0.012f, 0.09f}, {0, s.y - 0.004f, side * (s.z / 2 - 0.14f)},
            tint(WARNING));
  }
}

void planks(const Prop& p) {
  const glm::vec3 s = p.size;
  const int boards = int(s.x / 0.32f);
  light_underside(p);
  for (int i = 0; i < boards; i++)
    p.block(Look::plain, {s.x / float(boards) - 0.02f, 0.08f, s.z},
            {((float(i) + 0.5f) / float(boards) - 0.5f) * s.x, s.y - 0.04f, 0},
            tint(0xa07c50, 0.7f + 0.5f * hash01(i, int(s.z * 10), 311)));
  for (const float side : {-1.0f, 1.0f})
    p.block(Look::metal, {s.x, s.y - 0.08f, 0.12f}, {0, (s.y - 0.08f) / 2, side * (s.z / 2 - 0.3f)},
            tint(STEEL));
  p.block(Look::plain, {s.x - 0.1f, s.y - 0.1f, s.z - 0.72f}, {0, (s.y - 0.1f) / 2, 0}, tint(0x4a3c2c));
}

// A house whose roof is the street: tar between low edges, lit windows over the alleys.
void roofed_house(const Prop& p) {
  constexpr float SILL = 0.9f;
  const glm::vec3 s = p.size;
  p.block(Look::brick, {s.x - 0.04f, s.y - 0.1f, s.z - 0.04f}, {0, (s.y - 0.1f) / 2, 0}, p.colour * 1.5f);
  p.block(Look::tar, {s.x - 0.73f, 0.1f, s.z - 0.73f}, {0, s.y - 0.052f, 0}, tint(0xd8d4d0));
  dress_roof(p);
  for (const float side : {-1.0f, 1.0f}) {
    p.block(Look::concrete, {s.x, 0.28f, 0.36f}, {0, s.y - 0.14f, side * (s.z / 2 - 0.18f)}, tint(0xb3aea4));
    p.block(Look::concrete, {0.36f, 0.28f, s.z - 0.72f}, {side * (s.x / 2 - 0.18f), s.y - 0.14f, 0},
            tint(0xb3aea4));
  }
  for (int side = 0; side < 4; side++) {
    const float wide = side % 2 ? s.z : s.x, deep = (side % 2 ? s.x : s.z) / 2;
    const int windows = int(wide / 3.2f);
    for (int i = 0; i < windows; i++) {
      const float x = ((float(i) + 0.5f) / float(windows) - 0.5f) * wide;
      add_window(p.scene,
                 p.at * moved_to({0, 0, 0}, float(side) * 1.5707963f) * moved_to({x, SILL, deep - 0.02f}),
                 {1.1f, 1.4f}, int(s.x * 3 + s.z * 7) + side * 16 + i);
    }
  }
}

// A slope with a grip line a step, and a handrail-yellow edge that tells where it ends.
void ramp(Scene& scene, const glm::mat4& slope, glm::vec3 size) {
  const auto part = [&](Look look, glm::vec3 extent, glm::vec3 middle, std::uint32_t colour) {
    scene.add("Things", look, coloured(box(extent), tint(colour)), slope * moved_to(middle));
  };
  part(Look::concrete, size, {0, 0, 0}, 0x9aa0a8);
  for (const float side : {-1.0f, 1.0f})
    part(Look::plain, {0.08f, 0.014f, size.z}, {side * (size.x / 2 - 0.08f), size.y / 2, 0}, WARNING);
  const int grips = int(size.z / 0.5f);
  for (int i = 0; i < grips; i++)
    part(Look::plain, {size.x - 0.4f, 0.01f, 0.05f},
         {0, size.y / 2, ((float(i) + 0.5f) / float(grips) - 0.5f) * size.z}, 0x5a6068);
}

// Steps of steel between lit balustrades.
void escalator(Scene& scene, const glm::mat4& slope, glm::vec3 size) {
  const auto part = [&](Look look, glm::vec3 extent, glm::vec3 middle, std::uint32_t colour) {
    scene.add("Things", look, coloured(box(extent), tint(colour)), slope * moved_to(middle));
  };
  const auto tread = [&](float deep, float high, float z, std::uint32_t colour) {
    scene.add("Things", Look::plain, coloured(decal({size.x - 0.36f, deep}, {}), tint(colour)),
              slope * glm::rotate(moved_to({0, size.y / 2 + high, z}), -1.5707963f, glm::vec3(1, 0, 0)));
  };
  part(Look::metal, size, {0, -0.02f, 0}, 0x6a7078);
  const int steps = int(size.z / 0.38f);
  for (int i = 0; i < steps; i++) {
    const float z = ((float(i) + 0.5f) / float(steps) - 0.5f) * size.z;
    tread(size.z / float(steps) - 0.05f, 0.01f, z, 0x2c3036);
    tread(0.035f, 0.014f, z + 0.16f, WARNING);
  }
  // From below: panels, and a light between them.
  const int panels = std::max(1, int(size.z / 1.3f));
  const float each = size.z / float(panels), below = -size.y / 2 - 0.03f;
  for (int i = 0; i < panels; i++)
    for (const float side : {-1.0f, 1.0f})
      part(Look::plain, {size.x / 2 - 0.16f, 0.02f, each - 0.05f},
           {side * size.x / 4, below, (float(i) + 0.5f) * each - size.z / 2}, 0xc4ccd4);
  part(Look::white, {0.06f, 0.02f, size.z - 0.8f}, {0, below, 0}, 0xffffff);
  for (const float side : {-1.0f, 1.0f}) {
    part(Look::metal, {0.17f, 0.1f, size.z}, {side * (size.x / 2 - 0.07f), size.y / 2, 0}, 0xc0c6cc);
    part(Look::cyan, {0.03f, 0.05f, size.z - 0.3f}, {side * (size.x / 2 + 0.01f), size.y / 2 - 0.02f, 0},
         0xffffff);
  }
}

}  // namespace zrv::assets
