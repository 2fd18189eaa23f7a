#include "engine/anim/blend_tree.h"

#include <gtest/gtest.h>

#include "tests/engine/anim/arm.h"

namespace zrv {
namespace {

class BlendTreeTest : public testing::Test {
 protected:
  // The angles of the three bones after going on by `seconds`.
  float upper(double seconds) { return tree.advance(seconds, arm), bend_of(arm.animated(0)); }
  float hand() { return bend_of(arm.animated(2)); }

  ClipNode& still(const std::string& bone, float degrees) {
    return tree.add<ClipNode>(make_clip(bone, degrees, degrees));
  }

  Skeleton arm{"Arm", make_arm()};
  BlendTree tree;
};

TEST_F(BlendTreeTest, ATransitionRestartsWhatItTurnsToAndFades) {
  auto& state = tree.add<Transition>(0.2f);
  state.input("rise", tree.add<ClipNode>(make_clip("Upper", 0, 100))).input("hold", still("Upper", 50));
  tree.set_output(state);
  EXPECT_NEAR(upper(0.5), 50, 0.1);
  state.request("rise");
  EXPECT_NEAR(upper(0.1), 60, 0.1) << "asking for the running state does nothing";
  state.request("hold");
  EXPECT_NEAR(upper(0.1), 60, 0.5) << "half of 70, half of 50";
  EXPECT_NEAR(upper(0.1), 50, 0.1);
  state.request("rise");
  upper(0.1);
  EXPECT_NEAR(upper(0.1), 20, 0.1) << "from the start again";
}

TEST_F(BlendTreeTest, AChangeOfMindAmidAFadeDoesNotJump) {
  auto& state = tree.add<Transition>(0.2f);
  state.input("low", still("Upper", 0)).input("high", still("Upper", 80));
  tree.set_output(state);
  upper(0.1);
  state.request("high");
  EXPECT_NEAR(upper(0.05), 20, 1);
  state.request("low");
  EXPECT_NEAR(upper(0.001), 20, 1) << "not 80, to which it was on its way";
  EXPECT_NEAR(upper(0.2), 0, 0.1);
}

TEST_F(BlendTreeTest, ASeekComesAfterTheRestartAndScaleZeroHolds) {
  auto& seek = tree.add<TimeSeek>(tree.add<ClipNode>(make_clip("Upper", 0, 100)));
  auto& speed = tree.add<TimeScale>(seek);
  auto& state = tree.add<Transition>(0.0f);
  state.input("aim", still("Upper", 5)).input("throw", speed);
  tree.set_output(state);
  upper(0.1);
  state.request("throw");
  seek.request(0.28f);
  speed.scale = 0.0f;
  EXPECT_NEAR(upper(0.1), 28, 0.1);
  EXPECT_NEAR(upper(0.4), 28, 0.1);
  speed.scale = 1.0f;
  EXPECT_NEAR(upper(0.1), 38, 0.1);
}

TEST_F(BlendTreeTest, AOneShotMovesItsBonesOnlyAndKeepsItsWeightWhenFiredAgain) {
  auto& shoot = tree.add<OneShot>(still("Upper", 10), tree.add<ClipNode>(make_clip("Hand", 80, 80, 0.4f)),
                                  OneShot::Fades{0.1f, 0.1f}, BoneFilter({"Hand"}));
  auto& wrong =
      tree.add<OneShot>(shoot, still("Upper", 90), OneShot::Fades{0.0f, 0.0f}, BoneFilter({"Hand"}));
  auto& base = tree.add<Blend>(still("Hand", 0), wrong);
  tree.set_output(base);
  wrong.fire();
  shoot.fire();
  EXPECT_NEAR(upper(0.05), 10, 0.1) << "the filter keeps the shot off this bone";
  upper(0.05);
  const float full = hand();
  EXPECT_NEAR(full, 80, 0.5);
  for (int i = 0; i < 5; ++i) {
    shoot.fire();
    upper(0.05);
    EXPECT_NEAR(hand(), full, 0.5) << "rapid fire does not flicker";
  }
  upper(0.5);
  EXPECT_FALSE(shoot.active());
  EXPECT_NEAR(hand(), 0, 0.1);
}

TEST_F(BlendTreeTest, AOneShotFiredOnItsWayOutGoesOnFromThere) {
  auto& shoot = tree.add<OneShot>(still("Hand", 0), tree.add<ClipNode>(make_clip("Hand", 80, 80, 0.4f)),
                                  OneShot::Fades{0.1f, 0.1f});
  tree.set_output(shoot);
  shoot.fire();
  upper(0.2);
  upper(0.15);
  EXPECT_NEAR(hand(), 40, 1);
  shoot.fire();
  upper(0.01);
  EXPECT_NEAR(hand(), 48, 1);
}

TEST_F(BlendTreeTest, ASpaceMixesNeighboursInStep) {
  auto& walk = tree.add_space({{0, make_clip("Upper", 0, 0, 3.0f, true)},
                               {2, make_clip("Upper", 0, 100, 1.0f, true)},
                               {4, make_clip("Upper", 0, 100, 0.5f, true)}});
  tree.set_output(walk);
  walk.position = 3;
  EXPECT_NEAR(upper(0.375), 50, 0.1) << "half through a step that takes 0.75 s";
  walk.position = 1;
  EXPECT_NEAR(upper(0.0), 25, 0.3);
  walk.position = 99;
  EXPECT_NEAR(upper(0.0), 50, 0.1);
  walk.reverse = true;
  EXPECT_NEAR(upper(0.125), 25, 0.1);
}

TEST_F(BlendTreeTest, AMissingClipLeavesTheOtherInputAlone) {
  auto& none = tree.add<ClipNode>(nullptr);
  auto& state = tree.add<Transition>(0.2f);
  state.input("aim", still("Upper", 30)).input("phone", none);
  auto& mix = tree.add<Blend>(still("Upper", 70), state);
  tree.set_output(mix);
  EXPECT_NEAR(upper(0.1), 30, 0.1);
  state.request("phone");
  upper(0.1);
  EXPECT_NEAR(upper(0.2), 70, 0.1);
}

}  // namespace
}  // namespace zrv
