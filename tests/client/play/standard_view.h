// The block with eight fighters around the middle junction: the view that pictures, tests and benchmarks
// share.
#pragma once

#include <cmath>
#include <memory>
#include <string>

#include "client/play/match_view.h"
#include "client/quality/quality_profiles.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/text/fonts.h"
#include "engine/window/window.h"
#include "sim/match/match.h"

namespace zrv {

class StandardView {
 public:
  explicit StandardView(QualityTier tier, int width = 1280, int height = 720)
      : window(Window::open({.kind = Window::Kind::offscreen, .width = width, .height = height})) {
    if (!window) return;
    textures = std::make_unique<GlTextures>();
    renderer = std::make_unique<Renderer>(*textures, &fonts);
    for (int i = 0; i < 8; ++i) {
      const Team team = i % 2 == 0 ? Team::red : Team::blue;
      ZrvActor* fighter = match.spawn_human("fighter-" + std::to_string(i), team);
      const double turn = TAU * i / 8.0;
      fighter->place({9.0 * std::sin(turn), 0.0, 6.0 * std::cos(turn)}, Vec3(0.0), true);
      fighter->yaw = turn + 1.0;
    }
    view = &tree.root().add<MatchView>(match, whereabouts, assets);
    auto& camera = view->add<Camera>("Camera");
    camera.transform = Transform::looking({-4, 1.7f, 17}, {1, 1.4f, 0});
    camera.make_current();
    ZrvQualityProfiles().apply(*view, tier);
  }

  // Four more join in, and from now on everybody shoots.
  void start_fight() {
    match.tick = ZrvRules::PHONE_TICKS;  // so that the companions are there
    for (int i = 0; i < 4; ++i) {
      ActorState homie{
          .actor_id = 100 + i, .team = i % 2 == 0 ? Team::red : Team::blue, .homie_owner = 1 + i};
      homie.position = {-3.0 + 2.0 * i, 0.0, 2.0};
      homie.grounded = true;
      match.spawn_view(homie);
    }
    fights_ = true;
  }

  void frame(double seconds = 1.0 / 60.0) {
    constexpr double BETWEEN_SHOTS = 0.1;
    if (fights_ && std::fmod(time_, BETWEEN_SHOTS) + seconds >= BETWEEN_SHOTS)
      for (const auto& fighter : match.actors) ++fighter->shot_sequence;
    time_ += seconds;
    tree.frame(seconds);
    tree.free_marked();
    renderer->draw(tree.root(), window->size(), time_);
  }

  std::unique_ptr<Window> window;
  Resources resources = shipped_resources();
  Fonts fonts{resources};
  Content content{resources};
  ZrvMatch match{content, {}};
  Whereabouts whereabouts{match};
  Assets assets{resources};
  std::unique_ptr<GlTextures> textures;
  std::unique_ptr<Renderer> renderer;
  SceneTree tree;
  MatchView* view = nullptr;

 private:
  double time_ = 0.0;
  bool fights_ = false;
};

}  // namespace zrv
