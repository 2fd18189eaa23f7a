// zrv_backdrop RESOURCE_FOLDER takes the picture behind the menus, zrv_backdrop RESOURCE_FOLDER MAP the one
// of a map that is seen while players choose it.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string>
#include <string_view>

#include "assets/lib/output.h"
#include "assets/view/night_stage.h"
#include "client/world/arena_view.h"
#include "client/world/night_crew.h"
#include "client/world/themes.h"
#include "sim/map/maps.h"

namespace {

using namespace zrv;

// From where each map shows best what it is.
struct Sight {
  std::string_view map;
  Vec3f from, at;
};
// clang-format off
constexpr Sight SIGHTS[] = {
  // map        from                     at
  {"block",    {-26.0f, 4.2f,   2.0f}, {  0.0f, 1.7f, -2.0f}},
  {"projects", {-12.0f, 6.3f, -13.0f}, {  4.0f, 2.2f,  6.0f}},
  {"docks",    {-36.0f, 4.7f,   0.0f}, {  0.0f, 2.7f, -2.0f}},
  {"strip",    {  0.0f, 5.7f, -36.0f}, {  1.0f, 3.7f,  0.0f}},
  {"yard",     {-22.0f, 4.7f, -17.0f}, {  4.0f, 1.7f,  2.0f}},
  {"rooftops", {-12.0f, 7.7f, -10.0f}, { 12.0f, 4.7f,  6.0f}},
  {"mall",     { -7.5f, 2.5f, -26.0f}, {  1.0f, 2.7f,  0.0f}},
};
// clang-format on
constexpr float MAP_FOV = 75.0f;

bool write(NightStage& night, const char* folder, const std::string& file, int quality) {
  night.stage().quality.scale = 1.5f;
  const Image picture = night.picture();
  assets::Image out(picture.width, picture.height);
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      const Color c = picture.color(x, y);
      out.set(x, y, {c.r, c.g, c.b, 1});
    }
  out.quality = quality;
  assets::Output output{std::filesystem::path(folder)};
  output.write(file, assets::webp(out));
  return !output.failed();
}

bool take_crew(const char* folder) {
  NightStage night(1920, 1080);
  if (!night.ready()) return false;
  add_night_crew(night.stage(), night.assets());
  night.look(CREW_EYE, CREW_TARGET, CREW_FOV);
  return write(night, folder, "UI/menu-backdrop.webp", 88);
}

bool take_map(const char* folder, const std::string& id) {
  const auto* sight = std::ranges::find(SIGHTS, id, &Sight::map);
  if (sight == std::end(SIGHTS)) {
    std::fprintf(stderr, "zrv_backdrop: nobody has said from where to look at %s\n", id.c_str());
    return false;
  }
  NightStage night(1024, 576);
  if (!night.ready()) return false;
  const ZrvMaps maps(night.files());
  const ZrvMapData* map = maps.load_map(id);
  if (!map) return false;
  const ZrvArena arena(*map);
  night.stage().add<ArenaView>(arena, night.assets());
  *night.stage().environment = make_environment(night.assets(), map->theme);
  night.look(sight->from, sight->at, MAP_FOV);
  return write(night, folder, "UI/Maps/" + id + ".webp", 66);
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2 && argc != 3) {
    std::fputs("usage: zrv_backdrop RESOURCE_FOLDER [MAP]\n", stderr);
    return 2;
  }
  return (argc == 2 ? take_crew(argv[1]) : take_map(argv[1], argv[2])) ? 0 : 1;
}
