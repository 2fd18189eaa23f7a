// Houses that fighters can enter, dressed piece by piece: what is seen is what stops them.
#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <glm/matrix.hpp>

#include "assets/lib/noise.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float WALL = float(ZrvArena::WALL);

// One house while its walls are dressed. The frames of its faces have x along the face and z outwards.
struct House {
  Scene& scene;
  const Setting& setting;
  const MapBuilding& plan;
  std::array<HouseFace, 4> faces;
  int number;
  std::span<const MapBrand> boards;

  void part(Look look, const glm::mat4& at, glm::vec3 size, glm::vec3 middle, glm::vec4 colour) const {
    scene.add("Things", look, coloured(box(size), colour), at * moved_to(middle));
  }
};

glm::vec4 paint_of(const std::string& hex) {
  return tint(std::uint32_t(std::strtoul(hex.c_str(), nullptr, 16)));
}

// What lies between two heights and two places along a face.
struct Stretch {
  float from, to, low, high;

  float middle() const { return (from + to) / 2; }
  float length() const { return to - from; }
};

// As many windows on each floor as there is room for.
void add_windows(const House& h, std::size_t side, const Stretch& wall) {
  constexpr float SILL = 0.95f, TALL = 1.5f, APART = 2.3f;
  const auto storey = float(h.plan.storey);
  const int windows = int((wall.length() - 0.5f) / APART);
  for (int floor = 0; float(floor) * storey + SILL + TALL < wall.high; floor++)
    for (int i = 0; i < windows; i++) {
      const float sill = float(floor) * storey + SILL,
                  x = wall.from + (float(i) + 0.5f) / float(windows) * wall.length();
      if (sill < wall.low + 0.2f) continue;
      const glm::mat4 at = h.faces[side].frame * moved_to({x, sill, -0.03f});
      if (h.setting.edge == Setting::Edge::shops)
        add_shop_window(h.scene, at * moved_to({0, 0.6f, 0.03f}), {1.85f, 1.65f}, h.number);
      else
        add_window(h.scene, at, {1.1f, 1.4f}, h.number * 64 + int(side) * 16 + floor * 8 + i);
    }
}

// Over a door: a white edge, and where the night is loud, a tube.
void add_lintel(const House& h, const glm::mat4& face, const Stretch& wall) {
  h.part(Look::plain, face, {wall.length() + 0.12f, 0.14f, WALL + 0.02f},
         {wall.middle(), wall.low + 0.055f, -WALL / 2}, tint(0xd8d0c0));
  if (h.setting.edge != Setting::Edge::bare)
    h.scene.add("Street", tube_light(h.number), box({wall.length() + 0.3f, 0.06f, 0.05f}),
                face * moved_to({wall.middle(), wall.low + 0.24f, 0.03f}));
}

void dress_wall(const House& h, const ArenaPiece& piece, std::size_t side) {
  const glm::vec3 size(piece.size), centre(piece.centre);
  const glm::mat4& face = h.faces[side].frame;
  const float x = (glm::inverse(face) * glm::vec4(centre, 1)).x, half = std::max(size.x, size.z) / 2;
  const Stretch wall{x - half, x + half, centre.y - size.y / 2, centre.y + size.y / 2};
  const glm::vec4 colour = paint_of(piece.color) * (h.setting.house == Look::plain ? 0.8f : 1.6f);
  h.part(h.setting.house, face, {wall.length(), size.y, WALL - 0.06f}, {x, centre.y, -WALL / 2}, colour);
  // Plaster within, so that one knows a room from the street. It ends before the next wall's outer face.
  const float within = wall.length() - 0.08f;
  h.part(Look::plain, face, {within, size.y - 0.02f, 0.03f}, {x, centre.y, 0.025f - WALL},
         glm::mix(colour, tint(0xb8a88c), 0.6f) * 0.55f);
  if (wall.low < 0.1f) {
    h.part(Look::concrete, face, {wall.length() + 0.02f, 0.35f, WALL}, {x, 0.175f, -WALL / 2},
           tint(0x8b9097));
    h.part(Look::plain, face, {within, 0.12f, 0.03f}, {x, 1.0f, -WALL}, tint(0x5a4632));
    furnish_wall(h.scene, face * moved_to({x, 0, -WALL - 0.012f}, 3.14159265f), wall.length() - 2 * WALL,
                 h.setting.rooms, h.number * 16 + int(side) * 4 + int(x > 0), h.boards);
  } else {
    add_lintel(h, face, wall);
  }
  add_windows(h, side, wall);
}

