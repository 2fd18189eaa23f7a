// Things in the street, each exactly as large as the box that stops fighters and bullets.
#include <cmath>
#include <cstdlib>
#include <string_view>

#include "assets/lib/noise.h"
#include "assets/street/murals.h"
#include "assets/street/plants.h"
#include "assets/street/prop.h"
#include "assets/street/setting.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

void kiosk(const Prop& p) {
  constexpr float DEEP = 0.24f, EAVES = 0.35f, SHEET = 0.02f;  // the displays have sides of their own
  const glm::vec3 s = p.size;
  const glm::vec2 pane{s.x * 0.72f, 1.0f}, middle{0, 1.5f};
  p.block(Look::metal, {s.x, 0.16f, s.z}, {0, s.y - 0.28f, 0}, tint(0x2a3134), 0.03f);
  p.block(Look::plain, {s.x - 0.24f, 0.2f, s.z - 0.24f}, {0, s.y - 0.1f, 0}, p.colour);
  for (int side = 0; side < 4; side++) {
    const glm::mat4 face = moved_to({0, 0, 0}, float(side) * 1.5707963f),
                    wall = p.at * face * moved_to({0, 0, s.z / 2 - 0.05f});
    add_pierced_wall(p.scene, Look::plain, wall, {0.05f - s.x / 2, s.x / 2 - 0.05f, 0, s.y - EAVES}, SHEET,
                     p.colour, {{middle, pane}});
    add_display(p.scene, wall * moved_to({middle, 0.005f}), pane - 0.003f, DEEP, KIOSK[side]);
    p.scene.spill({.colour = to_linear(hex(0xffd9a0)), .intensity = 1.6f, .range = 5},
                  p.at * face * glm::vec4(0, 1.7f, s.z / 2 + 0.35f, 1));
    p.scene.add("Things", Look::plain, coloured(box({s.x * 0.8f, 0.06f, 0.05f}), tint(0x8a6238)),
                p.at * face * moved_to({0, 0.95f, s.z / 2 - 0.025f}));
    p.scene.add("Street", side % 2 ? Look::cyan : Look::warm, box({s.x * 0.7f, 0.05f, 0.03f}),
                p.at * face * moved_to({0, s.y - 0.42f, s.z / 2 - 0.035f}));
  }
}

void barrier(const Prop& p) {
  // The usual profile of concrete road barriers.
  const float w = p.size.z / 2, h = p.size.y;
  const std::array outline{glm::vec2(-w, 0),
                           glm::vec2(w, 0),
                           glm::vec2(w, 0.09f),
                           glm::vec2(w * 0.52f, 0.34f),
                           glm::vec2(w * 0.36f, h),
                           glm::vec2(-w * 0.36f, h),
                           glm::vec2(-w * 0.52f, 0.34f),
                           glm::vec2(-w, 0.09f)};
  p.put(Look::concrete, extruded(outline, p.size.x, 0.02f), {0, 0, 0}, p.colour, 1.5707963f);
  for (int i = -2; i <= 2; i++)
    for (const float side : {-1.0f, 1.0f})
      p.block(Look::plain, {0.22f, 0.12f, 0.03f}, {0.46f * float(i), h - 0.16f, side * w * 0.40f},
              i % 2 ? tint(0xe9e6da) : tint(0xc8402c));
}

void planter(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::concrete, {s.x, s.y - 0.25f, s.z}, {0, (s.y - 0.25f) / 2, 0}, tint(0x9b958c), 0.04f);
  p.block(Look::concrete, {s.x - 0.04f, 0.1f, s.z - 0.04f}, {0, s.y - 0.28f, 0}, tint(0xb3ada2), 0.02f);
  p.block(Look::plain, {s.x - 0.2f, 0.06f, s.z - 0.2f}, {0, s.y - 0.23f, 0}, tint(0x2b2018));
  p.scene.add_shaded("Things", Look::murals, hedge({s.x - 0.2f, 0.34f, s.z - 0.2f}, place_number(p)),
                     p.at * moved_to({0, s.y - 0.22f, 0}), true);
}

