// Rays, steps and sweeps in a street scene. Costs of the match are told in numbers of its sight rays.
#include <benchmark/benchmark.h>

#include "base/random.h"
#include "tests/sim/collide/block_scene.h"

namespace zrv {
namespace {

struct Block {
  Block() {
    while (starts.size() < 1024) {
      const Vec3 feet{random.real(-46.0, 46.0), 0.0, random.real(-32.0, 32.0)};
      if (!world.capsule_overlaps(0.35, 1.8, feet + UP * 0.95, WALK_MASK)) starts.push_back(feet);
    }
    for (std::size_t i = 0; i < starts.size(); ++i) ways.push_back(forward(random.real(-PI, PI)));
  }

  Random random{7};
  CollisionWorld world = block_world();
  std::vector<Vec3> starts, ways;
};

// From eye to eye over 40 m, as bots and shots do.
void sight_ray_40m(benchmark::State& state) {
  const Block block;
  std::size_t i = 0;
  for (auto _ : state) {
    const Vec3 eye = block.starts[i & 1023] + UP * 1.6;
    benchmark::DoNotOptimize(block.world.blocked(eye, eye + block.ways[i & 1023] * 40.0, WORLD_LAYER));
    ++i;
  }
}
BENCHMARK(sight_ray_40m);

void shot_ray_40m(benchmark::State& state) {
  const Block block;
  std::size_t i = 0;
  for (auto _ : state) {
    const Vec3 eye = block.starts[i & 1023] + UP * 1.6;
    benchmark::DoNotOptimize(block.world.ray(eye, eye + block.ways[i & 1023] * 40.0, SHOT_MASK));
    ++i;
  }
}
BENCHMARK(shot_ray_40m);

// Each fighter runs on and turns when something stops him.
void fighter_slide(benchmark::State& state) {
  const Block block;
  std::vector<Motion> fighters;
  for (int i = 0; i < 64; ++i) fighters.push_back({block.starts[i], block.ways[i] * 7.5, true});
  std::size_t i = 0, turn = 0;
  for (auto _ : state) {
    Motion& m = fighters[i++ & 63];
    if (glm::dot(m.velocity, m.velocity) < 40.0) m.velocity = block.ways[++turn & 1023] * 7.5;
    m.velocity.y = m.grounded ? -0.1 : m.velocity.y - 0.6;
    m = block.world.slide(m, 1.0 / 30.0);
  }
}
BENCHMARK(fighter_slide);

void truck_sweep(benchmark::State& state) {
  const Block block;
  std::size_t i = 0;
  for (auto _ : state) {
    const Vec3 at = block.starts[i & 1023] + UP * 1.3;
    benchmark::DoNotOptimize(block.world.sweep_box({2.1, 2.5, 4.9}, double(i & 63) * 0.1, at,
                                                   at + block.ways[i & 1023] * 0.4,
                                                   WALK_MASK | FIGHTER_LAYER));
    ++i;
  }
}
BENCHMARK(truck_sweep);

}  // namespace
}  // namespace zrv
