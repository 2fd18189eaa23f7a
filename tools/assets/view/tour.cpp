// zrv_tour MAP FOLDER low|medium [X Y Z AT_X AT_Y AT_Z]... takes pictures of a map as players see it, and
// says what each costs: from eyes above the given places towards those above others, or from where
// free-for-all matches begin towards the middle.
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "assets/view/night_stage.h"
#include "base/files.h"
#include "client/quality/quality_profiles.h"
#include "client/world/arena_view.h"
#include "client/world/themes.h"
#include "sim/map/maps.h"

namespace {

using namespace zrv;

struct Sight {
  Vec3 from, at;
};

std::vector<Sight> sights_of(const ZrvMapData& map, int argc, char** argv) {
  std::vector<Sight> sights;
  const auto number = [&](int i) { return std::strtod(argv[i], nullptr); };
  for (int i = 4; i + 5 < argc; i += 6)
    sights.push_back(
        {{number(i), number(i + 1), number(i + 2)}, {number(i + 3), number(i + 4), number(i + 5)}});
  if (sights.empty())
    for (const Vec3& start : map.spawn_points("ffa", "all")) sights.push_back({start, Vec3(0.0)});
  return sights;
}

}  // namespace

int main(int argc, char** argv) {
  const auto tier = argc > 3 ? from_text<QualityTier>(argv[3] == std::string("low") ? "Low" : "Medium")
                             : std::optional<QualityTier>();
  if (!tier) {
    std::fputs("usage: zrv_tour MAP FOLDER low|medium [X Y Z AT_X AT_Y AT_Z]...\n", stderr);
    return 2;
  }
  NightStage night(1280, 720);
  if (!night.ready()) return 1;
  ZrvMaps maps(night.files());
  const ZrvMapData* map = maps.load_map(argv[1]);
  if (!map) return 1;
  const ZrvArena arena(*map);
  night.stage().add<ArenaView>(arena, night.assets());
  *night.stage().environment = make_environment(night.assets(), map->theme);
  night.stage().walls = opaque_walls(arena);
  ZrvQualityProfiles().apply(night.stage(), *tier);
  int count = 0;
  for (const Sight& sight : sights_of(*map, argc, argv)) {
    constexpr Vec3f EYE{0.0f, 1.7f, 0.0f};
    night.look(Vec3f(sight.from) + EYE, Vec3f(sight.at) + EYE, 75.0f);
    const auto file = encode_png(night.picture());
    char name[16];
    std::snprintf(name, sizeof name, "%02d.png", count++);
    if (!write_file(std::filesystem::path(argv[2]) / name,
                    {reinterpret_cast<const char*>(file.data()), file.size()}))
      return 1;
    const Renderer::Counters& cost = night.cost();
    std::printf("%s %d draws %d triangles\n", name, cost.draws, cost.triangles);
  }
}