void dumpster(const Prop& prop) {
  const Prop p{prop.scene, prop.at, prop.size, prop.colour * 2.0f};  // they stand in the dark between lamps
  const glm::vec3 s = p.size;
  const float w = s.z / 2, h = s.y;
  const std::array outline{glm::vec2(-w * 0.8f, 0.12f), glm::vec2(w * 0.8f, 0.12f), glm::vec2(w, h * 0.72f),
                           glm::vec2(w, h * 0.86f), glm::vec2(-w, h - 0.06f)};
  p.put(Look::plain, extruded(outline, s.x - 0.08f, 0.02f), {0, 0, 0}, p.colour, 1.5707963f);
  for (int i = -2; i <= 2; i++)
    p.block(Look::plain, {0.07f, h * 0.55f, s.z * 0.95f}, {float(i) * s.x / 4.3f, h * 0.44f, 0},
            p.colour * glm::vec4(0.8f, 0.8f, 0.8f, 1));
  for (const float side : {-1.0f, 1.0f})
    p.block(Look::plain, {s.x / 2 - 0.06f, 0.05f, s.z}, {side * s.x / 4, h - 0.05f, 0}, tint(0x4c5a56),
            0.015f);
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f})
      p.put(Look::plain, ball({0.08f, 0.08f, 0.05f}, 8, 5), {x * (s.x / 2 - 0.2f), 0.08f, z * w * 0.7f},
            tint(0x0b0c0e));
}

void crate(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, s - 0.08f, {0, s.y / 2, 0}, p.colour * glm::vec4(0.75f, 0.75f, 0.75f, 1));
  const glm::vec4 plank = p.colour;
  for (int face = 0; face < 4; face++) {
    const glm::mat4 turn = p.at * moved_to({0, 0, 0}, float(face) * 1.5707963f);
    const float wide = face % 2 ? s.z : s.x, out = (face % 2 ? s.x : s.z) / 2 - 0.02f;
    for (const float y : {0.07f, s.y - 0.07f})
      p.scene.add("Things", Look::plain, coloured(box({wide, 0.14f, 0.04f}), plank),
                  turn * moved_to({0, y, out}));
    for (const float x : {-1.0f, 1.0f})
      p.scene.add("Things", Look::plain, coloured(box({0.14f, s.y - 0.28f, 0.04f}), plank),
                  turn * moved_to({x * (wide / 2 - 0.07f), s.y / 2, out}));
  }
  p.block(Look::plain, {s.x - 0.08f, 0.04f, s.z - 0.08f}, {0, s.y - 0.02f, 0},
          plank * glm::vec4(0.9f, 0.9f, 0.9f, 1));
  const float word = std::min(s.x - 0.5f, 1.6f);  // and a strap around all
  const int number = place_number(p);
  for (const float side : {-1.0f, 1.0f}) {
    p.scene.add("Things", Look::murals,
                decal({word, word / 8}, label(one_of(number % 2 ? Label::company : Label::load, number / 2))),
                p.at * moved_to({0, s.y * 0.6f, side * (s.z / 2 - 0.036f)}, side > 0 ? 0 : 3.14159265f),
                true);
    p.block(Look::metal, {0.05f, s.y, 0.01f}, {side * s.x / 4, s.y / 2 - 0.005f, s.z / 2}, tint(0x9aa0a8));
    p.block(Look::metal, {0.05f, s.y, 0.01f}, {side * s.x / 4, s.y / 2 - 0.005f, -s.z / 2}, tint(0x9aa0a8));
  }
}

void vent(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::metal, {s.x, s.y - 0.1f, s.z}, {0, (s.y - 0.1f) / 2, 0}, tint(0x8b929a), 0.04f);
  p.put(Look::metal, cylinder(std::min(s.x, s.z) * 0.38f, 0.1f, 18), {0, s.y - 0.1f, 0}, tint(0x30353b));
  for (int i = 0; i < 5; i++)
    for (const float side : {-1.0f, 1.0f})
      p.block(Look::plain, {s.x * 0.8f, 0.05f, 0.02f},
              {0, s.y * 0.25f + 0.13f * float(i), side * (s.z / 2 + 0.002f)}, tint(0x24282d));
}

