// The outer walls, open where the drive-by street leaves.
#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>
#include <vector>

#include "assets/lib/noise.h"
#include "assets/street/murals.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;
constexpr float LANE = 2.6f;  // from the middle of a lane to the pillar of its gate

constexpr Setting BRICKS{.wall = Look::brick, .wall_tint = 0xb98f78};

struct Gap {
  float middle, half;
};

// Neighbouring lanes share a gate.
std::vector<Gap> gaps_of(const ZrvMapData& map) {
  const auto low = float(std::min(map.driveby_lanes[0], map.driveby_lanes[1])),
             high = float(std::max(map.driveby_lanes[0], map.driveby_lanes[1]));
  if (high - low < 3 * LANE) return {{(low + high) / 2, (high - low) / 2 + LANE}};
  return {{low, LANE}, {high, LANE}};
}

// Piers stand between the fields of a wall.
int fields_of(float length) {
  return std::max(1, int(std::lround(length / 6)));
}

struct Shop {
  glm::vec2 foot;  // the middle of its lower edge, along the wall and up
  float wide;
  int number;

  bool closed() const { return number % 5 == 3; }
  Opening window() const { return {foot + glm::vec2(0, 1.19f), {wide, 1.84f}}; }
};

// In two rows, one in each field that is wide enough.
std::vector<Shop> shops_of(const ZrvMapData& map, const glm::mat4& at, float length) {
  constexpr float WIDEST = 3.9f, PIER = 0.95f;
  std::vector<Shop> shops;
  const int fields = length < 4.9f ? 0 : fields_of(length);
  const float each = length / float(std::max(fields, 1));
  for (float floor = 0.35f; floor + 2.6f < float(map.wall_height); floor += 3.3f)
    for (int i = 0; i < fields; i++) {
      const glm::vec2 foot{(float(i) + 0.5f) * each, floor};
      if (!wall_is_taken(map, at * glm::vec4(foot.x, floor + 1, 0, 1), 2))
        shops.push_back(
            {foot, std::min(WIDEST, each - PIER), int(17 * hash01(i, int(length * 3 + floor * 11), 421))});
    }
  return shops;
}

// A closed shutter, or a lit window, under the shop's name.
void add_shop(Scene& scene, const glm::mat4& wall, const Shop& shop, float deep) {
  constexpr std::uint32_t BOARDS[] = {0xb0322c, 0x1f6f6a, 0x2a3f8a, 0xb87a1e, 0x5a2f6a, 0x2c2a30};
  const glm::mat4 at = wall * moved_to({shop.foot, 0});
  if (shop.closed()) {
    for (const float side : {-1.0f, 1.0f})
      scene.add("Things", Look::metal, coloured(before_wall(box({0.1f, 1.98f, 0.11f})), tint(0x4a5058)),
                at * moved_to({side * shop.wide / 2, 1.19f, 0.05f}));
    for (int slat = 0; slat < 9; slat++)
      scene.add(
          "Things", Look::metal, coloured(decal({shop.wide, 0.2f}, {}), tint(0x9aa0a8)),
          at * glm::rotate(moved_to({0, 0.33f + 0.21f * float(slat), 0.05f}), -0.15f, glm::vec3(1, 0, 0)));
  } else {
    const Opening window = shop.window();
    add_shop_window(scene, wall * moved_to({window.middle, 0}), window.size, deep, SOLD[shop.number % 8]);
  }
  scene.add("Things", Look::plain,
            coloured(box({shop.wide + 0.2f, 0.52f, 0.14f}), tint(BOARDS[shop.number % 6])),
            at * moved_to({0, 2.46f, 0.07f}));
  scene.add("Things", Look::murals, decal({3.2f, 0.4f}, label(one_of(Label::shop, shop.number))),
            at * moved_to({0, 2.46f, 0.155f}), true);
  scene.add("Street", tube_light(shop.number), box({shop.wide + 0.2f, 0.05f, 0.05f}),
            at * moved_to({0, 2.76f, 0.1f}));
}

// One looks through the panes into its shops.
void add_shops(Scene& scene, const ZrvMapData& map, const glm::mat4& at, const Stretch& wall,
               glm::vec4 colour) {
  constexpr float DEEP = 0.38f;
  std::vector<Opening> openings;
  for (const Shop& shop : shops_of(map, at, wall.length())) {
    add_shop(scene, at, shop, DEEP);
    if (!shop.closed()) openings.push_back(shop.window());
  }
  add_pierced_wall(scene, Look::plain, at, wall, DEEP, colour, std::move(openings));
}

