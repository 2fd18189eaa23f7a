// zrv_backdrop RESOURCE_FOLDER takes the picture behind the menus.
#include <cstdio>
#include <filesystem>

#include "assets/lib/output.h"
#include "assets/view/night_stage.h"
#include "client/world/night_crew.h"

int main(int argc, char** argv) {
  using namespace zrv;
  if (argc != 2) {
    std::fputs("usage: zrv_backdrop RESOURCE_FOLDER\n", stderr);
    return 2;
  }
  NightStage night(1920, 1080);
  if (!night.ready()) return 1;
  add_night_crew(night.stage(), night.assets());
  night.stage().quality.scale = 1.5f;
  night.look(CREW_EYE, CREW_TARGET, CREW_FOV);
  const Image picture = night.picture();
  assets::Image out(picture.width, picture.height);
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x) {
      const Color c = picture.color(x, y);
      out.set(x, y, {c.r, c.g, c.b, 1});
    }
  out.quality = 88;
  assets::Output folder{std::filesystem::path(argv[1])};
  folder.write("UI/menu-backdrop.webp", assets::webp(out));
  return folder.failed() ? 1 : 0;
}
