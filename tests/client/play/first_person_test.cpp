// What the player sees of his own hands, in the game as it is played.
#include <gtest/gtest.h>

#include "client/people/reload_path.h"
#include "client/play/first_person/first_person_presentation.h"
#include "engine/ui/drawn_picture.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class FirstPerson : public testing::Test {
 protected:
  FirstPerson() {
    game.start_alone();
    own().place({-25.0, 0.0, 0.0}, {}, true);
    game.app.input().set_view(-PI / 2.0, 0.0);
    game.run(0.5);
    hands = game.app.display().scene().find<ZrvFirstPersonPresentation>("FirstPerson");
    camera = game.app.display().scene().find<Camera>("Camera");
  }

  void take(Model model) {
    const WeaponState gun = ZrvRules::weapon(ZrvRules::row(model).slot, model);
    if (gun.id == Slot::special)
      own().special = gun;
    else
      own().inventory[static_cast<std::size_t>(gun.id)] = gun;
    own().weapon = gun;
    own().weapon_slot = static_cast<int>(gun.id);
    game.app.input().select_weapon(own().weapon_slot);
    game.run(0.8);
  }
  ZrvActor& own() { return *game.match().get_actor(game.fighter().actor_id); }
  const Node3D& gun() { return *hands->find<Node3D>("Weapon_" + std::string(text(own().weapon.id))); }
  Vec3f seen(const Vec3f& in_gun) {
    return camera->world_transform().inverse().point(gun().world_transform().point(in_gun));
  }

  TemporaryFolder folder;
  PlayedGame game{folder.path()};
  ZrvFirstPersonPresentation* hands = nullptr;
  Camera* camera = nullptr;
};

TEST_F(FirstPerson, EveryGunIsHeldBesideTheViewAndAimedThroughItsSights) {
  for (int i = 0; i < 11; ++i) {
    const Model model = static_cast<Model>(i);
    SCOPED_TRACE(text(model));
    take(model);
    ASSERT_TRUE(hands->on_screen());
    const Vec3f rest = seen(Vec3f(0.0f));
    EXPECT_GT(rest.x, 0.05f);
    EXPECT_LT(rest.y, -0.1f);
    game.mouse(MouseButton::right);
    game.run(1.0);
    const float sight = grip_of(own().weapon).sight;
    for (const float ahead : {0.0f, -0.5f}) {
      const Vec3f on_line = seen({0.0f, sight, ahead});
      EXPECT_NEAR(on_line.x, 0.0f, 0.004f);
      EXPECT_NEAR(on_line.y, 0.0f, 0.004f);
    }
    game.mouse(MouseButton::right, false);
    game.run(0.3);
  }
}

TEST_F(FirstPerson, AShotKicksInItsFrameAndIsOverSoon) {
  take(Model::r_ak);
  const Vec3f before = seen({0, 0, -0.6f});
  const Node* fire = hands->muzzle_for_hand(Hand::right)->find("Fire");
  game.mouse(MouseButton::left);
  game.frame();
  game.mouse(MouseButton::left, false);
  EXPECT_TRUE(fire->shown());
  game.frame();
  game.frame();
  const Vec3f kicked = seen({0, 0, -0.6f});
  EXPECT_GT(kicked.z, before.z + 0.01f) << "towards the shoulder";
  EXPECT_GT(kicked.y, before.y + 0.005f) << "and up";
  game.run(0.6);
  EXPECT_FALSE(fire->shown());
  EXPECT_LT(glm::distance(seen({0, 0, -0.6f}), before), 0.005f);

  hands->reduced_motion = true;
  game.run(0.2);
  const Vec3f still = seen({0, 0, -0.6f});
  game.mouse(MouseButton::left);
  game.frame();
  game.mouse(MouseButton::left, false);
  game.frame();
  EXPECT_FALSE(fire->shown());
  const Vec3f nudged = seen({0, 0, -0.6f}) - still;
  EXPECT_GT(nudged.z, 0.003f) << "a shot is felt";
  EXPECT_LT(glm::length(nudged), 0.015f);
  EXPECT_LT(glm::length(Vec2f(nudged)), 0.001f) << "and nothing swings";
}

