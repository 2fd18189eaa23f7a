// Wagons on their sidings. Their long side is x.
#include <algorithm>
#include <cmath>

#include "assets/street/lamps.h"
#include "assets/street/murals.h"
#include "assets/street/prop.h"

namespace zrv::assets {
namespace {

constexpr float FLOOR = 1.0f;  // of the load, over the rails

// Frame, buffers and two bogies; behind the wheels it is closed, for no bullet passes there.
void running_gear(const Prop& p, float top) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x - 0.5f, top - 0.1f, s.z - 0.5f}, {0, (top - 0.1f) / 2, 0}, tint(0x4a3e36));
  p.block(Look::metal, {s.x - 0.3f, 0.26f, s.z - 0.06f}, {0, top - 0.13f, 0}, tint(0x5a4c44), 0.02f);
  for (const float end : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f}) {
      p.block(Look::metal, {0.3f, 0.24f, 0.24f}, {end * (s.x / 2 - 0.15f), top - 0.14f, z * 0.85f},
              tint(0x4a4c50), 0.03f);
      for (const float wheel : {-0.85f, 0.85f}) {
        const glm::mat4 axle =
            p.at * moved_to({end * (s.x / 2 - 1.9f) + wheel, 0.44f, z * (s.z / 2 - 0.2f) - 0.06f}) *
            glm::mat4(1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1);
        p.scene.add("Things", Look::metal, coloured(cylinder(0.44f, 0.12f, 14), tint(0x7a6c62)), axle);
      }
      p.block(Look::plain, {2.5f, 0.2f, 0.1f}, {end * (s.x / 2 - 1.9f), 0.5f, z * (s.z / 2 - 0.1f)},
              tint(0x6a5a50));
    }
  // Bearings and a nest of springs on every bogie, and the buffers' bright discs.
  for (const float z : {-1.0f, 1.0f}) {
    const Flank side = long_side(p, z);
    for (const float end : {-1.0f, 1.0f}) {
      const float bogie = end * (s.x / 2 - 1.9f);
      for (const float wheel : {-0.85f, 0.85f})
        side.block(Look::metal, {0.26f, 0.26f, 0.05f}, {bogie + wheel, 0.46f, -0.02f}, tint(0x8a7a6c));
      for (const float spring : {-0.17f, 0.0f, 0.17f})
        side.sheet(Look::metal, {0.09f, 0.22f}, {bogie + spring, 0.52f}, tint(0xa08c7a), -0.04f);
      short_side(p, end).sheet(Look::metal, {0.34f, 0.34f}, {z * 0.85f, top - 0.14f}, tint(0x7a7c80), 0.01f);
    }
  }
}

// What hangs on the outside of a wagon: irons with their bolts, the door's brace and latch, a step.
void ironwork(const Flank& side, float high) {
  const float middle = FLOOR + high / 2, low = FLOOR + 0.12f, top = FLOOR + high - 0.2f;
  const glm::vec4 iron = tint(0x35322f), worn = tint(0xb0a89c);
  side.strip(Look::metal, {-0.92f, low}, {0.92f, top}, 0.08f, iron, 0.016f);
  for (const float y : {low, top}) {
    side.sheet(Look::metal, {2.0f, 0.09f}, {0, y}, iron, 0.018f);
    for (int bolt = -3; bolt <= 3; bolt++)
      side.sheet(Look::metal, {0.035f, 0.035f}, {0.3f * float(bolt), y}, worn, 0.022f);
  }
  for (const float x : {-1.0f, 1.0f}) {
    side.sheet(Look::metal, {0.09f, high - 0.1f}, {x, middle}, iron, 0.02f);
    side.block(Look::metal, {0.03f, 0.8f, 0.03f}, {x * 1.3f, middle - 0.2f, 0.05f}, worn);  // to climb in by
  }
  side.block(Look::metal, {0.3f, 0.05f, 0.05f}, {0.95f, middle - 0.25f, 0.03f}, worn);
  side.block(Look::metal, {0.9f, 0.04f, 0.2f}, {0, 0.62f, -0.08f}, iron);
}

}  // namespace

