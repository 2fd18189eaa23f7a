#include "engine/anim/player.h"

#include <gtest/gtest.h>

#include "engine/anim/retarget.h"
#include "tests/engine/anim/arm.h"

namespace zrv {
namespace {

class PlayerTest : public testing::Test {
 protected:
  PlayerTest() {
    auto clips = std::make_shared<ClipLibrary>();
    (*clips)["rise"] = make_clip("Upper", 0, 100);
    (*clips)["wave"] = make_clip("Upper", 40, 40, 1.0f, true);
    player.add_library("zrv", clips);
  }
  float angle() { return bend_of(arm.animated(0)); }

  Node3D body{"Body"};
  Skeleton& arm = body.add<Skeleton>("Arm", make_arm());
  AnimationPlayer& player = body.add<AnimationPlayer>();
};

TEST_F(PlayerTest, PlaysFadesAndKeepsTheNameOfAClipThatEnded) {
  int ended = 0;
  const Connection listening = player.finished.connect([&](const std::string&) { ++ended; });
  EXPECT_FALSE(player.play("rise")) << "the library's name belongs to it";
  EXPECT_EQ(player.clip_names(), (std::vector<std::string>{"zrv/rise", "zrv/wave"}));
  ASSERT_TRUE(player.play("zrv/rise"));
  player.advance(0.5);
  EXPECT_NEAR(angle(), 50, 0.1);
  player.advance(0.6);
  player.advance(0.1);
  EXPECT_NEAR(angle(), 100, 0.1);
  EXPECT_FALSE(player.playing());
  EXPECT_EQ(player.current(), "zrv/rise");
  EXPECT_EQ(ended, 1);

  player.play("zrv/wave", 0.2f);
  EXPECT_NEAR(angle(), 100, 0.1);
  player.advance(0.1);
  EXPECT_NEAR(angle(), 70, 0.5);
  player.advance(5.0);
  EXPECT_NEAR(angle(), 40, 0.1);
  EXPECT_TRUE(player.playing());
}

TEST_F(PlayerTest, AllHearWhichClipEndedAlsoWhenOnePlaysTheNext) {
  std::string heard;
  const Connection first = player.finished.connect([&](const std::string&) { player.play("zrv/wave"); });
  const Connection second = player.finished.connect([&](const std::string& clip) { heard = clip; });
  player.play("zrv/rise");
  player.advance(2.0);
  EXPECT_EQ(heard, "zrv/rise");
}

TEST_F(PlayerTest, SeekingShowsThePoseAtOnce) {
  player.play("zrv/rise");
  player.pause();
  player.seek(0.25f);
  EXPECT_NEAR(angle(), 25, 0.1);
  player.advance(0.5);
  EXPECT_NEAR(angle(), 25, 0.1);
}

TEST(Retarget, AMovementLooksTheSameOnBonesThatRestOtherwise) {
  const auto from = make_arm();
  Bones to;
  const int upper = to.add("arm_1", -1, BonePose(Transform(Vec3f(0, 1, 0), bend(90))));
  to.add("arm_2", upper, BonePose(Transform(Vec3f(1, 0, 0), bend(-45))));  // also one metre up in the world
  const ClipPtr fitted =
      retarget(*make_clip("Lower", 0, 30), *from, to, "Model/Rig", [](const std::string& bone) {
        return bone == "Upper" ? "arm_1" : bone == "Lower" ? "arm_2" : "";
      });
  ASSERT_EQ(fitted->tracks.size(), 1u);
  const Quat rest = bend(90) * bend(-45);
  const Quat moved = bend(90) * rotation_of(fitted->tracks[0].keys.back());
  EXPECT_NEAR(std::abs(glm::dot(moved, bend(30) * rest)), 1.0f, 1e-5f);
}

}  // namespace
}  // namespace zrv
