// Fighters run about a street scene at random: whatever they meet there, they must come through it.
#include <gtest/gtest.h>

#include <bit>

#include "base/random.h"
#include "tests/sim/collide/block_scene.h"
#include "tests/sim/collide/walker.h"

namespace zrv {
namespace {

// One walk of 30 s in which the way changes every second or so. A walk depends on its number only.
class RandomWalk {
 public:
  RandomWalk(const CollisionWorld& world, int number) : walker{world, {}}, random_(number) {
    do {
      const bool high = (random_.bits() & 1) != 0;  // roofs, ceilings and stairs, far from the outer walls
      walker.now.feet = high ? Vec3{between(-30, 30), between(0, 6.4), between(-18, 18)}
                             : Vec3{between(-46, 46), 0.01, between(-32, 32)};
    } while (world.capsule_overlaps(0.35, 1.8, walker.now.feet + UP * 0.9, WALK_MASK));
  }

  void step() {
    if (--ticks_left_ < 0) {
      ticks_left_ = int(random_.whole(5, 60));
      const double speeds[] = {2.75, 5.0, 7.5, 9.375};
      wish = yaw_axes(between(-PI, PI)).z;
      wish *= speeds[random_.bits() & 3];
    }
    walker.step(wish, (random_.bits() & 31) == 0);
  }

  Walker walker;
  Vec3 wish{0.0};

 private:
  double between(double low, double high) { return random_.real(low, high); }

  Random random_;
  int ticks_left_ = 0;
};

TEST(RandomWalk, NobodyFallsThroughLeavesHangsOrIsStuck) {
  const CollisionWorld world = block_world();
  for (int number = 0; number < 2000; ++number) {
    RandomWalk walk(world, number);
    int in_air = 0;
    for (int tick = 0; tick < 900; ++tick) {
      walk.step();
      const Motion& now = walk.walker.now;
      in_air = now.grounded ? 0 : in_air + 1;
      ASSERT_LT(in_air, 45) << "walk " << number << " hangs at tick " << tick;
      ASSERT_GE(now.feet.y, 0.0) << "walk " << number << " tick " << tick;
      ASSERT_LT(std::abs(now.feet.x), BLOCK_HALF_X - 1.35) << "walk " << number << " tick " << tick;
      ASSERT_LT(std::abs(now.feet.z), BLOCK_HALF_Z - 1.35) << "walk " << number << " tick " << tick;
      ASSERT_FALSE(world.capsule_overlaps(0.35, 1.8, now.feet + UP * 0.9, WALK_MASK))
          << "walk " << number << " is in a body at tick " << tick;
    }
    ASSERT_TRUE(finds_a_way_out(world, walk.walker.now)) << "walk " << number;
  }
}

// Prediction, replays and servers on other machines rely on this: every compiler and build type must end
// here.
TEST(RandomWalk, EndsInTheSameBitsEverywhere) {
  const CollisionWorld world = block_world();
  std::uint64_t hash = 14695981039346656037u;
  const auto mix = [&](double v) { hash = (hash ^ std::bit_cast<std::uint64_t>(v)) * 1099511628211u; };
  const auto mix_point = [&](const Vec3& v) { mix(v.x), mix(v.y), mix(v.z); };
  for (int number = 0; number < 100; ++number) {
    RandomWalk walk(world, number);
    for (int tick = 0; tick < 900; ++tick) {
      walk.step();
      const Motion& now = walk.walker.now;
      mix_point(world.slide_exact(now, 1.0 / 30.0).feet);
      if (tick % 16 != 0) continue;
      const Vec3 eye = now.feet + UP * 1.6;
      if (const auto hit = world.ray(eye, eye + walk.wish * 5.0, SHOT_MASK)) mix_point(hit->point);
      mix(world.sweep_box({2.1, 2.5, 4.9}, 0.7, eye + UP * 4.0, eye + walk.wish, WALK_MASK));
    }
    mix_point(walk.walker.now.feet);
    mix_point(walk.walker.now.velocity);
  }
  EXPECT_EQ(hash, 4637078850811575977u);
}

}  // namespace
}  // namespace zrv
