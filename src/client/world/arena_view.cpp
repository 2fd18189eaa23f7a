#include "client/world/arena_view.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "base/features.h"
#include "client/world/block_presentation.h"
#include "client/world/demo_scene.h"
#include "client/world/settle_scene.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "sim/map/maps.h"

namespace zrv {
namespace {

// Six digits; grey for anything else.
Color color_of(const std::string& hex) {
  return color_from("#" + hex).value_or(Color::hex(0x808080));
}

// What fills the box that stops fighters.
constexpr std::array<std::string_view, 8> SOLID{"BrickWall", "Billboard",  "Container", "CoverWall",
                                                "Roof",      "StairHouse", "Wagon",     "Wall"};

Transform place_of(const ArenaPiece& piece) {
  return {Mat3(Vec3f(piece.axes.x), Vec3f(piece.axes.y), Vec3f(piece.axes.z)), Vec3f(piece.centre)};
}

// What lies over the doors, one piece for a whole side: between two that only touch there would be a gap.
void add_upper_walls(const MapBuilding& house, std::vector<Transform>& walls) {
  constexpr double ROOF = 0.3;
  constexpr auto WALL = static_cast<float>(ZrvArena::WALL);
  const MapRect& r = house.rect;
  const double top = house.height() + (house.roof ? ROOF : 0.0);
  const Vec3f size(r.width, top - house.door_height, r.depth);
  const Vec3f middle(r.x + r.width / 2, (top + house.door_height) / 2, r.z + r.depth / 2);
  for (const float side : {-0.5f, 0.5f}) {
    walls.emplace_back(middle + Vec3f(0, 0, side * (size.z - WALL)), NO_ROTATION,
                       Vec3f(size.x, size.y, WALL));
    walls.emplace_back(middle + Vec3f(side * (size.x - WALL), 0, 0), NO_ROTATION,
                       Vec3f(WALL, size.y, size.z));
  }
}

// Houses have no real windows.
bool is_wall(const ArenaPiece& piece) {
  return piece.name.starts_with("Building") && !piece.name.ends_with("Stairs") &&
         !piece.name.ends_with("Landing") && !piece.name.ends_with("Lintel");
}

}  // namespace

std::vector<Transform> opaque_walls(const ZrvArena& arena) {
  constexpr float LOOSE = 0.25f;  // metres that the shapes of things may leave free at each side
  std::vector<Transform> walls;
  for (const MapBuilding& house : arena.map().buildings) add_upper_walls(house, walls);
  for (const ArenaPiece& piece : arena.pieces()) {
    const Vec3f size(piece.size);
    Transform at = place_of(piece);
    if (is_wall(piece)) {
      for (int axis = 0; axis < 3; ++axis) at.basis[axis] *= size[axis];
    } else if (std::ranges::count(SOLID, piece.name)) {
      // They sink into what they stand on, so that no gap is left there.
      at.origin.y -= LOOSE;
      at.basis[0] *= std::max(size.x - 2 * LOOSE, size.x / 2);
      at.basis[1] *= size.y;
      at.basis[2] *= std::max(size.z - 2 * LOOSE, size.z / 2);
    } else {
      continue;
    }
    walls.push_back(at);
  }
  return walls;
}

ArenaView::ArenaView(const ZrvArena& arena, Assets& assets) : Node3D("Arena") {
  const ZrvMapData& map = arena.map();
  if (const ModelPtr scene = assets.model(map.scene_path)) {
    auto instance = scene->instance();
    ZrvClientEdition::prepare_presentation(*instance, build_features().brox_demo);
    Node3D& shown = adopt(std::move(instance));
    shown.set_name("BlockPresentation");
    if (map.id == ZrvMaps::DEFAULT)
      ZrvBlockPresentation(shown, assets);
    else
      settle_scene(shown, assets);
  } else {
    add_pieces(arena);
  }
}

void ArenaView::add_pieces(const ZrvArena& arena) {
  for (const ArenaPiece& piece : arena.pieces()) {
    auto& box = add<MeshNode>(piece.name, box_mesh(Vec3f(piece.size)), plain_material(color_of(piece.color)));
    box.transform = place_of(piece);
  }
}

}  // namespace zrv
