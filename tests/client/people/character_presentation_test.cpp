#include "client/people/character_presentation.h"

#include <gtest/gtest.h>

#include <functional>

#include "base/resources.h"
#include "client/play/match_view.h"
#include "engine/scene/scene_tree.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

class CharacterPresentationTest : public testing::Test {
 protected:
  CharacterPresentationTest() {
    camera.make_current();
    put(FEET);
    fighter->yaw = 0.0;
  }

  // Before the camera.
  void put(const Vec3& feet, const Vec3& way = Vec3(0.0)) {
    fighter->place(feet, way, true);
    camera.set_position(Vec3f(feet) + Vec3f(0, 1, 5));
  }
  void run(int frames = 30, double seconds = 1.0 / 30.0) {
    for (int i = 0; i < frames; ++i) {
      whereabouts.tick();
      whereabouts.frame(seconds, 1.0);
      tree.frame(seconds);
      tree.free_marked();
    }
  }
  ZrvCharacterPresentation& body_of(const ZrvActor& actor) const {
    for (auto* body : view.all<ZrvCharacterPresentation>())
      if (body->actor_id() == actor.actor_id) return *body;
    std::abort();
  }
  Vec3f bone(std::string_view name) const {
    const auto* skeleton = body_of(*fighter).find<Skeleton>("GeneralSkeleton");
    return skeleton->world_transform().point(skeleton->global_pose(skeleton->bone(name)).origin);
  }

  static constexpr Vec3 FEET{-25.0, 0.0, 0.0};
  Resources resources = shipped_resources();
  Content content{resources};
  Assets assets{resources};
  ZrvMatch match{content, {.mode = Mode::tdm}};
  ZrvActor* fighter = match.spawn_human("fighter", Team::red);
  Whereabouts whereabouts{match};
  SceneTree tree;
  MatchView& view = tree.root().add<MatchView>(match, whereabouts, assets);
  Camera& camera = view.add<Camera>("Camera");
};

TEST_F(CharacterPresentationTest, LongGunsRestInTheShoulder) {
  for (const Model model : {Model::r_m4, Model::r_ak, Model::s_pump}) {
    fighter->weapon = ZrvRules::weapon(ZrvRules::row(model).slot, model);
    run();
    const std::string name = "Weapon_" + std::string(text(fighter->weapon.id));
    const auto* gun = body_of(*fighter).find<Node3D>(name);
    ASSERT_TRUE(gun) << name;
    const Transform at = gun->world_transform();
    EXPECT_LT(at.basis[2].z * -1.0f, -0.97f) << "it doesn't point ahead";
    const float stock = *gun->tags.get<float>("length") + gun->tags.get<Vec3f>("muzzle")->z;
    EXPECT_LT(glm::distance(at.point({0, 0, stock}), bone("RightUpperArm")), 0.16f);
    EXPECT_GT(at.point(*gun->tags.get<Vec3f>("muzzle")).y, 1.25f) << "it would shoot into low walls";
    // The left hand closes around the barrel.
    const Vec3f held = at.inverse().point(bone("LeftHand"));
    EXPECT_LT(glm::length(Vec2f(held)), 0.14f);
    EXPECT_LT(held.z, -0.05f);
  }
}

TEST_F(CharacterPresentationTest, LongGunsDontStickInWalls) {
  const Vec3 chest = FEET + UP * 1.35;
  const auto wall = match.arena.world().ray(chest, chest + forward(0.0) * 60.0, WORLD_LAYER);
  ASSERT_TRUE(wall);
  put(Vec3(wall->point.x, 0.0, wall->point.z + 0.36));
  for (const Model model : {Model::r_m4, Model::s_pump, Model::belt_mg})
    for (const bool loads : {false, true})
      for (const double yaw : {0.0, 0.6}) {
        fighter->weapon = ZrvRules::weapon(ZrvRules::row(model).slot, model);
        if (loads)
          fighter->weapon.reload_until_tick = match.tick + ZrvRules::stats(fighter->weapon).reload_ticks / 2;
        fighter->yaw = yaw;
        run();
        const auto* gun = body_of(*fighter).find<Node3D>("Weapon_" + std::string(text(fighter->weapon.id)));
        EXPECT_GT(gun->world_transform().point(*gun->tags.get<Vec3f>("muzzle")).z, wall->point.z)
            << text(model) << ", " << loads << ", " << yaw;
      }
}

TEST_F(CharacterPresentationTest, ShotsDontTwistTheSleeve) {
  fighter->weapon = ZrvRules::weapon(Slot::rifle, Model::r_m4);
  run();
  const auto* skeleton = body_of(*fighter).find<Skeleton>("GeneralSkeleton");
  const auto arm = [&] { return skeleton->global_pose(skeleton->bone("RightUpperArm")).rotation(); };
  const Quat steady = arm();
  ++fighter->shot_sequence;
  for (int i = 0; i < 10; ++i) {
    run(1);
    EXPECT_GT(std::abs(glm::dot(steady, arm())), 0.99f) << i;
  }
}

