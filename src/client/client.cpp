#include "client/client.h"

#include "base/log.h"
#include "base/main_loop.h"
#include "base/resources.h"
#include "client/view/bot_match.h"
#include "client/view/free_camera.h"
#include "client/view/match_view.h"
#include "client/view/quality.h"
#include "engine/gl/textures.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/ui/fonts.h"
#include "engine/window/frame_rate.h"
#include "engine/window/window.h"

namespace zrv {

namespace {

void show_frame_rate(Window& window, int frames, int& shown) {
  if (frames == shown) return;
  window.set_title("Zorvane · " + std::to_string(frames) + " fps");
  shown = frames;
}

}  // namespace

int run_client() {
  const auto window = Window::open({});
  if (!window) return 1;
  const SystemClock clock;
  MainLoop loop(clock);
  const Resources resources = shipped_resources();
  const Content content(resources);
  if (!content.maps.load_map(ZrvMaps::DEFAULT)) {
    log_error("the default map is missing: build the game's resources first");
    return 1;
  }
  Assets assets(resources);
  GlTextures textures;
  const Fonts fonts(resources);
  Renderer renderer(textures, &fonts);

  ZrvMatch match(content, {});
  start_bot_match(match);
  SceneTree tree;
  auto& view = tree.root().add<MatchView>(match, assets);
  apply_quality(view, QualityTier::medium);
  auto& camera = view.add<FreeCamera>(*window);
  camera.look({0, 8, 30}, {0, 1, 0});
  camera.make_current();

  bool open = true;
  const Connection input = loop.input.connect([&] {
    const Window::News news = window->poll();
    for (const WindowNotice notice : news.notices)
      if (notice == WindowNotice::quit) open = false;
    for (const InputEvent& event : news.events) tree.input(event);
  });
  const Connection tick = loop.tick.connect([&] { match.step(); });
  tree.follow(loop);
  const Connection draw = loop.draw.connect([&] {
    renderer.draw(tree.root(), window->size(), static_cast<double>(clock.us()) * 1e-6);
    window->present();
  });
  FrameRate rate(clock);
  int shown_rate = 0;
  while (open) {
    loop.turn();  // the display sets the pace, unless there is a cap
    if (const std::int64_t us = rate.frame_done(); us > 0) MainLoop::sleep_us(us);
    show_frame_rate(*window, rate.last_second(), shown_rate);
  }
  return 0;
}

}  // namespace zrv
