#include "client/play/player_camera.h"

#include <gtest/gtest.h>

#include "client/play/practice_match.h"
#include "engine/scene/scene_tree.h"
#include "sim/heavy/geometry.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

class PlayerCameraTest : public testing::Test {
 protected:
  PlayerCameraTest() { frame(0.0); }
  void frame(double seconds, bool from_behind = false, double yaw = 0.0) {
    camera.place(played, own, {.yaw = yaw, .pitch = 0.0, .from_behind = from_behind}, seconds);
  }
  bool sees_far() const {
    const Vec3 eye(camera.transform.origin), ahead(camera.forward());
    return played.world.arena.visible_between(eye, eye + ahead * 5.0);
  }

  ManualClock clock;
  ZrvLocalFeel feel{clock};
  PracticeMatch played{test_content(), {.mode = Mode::tdm}, feel};
  ZrvActor& own = *played.world.get_actor(played.fighter()->actor_id);
  PlayerCamera camera;
};

TEST_F(PlayerCameraTest, KneesTakeTime) {
  const float standing = camera.transform.origin.y;
  own.set_crouched(true);
  frame(0.1);
  EXPECT_NEAR(camera.transform.origin.y, standing - 0.35f, 1e-3f);
  frame(0.1);
  EXPECT_NEAR(camera.transform.origin.y, standing - 0.45f, 1e-3f);
}

TEST_F(PlayerCameraTest, StandsBehindTheShoulderAndBeforeWalls) {
  const Vec3f eye = camera.transform.origin;
  for (int i = 0; i < 4; ++i) frame(0.1, true);
  EXPECT_TRUE(camera.third_person());
  EXPECT_NEAR(camera.transform.origin.z - eye.z, 2.7f, 1e-3f);

  const BodyId wall = played.world.arena.world().add(
      {.shape = box_shape({6, 3, 0.2}), .centre = own.position() + Vec3(0, 1.5, 1.5)});
  frame(0.1, true);
  const float close = camera.transform.origin.z - eye.z;
  EXPECT_LT(close, 1.4f - 0.1f);
  played.world.arena.world().remove(wall);
  frame(0.1, true);
  EXPECT_NEAR(camera.transform.origin.z - eye.z, close + 0.4f, 0.01f) << "or it darts out at every corner";
  frame(1.0, true);
  EXPECT_NEAR(camera.transform.origin.z - eye.z, 2.7f, 1e-3f);
  own.health = 0;
  camera.calm = true;
  for (int i = 0; i < 4; ++i) frame(0.1, true);
  EXPECT_FALSE(camera.third_person());
  EXPECT_EQ(camera.transform.origin, eye);
}

TEST_F(PlayerCameraTest, StaysOutOfTheWallBesideTheShoulder) {
  played.world.arena.world().add(
      {.shape = box_shape({0.5, 3, 12}), .centre = own.position() + Vec3(0.65, 1.5, 0)});
  const Vec3f eye = camera.transform.origin;
  for (int i = 0; i < 4; ++i) frame(0.1, true);
  EXPECT_LT(camera.transform.origin.x - eye.x, 0.3f);
  EXPECT_NEAR(camera.transform.origin.z - eye.z, 2.7f, 1e-2f);
  for (int i = 0; i < 10; ++i) frame(0.1, true, 0.05);
  EXPECT_GT(camera.transform.origin.z - eye.z, 2.0f) << "the wall comes nearer behind him";
  EXPECT_GT(camera.transform.origin.y - eye.y, 0.4f) << "his head isn't in the way";
  for (int i = 0; i < 2; ++i) frame(0.1, false, 0.05);
  for (int i = 0; i < 12; ++i) frame(1.0 / 60.0, true, 0.05);
  EXPECT_GT(camera.transform.origin.z - eye.z, 2.0f) << "nor after he has aimed";
}