void tank(const Prop& p) {
  const glm::vec3 s = p.size;
  const float r = std::min(s.x, s.z) / 2;
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f})
      p.block(Look::metal, {0.12f, 0.3f, 0.12f}, {x * r * 0.66f, 0.15f, z * r * 0.66f}, tint(0x3a3f45));
  // Eight sides fill the box better than a round one.
  const auto wall = [&](float radius) {
    return placed(cone(radius, radius, s.y - 0.55f, 8), moved_to({0, 0, 0}, 0.3927f));
  };
  p.put(Look::plain, wall(r * 1.08f), {0, 0.25f, 0}, tint(0x5a4028));
  for (int i = 0; i < 24; i++) {                        // three staves a side
    constexpr float SIDE = 0.8273f, TO_SIDE = 0.9985f;  // of the radius
    const glm::mat4 side = p.at * moved_to({0, 0, 0}, 0.7853982f * float(i / 3));
    p.scene.add("Things", Look::plain,
                coloured(decal({r * SIDE / 3 - 0.015f, s.y - 0.56f}, {}),
                         tint(0x8a6442, 0.7f + 0.45f * hash01(i, int(10 * r), 413))),
                side * moved_to({r * SIDE * (float(i % 3) - 1) / 3, s.y / 2 - 0.025f, r * TO_SIDE + 0.006f}));
  }
  for (const float y : {0.42f, 0.8f, 1.2f})
    p.put(Look::metal, placed(cone(r * 1.1f, r * 1.1f, 0.05f, 8), moved_to({0, 0, 0}, 0.3927f)), {0, y, 0},
          tint(0x2e3237));
  p.put(Look::plain, placed(cone(r * 1.1f, 0.05f, 0.3f, 8), moved_to({0, 0, 0}, 0.3927f)), {0, s.y - 0.3f, 0},
        tint(0x4d5157));
}

void parapet(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::brick, {s.x - 0.04f, s.y - 0.1f, s.z - 0.04f}, {0, (s.y - 0.1f) / 2, 0}, tint(0xa9785f));
  p.block(Look::concrete, {s.x, 0.1f, s.z}, {0, s.y - 0.05f, 0}, tint(0xb3aea4), 0.02f);
}

// Plates between posts, under a yellow rail.
void guard(const Prop& p) {
  const glm::vec3 s = p.size;
  const bool along = s.x > s.z;
  const float length = std::max(s.x, s.z), deep = std::min(s.x, s.z);
  const Prop q{p.scene, p.at * moved_to({0, 0, 0}, along ? 0 : 1.5707963f), {length, s.y, deep}, p.colour};
  q.block(Look::metal, {length - 0.06f, s.y - 0.2f, deep - 0.12f}, {0, (s.y - 0.2f) / 2 + 0.04f, 0},
          p.colour * 1.2f);
  q.block(Look::plain, {length, 0.14f, deep}, {0, s.y - 0.07f, 0}, tint(0xd9a520), 0.02f);
  q.block(Look::metal, {length, 0.1f, deep}, {0, 0.05f, 0}, tint(0x3a4148));
  const int posts = std::max(1, int(length / 1.1f));
  for (int i = 0; i <= posts; i++)
    q.block(Look::metal, {0.1f, s.y - 0.24f, deep - 0.04f},
            {(float(i) / float(posts) - 0.5f) * (length - 0.1f), s.y / 2 - 0.02f, 0}, tint(0x3a4148));
}

