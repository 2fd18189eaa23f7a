#include <cstdio>
#include <memory>

#include "assets/groups.h"
#include "assets/street/street.h"
#include "base/json.h"
#include "base/resources.h"
#include "sim/map/maps.h"

namespace zrv::assets {
namespace {

struct Content {
  Resources files = shipped_resources();
  ZrvMaps maps{files};
  const ZrvMapData* map = maps.load_map(ZrvMaps::DEFAULT);  // null when it is refused, which the log tells

  Json list(std::string_view file, std::string_view key) const {
    const auto record = files.read_json(file);
    return record ? field(*record, key) : Json::array();
  }
};

}  // namespace

// The scene is made from the map that fighters walk on, so what is seen is what stops them.
void make_street(Output& out) {
  const Content content;
  if (!content.map) return out.fail();
  const ZrvMapData& map = *content.map;
  const ZrvArena arena(map);
  Scene scene;
  add_ground(scene, map);
  add_boundary(scene, map);
  add_houses(scene, arena);
  // The map's own things come last, after ground, walls and houses.
  const std::size_t first = arena.pieces().size() - map.solids.size();
  for (std::size_t i = first; i < arena.pieces().size(); i++) add_solid(scene, arena.pieces()[i]);
  add_skyline(scene);
  add_lamps(scene, map);
  add_signs(scene, map);
  add_murals(scene, map);
  add_boards(scene, content.list("Content/Maps/block.json", "deco"),
             content.list("Content/brand-placements.json", "brands"));
  add_ground_light(scene, arena);
  out.write("Art/Block01/BroxBlock.glb", std::move(scene).finished());
}

}  // namespace zrv::assets
