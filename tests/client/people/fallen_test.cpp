#include "client/people/fallen.h"

#include <gtest/gtest.h>

#include "sim/rules/constants.h"

namespace zrv {
namespace {

constexpr Vec3 AHEAD{0, 0, -1};

class FallenTest : public testing::Test {
 protected:
  FallenTest() { box({0, -0.5, 0}, {40, 1, 40}); }
  void box(const Vec3& centre, const Vec3& size) { world.add({.shape = box_shape(size), .centre = centre}); }
  Transform lying(const Vec3& feet) { return Fallen(world, feet, AHEAD).after(2.0); }

  CollisionWorld world;
};

TEST_F(FallenTest, BodiesLieOnTheGround) {
  EXPECT_LT(glm::length(lying({0, 0, 0}).origin), 1e-3f);
  Fallen jumping(world, {0, 1.5, 0}, AHEAD);
  EXPECT_GT(jumping.after(0.1).origin.y, -0.2f);
  EXPECT_NEAR(jumping.after(1.0).origin.y, -1.5f, 1e-3f);
}

TEST_F(FallenTest, WallsKeepThemOut) {
  box({0, 1, 1.0}, {10, 2, 1});  // half a metre behind him
  EXPECT_NEAR(lying({0, 0, 0}).origin.z, 1.2f, 0.05f) << "his head is in the wall";
  box({0, 1, -1.5}, {10, 2, 1});  // a narrow lane
  EXPECT_NEAR(lying({0, 0, 0}).origin.z, 0.6f, 0.05f) << "his feet are in the other wall";
}

TEST_F(FallenTest, HeadsLieOnWhatIsBelowThem) {
  box({0, 0.1, 1.7}, {4, 0.2, 1});  // a kerb
  const Transform at = lying({0, 0, 0});
  EXPECT_NEAR(at.point({0, 0, -1.7f}).y, 0.2f, 0.02f);
}

TEST_F(FallenTest, TheyAreGoneWhenTheyComeBack) {
  Fallen dead(world, {}, AHEAD);
  EXPECT_LT(dead.after(ZrvRules::RESPAWN_TICKS * ZrvRules::TICK_SECONDS).origin.y, -0.4f);
}

}  // namespace
}  // namespace zrv
