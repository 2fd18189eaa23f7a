// What stands in shops and halls.
#include "assets/lib/noise.h"
#include "assets/street/prop.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t GOODS[] = {0xe0452c, 0x2f8fe0, 0xf0c030, 0x3fae5a, 0xf4f0e4, 0xb04fd0};

// A row of boxes and bottles of all colours, `room` long and high.
void goods(const Prop& p, glm::vec3 from, float length, float high, float deep, int seed) {
  float x = 0.05f;
  for (int i = 0; x < length - 0.16f; i++) {
    const float wide = 0.12f + 0.16f * hash01(i, seed, 301),
                tall = high * (0.55f + 0.4f * hash01(i, seed, 302));
    p.block(Look::plain, {wide - 0.02f, tall, deep}, from + glm::vec3(x + wide / 2, tall / 2, 0),
            tint(GOODS[std::size_t(hash01(i, seed, 303) * 5.99f)], 0.8f));
    x += wide;
  }
}

}  // namespace

void counter(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x - 0.08f, s.y - 0.08f, s.z - 0.08f}, {0, (s.y - 0.08f) / 2, 0}, p.colour);
  p.block(Look::plain, {s.x - 0.04f, 0.14f, s.z - 0.04f}, {0, 0.07f, 0}, tint(0x1c1a1c));
  p.block(Look::wet, {s.x, 0.08f, s.z}, {0, s.y - 0.04f, 0}, tint(0xd8d4cc), 0.02f);
  for (const float z : {-1.0f, 1.0f}) {
    for (int i = 0; i < 4; i++)
      p.block(Look::plain, {s.x / 4 - 0.1f, s.y - 0.42f, 0.03f},
              {(float(i) - 1.5f) * (s.x - 0.1f) / 4, s.y / 2 + 0.02f, z * (s.z / 2 - 0.03f)},
              p.colour * glm::vec4(1.35f, 1.35f, 1.35f, 1));
    p.block(Look::warm, {s.x - 0.1f, 0.035f, 0.02f}, {0, s.y - 0.11f, z * (s.z / 2 - 0.02f)}, glm::vec4(1));
  }
}

void shelf(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x, s.y, 0.08f}, {0, s.y / 2, 0}, p.colour);
  for (const float x : {-1.0f, 1.0f})
    p.block(Look::plain, {0.05f, s.y, s.z}, {x * (s.x / 2 - 0.025f), s.y / 2, 0}, p.colour);
  for (int board = 0; board <= 4; board++) {
    const float y = 0.04f + float(board) * (s.y - 0.08f) / 4;
    p.block(Look::plain, {s.x, 0.06f, s.z}, {0, y, 0}, tint(0xc8ccd0));
    for (const float z : {-1.0f, 1.0f})
      if (board < 4)
        goods(p, {-s.x / 2, y + 0.03f, z * s.z / 4}, s.x, (s.y - 0.08f) / 4 - 0.08f, s.z / 2 - 0.08f,
              board * 2 + (z > 0));
  }
}

// An open booth with a lit counter on all sides.
void stall(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x - 0.3f, s.y - 0.3f, s.z - 0.3f}, {0, (s.y - 0.3f) / 2, 0}, p.colour);
  p.block(Look::plain, {s.x, 0.95f, s.z}, {0, 0.475f, 0}, p.colour * glm::vec4(0.7f, 0.7f, 0.7f, 1), 0.03f);
  p.block(Look::wet, {s.x, 0.06f, s.z}, {0, 0.98f, 0}, tint(0xe4dccc));
  p.block(Look::plain, {s.x, 0.28f, s.z}, {0, s.y - 0.14f, 0}, tint(0xe8e0d0), 0.03f);
  for (int side = 0; side < 4; side++) {
    const glm::mat4 face = p.at * moved_to({0, 0, 0}, float(side) * 1.5707963f);
    const float deep = (side % 2 ? s.x : s.z) / 2, wide = side % 2 ? s.z : s.x;
    p.scene.add("Street", Look::rooms, picture({wide - 0.5f, 0.8f}, shop(side % SHOPS)),
                face * moved_to({0, 1.44f, deep - 0.14f}), true);
    for (int i = 0; i < 6; i++)  // a striped awning
      p.scene.add("Things", Look::plain,
                  coloured(box({wide / 6, 0.26f, 0.02f}), i % 2 ? p.colour : tint(0xf0e8d8)),
                  face * moved_to({(float(i) - 2.5f) * wide / 6, s.y - 0.14f, deep + 0.002f}));
  }
}

void stair_house(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::brick, {s.x - 0.1f, s.y - 0.16f, s.z - 0.1f}, {0, (s.y - 0.16f) / 2, 0}, p.colour);
  p.block(Look::concrete, {s.x, 0.16f, s.z}, {0, s.y - 0.08f, 0}, tint(0x9aa0a8), 0.02f);
  p.block(Look::concrete, {s.x - 0.02f, 0.16f, s.z - 0.02f}, {0, 0.08f, 0}, tint(0x8b9097));
  for (const float z : {-1.0f, 1.0f}) {
    p.block(Look::metal, {1.0f, 1.95f, 0.05f}, {0, 1.06f, z * (s.z / 2 - 0.03f)}, tint(0x3c5a4b), 0.01f);
    p.block(Look::metal, {0.05f, 0.14f, 0.04f}, {0.36f, 1.05f, z * (s.z / 2 - 0.01f)}, tint(0xb0b4b8));
    p.block(Look::warm, {0.34f, 0.1f, 0.08f}, {0, 2.13f, z * (s.z / 2 - 0.03f)}, glm::vec4(1));
  }
}

}  // namespace zrv::assets