void brick_wall(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::brick, {s.x - 0.06f, s.y - 0.12f, s.z - 0.08f}, {0, (s.y - 0.12f) / 2, 0}, tint(0xa2725c));
  p.block(Look::concrete, {s.x - 0.02f, 0.3f, s.z - 0.02f}, {0, 0.15f, 0}, tint(0x8b9097));
  p.block(Look::concrete, {s.x, 0.12f, s.z}, {0, s.y - 0.06f, 0}, tint(0xb3aea4), 0.02f);
  for (const float x : {-1.0f, 1.0f})
    p.block(Look::brick, {0.4f, s.y - 0.12f, s.z - 0.01f}, {x * (s.x / 2 - 0.2f), (s.y - 0.12f) / 2, 0},
            tint(0x8f6350));
}

// Their folds, hinges and handles, bars in their guides, and a plate of figures.
void container_doors(const Flank& side) {
  const glm::vec3 s = side.of.size;
  const glm::vec4 steel = tint(0x9aa1a8), dark = tint(0x14161a),
                  fold = side.of.colour * glm::vec4(0.7f, 0.7f, 0.7f, 1);
  side.sheet(Look::plain, {0.03f, s.y - 0.3f}, {0, s.y / 2}, dark);
  for (const float x : {-1.0f, 1.0f}) {
    for (const float y : {0.2f, 0.4f, 0.6f, 0.8f}) {
      side.sheet(Look::plain, {s.z / 2 - 0.3f, 0.05f}, {x * (s.z / 4 - 0.04f), s.y * y}, fold, -0.004f);
      side.sheet(Look::metal, {0.1f, 0.13f}, {x * (s.z / 2 - 0.15f), s.y * y + 0.12f}, steel * 0.6f);
    }
    for (const float off : {0.25f, 0.62f}) {
      side.of.scene.add("Things", Look::plain,
                        coloured(before_wall(box({0.04f, s.y - 0.2f, 0.03f})), thin(0x868d94)),
                        side.frame * moved_to({x * off, s.y / 2, -0.005f}));
      for (const float y : {0.2f, s.y - 0.2f})
        side.sheet(Look::metal, {0.1f, 0.07f}, {x * off, y}, steel * 0.6f, 0.014f);
      side.sheet(Look::metal, {0.3f, 0.03f}, {x * (off - 0.1f), 1.1f}, steel, 0.02f);
    }
  }
  side.sheet(Look::plain, {0.3f, 0.24f}, {0.43f, s.y * 0.7f + 0.1f}, tint(0xe8e4d0));
}

// The blocks that cranes take hold of, each with a hole, and pockets for forklifts.
void container_corners(const Prop& p) {
  const glm::vec3 s = p.size;
  const glm::vec4 dark = tint(0x0b0c0e), steel = tint(0x6a7078);
  for (const float side : {-1.0f, 1.0f}) {
    const Flank flank = long_side(p, side);
    for (const float x : {-1.0f, 1.0f}) {
      for (const float y : {0.07f, s.y - 0.07f}) {
        flank.sheet(Look::metal, {0.2f, 0.14f}, {x * (s.x / 2 - 0.1f), y}, steel);
        flank.sheet(Look::plain, {0.1f, 0.06f}, {x * (s.x / 2 - 0.1f), y}, dark, 0.01f);
      }
      flank.sheet(Look::plain, {0.36f, 0.1f}, {x * 0.9f, 0.07f}, dark);
    }
  }
}

