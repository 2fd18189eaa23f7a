#include "client/world/arena_view.h"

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

}  // namespace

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
    box.transform = {Mat3(Vec3f(piece.axes.x), Vec3f(piece.axes.y), Vec3f(piece.axes.z)),
                     Vec3f(piece.centre)};
  }
}

}  // namespace zrv