void add_edge(Scene& scene, const ZrvMapData& map, const glm::mat4& at, float length, float height,
              Setting::Edge edge) {
  if (edge == Setting::Edge::neon)
    for (const auto& [look, below] : {std::pair(Look::pink, 0.5f), std::pair(Look::cyan, 0.8f)})
      scene.add("Street", look, box({length - 0.6f, 0.07f, 0.06f}),
                at * moved_to({length / 2, height - below, 0.2f}));
  const int windows = length < 4 ? 0 : 2 * fields_of(length);
  if (edge == Setting::Edge::windows)
    for (float floor = 1; floor + 2 < height; floor += 3)
      for (int i = 0; i < windows; i++) {
        const glm::mat4 place = at * moved_to({(float(i) + 0.5f) * length / float(windows), floor, 0.01f});
        if (!wall_is_taken(map, place * glm::vec4(0, 0.75f, 0, 1), 0.8f))
          add_window(scene, place, {1.2f, 1.5f}, int(length * 5 + floor * 3) + i);
      }
}

// Some fields of a bare wall have been sprayed on, where nothing else hangs.
void add_tag(Scene& scene, const ZrvMapData& map, const glm::mat4& at) {
  constexpr float APART = 5.5f;  // less than a field, so that neighbours differ
  const glm::vec3 place = at * glm::vec4(0, 0, 0, 1);
  const glm::vec2 to_walls = glm::vec2(map.half) - glm::abs(glm::vec2(place.x, place.z));
  if (std::max(to_walls.x, to_walls.y) < 3.4f) return;  // the corner would cut it
  if (hash01(int(place.x), int(place.z), 423) > 0.35f || wall_is_taken(map, place, 2.4f)) return;
  const int number = int((place.x + place.z + 200) / APART);
  scene.add("Things", Look::murals, decal({4, 2.25f}, tag(number)), at, true);
}

// A stretch of wall from x = 0 to `length`, its street side at z = 0 facing +z, two metres thick.
void stretch(Scene& scene, const ZrvMapData& map, const glm::mat4& at, float length, const Setting& setting) {
  const auto height = float(map.wall_height);
  const auto part = [&](Look look, glm::vec3 size, glm::vec3 middle, glm::vec4 colour) {
    scene.add("Things", look, coloured(box(size), colour), at * moved_to(middle));
  };
  const float x = length / 2;
  if (setting.edge == Setting::Edge::shops)
    add_shops(scene, map, at, {0, length, 0.5f, height - 0.25f}, tint(setting.wall_tint));
  else
    part(setting.wall, {length, height - 0.75f, 2}, {x, 0.5f + (height - 0.75f) / 2, -1},
         tint(setting.wall_tint));
  part(Look::concrete, {length, 0.55f, 2.1f}, {x, 0.275f, -0.99f}, tint(0x8d939b));
  part(Look::concrete, {length, 0.25f, 2.24f}, {x, height - 0.125f, -1}, tint(0xa5abb3));
  const int fields = fields_of(length);
  for (int i = 0; i <= fields; i++) {
    const float pier = std::clamp(length * float(i) / float(fields), 0.35f, length - 0.35f);
    const glm::vec4 before = at * glm::vec4(pier, 0, 0.5f, 1);
    if (!is_indoors(map, {before.x, before.z}))  // it would reach into the room
      part(setting.wall, {0.7f, height - 0.4f, 0.3f}, {pier, (height - 0.4f) / 2, 0.02f},
           tint(setting.wall_tint, 0.78f));
    if (i < fields && length > 5 &&
        (setting.edge == Setting::Edge::bare || setting.edge == Setting::Edge::neon))
      add_tag(scene, map, at * moved_to({length * (float(i) + 0.5f) / float(fields), 1.85f, 0.012f}));
    part(Look::concrete, {0.9f, 0.34f, 2.5f}, {pier, height + 0.02f, -0.92f}, tint(0xb4bac2));
  }
  add_edge(scene, map, at, length, height, setting.edge);
}

