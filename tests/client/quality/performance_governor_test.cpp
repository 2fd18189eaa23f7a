#include "client/quality/performance_governor.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

struct Governed {
  explicit Governed(bool phone) : features{.mobile = phone} {
    lamp.kind = Light::Kind::spot;
    flash.kind = Light::Kind::spot;
    quality.apply(world, QualityTier::medium);
  }

  // A match, or the menus, at so many frames a second.
  void run(double seconds, int fps, bool match = true) {
    for (int i = 0; i < static_cast<int>(seconds * fps); ++i) {
      clock.advance_us(1'000'000 / fps);
      rate.frame_done();
      governor.frame(match ? &world : nullptr, match);
    }
  }

  ManualClock clock;
  Features features;
  FrameRate rate{clock};
  ZrvQualityProfiles quality;
  ZrvPerformanceGovernor governor{clock, features, {rate, quality}};
  SceneTree tree;
  Stage& world = tree.root().add<Stage>("World");
  Light& lamp = world.add<Light>("Lamp");
  Light& flash = world.add<Node3D>("MuzzleFlash").add<Light>("Light");
};

TEST(PerformanceGovernor, StepsDownTwiceAndWaitsBetween) {
  Governed desktop(false);
  desktop.run(20.0, 25);
  EXPECT_EQ(desktop.governor.level(), 0) << "a match begins slowly";
  desktop.run(3.0, 25);
  EXPECT_EQ(desktop.governor.level(), 1);
  EXPECT_FLOAT_EQ(desktop.world.quality.scale, 0.85f * 0.78f);
  EXPECT_FALSE(desktop.world.environment->glow.on);
  EXPECT_FALSE(desktop.lamp.shown());
  EXPECT_TRUE(desktop.flash.shown());
  EXPECT_EQ(desktop.rate.most, 0);
  desktop.run(8.0, 25);
  EXPECT_EQ(desktop.governor.level(), 2);
  EXPECT_EQ(desktop.rate.most, 30);
  desktop.run(2.0, 60, false);
  EXPECT_EQ(desktop.rate.most, 0) << "one slow match is no reason to stay slow";
  EXPECT_EQ(desktop.governor.level(), 0);
}

TEST(PerformanceGovernor, LeavesSteadyMatchesAlone) {
  for (const int fps : {45, 60, 144}) {
    Governed desktop(false);
    desktop.run(40.0, fps);
    EXPECT_EQ(desktop.governor.level(), 0) << fps;
  }
  Governed told(false);
  told.governor.auto_enabled = false;
  told.run(40.0, 20);
  EXPECT_EQ(told.governor.level(), 0);
}

TEST(PerformanceGovernor, PhonesRestInMenusAndObeyTheHeat) {
  Governed phone(true);
  EXPECT_EQ(phone.rate.most, 60);
  phone.run(2.0, 60, false);
  EXPECT_EQ(phone.rate.most, 30);
  phone.run(2.0, 60);
  EXPECT_EQ(phone.rate.most, 60);

  phone.governor.force(1);
  EXPECT_EQ(phone.rate.most, 45);
  EXPECT_EQ(phone.governor.level(), 1);
  phone.governor.force(2);
  EXPECT_EQ(phone.rate.most, 30);
  EXPECT_EQ(phone.world.quality.scale, ZrvQualityProfiles::scale_for(QualityTier::low));
  phone.run(2.0, 30, false);
  phone.run(2.0, 30);
  EXPECT_EQ(phone.governor.level(), 2) << "it is still hot in the next match";
  phone.governor.force(0);
  EXPECT_EQ(phone.rate.most, 60);
  EXPECT_EQ(phone.governor.level(), 1);
  EXPECT_FALSE(phone.lamp.shown()) << "within a match nothing comes back";
}

}  // namespace
}  // namespace zrv