void container(const Prop& prop) {
  // Most stand where few lamps shine.
  const Prop p{prop.scene, prop.at, prop.size, prop.colour * 1.4f, prop.number};
  const glm::vec3 s = p.size;
  const glm::vec4 dark = p.colour * glm::vec4(0.7f, 0.7f, 0.7f, 1);
  // Corrugated walls between a frame of beams.
  p.block(Look::plain, {s.x - 0.1f, s.y - 0.1f, s.z - 0.1f}, {0, s.y / 2, 0},
          p.colour * glm::vec4(0.82f, 0.82f, 0.82f, 1));
  const int ribs = int(s.x / 0.42f);
  const Mesh rib = before_wall(box({0.2f, s.y - 0.3f, 0.06f}));
  for (int i = 0; i < ribs; i++)
    for (const float side : {-1.0f, 1.0f})
      p.put(Look::plain, rib,
            {(float(i) + 0.5f) * (s.x - 0.3f) / float(ribs) - (s.x - 0.3f) / 2, 0.15f + (s.y - 0.3f) / 2,
             side * (s.z / 2 - 0.05f)},
            p.colour, side > 0 ? 0 : 3.14159265f);
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f})
      p.block(Look::plain, {0.16f, s.y, 0.16f}, {x * (s.x / 2 - 0.08f), s.y / 2, z * (s.z / 2 - 0.08f)}, dark,
              0.01f);
  for (const float y : {0.07f, s.y - 0.07f}) {
    for (const float z : {-1.0f, 1.0f})
      p.block(Look::plain, {s.x, 0.14f, 0.1f}, {0, y, z * (s.z / 2 - 0.05f)}, dark);
    for (const float x : {-1.0f, 1.0f})
      p.block(Look::plain, {0.1f, 0.14f, s.z}, {x * (s.x / 2 - 0.05f), y, 0}, dark);
  }
  p.block(Look::plain, {s.x - 0.12f, 0.04f, s.z - 0.12f}, {0, s.y - 0.03f, 0}, p.colour);
  for (const float z : {-1.0f, 1.0f}) {
    const glm::mat4 side = p.at * moved_to({0, 0, z * (s.z / 2 - 0.012f)}, z > 0 ? 0 : 3.14159265f);
    p.scene.add("Things", Look::murals, decal({4, 0.5f}, label(one_of(Label::company, p.number / 2))),
                side * moved_to({s.x / 2 - 2.4f, s.y * 0.66f, 0}), true);
    stencil_number(p, side * moved_to({1.1f - s.x / 2, s.y - 0.42f, 0}));
  }
  // The doors at one end, with their locking bars.
  for (const float z : {-1.0f, 1.0f})
    p.block(Look::plain, {0.05f, s.y - 0.32f, s.z / 2 - 0.2f},
            {s.x / 2 - 0.035f, s.y / 2, z * (s.z / 4 - 0.04f)}, p.colour);
  container_doors(short_side(p, 1));
  for (int i = 0; i < 6; i++)
    short_side(p, -1).sheet(Look::plain, {0.2f, s.y - 0.32f}, {(float(i) - 2.5f) * (s.z - 0.4f) / 6, s.y / 2},
                            p.colour, -0.03f);
  container_corners(p);
}

// The picture on it is the map's affair.
void billboard(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::concrete, {s.x, 0.35f, s.z}, {0, 0.175f, 0}, tint(0x8b9097), 0.03f);
  p.block(Look::plain, {s.x - 0.04f, s.y - 0.4f, s.z - 0.1f}, {0, (s.y + 0.3f) / 2, 0}, tint(0x2a3038));
  for (const float z : {-1.0f, 1.0f})
    p.scene.add("Street", Look::white, box({s.x * 0.8f, 0.04f, 0.05f}),
                p.at * moved_to({0, s.y - 0.05f, z * (s.z / 2 - 0.02f)}));
  p.block(Look::metal, {s.x, 0.09f, s.z}, {0, s.y - 0.045f, 0}, tint(0x39414a));
  // Whoever looks along the street sees a column of light, and not a black slab.
  const Look tube = tube_light(place_number(p));
  for (const float x : {-1.0f, 1.0f}) {
    const Flank end = short_side(p, x);
    end.sheet(Look::metal, {s.z - 0.16f, s.y - 0.85f}, {0, s.y / 2 + 0.16f}, tint(0x3a4250), -0.016f);
    for (int i = 0; i < 3; i++)
      p.scene.add("Street", tube, box({0.05f, (s.y - 1.15f) / 3 - 0.08f, 0.03f}),
                  end.frame * moved_to({0, s.y / 2 + 0.16f + (s.y - 1.15f) / 3 * float(i - 1), 0.01f}));
    p.block(Look::warm, {0.1f, 0.04f, s.z - 0.18f}, {x * (s.x / 2 - 0.04f), s.y - 0.16f, 0}, glm::vec4(1));
  }
}

