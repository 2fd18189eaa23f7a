// Houses that fighters can enter, dressed piece by piece: what is seen is what stops them.
#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <glm/matrix.hpp>
#include <utility>
#include <vector>

#include "assets/lib/noise.h"
#include "assets/street/room.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float WALL = float(ZrvArena::WALL);
constexpr float FACE = 0.03f;  // from what stops fighters to the bricks

// One house while its walls are dressed. The frames of its faces have x along the face and z outwards.
struct House {
  Scene& scene;
  const Setting& setting;
  const MapBuilding& plan;
  std::array<HouseFace, 4> faces;
  int number;
  std::span<const MapBrand> boards;
  Room room;

  void part(Look look, const glm::mat4& at, glm::vec3 size, glm::vec3 middle, glm::vec4 colour) const {
    scene.add("Things", look, coloured(box(size), colour), at * moved_to(middle));
  }
};

glm::vec4 paint_of(const std::string& hex) {
  return tint(std::uint32_t(std::strtoul(hex.c_str(), nullptr, 16)));
}

// As many windows on each floor as there is room for: the middles of their sills.
std::vector<glm::vec2> windows_of(const House& h, const Stretch& wall) {
  constexpr float SILL = 0.95f, TALL = 1.5f, APART = 2.3f;
  const auto storey = float(h.plan.storey);
  const int windows = int((wall.length() - 0.5f) / APART);
  std::vector<glm::vec2> sills;
  for (int floor = 0; float(floor) * storey + SILL + TALL < wall.high; floor++)
    for (int i = 0; i < windows; i++)
      if (const float sill = float(floor) * storey + SILL; sill >= wall.low + 0.2f)
        sills.emplace_back(wall.from + (float(i) + 0.5f) / float(windows) * wall.length(), sill);
  return sills;
}

void add_windows(const House& h, std::size_t side, const Stretch& wall) {
  int number = h.number * 64 + int(side) * 16;
  for (const glm::vec2 sill : windows_of(h, wall))
    add_window(h.scene, h.faces[side].frame * moved_to({sill, -FACE}), {1.1f, 1.4f}, number++);
}

// Its windows are as deep as the wall.
void add_shop_wall(const House& h, std::size_t side, const Stretch& wall, glm::vec4 colour) {
  constexpr glm::vec2 SIZE{1.85f, 1.45f};
  constexpr float THICK = WALL - 2 * FACE;
  const glm::mat4 face = h.faces[side].frame * moved_to({0, 0, -FACE});
  std::vector<Opening> openings;
  for (const glm::vec2 sill : windows_of(h, wall)) openings.push_back({sill + glm::vec2(0, 0.6f), SIZE});
  for (const Opening& window : openings)
    add_shop_window(h.scene, face * moved_to({window.middle, 0}), SIZE, THICK, h.number);
  add_pierced_wall(h.scene, h.setting.house, face, wall, THICK, colour, std::move(openings), true);
}

// Over a door: a white edge, and where the night is loud, a tube.
void add_lintel(const House& h, const glm::mat4& face, const Stretch& wall) {
  h.part(Look::plain, face, {wall.length() + 0.12f, 0.14f, WALL + 0.02f},
         {wall.middle(), wall.low + 0.055f, -WALL / 2}, tint(0xd8d0c0));
  if (h.setting.edge != Setting::Edge::bare)
    h.scene.add("Street", tube_light(h.number), box({wall.length() + 0.3f, 0.06f, 0.05f}),
                face * moved_to({wall.middle(), wall.low + 0.24f, 0.03f}));
}

// What stands along a stretch of wall moves up to the corner, where a lamp or a pipe has its place, and
// leaves the way through the door free.
void furnish(const House& h, const Stretch& wall, std::size_t side) {
  constexpr float CORNER = WALL + 0.32f, DOOR = 0.08f;
  const float end = h.faces[side].width / 2 - 0.05f;
  const bool left = wall.from<-end, right = wall.to> end;
  const Stretch space{wall.from + (left ? CORNER : DOOR), wall.to - (right ? CORNER : DOOR), 0,
                      h.room.ceiling};
  furnish_wall(h.scene, h.faces[side].frame * moved_to({space.middle(), 0, 0.01f - WALL}, 3.14159265f),
               {.length = space.length(), .height = space.high, .corner = float(left) - float(right)},
               h.setting.rooms, h.number * 16 + int(side) * 4 + int(wall.middle() > 0), h.boards);
}