void wagon(const Prop& p) {
  const glm::vec3 s = p.size;
  const glm::vec4 dark = p.colour * glm::vec4(0.6f, 0.6f, 0.6f, 1);
  const float high = s.y - FLOOR - 0.16f, middle = FLOOR + high / 2;
  running_gear(p, FLOOR);
  p.block(Look::plain, {s.x - 0.1f, high, s.z - 0.12f}, {0, middle, 0}, dark);
  // Boards between posts, and a sliding door on each side.
  const int posts = std::max(2, int(std::lround(s.x / 1.15f)));
  for (const float z : {-1.0f, 1.0f}) {
    for (int i = 0; i <= posts; i++)
      p.block(Look::plain, {0.1f, high - 0.16f, 0.06f},
              {(float(i) / float(posts) - 0.5f) * (s.x - 0.16f), middle - 0.08f, z * (s.z / 2 - 0.03f)},
              dark);
    for (int board = 0; board < 5; board++)
      p.block(Look::plain, {s.x - 0.12f, high / 5 - 0.05f, 0.05f},
              {0, FLOOR + high * (float(board) + 0.5f) / 5, z * (s.z / 2 - 0.055f)},
              p.colour * glm::vec4(glm::vec3(0.9f + 0.1f * float(board % 2)), 1));
    p.block(Look::plain, {2.1f, high - 0.1f, 0.04f}, {0, middle, z * (s.z / 2 - 0.01f)}, p.colour);
    p.block(Look::metal, {4.4f, 0.08f, 0.05f}, {1.0f, FLOOR + high - 0.05f, z * (s.z / 2 - 0.02f)},
            tint(0x2c2a2a));
    const glm::mat4 side = p.at * moved_to({0, 0, z * (s.z / 2 + 0.028f)}, z > 0 ? 0 : 3.14159265f);
    p.scene.add("Things", Look::murals, decal({3.6f, 0.45f}, label(one_of(Label::company, p.number / 2))),
                side * moved_to({std::min(s.x / 4 + 0.2f, s.x / 2 - 1.9f), middle + 0.45f, 0}), true);
    stencil_number(p, side * moved_to({std::max(s.x / 4 - 0.6f, 1.85f), middle + 0.05f, 0}));  // off the bar
    p.scene.add("Things", Look::murals, decal({1.6f, 0.2f}, label(one_of(Label::load, place_number(p)))),
                side * moved_to({s.x / 4 - 0.6f, FLOOR + 0.35f, 0}), true);
    // Where it comes from, under wire.
    const glm::vec2 bill{-s.x / 4 - 0.6f, FLOOR + 0.5f};
    long_side(p, z).sheet(Look::metal, {0.36f, 0.48f}, bill, tint(0x2c2a2a), 0.004f);
    long_side(p, z).sheet(Look::plain, {0.3f, 0.42f}, bill, tint(0xd0c8b0), 0.008f);
    for (const float line : {0.12f, 0.04f, -0.04f})
      long_side(p, z).sheet(Look::plain, {0.22f, 0.03f}, bill + glm::vec2(0, line), tint(0x5a5048), 0.012f);
    ironwork(long_side(p, z), high);
  }
  for (const float x : {-1.0f, 1.0f})
    for (const float rung : {0.3f, 0.75f, 1.2f, 1.65f})
      p.block(Look::metal, {0.03f, 0.05f, 0.5f}, {x * (s.x / 2 - 0.015f), FLOOR + rung, 0.8f},
              tint(0x9a9a94));
  // A vaulted roof as high as the box that stops bullets.
  const float w = s.z / 2;
  const std::array vault{glm::vec2(-w, s.y - 0.2f), glm::vec2(w, s.y - 0.2f),
                         glm::vec2(w, s.y - 0.06f), glm::vec2(w * 0.5f, s.y - 0.01f),
                         glm::vec2(0, s.y),         glm::vec2(-w * 0.5f, s.y - 0.01f),
                         glm::vec2(-w, s.y - 0.06f)};
  p.put(Look::metal, extruded(vault, s.x), {0, 0, 0}, tint(0x54504c), 1.5707963f);
}