// Plaster below, and on a roof tar between low edges. The lamp under it lights the room.
void dress_slab(const House& h, const ArenaPiece& piece, int lamps) {
  const glm::vec3 size(piece.size), centre(piece.centre);
  const glm::mat4 at = moved_to(centre);
  const float under = -size.y / 2, inside = 2 * WALL;
  h.part(Look::concrete, at, size, {0, 0, 0}, tint(0xb3aea4));
  h.part(Look::plain, at, {size.x - inside, 0.01f, size.z - inside}, {0, under, 0}, tint(0x8c8880));
  if (piece.name.ends_with("Roof"))
    h.part(h.setting.beyond == Setting::Beyond::ceiling ? Look::paving : Look::tar, at,
           {size.x - 0.7f, 0.01f, size.z - 0.7f}, {0, size.y / 2, 0}, tint(0xe8ecf4));
  for (int i = 0; i < lamps; i++) {
    const bool wide = size.x > size.z;
    const float off = ((float(i) + 0.5f) / float(lamps) - 0.5f) * (wide ? size.x : size.z);
    const glm::vec3 place{wide ? off : 0, under - 0.05f, wide ? 0 : off};
    h.scene.add("Street", i % 2 ? Look::white : Look::warm,
                box({wide ? 1.5f : 0.16f, 0.06f, wide ? 0.16f : 1.5f}), at * moved_to(place));
    h.scene.lamp("Room" + std::to_string(h.number) + "_" + std::to_string(i),
                 {.colour = to_linear(hex(i % 2 ? 0xe4f0ff : 0xffdcae)), .intensity = 4.2f, .range = 9},
                 centre + place - glm::vec3(0, 0.25f, 0));
  }
}

// Boards in homes, chequered tiles in bars, slabs elsewhere.
void add_floor(const House& h) {
  constexpr float TOP = 0.016f;
  const MapRect& r = h.plan.rect;
  const glm::vec2 size{r.width - 0.1, r.depth - 0.1}, corner{r.x + 0.05, r.z + 0.05};
  const glm::vec4 paint = glm::mix(paint_of(h.plan.color) * 1.5f, glm::vec4(1), 0.35f);
  const bool homes = h.setting.rooms == Setting::Rooms::homes;
  if (!homes && h.setting.rooms != Setting::Rooms::bars)
    return h.scene.add("Ground", Look::paving, coloured(box({size.x, TOP, size.y}), paint),
                       moved_to({corner.x + size.x / 2, TOP / 2, corner.y + size.y / 2}));
  const glm::ivec2 count(glm::round(size / (homes ? glm::vec2(2.2f, 0.24f) : glm::vec2(0.75f))));
  const glm::vec2 each = size / glm::vec2(count);
  Mesh floor;
  for (int z = 0; z < count.y; z++)
    for (int x = 0; x < count.x; x++) {
      const glm::vec4 colour = homes         ? tint(0x9a6a42, 0.65f + 0.4f * hash01(x, z, h.number + 431u))
                               : (x + z) % 2 ? tint(0xd8d0c4)
                                             : paint * glm::vec4(0.3f, 0.3f, 0.3f, 1);
      const auto first = std::uint32_t(floor.vertices.size());
      for (const glm::vec2 at :
           {glm::vec2(x, z), glm::vec2(x, z + 1), glm::vec2(x + 1, z + 1), glm::vec2(x + 1, z)})
        floor.vertices.push_back(
            {.at = {corner.x + at.x * each.x, TOP, corner.y + at.y * each.y}, .colour = colour});
      for (const std::uint32_t corner_of : {0u, 1u, 2u, 0u, 2u, 3u})
        floor.triangles.push_back(first + corner_of);
    }
  h.scene.add("Markings", Look::plain, floor);
}

}  // namespace

void add_open_houses(Scene& scene, const ZrvArena& arena, const Setting& setting) {
  constexpr std::string_view SIDES = "SNEW";  // in the order of the faces
  int number = 0;
  for (const MapBuilding& plan : arena.map().buildings) {
    const House house{scene, setting, plan, faces_of(plan.rect), number, arena.map().brands};
    const std::string name = "Building" + std::to_string(number++);
    const bool ceiled = plan.ceiling < plan.height() - 0.5;
    const int lamps = plan.rect.width * plan.rect.depth > 130 ? 2 : 1;
    add_floor(house);
    for (const ArenaPiece& piece : arena.pieces()) {
      if (!piece.name.starts_with(name) || std::isdigit(piece.name[name.size()])) continue;
      const std::string_view role = std::string_view(piece.name).substr(name.size());
      if (role == "Ceiling" || role == "Roof")
        dress_slab(house, piece, (role == "Ceiling") == ceiled ? lamps : 0);
      else
        dress_wall(house, piece, SIDES.find(role[0]));
    }
  }
}

}  // namespace zrv::assets