void dress_wall(const House& h, const ArenaPiece& piece, std::size_t side) {
  const glm::vec3 size(piece.size), centre(piece.centre);
  const glm::mat4& face = h.faces[side].frame;
  const float x = (glm::inverse(face) * glm::vec4(centre, 1)).x, half = std::max(size.x, size.z) / 2;
  const Stretch wall{x - half, x + half, centre.y - size.y / 2, centre.y + size.y / 2};
  const glm::vec4 colour = paint_of(piece.color) * (h.setting.house == Look::plain ? 0.8f : 1.6f);
  // At the corners it steps back as it does everywhere: its end would flicker in the plane of the slabs.
  const float corner = h.faces[side].width / 2 - FACE;
  const Stretch bricks{std::max(wall.from, -corner), std::min(wall.to, corner), wall.low, wall.high};
  if (h.setting.edge == Setting::Edge::shops)
    add_shop_wall(h, side, bricks, colour);
  else
    h.part(h.setting.house, face, {bricks.length(), size.y, WALL - 2 * FACE},
           {bricks.middle(), centre.y, -WALL / 2}, colour);
  const glm::mat4 within = face * moved_to({x, 0, 0.01f - WALL}, 3.14159265f);
  // Over doors it joins the paint beside them, which ends before their edges.
  const float beyond = wall.low < 0.1f ? -0.08f : 0.08f;
  add_wall_paint(h.room, within, wall.length() + beyond, wall.low, std::min(wall.high, h.room.ceiling));
  if (wall.low < 0.1f) {
    h.part(Look::concrete, face, {wall.length() + 0.02f, 0.35f, WALL - 0.02f}, {x, 0.175f, 0.01f - WALL / 2},
           tint(0x8b9097));
    furnish(h, wall, side);
  } else {
    add_lintel(h, face, wall);
  }
  if (h.setting.edge != Setting::Edge::shops) add_windows(h, side, wall);
}

void dress_slab(const House& h, const ArenaPiece& piece) {
  const glm::vec3 size(piece.size);
  const glm::mat4 at = moved_to(glm::vec3(piece.centre));
  h.part(Look::concrete, at, size, {0, 0, 0}, tint(0xb3aea4));
  if (piece.name.ends_with("Roof")) {
    const bool indoors = h.setting.beyond == Setting::Beyond::ceiling;
    h.part(indoors ? Look::terrazzo : Look::tar, at, {size.x - 0.7f, 0.01f, size.z - 0.7f},
           {0, size.y / 2, 0}, tint(indoors ? 0xf0d4b4 : 0xe8ecf4));
    if (!indoors) return;
    const glm::vec3 top = glm::vec3(piece.centre) + size / 2.0f;
    const glm::vec2 low{top.x - size.x, top.z - size.z}, high{top.x, top.z};
    add_inlays(h.scene, "Things", low + 1.4f, high - 1.4f, top.y + 0.012f, 2.4f);
    for (const float side : {-1.0f, 1.0f}) {
      h.part(Look::plain, at, {size.x - 1.6f, 0.02f, 0.2f}, {0, size.y / 2, side * (size.z / 2 - 0.9f)},
             tint(0x4a3428));
      h.part(Look::plain, at, {0.2f, 0.02f, size.z - 2}, {side * (size.x / 2 - 0.9f), size.y / 2, 0},
             tint(0x4a3428));
    }
  }
}

