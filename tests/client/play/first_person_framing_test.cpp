#include "client/play/first_person/first_person_framing.h"

#include <gtest/gtest.h>

#include "engine/anim/player.h"

namespace zrv {
namespace {

using namespace ZrvFirstPersonFraming;

TEST(FirstPersonFraming, FollowsTheFieldOfView) {
  const auto rifle = profile(Slot::rifle);
  ASSERT_TRUE(rifle);
  EXPECT_NEAR(rifle->weapon.origin.y, -0.164f, 0.001f);
  EXPECT_NEAR(rifle->weapon.origin.z, -0.65f, 0.001f);
  EXPECT_NEAR(rifle->pose_time, 1.0f, 0.001f);
  EXPECT_LT(profile(Slot::rifle, 90.0f)->weapon.origin.y, rifle->weapon.origin.y);
  for (const float fov : {59.0f, 91.0f, NAN}) EXPECT_FALSE(profile(Slot::rifle, fov)) << fov;
  EXPECT_FALSE(profile(Slot::special));
}

TEST(FirstPersonFraming, HoldsThePoseOfTheWeapon) {
  Node3D arms("Arms"), weapon("Weapon");
  auto& player = arms.add<AnimationPlayer>();
  EXPECT_FALSE(apply_to(&arms, &weapon, Slot::rifle)) << "there is no pose for it";
  EXPECT_EQ(weapon.transform.origin, Vec3f(0.0f));

  auto clip = std::make_shared<Clip>();
  clip->length = 2.0f;
  auto clips = std::make_shared<ClipLibrary>();
  clips->emplace("Arms_GripRifle", clip);
  player.add_library("", clips);
  EXPECT_FALSE(apply_to(&arms, &arms, Slot::rifle));
  EXPECT_FALSE(apply_to(&arms, nullptr, Slot::rifle));
  ASSERT_TRUE(apply_to(&arms, &weapon, Slot::rifle));
  EXPECT_EQ(player.current(), "Arms_GripRifle");
  EXPECT_FLOAT_EQ(player.time(), 1.0f);
  EXPECT_FALSE(player.playing());
  EXPECT_EQ(weapon.transform.origin, profile(Slot::rifle)->weapon.origin);
}

}  // namespace
}  // namespace zrv