TEST_F(FirstPerson, AnotherGunComesUpOnceTheLastOneIsDown) {
  const float height = seen(Vec3f(0.0f)).y;
  game.tap('1');
  game.run(0.1);
  ASSERT_EQ(own().weapon.id, Slot::sidearm);
  EXPECT_EQ(hands->find("Weapon_sidearm"), nullptr);
  EXPECT_TRUE(hands->find("Weapon_rifle"));
  game.run(0.1);
  EXPECT_EQ(hands->find("Weapon_rifle"), nullptr);
  EXPECT_LT(seen(Vec3f(0.0f)).y, height - 0.15f);
  game.run(0.4);
  EXPECT_GT(seen(Vec3f(0.0f)).y, height - 0.02f);

  // A shot doesn't wait for it.
  game.tap('2');
  game.run(0.05);
  game.mouse(MouseButton::left);
  game.frame();
  game.mouse(MouseButton::left, false);
  ASSERT_TRUE(hands->find("Weapon_rifle"));
  EXPECT_TRUE(hands->muzzle_for_hand(Hand::right)->find("Fire")->shown());
  EXPECT_GT(seen(Vec3f(0.0f)).y, height - 0.05f);
}

TEST_F(FirstPerson, ASecondGunIsTakenAndPutAwayOutOfSight) {
  const float height = seen(Vec3f(0.0f)).y;
  for (const bool two : {true, false}) {
    if (two)
      own().begin_dual(game.match().tick);
    else
      own().end_dual();
    game.frame();
    EXPECT_EQ(hands->muzzle_for_hand(Hand::left) != nullptr, !two);
    game.run(0.2);
    EXPECT_EQ(hands->muzzle_for_hand(Hand::left) != nullptr, two);
    EXPECT_LT(seen(Vec3f(0.0f)).y, height - 0.15f);
    game.run(0.6);
  }
}

TEST_F(FirstPerson, AfterAThrowHisGunComesUpFromBelowOrShootsAtOnce) {
  const float height = seen(Vec3f(0.0f)).y;
  const auto throw_one = [this] {
    game.key('G');
    game.run(0.3);
    ASSERT_FALSE(gun().shown());
    game.key('G', false);
    game.run(0.1);
  };
  throw_one();
  for (int i = 0; i < 60 && !gun().shown(); ++i) game.frame();
  ASSERT_TRUE(gun().shown());
  EXPECT_LT(seen(Vec3f(0.0f)).y, height - 0.15f);
  game.run(1.5);

  throw_one();
  game.mouse(MouseButton::left);
  game.frame();
  game.mouse(MouseButton::left, false);
  EXPECT_TRUE(gun().shown());
  EXPECT_TRUE(hands->muzzle_for_hand(Hand::right)->find("Fire")->shown());
}

// The match moves half as often as the picture.
TEST_F(FirstPerson, HandsMoveInEveryFrame) {
  take(Model::r_m4);
  const auto* skeleton = hands->find<Skeleton>("GeneralSkeleton");
  const auto left = [&] {
    const Vec3f hand = skeleton->global_pose(skeleton->bone("LeftHand")).origin;
    return camera->world_transform().inverse().point(skeleton->world_transform().point(hand));
  };
  own().weapon.ammo = 1;
  game.tap('R');
  game.run(0.15 * ZrvRules::stats(own().weapon).reload_ticks * ZrvRules::TICK_SECONDS);
  for (int i = 0; i < 8; ++i) {
    const Vec3f was = left();
    game.frame();
    EXPECT_GT(glm::distance(was, left()), 0.004f);
  }
  game.run(4.0);
  for (int i = 0; i < 6; ++i) {
    const Vec3f was = seen(Vec3f(0.0f));
    game.turn({40.0f, 0.0f});
    game.frame();
    EXPECT_GT(seen(Vec3f(0.0f)).x, was.x) << "it sways with the view";
  }
}

