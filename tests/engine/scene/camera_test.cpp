#include "engine/scene/camera.h"

#include <gtest/gtest.h>

#include "engine/scene/stage.h"

namespace zrv {
namespace {

TEST(Camera, SeesAsFarAsThePictureIsWide) {
  Camera camera;
  camera.fov = 90;
  const Vec3f beside(6.9f, 0, -4);
  camera.aspect = 16.0f / 9.0f;
  EXPECT_TRUE(camera.sees(beside));
  camera.aspect = 4.0f / 3.0f;
  EXPECT_FALSE(camera.sees(beside));
  EXPECT_FALSE(camera.sees({0, 0, 4})) << "behind";
}

TEST(Camera, PlacesPointsInThePicture) {
  Camera camera;
  camera.fov = 90;
  camera.aspect = 2;
  const auto at = camera.project({4, 2, -4});
  ASSERT_TRUE(at);
  EXPECT_NEAR(at->x, 0.75f, 1e-4f);
  EXPECT_NEAR(at->y, 0.25f, 1e-4f) << "up is towards 0";
  EXPECT_FALSE(camera.project({0, 0, 1}));
}

TEST(Camera, ShakesWithoutWhatHangsOnIt) {
  Camera camera;
  auto& gun = camera.add<Node3D>("Gun", Transform(Vec3f(0, 0, -1)));
  camera.view_offset = {0.1f, 0};
  EXPECT_NEAR(gun.world_position().x, 0.0f, 1e-6f);
  EXPECT_LT(camera.project(gun.world_position())->x, 0.5f) << "the eye moved to the right of it";
}

TEST(Camera, IsFoundFromAnythingOnItsStage) {
  Stage stage("Match");
  auto& effect = stage.add<Node3D>().add<Node3D>("Effect");
  EXPECT_EQ(camera_of(effect), nullptr);
  auto& camera = stage.add<Camera>("Camera");
  camera.make_current();
  EXPECT_EQ(camera_of(effect), &camera);
  stage.add<Stage>("Preview", 8, 8).add<Camera>("Other").make_current();
  EXPECT_EQ(camera_of(effect), &camera);
}

}  // namespace
}  // namespace zrv