// Over the floor beside what stands in the room, which would lie in its shadow otherwise; as many as it takes
// to leave no part of the room in the dark.
std::vector<glm::vec2> lamps_of(const ZrvMapData& map, const MapRect& r) {
  constexpr float EACH = 50, APART = 4, ASIDE = 1.5f;  // square metres; metres
  const auto most = std::size_t(std::clamp(std::lround(r.width * r.depth / EACH), 1l, 4l));
  const glm::vec2 size{r.width, r.depth}, middle = glm::vec2(r.x, r.z) + size / 2.0f;
  std::vector<glm::vec2> lamps;
  const auto away = [&](glm::vec2 place) {
    float nearest = 1e3f;
    for (const glm::vec2 lamp : lamps) nearest = std::min(nearest, glm::distance(lamp, place));
    return nearest;
  };
  for (const MapSolid& solid : map.solids) {
    const glm::vec2 at{solid.a.x, solid.a.z}, to_middle = middle - at;
    const bool inside = std::abs(to_middle.x) < size.x / 2 && std::abs(to_middle.y) < size.y / 2;
    if (!inside || solid.ramp || solid.a.y + solid.b.y / 2 > 1.5 || lamps.size() == most) continue;
    const float far = glm::length(to_middle);
    const glm::vec2 beside = at + (far > ASIDE ? to_middle * ASIDE / far : glm::vec2(1.1f));
    if (away(beside) > APART) lamps.push_back(beside);
  }
  while (lamps.size() < most) {
    glm::vec2 best = middle;
    for (const float x : {-0.32f, 0.0f, 0.32f})
      for (const float z : {-0.32f, 0.0f, 0.32f})
        if (const glm::vec2 place = middle + glm::vec2(x, z) * size; away(place) > away(best)) best = place;
    lamps.push_back(best);
  }
  return lamps;
}

Room room_of(Scene& scene, const Setting& setting, const ZrvMapData& map, const MapBuilding& plan,
             int number) {
  const MapRect& r = plan.rect;
  return {scene,
          setting.rooms,
          number / 2,
          glm::vec2(r.x, r.z) + WALL,
          glm::vec2(r.x + r.width, r.z + r.depth) - WALL,
          float(std::min(plan.ceiling, plan.height())),
          lamps_of(map, r)};
}

// Slabs of concrete, and a yellow way between the goods.
void add_hall_floor(const House& h) {
  constexpr float LONG = 3, ASIDE = 1.6f;
  const MapRect& r = h.plan.rect;
  const glm::vec2 low = glm::vec2(r.x, r.z) + 0.05f, size = glm::vec2(r.width, r.depth) - 0.1f;
  const glm::ivec2 count(glm::round(size / LONG));
  const glm::vec2 each = size / glm::vec2(count);
  for (int x = 0; x < count.x; x++)
    for (int z = 0; z < count.y; z++) {
      const glm::vec2 middle = low + (glm::vec2(x, z) + 0.5f) * each;
      h.scene.add("Ground", Look::concrete,
                  coloured(box({each.x, 0.008f, each.y}), tint(0x8c8880, 0.6f + 0.3f * hash01(x, z, 481))),
                  moved_to({middle.x, 0.004f, middle.y}));
    }
  const glm::vec2 middle = low + size / 2.0f, half = size / 2.0f - ASIDE;
  for (const float side : {-1.0f, 1.0f}) {
    paint(h.scene, middle + glm::vec2(0, side * half.y), {2 * half.x, 0.12f}, 0xd8a828);
    paint(h.scene, middle + glm::vec2(side * half.x, 0), {0.12f, 2 * half.y}, 0xd8a828);
  }
}

// Where the light falls.
void add_rugs(const House& h) {
  constexpr std::uint32_t RUGS[][3] = {{0x7a2f2a, 0xd8b070, 0x3a4a5c}, {0x2f5a5c, 0xe0c890, 0x8a4030}};
  const auto& colours = RUGS[h.room.style % 2];
  const bool along = h.room.high.x - h.room.low.x > h.room.high.y - h.room.low.y;
  for (const glm::vec2 lamp : h.room.lamps) {
    const glm::vec2 half = along ? glm::vec2(1.7f, 1.15f) : glm::vec2(1.15f, 1.7f);
    const glm::vec2 at = glm::clamp(lamp, h.room.low + half + 0.3f, h.room.high - half - 0.3f);
    for (int ring = 0; ring < 4; ring++) {
      const glm::vec2 size = 2.0f * half * std::array{1.0f, 0.9f, 0.82f, 0.4f}[std::size_t(ring)];
      const float high = 0.022f + 0.003f * float(ring);
      h.scene.add("Markings", Look::plain, coloured(box({size.x, high, size.y}), tint(colours[ring % 3])),
                  moved_to({at.x, high / 2, at.y}));
    }
  }
}