TEST_F(FirstPerson, TheDeadAndWhoLooksOverHisShoulderSeeNoHands) {
  game.app.input().toggle_view();
  game.run(0.5);
  EXPECT_FALSE(hands->on_screen());
  game.app.input().toggle_view();
  game.run(0.5);
  EXPECT_TRUE(hands->on_screen());
  own().health = 0;
  game.frame();
  EXPECT_FALSE(hands->on_screen());
}

TEST_F(FirstPerson, HisPhoneIsMadeReadyWithTheMatchAndRestsAfterTheCall) {
  const auto* screen = hands->find<DrawnPicture>("Picture");
  ASSERT_TRUE(screen) << "the first call would stop a frame";
  own().streak = 3;
  ASSERT_TRUE(game.match().call_in(own(), CallIn::snitch));
  game.run(0.5);
  EXPECT_TRUE(screen->drawing);
  game.run(4.0);
  EXPECT_FALSE(screen->drawing) << "nobody sees it";
}

TEST_F(FirstPerson, ARocketIsSeenToLeaveAndItsTriggerFiresNoOtherGun) {
  take(Model::rpg);
  game.mouse(MouseButton::left);
  game.run(0.05);
  ASSERT_EQ(own().weapon.id, Slot::rifle);
  EXPECT_TRUE(hands->find("Weapon_special"));
  EXPECT_TRUE(hands->muzzle_for_hand(Hand::right)->find("Fire")->shown());
  game.run(0.6);
  const int rounds = own().weapon.ammo;
  EXPECT_EQ(rounds, ZrvRules::stats(own().weapon).magazine);
  EXPECT_TRUE(hands->find("Weapon_rifle"));
  game.mouse(MouseButton::left, false);
  game.run(0.1);
  game.mouse(MouseButton::left);
  game.run(0.1);
  EXPECT_LT(own().weapon.ammo, rounds);
}

TEST_F(FirstPerson, ShotsLandWhereTheCrosshairIs) {
  take(Model::r_m4);
  game.app.input().set_view(-PI / 2.0, -0.3);  // at the ground
  game.run(0.2);
  game.mouse(MouseButton::left);
  game.frame();
  game.mouse(MouseButton::left, false);
  const Node3D* sparks = game.app.display().scene().find<Node3D>("spark");
  ASSERT_TRUE(sparks);
  EXPECT_LT(glm::distance(*camera->project(sparks->world_position()), Vec2f(0.5f)), 0.02f);
}

TEST_F(FirstPerson, OverTheShoulderTheCrosshairIsWhereShotsGo) {
  ZrvActor& enemy = *game.match().spawn_human("enemy", Team::blue);
  enemy.place({-18.0, 0.0, 0.0}, {}, true);
  game.app.input().toggle_view();
  game.run(1.0);
  const auto middle = [&] {
    const Control* crosshair = game.app.display().ui().find<Control>("Crosshair");
    return crosshair->screen_rect().centre() / crosshair->size();
  };
  const Vec2f seen_at = *camera->project(Vec3f(enemy.position()) + Vec3f(0.0f, 1.35f, 0.0f));
  EXPECT_LT(seen_at.x, 0.48f) << "he isn't in the middle of the screen";
  EXPECT_LT(glm::distance(middle(), seen_at), 0.004f);
  game.app.input().toggle_view();
  game.run(1.0);
  EXPECT_LT(glm::distance(middle(), Vec2f(0.5f)), 1e-4f);
}

// The hand has the magazine from the first sound of a reload to the second.
TEST(ReloadPath, TheHandTakesTheMagazineAndBringsAnother) {
  const GunGrip grip = grip_of(ZrvRules::weapon(Slot::rifle));
  EXPECT_EQ(loading_hand(grip, 0.0).at, grip.held_at);
  EXPECT_LT(loading_hand(grip, 0.3).magazine.y, -0.2f);
  EXPECT_EQ(loading_hand(grip, 0.45).at, grip.magazine);
  EXPECT_EQ(loading_hand(grip, 0.5).magazine, Vec3f(0.0f));
  EXPECT_EQ(loading_hand(grip, 1.0).at, grip.held_at);
}

}  // namespace
}  // namespace zrv