void phone_booth(const Prop& p) {
  const glm::vec3 s = p.size;
  const glm::vec4 red = tint(0xb0221c);
  p.block(Look::metal, {s.x, 0.12f, s.z}, {0, 0.06f, 0}, red, 0.02f);
  p.block(Look::metal, {s.x, 0.30f, s.z}, {0, s.y - 0.15f, 0}, red, 0.04f);
  p.block(Look::plain, {s.x * 0.5f, 0.7f, 0.12f}, {0, 1.35f, 0}, tint(0x22262c), 0.02f);
  p.block(Look::milk, {s.x - 0.1f, s.y - 0.42f, s.z - 0.1f}, {0, s.y / 2 - 0.09f, 0}, tint(0x4a6a76));
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f})
      p.block(Look::metal, {0.09f, s.y, 0.09f}, {x * (s.x / 2 - 0.045f), s.y / 2, z * (s.z / 2 - 0.045f)},
              red);
  for (int side = 0; side < 4; side++) {
    const glm::mat4 face = p.at * moved_to({0, 0, 0}, float(side) * 1.5707963f);
    p.scene.add("Street", Look::warm, box({s.x * 0.7f, 0.13f, 0.02f}),
                face * moved_to({0, s.y - 0.15f, s.z / 2 + 0.004f}));
    for (const float y : {0.85f, 1.45f})
      p.scene.add("Things", Look::metal, coloured(box({s.x - 0.1f, 0.035f, 0.03f}), red),
                  face * moved_to({0, y, s.z / 2 - 0.045f}));
  }
}

void dock(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::concrete, {s.x - 0.04f, s.y, s.z - 0.04f}, {0, s.y / 2, 0}, tint(0x9aa0a8), 0.03f);
  for (const float side : {-1.0f, 1.0f}) {
    p.block(Look::plain, {0.12f, 0.012f, s.z - 0.06f}, {side * (s.x / 2 - 0.09f), s.y, 0}, tint(0xd9a520));
    for (int i = -1; i <= 1; i++)
      p.block(Look::plain, {0.06f, 0.36f, 0.3f},
              {side * (s.x / 2 - 0.02f), s.y - 0.35f, float(i) * s.z / 3.2f}, tint(0x121316), 0.02f);
  }
}

// Carries a bridge; striped where one runs into it.
void post(const Prop& p) {
  constexpr float STRIPE = 0.22f;
  const glm::vec3 s = p.size;
  p.block(Look::concrete, {s.x - 0.06f, s.y, s.z - 0.06f}, {0, s.y / 2, 0}, tint(0x9aa0a8), 0.03f);
  for (int i = 0; i < 5; i++)
    p.block(Look::plain, {s.x, STRIPE, s.z}, {0, 0.35f + STRIPE * float(i), 0},
            tint(i % 2 ? 0x16181c : 0xd9a520));
}

void plain(const Prop& p) {
  p.block(Look::plain, p.size, {0, p.size.y / 2, 0}, p.colour, 0.03f);
}

constexpr struct {
  std::string_view name;
  void (*build)(const Prop& prop);
} PROPS[] = {{"Kiosk", kiosk},
             {"Barrier", barrier},
             {"Planter", planter},
             {"Dumpster", dumpster},
             {"Van", van},
             {"Crate", crate},
             {"RoofVent", vent},
             {"RoofTank", tank},
             {"Parapet", parapet},
             {"Guard", guard},
             {"PhoneBooth", phone_booth},
             {"Dock", dock},
             {"BrickWall", brick_wall},
             {"Container", container},
             {"Billboard", billboard},
             {"Wagon", wagon},
             {"Locomotive", locomotive},
             {"FlatWagon", flat_wagon},
             {"Post", post},
             {"Counter", counter},
             {"GameTable", game_table},
             {"Wall", inner_wall},
             {"Washers", washers},
             {"Arcade", arcade},
             {"Vending", vending},
             {"Shelf", shelf},
             {"Stall", stall},
             {"StairHouse", stair_house},
             {"Roof", roofed_house},
             {"Plank", planks},
             {"Deck", deck},
             {"Bridge", deck},
             {"Footbridge", deck},
             {"Gallery", deck},
             {"Floor", deck}};