// Boards in homes, a carpet with a pattern in bars, slabs elsewhere.
void add_floor(const House& h) {
  constexpr float TOP = 0.016f;
  const MapRect& r = h.plan.rect;
  const glm::vec2 size{r.width - 0.1, r.depth - 0.1}, corner{r.x + 0.05, r.z + 0.05};
  const glm::vec4 paint = glm::mix(paint_of(h.plan.color) * 1.5f, glm::vec4(1), 0.35f);
  const bool homes = h.setting.rooms == Setting::Rooms::homes;
  if (h.setting.rooms == Setting::Rooms::stores) return add_hall_floor(h);
  if (!homes && h.setting.rooms != Setting::Rooms::bars)
    return h.scene.add("Ground", h.setting.ground == Look::terrazzo ? Look::terrazzo : Look::paving,
                       coloured(box({size.x, TOP, size.y}), paint),
                       moved_to({corner.x + size.x / 2, TOP / 2, corner.y + size.y / 2}));
  const glm::ivec2 count(glm::round(size / (homes ? glm::vec2(2.2f, 0.24f) : glm::vec2(1.25f))));
  const glm::vec2 each = size / glm::vec2(count);
  Mesh floor;
  const auto lay = [&](std::array<glm::vec2, 4> corners, float top, glm::vec4 colour) {
    const auto first = std::uint32_t(floor.vertices.size());
    for (const glm::vec2 at : corners)
      floor.vertices.push_back(
          {.at = {corner.x + at.x * each.x, top, corner.y + at.y * each.y}, .colour = colour});
    for (const std::uint32_t corner_of : {0u, 1u, 2u, 0u, 2u, 3u})
      floor.triangles.push_back(first + corner_of);
  };
  for (int z = 0; z < count.y; z++)
    for (int x = 0; x < count.x; x++) {
      const glm::vec2 at(x, z);
      lay({at, at + glm::vec2(0, 1), at + 1.0f, at + glm::vec2(1, 0)}, TOP,
          homes ? tint(0x9a6a42, 0.65f + 0.4f * hash01(x, z, h.number + 431u))
                : tint((x + z) % 2 ? 0x4a2848 : 0x1e2436));
      if (!homes && x > 0 && z > 0)
        lay({at - glm::vec2(0.2f, 0), at + glm::vec2(0, 0.2f), at + glm::vec2(0.2f, 0),
             at - glm::vec2(0, 0.2f)},
            TOP + 0.004f, tint(0xb08a48));
    }
  h.scene.add("Markings", Look::plain, floor);
  if (homes) add_rugs(h);
}

}  // namespace

void add_open_houses(Scene& scene, const ZrvArena& arena, const Setting& setting) {
  constexpr std::string_view SIDES = "SNEW";  // in the order of the faces
  int number = 0;
  for (const MapBuilding& plan : arena.map().buildings) {
    const House house{scene,
                      setting,
                      plan,
                      faces_of(plan.rect),
                      number,
                      arena.map().brands,
                      room_of(scene, setting, arena.map(), plan, number)};
    const std::string name = "Building" + std::to_string(number++);
    scene.keep_dry(house.room.low, house.room.high);
    add_floor(house);
    add_ceiling(house.room);
    add_corners(house.room);
    for (const ArenaPiece& piece : arena.pieces()) {
      if (!piece.name.starts_with(name) || std::isdigit(piece.name[name.size()])) continue;
      const std::string_view role = std::string_view(piece.name).substr(name.size());
      if (role == "Ceiling" || role == "Roof")
        dress_slab(house, piece);
      else
        dress_wall(house, piece, SIDES.find(role[0]));
    }
  }
}

}  // namespace zrv::assets