void gate(Scene& scene, const glm::mat4& at, float half, float height) {
  for (const float side : {-1.0f, 1.0f}) {
    scene.add("Things", Look::concrete,
              coloured(bevelled_box({1.1f, height + 1.5f, 2.4f}, 0.06f), tint(0x9aa0a8)),
              at * moved_to({side * (half + 0.1f), (height + 1.5f) / 2, -1}));
    for (int i = 0; i < 4; i++)  // warning stripes
      scene.add("Things", Look::plain,
                coloured(box({1.12f, 0.22f, 2.42f}), i % 2 ? tint(0x16181c) : tint(0xd9a520)),
                at * moved_to({side * (half + 0.1f), 0.35f + 0.22f * float(i), -1}));
    scene.add("Street", Look::amber, cylinder(0.11f, 0.2f, 10),
              at * moved_to({side * (half + 0.1f), height + 1.5f, -0.2f}));
  }
  scene.add("Things", Look::metal, coloured(box({half * 2, 0.5f, 0.4f}), tint(0x3d444c)),
            at * moved_to({0, height + 0.9f, -1}));
  // Nobody walks out this way: a broad hatched line says so.
  scene.add("Markings", Look::plain, coloured(box({half * 2, 0.006f, 0.3f}), tint(0xd0a23c, 0.8f)),
            at * moved_to({0, 0.008f, 0.15f}));
  for (float x = -half + 0.4f; x < half; x += 1.2f)
    scene.add("Markings", Look::plain, coloured(box({0.22f, 0.006f, 1.7f}), tint(0xd0a23c, 0.8f)),
              at * moved_to({x, 0.008f, -0.85f}, 0.5f));
}

// What is seen of the street behind a gate: pavements, lanes and a lamp on each side.
void street_beyond(Scene& scene, const glm::mat4& at, float half) {
  constexpr float FROM = -2.2f, LONG = 13, KERB = 0.2f, WIDE = 2.6f;
  const auto lay = [&](glm::vec3 size, glm::vec3 middle, std::uint32_t colour) {
    scene.add("Markings", Look::plain, coloured(box(size), tint(colour)), at * moved_to(middle));
  };
  for (const float side : {-1.0f, 1.0f}) {
    const float edge = side * (half - 0.4f), z = FROM - LONG / 2;
    lay({KERB, 0.05f, LONG}, {edge, 0.025f, z}, 0x97938a);
    lay({WIDE, 0.04f, LONG}, {edge + side * (WIDE + KERB) / 2, 0.02f, z}, 0x6c6a70);
    const glm::mat4 lamp = at * moved_to({edge + side * 0.6f, 0, FROM - LONG + 3});
    scene.add("Skyline", Look::plain, coloured(cone(0.09f, 0.06f, 5.4f, 6), tint(0x23272c)), lamp);
    scene.add("Skyline", Look::warm, box({0.5f, 0.14f, 0.5f}), lamp * moved_to({0, 5.5f, 0}));
  }
  for (float z = 1.6f; z < LONG; z += 3.4f) lay({0.14f, 0.006f, 1.9f}, {0, 0.012f, FROM - z}, 0xb08a34);
}

}  // namespace

bool in_gate(const ZrvMapData& map, glm::vec2 at) {
  constexpr float BEFORE = 1.5f;  // metres
  const glm::vec2 half(map.half);
  const bool along_x = map.driveby_along_x;
  if (std::abs(along_x ? at.x : at.y) < (along_x ? half.x : half.y) - BEFORE) return false;
  return std::ranges::any_of(gaps_of(map), [&](const Gap& gap) {
    return std::abs((along_x ? at.y : at.x) - gap.middle) < gap.half;
  });
}

void add_boundary(Scene& scene, const ZrvMapData& map) {
  const Setting* own = setting_of(map.id);
  const Setting& setting = own ? *own : BRICKS;
  const auto height = float(map.wall_height);
  const glm::vec2 half(map.half);
  for (int side = 0; side < 4; side++) {
    const bool ends = side % 2 == 1;  // west and east
    const float far = (ends ? half.x : half.y) - 1, reach = (ends ? half.y : half.x) + (ends ? -1.0f : 1.0f);
    const float yaw = float(side) * PI / 2;
    const glm::mat4 wall = moved_to({0, 0, 0}, yaw) * moved_to({0, 0, -far});
    float from = -reach;
    if (ends == map.driveby_along_x) {
      std::vector<Gap> gaps = gaps_of(map);
      // Seen from within, the ground plan's axes run to the left at two of the walls.
      const bool turned = side == 1 || side == 2;
      if (turned) std::ranges::reverse(gaps);
      for (const Gap& gap : gaps) {
        const float middle = turned ? -gap.middle : gap.middle;
        stretch(scene, map, wall * moved_to({from, 0, 0}), middle - gap.half - from, setting);
        gate(scene, wall * moved_to({middle, 0, 0}), gap.half, height);
        street_beyond(scene, wall * moved_to({middle, 0, 0}), gap.half);
        from = middle + gap.half;
      }
    }
    stretch(scene, map, wall * moved_to({from, 0, 0}), reach - from, setting);
  }
}

}  // namespace zrv::assets
