// What the bodies of twelve fighters cost who run and shoot: their movements, what they hold, and the list of
// what is to be drawn. The street is left out. `us_a_body` may be 30 near the camera, a third of that far
// away, and a tenth of it out of sight.
#include <ctime>

#include <benchmark/benchmark.h>

#include "client/play/match_view.h"
#include "client/quality/quality_profiles.h"
#include "engine/render/draw_list.h"
#include "engine/scene/scene_tree.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr int FIGHTERS = ZrvRules::MAX_ACTORS;

class Crowd {
 public:
  Crowd(const Vec3& middle, int fighters) : middle_(middle) {
    match_.tick = ZrvRules::PHONE_TICKS;
    for (int i = 0; i < fighters; ++i)
      match_.spawn_view(
          {.actor_id = 1 + i, .team = i % 2 == 0 ? Team::red : Team::blue, .homie_owner = 1 + i});
    view_.find("Arena")->hide();
    camera_.make_current();
    view_.add<Light>("Sun", Light::Kind::sun).transform = Transform::looking({4, 9, 3}, {0, 0, 0});
    ZrvQualityProfiles().apply(view_, QualityTier::medium);
  }

  // Each runs to and fro.
  void frame() {
    constexpr double SECONDS = 1.0 / 60.0, SPEED = 4.5;
    ++frames_;
    const double way = frames_ / 60 % 2 == 0 ? SPEED : -SPEED;
    for (int i = 0; const auto& actor : match_.actors) {
      ZrvActor& fighter = *actor;
      const Vec3 rank(-5.0 + 2.0 * (i % 6) + way * (frames_ % 60) * SECONDS, 0.0, 1.5 * (i / 6));
      fighter.place(middle_ + rank, {way, 0.0, 0.0}, true);
      if ((frames_ + i++) % 6 == 0) ++fighter.shot_sequence;
    }
    if (frames_ % 2 == 0) {
      ++match_.tick;
      whereabouts_.tick();
    }
    whereabouts_.frame(SECONDS, 0.5 * (frames_ % 2));
    tree_.frame(SECONDS);
    tree_.free_marked();
    list_.build(view_, camera_, {1280, 720});
  }

 private:
  const Vec3 middle_;
  Resources resources_ = shipped_resources();
  Content content_{resources_};
  Assets assets_{resources_};
  ZrvMatch match_{content_, {.mode = Mode::tdm}};
  Whereabouts whereabouts_{match_};
  SceneTree tree_;
  MatchView& view_ = tree_.root().add<MatchView>(match_, whereabouts_, assets_);
  Camera& camera_ = view_.add<Camera>("Camera", Transform::looking({0, 1.7f, 0}, {0, 1.4f, -1}));
  DrawList list_;
  int frames_ = 0;
};

double us_a_frame(Crowd& crowd) {
  constexpr int FRAMES = 1200;
  for (int i = 0; i < 60; ++i) crowd.frame();
  const std::clock_t from = std::clock();
  for (int i = 0; i < FRAMES; ++i) crowd.frame();
  return 1e6 * static_cast<double>(std::clock() - from) / CLOCKS_PER_SEC / FRAMES;
}

void bodies(benchmark::State& state, double ahead) {
  const Vec3 middle(0.0, 0.0, -ahead);
  Crowd crowd(middle, FIGHTERS), nobody(middle, 0);
  const double us = us_a_frame(crowd) - us_a_frame(nobody);
  for (auto step : state) crowd.frame();
  state.counters["us_a_body"] = us / FIGHTERS;
}
BENCHMARK_CAPTURE(bodies, near, 7.0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(bodies, far, 40.0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(bodies, unseen, -20.0)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