TEST_F(CharacterPresentationTest, GunsPointWhereTheFighterLooks) {
  for (const Model model : {Model::r_m4, Model::p_9mm})
    for (const double pitch : {-0.6, 0.0, 0.9}) {
      fighter->weapon = ZrvRules::weapon(ZrvRules::row(model).slot, model);
      fighter->pitch = pitch;
      run();
      const auto* gun = body_of(*fighter).find<Node3D>("Weapon_" + std::string(text(fighter->weapon.id)));
      const Vec3f ahead = glm::normalize(-gun->world_transform().basis[2]);
      EXPECT_NEAR(std::asin(ahead.y), pitch, 0.12) << text(model);
    }
}

TEST_F(CharacterPresentationTest, LongGunsAreLoadedCloseToTheBody) {
  fighter->weapon = ZrvRules::weapon(Slot::rifle, Model::r_m4);
  run();
  fighter->weapon.reload_until_tick = match.tick + ZrvRules::stats(fighter->weapon).reload_ticks * 7 / 10;
  run();
  const Transform gun = body_of(*fighter).find<Node3D>("Weapon_rifle")->world_transform();
  EXPECT_LT(glm::distance(gun.origin, bone("UpperChest")), 0.45f);
  EXPECT_LT(gun.inverse().point(bone("LeftHand")).y, -0.2f) << "the left hand gets another magazine";
}

TEST_F(CharacterPresentationTest, HandsGlideBetweenTwoTicks) {
  fighter->weapon = ZrvRules::weapon(Slot::rifle, Model::r_m4);
  run();
  const int length = ZrvRules::stats(fighter->weapon).reload_ticks;
  fighter->weapon.reload_until_tick = match.tick + length;
  for (int frame = 0; frame < length / 2; ++frame) {
    match.tick += frame % 2;
    const Vec3f was = bone("LeftHand");
    run(1, 1.0 / 60.0);
    const double part = 0.5 * frame / length;
    if (part < 0.15 || part > 0.25) continue;
    EXPECT_GT(glm::distance(was, bone("LeftHand")), 0.005f) << part;
  }
}

// The match stops people from one tick to the next.
TEST_F(CharacterPresentationTest, LegsDontLeapWhenHeStops) {
  put(FEET, {0, 0, -ZrvRules::SPRINT});
  run(40);
  put(FEET);
  Vec3f left = bone("LeftFoot"), right = bone("RightFoot");
  for (int i = 0; i < 20; ++i) {
    run(1);
    const Vec3f was_left = std::exchange(left, bone("LeftFoot")),
                was_right = std::exchange(right, bone("RightFoot"));
    EXPECT_LT(std::max(glm::distance(left, was_left), glm::distance(right, was_right)), 0.4f);
  }
  EXPECT_NEAR(left.y, right.y, 0.02f);
}

// Whatever way he goes while he looks ahead.
TEST_F(CharacterPresentationTest, FeetStayWhereTheyTread) {
  constexpr float TREADS = 0.1f;  // metres above the ground, of a joint that touches it
  for (const Vec3& way : {Vec3(0, 0, -4.8), Vec3(3.4, 0, -3.4), Vec3(4.8, 0, 0), Vec3(-3.4, 0, 3.4)}) {
    std::array<Vec3f, 2> last{};
    int treads = 0;
    for (int frame = 0; frame < 60; ++frame) {
      put(FEET + way * (frame / 30.0 - 1.0), way);
      run(1);
      for (std::size_t i = 0; i < 2; ++i) {
        const Vec3f was = std::exchange(last[i], bone(i == 0 ? "LeftToes" : "RightToes"));
        if (frame < 20 || std::max(was.y, last[i].y) > TREADS) continue;
        EXPECT_LT(glm::distance(was, last[i]), 0.03f) << way.x << ", " << way.z;
        ++treads;
      }
    }
    EXPECT_GT(treads, 5);
  }
}

TEST_F(CharacterPresentationTest, FeetStandOnARamp) {
  const Vec3 ramp(10.9, 0.55, 15.5);  // across it
  put(ramp);
  fighter->yaw = PI / 2.0;
  run();
  const float left = bone("LeftFoot").y, right = bone("RightFoot").y;
  EXPECT_GT(std::abs(left - right), 0.04f);
  for (const std::string name : {"LeftFoot", "RightFoot"}) {
    const Vec3 at(bone(name));
    const auto floor = match.arena.world().ray(at + UP, at - UP, WORLD_LAYER);
    ASSERT_TRUE(floor);
    EXPECT_NEAR(at.y - floor->point.y, 0.09, 0.02) << name;
  }
}

TEST_F(CharacterPresentationTest, WhoFallsAfterARampLiesWithHisFeetOnTheGround) {
  put({10.9, 0.55, 15.5});
  run();
  put(FEET);
  fighter->health = 0;
  run(60);
  for (const char* name : {"LeftFoot", "RightFoot"}) EXPECT_GT(bone(name).y, 0.05f) << name;
}