// Long side along z: three sunk fields between ribs, a steel foot and a cap.
void cover_wall(Scene& scene, const glm::mat4& at, glm::vec3 size) {
  const auto part = [&](Look look, glm::vec3 extent, glm::vec3 middle, std::uint32_t colour, float bevel) {
    scene.add("Things", look, coloured(bevelled_box(extent, bevel), tint(colour)), at * moved_to(middle));
  };
  if (size.y > 2)  // high enough for somebody to have painted it
    for (const float side : {-1.0f, 1.0f})
      scene.add("Things", Look::murals, decal({size.z - 0.1f, size.y - 0.42f}, evening_mural()),
                at * moved_to({side * (size.x / 2 + 0.004f), size.y / 2 - 0.02f, 0}, side * 1.5707963f),
                true);
  part(Look::concrete, {size.x - 0.16f, size.y - 0.1f, size.z - 0.1f}, {0, size.y / 2, 0}, 0x858d96, 0.01f);
  part(Look::metal, {size.x, 0.18f, size.z}, {0, 0.09f, 0}, 0x2d353d, 0.01f);
  part(Look::concrete, {size.x, 0.22f, size.z}, {0, size.y - 0.11f, 0}, 0xa5adb6, 0.04f);
  // The ribs stand on the foot: two faces in one plane would flicker.
  constexpr float FOOT = 0.16f, CAP = 0.2f;
  for (int rib = 0; rib < 4; rib++)
    part(Look::concrete, {size.x, size.y - CAP - FOOT, 0.24f},
         {0, (size.y - CAP + FOOT) / 2, (float(rib) / 3 - 0.5f) * (size.z - 0.24f)}, 0xa5adb6, 0.02f);
}

}  // namespace

void stencil_number(const Prop& p, const glm::mat4& at) {
  for (const int half : {0, 1})
    p.scene.add("Things", Look::murals, decal({0.8f, 0.2f}, figures(p.number)[std::size_t(half)]),
                at * moved_to({0.8f * float(half) - 0.4f, 0, 0}), true);
}

int place_number(const Prop& p) {
  return int(64 * hash01(int(p.at[3].x * 10), int(p.at[3].y * 10 + p.at[3].z * 70), 411));
}

void add_solid(Scene& scene, const ArenaPiece& piece, int number) {
  const glm::vec3 size(piece.size), x(piece.axes.x), centre(piece.centre);
  const glm::mat4 at = moved_to(centre - glm::vec3(0, size.y / 2, 0), std::atan2(-x.z, x.x));
  const glm::vec4 colour = tint(std::uint32_t(std::strtoul(piece.color.c_str(), nullptr, 16)));
  if (piece.axes.y.y < 0.999) {  // a ramp
    const glm::mat4 slope(glm::vec4(glm::vec3(piece.axes.x), 0), glm::vec4(glm::vec3(piece.axes.y), 0),
                          glm::vec4(glm::vec3(piece.axes.z), 0), glm::vec4(centre, 1));
    return piece.name == "Escalator" ? escalator(scene, slope, size) : ramp(scene, slope, size);
  }
  if (piece.name == "CarCabin") return;  // part of the car
  if (piece.name == "CoverWall" || piece.name == "LowWall") return cover_wall(scene, at, size);
  if (piece.name == "Car") return add_car(scene, at, {size.x, 1.4f, size.z}, colour);
  for (const auto& prop : PROPS)
    if (prop.name == piece.name) return prop.build({scene, at, size, colour, number});
  plain({scene, at, size, colour});
}

}  // namespace zrv::assets