// As large as a wagon all over, with a cab and lamps at both ends.
void locomotive(const Prop& p) {
  const glm::vec3 s = p.size;
  const glm::vec4 dark = tint(0x24282e), stripe = tint(0xf0b428);
  const float high = s.y - FLOOR - 0.1f, middle = FLOOR + high / 2;
  running_gear(p, FLOOR);
  p.block(Look::metal, {s.x - 0.1f, high, s.z - 0.1f}, {0, middle, 0}, p.colour * 1.5f, 0.12f);
  p.block(Look::metal, {s.x - 0.5f, 0.16f, s.z - 0.5f}, {0, s.y - 0.08f, 0}, dark);
  for (const float z : {-1.0f, 1.0f}) {
    const glm::mat4 side = p.at * moved_to({0, 0, z * (s.z / 2 - 0.05f)}, z > 0 ? 0 : 3.14159265f);
    const auto on = [&](Look look, glm::vec3 extent, glm::vec3 where, glm::vec4 paint) {
      p.scene.add("Things", look, coloured(before_wall(box(extent)), paint), side * moved_to(where));
    };
    on(Look::plain, {s.x - 0.4f, 0.22f, 0.03f}, {0, FLOOR + 0.55f, 0}, stripe);
    for (int slat = 0; slat < 9; slat++)  // the engine breathes here
      on(Look::metal, {s.x * 0.4f, 0.05f, 0.05f}, {0, FLOOR + 0.95f + 0.12f * float(slat), 0}, dark);
    for (const float end : {-1.0f, 1.0f}) {
      on(Look::metal, {0.9f, 0.75f, 0.03f}, {end * (s.x / 2 - 0.8f), FLOOR + 1.6f, 0}, dark);
      on(Look::metal, {0.05f, 1.5f, 0.05f}, {end * (s.x / 2 - 1.5f), FLOOR + 1.0f, 0}, tint(0xc0c4c8));
    }
    stencil_number(p, side * moved_to({0, FLOOR + 0.25f, 0.02f}));
  }
  for (const float end : {-1.0f, 1.0f}) {
    const glm::mat4 front = p.at * moved_to({end * (s.x / 2 - 0.05f), 0, 0}, end * 1.5707963f);
    const auto on = [&](Look look, glm::vec3 extent, glm::vec3 where, glm::vec4 paint) {
      p.scene.add("Things", look, coloured(before_wall(box(extent)), paint), front * moved_to(where));
    };
    for (const float side : {-1.0f, 1.0f}) {
      on(Look::metal, {1.05f, 0.75f, 0.03f}, {side * 0.62f, FLOOR + 1.6f, 0}, dark);
      for (int bar = 0; bar < 3; bar++)  // a chevron
        on(Look::plain, {0.36f, 0.16f, 0.03f},
           {side * (0.2f + 0.36f * float(bar)), FLOOR + 0.3f + 0.16f * float(bar), 0}, stripe);
      p.scene.add("Street", end > 0 ? Look::white : Look::red, ball({0.13f, 0.13f, 0.05f}, 10, 4),
                  front * moved_to({side * 1.05f, FLOOR + 0.95f, 0.01f}));
    }
  }
  p.scene.lamp("Engine", glow(0xe4f0ff, 4, 9), p.at * glm::vec4(s.x / 2 + 1.2f, 1.9f, 0, 1));
}

void flat_wagon(const Prop& p) {
  const glm::vec3 s = p.size;
  running_gear(p, s.y - 0.08f);
  const int planks = int(s.x / 0.45f);
  for (int i = 0; i < planks; i++)
    p.block(Look::plain, {s.x / float(planks) - 0.025f, 0.08f, s.z - 0.02f},
            {((float(i) + 0.5f) / float(planks) - 0.5f) * s.x, s.y - 0.04f, 0},
            tint(0x8a6c48, 0.75f + 0.1f * float(i * 7 % 4)));
}

}  // namespace zrv::assets