TEST_F(CharacterPresentationTest, RunningUpARampDoesntShakeTheBody) {
  std::array<float, 3> high{};
  for (int frame = 0; frame < 28; ++frame) {
    const double up = frame * ZrvRules::SPRINT / 60.0;
    put(Vec3(10.9, 1.1 * up / 3.6, 17.3 - up), {0, 0, -ZrvRules::SPRINT});
    run(1, 1.0 / 60.0);
    high = {high[1], high[2], bone("Head").y - static_cast<float>(fighter->position().y)};
    if (frame < 3) continue;
    EXPECT_LT(std::abs(high[2] - 2.0f * high[1] + high[0]), 0.02f);
  }
}

// Whatever he begins or leaves off, at 60 frames a second.
TEST_F(CharacterPresentationTest, ArmsDontLeapFromOneDoingToTheNext) {
  struct Change {
    const char* name;
    std::function<void()> begin, end;
  };
  const int now = match.tick;
  const std::array CHANGES{
      Change{"two guns", [&] { fighter->dual_until = now + 90; }, [&] { fighter->dual_until = 0; }},
      Change{"laces", [&] { fighter->lace_until = now + 20; }, [&] { fighter->lace_until = 0; }},
      Change{"a mounted gun", [&] { fighter->mount_at = FEET, fighter->mounted = 0; },
             [&] { fighter->mounted = -1; }},
      Change{"a call", [&] { fighter->phone_call = CallIn::homies, fighter->phone_until = now + 30; },
             [&] { fighter->phone_until = 0; }}};
  for (const Change& change : CHANGES) {
    run();
    for (const auto& act : {change.begin, change.end}) {
      act();
      for (int frame = 0; frame < 30; ++frame) {
        std::array<Vec3f, 4> was;
        constexpr std::array JOINTS{"LeftHand", "RightHand", "LeftLowerArm", "Head"};
        const auto place = [&](std::size_t i) { return bone(JOINTS[i]) - bone("Hips"); };
        for (std::size_t i = 0; i < was.size(); ++i) was[i] = place(i);
        run(1, 1.0 / 60.0);
        for (std::size_t i = 0; i < was.size(); ++i)
          EXPECT_LT(glm::distance(was[i], place(i)), 0.16f) << change.name << ": " << JOINTS[i];
      }
    }
  }
}

TEST_F(CharacterPresentationTest, WhoComesBackStandsAtOnce) {
  run();
  const float standing = bone("Head").y;
  const auto gun = [this] { return body_of(*fighter).find<Node3D>("Weapon_rifle")->world_position(); };
  const Vec3f held = gun();
  fighter->health = 0;
  run(60);
  EXPECT_LT(bone("Head").y, 0.4f);
  fighter->health = 100;
  ++fighter->life_id;
  run(1);
  EXPECT_NEAR(bone("Head").y, standing, 0.05f);
  EXPECT_LT(glm::distance(gun(), held), 0.02f) << "it is still on its way to his shoulder";
}

// The player's own body stands still while he looks out of it.
TEST_F(CharacterPresentationTest, WhatHappenedUnseenIsNoNews) {
  run(2);
  const auto* flash = body_of(*fighter).find<MuzzleFlash>("MuzzleFlash");
  ASSERT_TRUE(flash);
  const auto fires = [&] { return flash->find<Node3D>("Fire")->shown(); };
  view.look_as(fighter->actor_id, true);
  run(2);
  EXPECT_FALSE(body_of(*fighter).shown());
  ++fighter->shot_sequence;
  view.look_as(fighter->actor_id, false);
  run(1);
  EXPECT_TRUE(body_of(*fighter).shown());
  EXPECT_FALSE(fires());
  ++fighter->shot_sequence;
  run(1);
  EXPECT_TRUE(fires());
}

TEST_F(CharacterPresentationTest, RevealedEnemiesGlowWithAllTheyCarry) {
  ZrvActor* enemy = match.spawn_human("enemy", Team::blue);
  ZrvActor* friendly = match.spawn_human("friend", Team::red);
  const auto glowing = [&](const ZrvActor& actor) {
    std::size_t count = 0;
    for (const MeshNode* mesh : body_of(actor).all<MeshNode>()) count += mesh->overlay && mesh->overlay_shown;
    return count;
  };
  view.look_as(fighter->actor_id, true);
  run(2);
  EXPECT_EQ(glowing(*enemy), 0u);
  match.snitch_until.front().second = match.tick + 30;
  run(1);
  EXPECT_GT(glowing(*enemy), 0u);
  EXPECT_EQ(glowing(*friendly), 0u);
  enemy->weapon = ZrvRules::weapon(Slot::sidearm);
  run(1);
  for (const MeshNode* mesh : body_of(*enemy).find<Node3D>("Weapon_sidearm")->all<MeshNode>())
    EXPECT_EQ(static_cast<bool>(mesh->overlay), !mesh->active_material(0)->see_through()) << mesh->name();
  match.tick += 60;
  run(1);
  EXPECT_EQ(glowing(*enemy), 0u);
}

TEST_F(CharacterPresentationTest, TheShadeStaysOnTheGroundBelowAJump) {
  fighter->place(FEET + Vec3(0, 1.2, 0));
  run(2);
  EXPECT_NEAR(body_of(*fighter).find<Node3D>("Shade")->world_position().y, 0.02f, 0.01f);
}

}  // namespace
}  // namespace zrv
