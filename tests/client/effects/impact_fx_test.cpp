#include "client/effects/impact_fx.h"

#include <gtest/gtest.h>

#include "engine/scene/particles.h"
#include "engine/scene/scene_tree.h"
#include "engine/scene/stage.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

class ImpactFx : public testing::Test {
 protected:
  ImpactFx() { match.wall({0, 2, -10}, {20, 4, 1}); }
  int particles() const {
    int count = 0;
    for (const Particles* burst : fx.all<Particles>()) count += burst->settings().count;
    return count;
  }

  TestMatch match;
  Resources files = shipped_resources();
  Assets assets{files};
  SceneTree tree;
  Stage& stage = tree.root().add<Stage>("Stage");
  ZrvImpactFx& fx = stage.add<ZrvImpactFx>(match.match.arena, assets);
  Instances& rods = *fx.find<Instances>("Tracers");
};

TEST_F(ImpactFx, ATracerIsSeenAtOnceAndFliesToTheImpact) {
  fx.shot({0, 1, 0}, {0, 1, -32}, false);
  ASSERT_EQ(rods.instances.size(), 1u);
  const Transform rod = rods.instances[0].transform;
  EXPECT_NEAR(rod.origin.z + glm::length(rod.basis[1]) * 0.5f, 0.0f, 1e-3f) << "it begins at the muzzle";
  EXPECT_EQ(particles(), ZrvImpactFx::WORLD_IMPACT_PARTICLE_BUDGET);
  for (int frame = 0; frame < 4; ++frame) tree.frame(1.0 / 30.0);
  EXPECT_TRUE(rods.instances.empty()) << "32 m take a tenth of a second";
  for (int frame = 0; frame < 60; ++frame) {
    tree.frame(1.0 / 30.0);
    tree.free_marked();
  }
  EXPECT_EQ(particles(), 0);
}

TEST_F(ImpactFx, FarImpactsHaveNoParticlesAndTooNearShotsNothing) {
  auto& camera = stage.add<Camera>("Camera");
  camera.make_current();
  fx.shot({0, 1, 0}, {0, 1, -46}, true);
  EXPECT_EQ(rods.instances.size(), 1u);
  EXPECT_EQ(particles(), 0);
  fx.shot({0, 1, 0}, {0, 1, -0.29f}, true);
  EXPECT_EQ(rods.instances.size(), 1u);
  fx.shot({0, 9, 0}, {0, 0, 0}, true);  // straight down
  EXPECT_EQ(rods.instances.size(), 2u);
  EXPECT_EQ(particles(), ZrvImpactFx::PLAYER_IMPACT_PARTICLE_BUDGET);
}

TEST_F(ImpactFx, PelletsStopAtTheWall) {
  fx.spray({0, 1, 0}, {0, 1, -9.5f}, false, {.pellets = 8, .cone = 0.05f, .reach = 18.0f});
  EXPECT_EQ(rods.instances.size(), 8u);
  EXPECT_EQ(particles(), 8 * 6);
  for (const Particles* burst : fx.all<Particles>()) EXPECT_NEAR(burst->transform.origin.z, -9.45f, 0.05f);
}

}  // namespace
}  // namespace zrv
