#include "client/world/arena_view.h"

#include <charconv>

#include "base/features.h"
#include "client/world/block_presentation.h"
#include "client/world/demo_scene.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/scene/text3d.h"
#include "sim/map/maps.h"

namespace zrv {
namespace {

// Six digits; grey for anything else.
Color color_of(const std::string& hex) {
  std::uint32_t value = 0x808080;
  std::from_chars(hex.data(), hex.data() + hex.size(), value, 16);
  return Color::hex(value);
}

}  // namespace

ArenaView::ArenaView(const ZrvArena& arena, Assets& assets) : Node3D("Arena") {
  const ZrvMapData& map = arena.map();
  if (const ModelPtr scene = assets.model(map.scene_path)) {
    auto instance = scene->instance();
    ZrvClientEdition::prepare_presentation(*instance, build_features().brox_demo);
    Node3D& shown = adopt(std::move(instance));
    shown.set_name("BlockPresentation");
    if (map.id == ZrvMaps::DEFAULT) ZrvBlockPresentation(shown, assets);
  } else {
    add_pieces(arena);
  }
  add_rings(map);
}

void ArenaView::add_pieces(const ZrvArena& arena) {
  for (const ArenaPiece& piece : arena.pieces()) {
    auto& box = add<MeshNode>(piece.name, box_mesh(Vec3f(piece.size)), plain_material(color_of(piece.color)));
    box.transform = {Mat3(Vec3f(piece.axes.x), Vec3f(piece.axes.y), Vec3f(piece.axes.z)),
                     Vec3f(piece.centre)};
  }
}

void ArenaView::add_rings(const ZrvMapData& map) {
  rings_ = &add<Node3D>("ObjectiveRings");
  auto paint = plain_material({0.88f, 0.69f, 0.35f, 0.76f}, 0.0f, 0.88f);
  paint->blend = Material::Blend::alpha;
  for (std::size_t i = 0; i < map.zones.size(); ++i) {
    auto& ring =
        rings_->add<MeshNode>("ObjectiveRing" + std::to_string(i), torus_mesh(3.94f, 4.0f, 48, 6), paint);
    ring.set_position(Vec3f(map.zones[i].at) + Vec3f(0, 0.03f, 0));
    ring.cast_shadow = false;
    auto& title = rings_->add<Text3D>("ZoneTitle", std::string(map.zone_title(static_cast<int>(i))));
    title.set_position(Vec3f(map.zones[i].at) + Vec3f(0, 3, 0));
    title.font.size = 48;
    title.pixel_size = 0.01f;
    title.outline.width = 8;
  }
}

void ArenaView::show_zones(bool shown) {
  rings_->show(shown);
}

}  // namespace zrv
