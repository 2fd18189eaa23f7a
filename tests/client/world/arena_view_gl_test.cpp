#include "client/world/arena_view.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "client/quality/quality_profiles.h"
#include "client/world/themes.h"
#include "sim/map/maps.h"
#include "tests/engine/render/gl_fixture.h"

namespace zrv {
namespace {

class ArenaViewGlTest : public GlTest, public testing::WithParamInterface<const char*> {
 protected:
  // Points whose colour is another one.
  static int difference(const Image& a, const Image& b) {
    int changed = 0;
    for (std::size_t i = 0; i < a.pixels.size(); i += 4) {
      int most = 0;
      for (std::size_t k = 0; k < 3; ++k) most = std::max(most, std::abs(a.pixels[i + k] - b.pixels[i + k]));
      changed += most > 6 ? 1 : 0;
    }
    return changed;
  }
};

// What stands behind walls isn't drawn, and nobody may see that.
TEST_P(ArenaViewGlTest, NothingIsMissingBesideWalls) {
  const Resources files = shipped_resources();
  Assets assets(files);
  ZrvMaps maps(files);
  const ZrvMapData* map = maps.load_map(GetParam());
  ASSERT_TRUE(map);
  const ZrvArena arena(*map);
  stage.add<ArenaView>(arena, assets);
  *stage.environment = make_environment(assets, map->theme);
  ZrvQualityProfiles().apply(stage, QualityTier::low);
  const std::vector<Transform> walls = opaque_walls(arena);
  const std::vector<int>& places = map->routes.ids();
  int all = 0, seen = 0;  // triangles
  for (std::size_t i = 0; i < places.size(); i += places.size() / 5) {
    camera.set_position(Vec3f(map->routes.position(places[i])) + Vec3f(0, 1.7f, 0));
    camera.set_rotation(static_cast<float>(i) * 2.4f);
    const std::string name = "walls-" + std::string(GetParam()) + "-" + std::to_string(i);
    stage.walls.clear();
    const Image whole = draw(name + "-all");
    all += renderer->counters().triangles;
    stage.walls = walls;
    EXPECT_LT(difference(whole, draw(name)), 60) << name;
    seen += renderer->counters().triangles;
  }
  EXPECT_LT(seen, all);
}

INSTANTIATE_TEST_SUITE_P(Maps, ArenaViewGlTest,
                         testing::Values("block", "projects", "docks", "strip", "yard", "rooftops", "mall"),
                         [](const auto& map) { return map.param; });

}  // namespace
}  // namespace zrv
