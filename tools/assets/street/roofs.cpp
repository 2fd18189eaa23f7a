// What people have made of their roofs. It lies flat: one runs over it.
#include <array>
#include <cmath>
#include <utility>

#include "assets/lib/noise.h"
#include "assets/street/lamps.h"
#include "assets/street/plants.h"
#include "assets/street/prop.h"

namespace zrv::assets {
namespace {

// The frame lies on the tar in the middle of the roof, x and z along its edges.
struct Top {
  const Prop& p;
  glm::vec2 size;  // between the edges
  int number;

  void flat(Look look, glm::vec2 middle, glm::vec2 extent, std::uint32_t colour, float high = 0.02f,
            float shade = 1) const {
    p.block(look, {extent.x, high, extent.y}, {middle.x, p.size.y + high / 2 - 0.002f, middle.y},
            tint(colour, shade));
  }
};

// Windows of the rooms below, strong enough to walk on.
void add_skylight(const Top& t, glm::vec2 at) {
  constexpr glm::vec2 SIZE{1.5f, 2.6f};
  t.flat(Look::metal, at, SIZE + 0.24f, 0x3a4148, 0.036f);
  for (int pane = 0; pane < 4; pane++)
    t.flat(Look::milk,
           at + glm::vec2(SIZE.x * (float(pane % 2) - 0.5f) / 2, SIZE.y * (float(pane / 2) - 0.5f) / 2),
           SIZE / 2.0f - 0.07f, 0xffffff, 0.042f);
}

// Boards from edge to edge, laid by somebody who was tired of wet feet.
void add_boardwalk(const Top& t, float z) {
  constexpr float BOARD = 0.3f;
  const int boards = int(t.size.x / BOARD);
  for (int i = 0; i < boards; i++)
    if (hash01(i, t.number, 461) > 0.04f)
      t.flat(Look::plain,
             {BOARD * (float(i) + 0.5f) - t.size.x / 2, z + 0.06f * (hash01(i, t.number, 462) - 0.5f)},
             {BOARD - 0.04f, 1.3f}, 0xa87c4c, 0.025f, 0.65f + 0.5f * hash01(i, t.number, 463));
}

// Half a court: one plays at night, under the lanterns.
void add_court(const Top& t) {
  const glm::vec2 half = glm::min(t.size / 2.0f - 0.7f, glm::vec2(5.2f, 4.4f));
  t.flat(Look::plain, {0, 0}, 2.0f * half, 0x3c6a64, 0.012f);
  t.flat(Look::plain, {-half.x + 2.2f, 0}, {4.4f, 3.4f}, 0xc0542c, 0.018f);
  const auto line = [&](glm::vec2 middle, glm::vec2 extent) {
    t.flat(Look::plain, middle, extent, 0xe8e4d8, 0.024f);
  };
  for (const float side : {-1.0f, 1.0f}) {
    line({0, side * half.y}, {2 * half.x, 0.08f});
    line({side * half.x, 0}, {0.08f, 2 * half.y});
    line({-half.x + 2.2f, side * 1.7f}, {4.4f, 0.08f});
  }
  line({-half.x + 4.4f, 0}, {0.08f, 3.4f});
}

// Turf in a frame on both sides of a path, with long grass where no mower gets.
void add_lawn(const Top& t) {
  constexpr float HIGH = 0.05f, FRAME = 0.09f;  // over the panes of skylights that reach below it
  const glm::ivec2 count(t.size * 0.8f / TURF);
  const int path = count.y / 2;
  const auto corner = [&](int x, int z) { return TURF * (glm::vec2(x, z) - glm::vec2(count) / 2.0f); };
  for (const auto& [from, to] : {std::pair(0, path), {path + 1, count.y}}) {
    const glm::vec2 low = corner(0, from), high = corner(count.x, to), middle = (low + high) / 2.0f;
    for (int x = 0; x < count.x; x++)
      for (int z = from; z < to; z++) {
        const glm::vec2 at = corner(x, z) + TURF / 2;
        const float mown = x % 2 ? 0.42f : 0.52f;  // one way and back
        t.p.scene.add("Things", Look::murals, turf({glm::vec3(mown), 1}),
                      t.p.at * moved_to({at.x, t.p.size.y + HIGH, at.y}), true);
      }
    for (const float side : {-1.0f, 1.0f}) {
      t.flat(Look::plain, {middle.x, middle.y + side * (high.y - low.y) / 2}, {high.x - low.x + FRAME, FRAME},
             0x6a5238, HIGH + 0.02f);
      t.flat(Look::plain, {middle.x + side * (high.x - low.x) / 2, middle.y}, {FRAME, high.y - low.y - FRAME},
             0x6a5238, HIGH + 0.02f);
    }
    const int tufts = 3 * count.x;
    for (int i = 0; i < tufts; i++) {
      const auto chance = [&, first = from](std::uint32_t what) {
        return hash01(i, t.number + first, 471 + what);
      };
      const glm::vec2 at = middle + (high - low) * glm::vec2((float(i) + 0.5f) / float(tufts) - 0.5f,
                                                             (chance(0) > 0.5f ? 0.47f : -0.47f));
      t.p.scene.add_shaded("Things", Look::murals, tuft(0.3f + 0.2f * chance(1), i),
                           t.p.at * moved_to({at.x, t.p.size.y + HIGH - 0.01f, at.y}, 3 * chance(2)), true);
    }
  }
}

// Where it leaked: bitumen of another year.
void add_patches(const Top& t) {
  for (int i = 0; i < 5; i++) {
    const auto somewhere = [&](std::uint32_t seed) { return hash01(i, t.number, seed) - 0.5f; };
    t.flat(Look::tar, glm::vec2(somewhere(466), somewhere(467)) * (t.size - 3.0f),
           glm::vec2(2.2f + 1.6f * somewhere(468), 1.6f + somewhere(469)), i % 2 ? 0x8a8e96 : 0xffffff,
           0.004f + 0.0015f * float(i));
  }
}

}  // namespace

void dress_roof(const Prop& p) {
  const glm::vec2 size{p.size.x - 0.8f, p.size.z - 0.8f};
  const Top top{p, size, int(size.x) * 3 + int(size.y)};
  add_patches(top);
  switch (top.number % 5) {
    case 0:
      add_lawn(top);
      break;
    case 3:
      add_court(top);
      break;
    default:
      add_boardwalk(top, size.y * 0.22f);
      break;
  }
  for (const float side : {-1.0f, 1.0f}) add_skylight(top, side * (size / 2.0f - glm::vec2(1.4f, 2)));
}

}  // namespace zrv::assets
