#include "engine/anim/skeleton.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/scene/mesh.h"
#include "engine/scene/scene_tree.h"
#include "tests/engine/anim/arm.h"

namespace zrv {
namespace {

void expect_at(const Vec3f& got, const Vec3f& want) {
  EXPECT_LT(glm::distance(got, want), 1e-4f) << got.x << " " << got.y << " " << got.z;
}

struct Bender : PoseModifier {
  void modify(Skeleton& skeleton) override {
    BonePose pose = skeleton.pose(1);
    pose.rotation = pose.rotation * bend(10);
    skeleton.set_pose(1, pose);
  }
};

TEST(Skeleton, ModifiersStartFromTheStoredPoseEveryTime) {
  Skeleton arm("Arm", make_arm());
  arm.add_modifier(std::make_shared<Bender>());
  arm.set_animated(1, [] {
    BonePose pose{Transform(Vec3f(0, 1, 0))};
    pose.rotation = bend(20);
    return pose;
  }());
  for (int i = 0; i < 3; ++i) arm.update();
  EXPECT_NEAR(bend_of(arm.pose(1)), 30.0f, 1e-3f);
  EXPECT_NEAR(bend_of(arm.animated(1)), 20.0f, 1e-3f);
}

TEST(Skeleton, SettingAGlobalPoseTakesTheChildrenAlong) {
  Skeleton arm("Arm", make_arm());
  arm.update();
  expect_at(arm.global_pose(2).origin, {0, 3, 0});
  arm.set_global_pose(1, Transform(Vec3f(5, 0, 0), bend(90)));
  expect_at(arm.global_pose(1).origin, {5, 0, 0});
  expect_at(arm.global_pose(2).origin, {4, 0, 0});
  expect_at(arm.global_pose(0).origin, {0, 1, 0});
}

TEST(Skeleton, SocketsFollowAfterTheModifiersAndBeforeTheListeners) {
  SceneTree tree;
  auto& arm = tree.root().add<Skeleton>("Arm", make_arm());
  arm.add_modifier(std::make_shared<Bender>());
  auto& held = arm.add<Socket>("Hand").add<Node3D>("Torch", Transform(Vec3f(0, 1, 0)));
  Vec3f seen(0.0f);
  const Connection listening = arm.updated.connect([&] { seen = held.world_position(); });
  tree.frame(0.1);
  const Vec3f elbow(0, 2, 0);
  expect_at(seen, elbow + bend(10) * Vec3f(0, 2, 0));
}

TEST(Skeleton, SocketsTellOfBonesThatAreMissing) {
  SceneTree tree;
  auto& arm = tree.root().add<Skeleton>("Arm", make_arm());
  const LogCapture log;
  EXPECT_EQ(arm.add<Socket>("TorchSocket", "Hand").name(), "TorchSocket");
  EXPECT_TRUE(log.errors().empty());
  arm.add<Socket>("RingSocket", "Finger");
  EXPECT_EQ(log.errors().size(), 1u);
}

TEST(Skeleton, HiddenBonesGiveFiniteMatrices) {
  Skeleton arm("Arm", make_arm());
  arm.update();
  BonePose tiny = arm.pose(1);
  tiny.scale = Vec3f(0.0001f);
  arm.set_pose(1, tiny);
  const auto skin =
      std::make_shared<const Skin>(Skin{{"Upper", "Lower", "Hand", "Missing"}, std::vector<Transform>(4)});
  const std::vector<Transform>& matrices = arm.skin_matrices(skin);
  ASSERT_EQ(matrices.size(), 4u);
  expect_at(matrices[2].origin, {0, 2.0001f, 0});
  expect_at(matrices[3].origin, {0, 0, 0});
  // The pose has changed.
  arm.set_pose(1, arm.bones().list[1].rest);
  expect_at(arm.skin_matrices(skin)[2].origin, {0, 3, 0});
}

}  // namespace
}  // namespace zrv
