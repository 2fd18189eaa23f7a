#include <cstdio>
#include <map>
#include <memory>
#include <string>

#include "assets/groups.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"
#include "base/json.h"
#include "base/resources.h"
#include "sim/map/maps.h"

namespace zrv::assets {
namespace {

struct Content {
  Resources files = shipped_resources();
  ZrvMaps maps{files};

  Json list(const std::string& file, std::string_view key) const {
    const auto record = files.read_json(file);
    return record ? field(*record, key) : Json::array();
  }
};

void add_own(Scene& scene, const ZrvArena& arena, const Setting& setting) {
  add_lot(scene, arena.map(), setting);
  add_open_houses(scene, arena, setting);
  add_horizon(scene, arena.map(), setting);
  add_lanterns(scene, arena, setting);
  add_names(scene, arena.map().id);
  if (setting.laundry) add_laundry(scene, arena);
}

void add_block(Scene& scene, const ZrvArena& arena) {
  add_ground(scene, arena.map());
  add_houses(scene, arena);
  add_skyline(scene);
  add_lamps(scene, arena.map());
  add_signs(scene, arena.map());
}

void add_reflected(Scene& scene, const ArenaPiece& piece) {
  constexpr float LOWEST = 0.3f, SMALLEST = 0.3f;  // metres, cubic metres
  const glm::vec3 size(piece.size), middle(piece.centre);
  if (middle.y + size.y / 2 < LOWEST || size.x * size.y * size.z < SMALLEST) return;
  scene.reflect(size, {glm::vec4(piece.axes.x, 0), glm::vec4(piece.axes.y, 0), glm::vec4(piece.axes.z, 0),
                       glm::vec4(middle, 1)});
}

// A scene is made from the map that fighters walk on, so what is seen is what stops them.
Model scene_of(const ZrvMapData& map, const Content& content) {
  const ZrvArena arena(map);
  const Setting* setting = setting_of(map.id);
  Scene scene;
  if (setting)
    add_own(scene, arena, *setting);
  else
    add_block(scene, arena);
  add_boundary(scene, map);
  add_murals(scene, map);
  add_landmarks(scene, map);
  // The map's own things come last, after ground, walls and houses.
  const std::size_t first = arena.pieces().size() - map.solids.size();
  std::map<std::string, int> count;
  for (std::size_t i = first; i < arena.pieces().size(); i++)
    add_solid(scene, arena.pieces()[i], count[arena.pieces()[i].name]++);
  add_boards(scene, map, content.list("Content/brand-placements.json", "brands"));
  for (const ArenaPiece& piece : arena.pieces()) add_reflected(scene, piece);
  add_ground_light(scene, arena);
  return std::move(scene).finished();
}

}  // namespace

void make_street(Output& out) {
  for (const Image& picture : painted_surfaces().images)
    if (picture.file.starts_with("Art/Street/")) out.write(picture.file, webp(picture));
  const Content content;
  for (const std::string& id : content.maps.ids()) {
    const ZrvMapData* map = content.maps.load_map(id);
    if (!map) return out.fail();  // the log tells why
    out.write(std::filesystem::path(map->scene_path).replace_extension("glb").string(),
              scene_of(*map, content));
  }
}

}  // namespace zrv::assets
