// How the game answers the player's hands. The time of each is without a picture; what counts are the
// figures:
//   frames_between    whole frames from an event to the picture that shows it
//   least, most       the shortest and the longest step of the view in a run along the street, as shares of
//   an
//                     even one
#include <algorithm>

#include <benchmark/benchmark.h>

#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

void feel(benchmark::State& state) {
  const int rate = static_cast<int>(state.range(0));
  const TemporaryFolder folder;
  PlayedGame game(folder.path());
  game.start_alone();
  const Camera& camera = *game.app.display().scene().find<Camera>("Camera");

  const Vec3f before = camera.forward();
  game.turn({20.0f, 0.0f});
  int frames_between = -1;
  do game.frame(rate);
  while (++frames_between < rate && camera.forward() == before);

  game.match().get_actor(game.fighter().actor_id)->place({-25.0, 0.0, 0.0}, {}, true);
  game.app.input().set_view(-PI / 2.0, 0.0);
  game.key('W');
  game.run(0.5, rate);
  const auto even = static_cast<float>(ZrvRules::WALK) / static_cast<float>(rate);
  float least = 10.0f, most = 0.0f;
  for (auto step : state) {
    const Vec3f from = camera.world_position();
    game.frame(rate);
    const float share = glm::distance(camera.world_position(), from) / even;
    least = std::min(least, share);
    most = std::max(most, share);
  }
  state.counters["frames_between"] = frames_between;
  state.counters["least"] = least;
  state.counters["most"] = most;
}
// Two seconds each: farther on something stands in the way.
BENCHMARK(feel)->Arg(30)->Iterations(60)->Unit(benchmark::kMicrosecond);
BENCHMARK(feel)->Arg(60)->Iterations(120)->Unit(benchmark::kMicrosecond);
BENCHMARK(feel)->Arg(144)->Iterations(288)->Unit(benchmark::kMicrosecond);
BENCHMARK(feel)->Arg(240)->Iterations(480)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