TEST_F(PlayerCameraTest, WhoFallsSeesWhoDidIt) {
  own.set_crouched(true);
  frame(1.0);
  const Vec3f eye = camera.transform.origin;
  const auto killer = std::ranges::find_if(played.world.actors, [](const auto& one) { return one->is_bot; });
  camera.fallen.fall((*killer)->actor_id);
  frame(1.0 / 30.0);  // online it may be told before he is seen to fall
  own.health = 0;
  for (int i = 0; i < 60; ++i) frame(1.0 / 30.0);
  EXPECT_LT(camera.transform.origin.y, eye.y - 0.6f);
  EXPECT_GT(camera.transform.origin.y, static_cast<float>(own.position().y) + 0.2f) << "not in the ground";
  const auto seen = camera.project(Vec3f((*killer)->position()) + Vec3f(0, 1, 0));
  ASSERT_TRUE(seen);
  EXPECT_LT(glm::distance(*seen, Vec2f(0.5f)), 0.02f);
  own.health = 100;
  frame(1.0 / 30.0);
  EXPECT_EQ(camera.transform.origin, eye);
}

TEST_F(PlayerCameraTest, TheDeadDontStareAtWalls) {
  ZrvActor& killer = **std::ranges::find_if(played.world.actors, [](const auto& one) { return one->is_bot; });
  own.place(Vec3(0.0), {}, true);
  killer.place({3.0, 0.0, -4.0}, {}, true);
  played.act({});
  const auto fall_behind = [&](double wall) {
    played.world.arena.world().add({.shape = box_shape({12, wall, 0.2}), .centre = {0, wall / 2.0, -1.5}});
    own.health = 100;
    frame(1.0 / 30.0);
    camera.fallen.fall(killer.actor_id);
    own.health = 0;
    for (int i = 0; i < 60; ++i) frame(1.0 / 30.0);
  };
  fall_behind(0.9);
  EXPECT_NEAR(camera.transform.origin.y, 1.0f, 0.1f) << "over what would hide him";
  EXPECT_GT(camera.transform.basis[2].x, -0.9f);
  EXPECT_LT(camera.transform.basis[2].x, -0.4f) << "towards him";
  fall_behind(4.0);
  EXPECT_TRUE(sees_far()) << "along the street";
}

TEST_F(PlayerCameraTest, TheDeadDontLieWithTheirNoseAtABox) {
  own.place(Vec3(0.0), {}, true);
  played.act({});
  played.world.arena.world().add({.shape = box_shape({2.0, 1.2, 1.0}), .centre = {0.0, 0.6, -1.0}});
  own.health = 0;
  for (int i = 0; i < 60; ++i) frame(1.0 / 30.0);
  EXPECT_TRUE(sees_far());
}

TEST_F(PlayerCameraTest, TheDeadMakeWayForCars) {
  const Vec3 feet = own.position();
  const auto car_at = [&](double along) {
    CollisionWorld street;
    street.add({.shape = box_shape({2.0, 1.4, 4.8}), .centre = feet + Vec3(0.0, 0.7, along), .fixed = false});
    return street;
  };
  double along = -20.0;
  camera.fallen.cars = [&] { return car_at(along); };
  own.health = 0;
  for (int i = 0; i < 30; ++i) frame(1.0 / 30.0);
  EXPECT_LT(camera.transform.origin.y, feet.y + 0.5);
  along = 0.0;
  for (int i = 0; i < 20; ++i) frame(1.0 / 30.0);
  EXPECT_FALSE(car_at(along).box_overlaps(Vec3(0.1), 0.0, Vec3(camera.transform.origin), WORLD_LAYER));
}

TEST_F(PlayerCameraTest, GlidesIntoTheSeatOfAGunAndOutOfIt) {
  const Vec3f before = camera.transform.origin;
  own.mount_at = own.position() + Vec3(1.0, 0.0, -1.5);
  own.mounted = 0;
  const Vec3f seat(ZrvHeavy::seat(own.mount_at, 0.0));
  frame(1.0 / 60.0);
  EXPECT_LT(glm::distance(camera.transform.origin, before), 0.5f);
  frame(0.5);
  EXPECT_NEAR(camera.transform.origin.x, seat.x, 0.01f);
  EXPECT_NEAR(camera.transform.origin.z, seat.z, 0.01f);
  own.mounted = -1;
  frame(1.0 / 60.0);
  EXPECT_GT(glm::distance(camera.transform.origin, before), 0.5f);
  frame(0.5);
  EXPECT_LT(glm::distance(camera.transform.origin, before), 0.01f);
}

}  // namespace
}  // namespace zrv
