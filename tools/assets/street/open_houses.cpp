// Houses that fighters can enter, dressed piece by piece: what is seen is what stops them.
#include <cmath>
#include <glm/gtc/matrix_inverse.hpp>

#include "assets/lib/noise.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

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

  void part(Look look, const glm::mat4& at, glm::vec3 size, glm::vec3 middle, glm::vec4 colour) const {
    scene.add("Things", look, coloured(box(size), colour), at * moved_to(middle));
  }
};

glm::vec4 paint_of(const std::string& hex) {
  return tint(std::uint32_t(std::strtoul(hex.c_str(), nullptr, 16)));
}

// A stretch of wall or what is over a door: a foot, a rail at hip height within, and windows on each floor.
void dress_wall(const House& h, const ArenaPiece& piece, std::size_t side) {
  const glm::vec3 size(piece.size), centre(piece.centre);
  const glm::mat4& face = h.faces[side].frame;
  const float long_ = std::max(size.x, size.z), low = centre.y - size.y / 2, high = centre.y + size.y / 2;
  const float x = (glm::inverse(face) * glm::vec4(centre, 1)).x;
  const bool shop = h.setting.edge == Setting::Edge::shops;
  const glm::vec4 colour = paint_of(piece.color) * (h.setting.house == Look::plain ? 0.8f : 1.6f);
  h.part(h.setting.house, face, {long_, size.y, WALL - 0.06f}, {x, centre.y, -WALL / 2}, colour);
  // Plaster within, so that one knows a room from the street.
  h.part(Look::plain, face, {long_ - 0.02f, size.y - 0.02f, 0.03f}, {x, centre.y, 0.025f - WALL},
         glm::mix(colour, tint(0xb8a88c), 0.6f) * 0.55f);
  if (low < 0.1f) {
    h.part(Look::concrete, face, {long_ + 0.02f, 0.35f, WALL}, {x, 0.175f, -WALL / 2}, tint(0x8b9097));
    h.part(Look::plain, face, {long_, 0.12f, 0.03f}, {x, 1.0f, -WALL}, tint(0x5a4632));
  } else {
    h.part(Look::plain, face, {long_ + 0.12f, 0.14f, WALL + 0.02f}, {x, low + 0.055f, -WALL / 2},
           tint(0xd8d0c0));
    if (h.setting.edge != Setting::Edge::bare) {
      constexpr std::array LIGHTS{Look::pink, Look::cyan, Look::amber, Look::green};
      h.scene.add("Street", LIGHTS[std::size_t(h.number) % LIGHTS.size()], box({long_ + 0.3f, 0.06f, 0.05f}),
                  face * moved_to({x, low + 0.24f, 0.03f}));
    }
  }
  const auto storey = float(h.plan.storey);
  const int windows = int((long_ - 0.5f) / 2.3f);
  for (int floor = 0; float(floor) * storey < high - 1.5f; floor++)
    for (int i = 0; i < windows; i++) {
      const float sill = float(floor) * storey + 0.95f;
      if (sill < low + 0.2f || sill + 1.5f > high) continue;
      const float along = x + ((float(i) + 0.5f) / float(windows) - 0.5f) * long_;
      if (shop) {
        h.scene.add("Things", Look::metal, coloured(box({2.0f, 1.8f, 0.05f}), tint(0x2a2e34)),
                    face * moved_to({along, sill + 0.6f, 0.0f}));
        h.scene.add("Street", Look::rooms, picture({1.85f, 1.65f}, zrv::assets::shop(h.number % SHOPS)),
                    face * moved_to({along, sill + 0.6f, 0.03f}), true);
        continue;
      }
      add_window(h.scene, face * moved_to({along, sill, -0.03f}), {1.1f, 1.4f},
                 h.number * 64 + int(side) * 16 + floor * 8 + i);
    }
}

// Plaster below, and on a roof tar between low edges. The lamp under it lights the room.
void dress_slab(const House& h, const ArenaPiece& piece, int lamps) {
  const glm::vec3 size(piece.size), centre(piece.centre);
  const glm::mat4 at = moved_to(centre);
  const float under = -size.y / 2, inside = 2 * WALL;
  h.part(Look::concrete, at, size, {0, 0, 0}, tint(0xb3aea4));
  h.part(Look::plain, at, {size.x - inside, 0.01f, size.z - inside}, {0, under, 0}, tint(0x8c8880));
  if (piece.name.ends_with("Roof"))
    h.part(Look::tar, at, {size.x - 0.7f, 0.01f, size.z - 0.7f}, {0, size.y / 2, 0}, tint(0xe8ecf4));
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

}  // namespace

void add_open_houses(Scene& scene, const ZrvArena& arena, const Setting& setting) {
  constexpr std::string_view SIDES = "SNEW";  // in the order of the faces
  int number = 0;
  for (const MapBuilding& plan : arena.map().buildings) {
    const House house{scene, setting, plan, faces_of(plan.rect), number};
    const std::string name = "Building" + std::to_string(number++);
    const bool ceiled = plan.ceiling < plan.height() - 0.5;
    const int lamps = plan.rect.width * plan.rect.depth > 130 ? 2 : 1;
    const glm::vec3 middle{plan.rect.x + plan.rect.width / 2, 0.008f, plan.rect.z + plan.rect.depth / 2};
    scene.add("Ground", Look::paving,
              coloured(box({float(plan.rect.width) - 0.1f, 0.016f, float(plan.rect.depth) - 0.1f}),
                       glm::mix(paint_of(plan.color) * 1.5f, glm::vec4(1), 0.35f)),
              moved_to(middle));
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
