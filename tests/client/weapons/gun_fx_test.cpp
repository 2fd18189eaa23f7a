#include "client/weapons/gun_fx.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

struct GunFx : testing::Test {
  const Resources files = shipped_resources();
  Assets assets{files};
  TestMatch match;
  SceneTree tree;
  ZrvGunFx& fx = tree.root().add<ZrvGunFx>(assets, match.match.arena);

  void run(double seconds) {
    for (int i = 0; i < static_cast<int>(seconds * 60.0 + 0.5); ++i) tree.frame(1.0 / 60.0);
  }
};

TEST_F(GunFx, ShellsFlyToTheRightClinkOnceAndVanish) {
  std::vector<Vec3f> clinks;
  fx.hear(fx.clinked, [&](const Vec3f& at) { clinks.push_back(at); });
  const float floor = 0.0f;
  fx.eject(Transform(Vec3f(0, 1.4f, 0)), Cause::rifle);
  run(2.0);
  ASSERT_EQ(clinks.size(), 1u);
  EXPECT_GT(clinks[0].x, 0.3f);
  EXPECT_NEAR(clinks[0].y, floor, 0.2f);
  EXPECT_EQ(fx.casings(), 1u);
  run(0.7);
  EXPECT_EQ(fx.casings(), 0u);
}

TEST_F(GunFx, TheOldestShellMakesRoom) {
  for (std::size_t i = 0; i < ZrvGunFx::MAX_CASINGS + 5; ++i)
    fx.eject(Transform(Vec3f(0, 1, 0)), Cause::sidearm);
  EXPECT_EQ(fx.casings(), ZrvGunFx::MAX_CASINGS);
}

TEST_F(GunFx, AFlashIsSeenWholeInItsFrameAndGoesDark) {
  MuzzleFlash& flash = tree.root().adopt(fx.flash(Cause::rifle));
  const auto* fire = flash.find("Fire");
  const auto* light = flash.find<Light>("Light");
  EXPECT_FALSE(fire->shown());
  flash.fire();
  const float energy = light->energy;
  tree.frame(0.1);
  EXPECT_TRUE(fire->shown());
  EXPECT_EQ(light->energy, energy);
  tree.frame(0.016);
  EXPECT_TRUE(fire->shown());
  EXPECT_LT(light->energy, energy);
  tree.frame(0.02);
  EXPECT_FALSE(fire->shown());
}

}  // namespace
}  // namespace zrv
