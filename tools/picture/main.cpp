// Takes a picture of a running match of bots, without a display:
//   zrv_picture FILE.png [low|medium] [TICKS] [MAP] [FROM_X FROM_Y FROM_Z TO_X TO_Y TO_Z]
// Without a place it looks over the shoulder of the first fighter. Any other FILE is a folder, which gets a
// picture of every tick.
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "base/files.h"
#include "client/play/bot_match.h"
#include "client/play/match_view.h"
#include "client/quality/quality_profiles.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/text/fonts.h"
#include "engine/window/movie.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

// Uses the place only when it has exactly six numbers, the eye first and then the point to look
// at. Any other count, such as three or seven, falls back on the first fighter, so the match must
// have an actor by then.
void look(Camera& camera, const ZrvMatch& match, const std::vector<float>& place) {
  if (place.size() == 6) {
    camera.transform = Transform::looking({place[0], place[1], place[2]}, {place[3], place[4], place[5]});
    return;
  }
  const ZrvActor& fighter = *match.actors.front();
  const Vec3 ahead = forward(fighter.yaw), side = glm::cross(ahead, UP);
  // The eye is 2.2 behind him, 0.6 to his right and 1.8 above his position. It looks at a point 5
  // ahead of itself and 0.5 lower, which tilts the view down by about 6 degrees.
  const Vec3 eye = fighter.position() + Vec3(0, 1.8, 0) - ahead * 2.2 + side * 0.6;
  camera.transform = Transform::looking(Vec3f(eye), Vec3f(eye + ahead * 5.0 - Vec3(0, 0.5, 0)));
}

int run(const char* file, QualityTier tier, int ticks, const std::string& map,
        const std::vector<float>& place) {
  const auto window = Window::open({.kind = Window::Kind::offscreen});
  if (!window) return 1;
  GlTextures textures(false);
  const Resources resources = shipped_resources();
  const Fonts fonts(resources);
  Renderer renderer(textures, &fonts);
  const Content content(resources);
  Assets assets(resources);
  ZrvMatch match(content, {.map = map});
  start_bot_match(match);
  SceneTree tree;
  Whereabouts whereabouts(match);
  auto& view = tree.root().add<MatchView>(match, whereabouts, assets);
  auto& camera = view.add<Camera>("Camera");
  camera.make_current();
  ZrvQualityProfiles().apply(view, tier);
  // The ending is compared with its case, so shot.PNG counts as a folder.
  const bool recording = !std::string_view(file).ends_with(".png");
  Movie movie(file);
  for (int tick = 0; tick < ticks; ++tick) {
    // The match steps first, so that the whereabouts and the scene follow the new tick before it
    // is drawn.
    match.step();
    whereabouts.tick();
    whereabouts.frame(ZrvRules::TICK_SECONDS, 1.0);
    tree.frame(ZrvRules::TICK_SECONDS);
    tree.free_marked();
    // A single picture needs the ticks only to bring the match and the scene forward; it is drawn
    // once, after the loop.
    if (!recording) continue;
    look(camera, match, place);
    renderer.draw(tree.root(), window->size(), static_cast<double>(movie.clock().us()) * 1e-6);
    if (!movie.keep(*window)) return 1;
    window->present();
  }
  if (recording) return 0;
  look(camera, match, place);
  // Without a recording the time comes from the ticks: 300 of them give 10.0 seconds.
  renderer.draw(tree.root(), window->size(), ticks / 30.0);
  const std::vector<std::uint8_t> png = encode_png(window->picture());
  const Renderer::Counters counted = renderer.counters();
  std::printf("%d draws, %d objects, %d triangles, %.1f ms of the processor\n", counted.draws,
              counted.objects, counted.triangles, counted.cpu_ms);
  return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()}) ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  if (count < 2 || words[1][0] == '-')
    return std::puts("zrv_picture FILE.png [low|medium] [TICKS] [MAP] [FROM and TO, six numbers]"), 2;
  const auto tier =
      count > 2 && std::string_view(words[2]) == "low" ? zrv::QualityTier::low : zrv::QualityTier::medium;
  // The map may be left out: the fourth word is one when it begins with a letter, otherwise the
  // place begins there, as with -21.6. The cast is needed because isalpha is undefined for
  // negative characters.
  const bool named = count > 4 && std::isalpha(static_cast<unsigned char>(words[4][0]));
  std::vector<float> place;
  // A word that is no number becomes 0 and still counts towards the six.
  for (int i = named ? 5 : 4; i < count; ++i) place.push_back(std::strtof(words[i], nullptr));
  return zrv::run(words[1], tier, count > 3 ? std::atoi(words[3]) : 300,
                  named ? words[4] : std::string(zrv::ZrvMaps::DEFAULT), place);
}
