// Heroes as the player of a running match sees and hears them.
#include "client/people/hero_presenter.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "client/people/original_hero_look.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class Heroes : public testing::Test {
 protected:
  Heroes() {
    game.start_alone();
    shown = game.app.display().scene().find<ZrvHeroPresenter>("Heroes");
    own = game.fighter().actor_id;
  }
  // As a server would tell of him; ticks count from now.
  void tell(int start, int end = 900, int attack = -1000, const Vec3& way = Vec3(0.0), int owner = 0) {
    const int now = game.match().tick;
    game.match().hero_sim.apply_view({{.id = 7,
                                       .owner = owner ? owner : own,
                                       .team = Team::blue,
                                       .hero = "mural",
                                       .v = way,
                                       .start = now + start,
                                       .end = now + end,
                                       .attack = std::max(0, now + attack),
                                       .aim = aim}});
  }
  const Node3D* hero() const { return shown->at<Node3D>("Hero_7"); }
  std::string doing() const { return hero()->find<AnimationPlayer>("AnimationPlayer")->current(); }
  std::string tag() const { return hero()->at<Text3D>("Tag")->text; }
  bool announced() const { return hero()->at<SoundPlayer3D>("Announcement")->voice.playing(); }
  const MeshNode* attack(AttackStyle style, const Vec3& from, const Vec3& to) {
    game.match().emit(
        HeroEvent{.hero = "mural", .summon = ++attacks, .style = style, .origin = from, .impact = to});
    game.frame(1000);
    return shown->all<MeshNode>("Attack*").back();
  }

  TemporaryFolder folder;
  PlayedGame game{folder.path()};
  ZrvHeroPresenter* shown = nullptr;
  int own = 0;
  Vec3 aim{0.0, 1.0, -8.0};
  int attacks = 0;
};

TEST_F(Heroes, ComeWhenTheCallEnds) {
  tell(20);
  game.run(0.2);
  ASSERT_TRUE(hero());
  EXPECT_FALSE(hero()->shown());
  EXPECT_EQ(doing(), "zrv/enter");
  game.run(0.6);
  EXPECT_TRUE(hero()->shown());
  EXPECT_TRUE(announced());
  game.run(0.5);
  EXPECT_FALSE(shown->find("Sweep")) << "the light that brought him is gone";
  tell(-100, 2);
  game.run(0.2);
  EXPECT_FALSE(hero());
  EXPECT_TRUE(shown->find("Sweep")) << "nobody just vanishes";
}

TEST_F(Heroes, AreNotAnnouncedLate) {
  tell(-25);
  game.run(0.1);
  EXPECT_TRUE(hero()->shown());
  EXPECT_FALSE(announced());
}

TEST_F(Heroes, DoWhatTheMatchSays) {
  const Vec3 running(2.0, 0.0, 0.0);
  const struct {
    const char* clip;
    int start, end, attack;
    Vec3 way;
  } cases[] = {
      {"zrv/enter", -20, 900, -5, running},      {"zrv/exit", -800, 15, -5, running},
      {"zrv/attack", -100, 800, -5, running},    {"zrv/run", -100, 800, -15, running},
      {"zrv/idle", -100, 800, -15, {0.2, 0, 0}},
  };
  for (const auto& row : cases) {
    tell(row.start, row.end, row.attack, row.way);
    game.frame();
    EXPECT_EQ(doing(), row.clip);
  }
}

TEST_F(Heroes, RunWhileTheyCheer) {
  const auto knees_apart = [this] {
    const auto* skeleton = hero()->find<Skeleton>("Skeleton3D");
    return std::abs(skeleton->global_pose(skeleton->bone("calf_l")).origin.z -
                    skeleton->global_pose(skeleton->bone("calf_r")).origin.z);
  };
  for (const bool runs : {false, true}) {
    float widest = 0.0f;
    for (int i = 0; i < 25; ++i) {
      tell(-i, 900, -1000, runs ? Vec3(0.0, 0.0, -4.6) : Vec3(0.0));
      game.frame();
      EXPECT_EQ(doing(), "zrv/enter");
      widest = std::max(widest, knees_apart());
    }
    EXPECT_EQ(widest > 0.25f, runs) << widest;
  }
}

TEST_F(Heroes, PointTheirWeaponAtWhomTheyAttack) {
  const auto off_target = [this] {
    const auto* skeleton = hero()->find<Skeleton>("Skeleton3D");
    const Transform hand = skeleton->world_transform() * skeleton->global_pose(skeleton->bone("hand_r"));
    return glm::distance(glm::normalize(hand.basis[0]), glm::normalize(Vec3f(aim) - hand.origin));
  };
  tell(-100);
  game.run(0.5);
  EXPECT_GT(off_target(), 0.2f);
  tell(-100, 800, 0);
  game.run(0.25);
  EXPECT_LT(off_target(), 0.1f);

  aim = {8.0, 1.0, 0.0};
  tell(-100, 800, 0);
  game.frame();
  EXPECT_GT(off_target(), 0.5f) << "it doesn't leap to the next one";
  game.run(0.35);
  EXPECT_LT(off_target(), 0.1f);
}

TEST_F(Heroes, SayWhoseTheyAreAndHowLongTheyStay) {
  tell(-100, 128);
  game.frame();
  EXPECT_EQ(tag(), "▲ Mural · YOUR HERO · 5s");
  const Team other = game.fighter().team == Team::red ? Team::blue : Team::red;
  tell(-100, 4, 0, {}, game.match().spawn_human("other", other)->actor_id);
  game.frame();
  EXPECT_EQ(tag(), "▲ Mural · ENEMY HERO · 1s");
}

TEST_F(Heroes, StandTallAndFaceTheirWay) {
  tell(-100);
  game.run(0.5);
  for (const std::string_view id : ZrvHeroCatalog::ORIGINAL_IDS) {
    const auto* skeleton = shown->at(std::string("Samples/") + std::string(id))->find<Skeleton>("Skeleton3D");
    const auto joint = [&](const char* name) {
      return skeleton->transform_in(*shown->at("Samples"))
          .point(skeleton->global_pose(skeleton->bone(name)).origin);
    };
    EXPECT_GT(joint("head").y, 1.6f) << id;
    EXPECT_LT(joint("ball_l").z, joint("foot_l").z) << id << " looks back";
  }
}

TEST_F(Heroes, AttacksAreSeenForAMoment) {
  const MeshNode* bolt = attack(AttackStyle::bolt, {0, 1, 0}, {11, 1, 0});
  game.run(0.25);
  EXPECT_NEAR(bolt->transform.origin.x, 5.5f, 0.5f);
  const MeshNode* blast = attack(AttackStyle::blast, {0, 1, 0}, {5, 1, 0});
  EXPECT_EQ(blast->transform.origin, Vec3f(5, 1, 0));
  EXPECT_NEAR(blast->bounds().size().y, 2.4f, 0.01f) << "wider than its limit";
  EXPECT_NEAR(blast->transparency, 0.65f, 0.02f);
  const MeshNode* beam = attack(AttackStyle::chain, {0, 1, 0}, {4, 1, 0});
  const Box3 reach = beam->transform.box(beam->bounds());
  EXPECT_NEAR(reach.low.x, 0.0f, 0.06f);
  EXPECT_NEAR(reach.high.x, 4.0f, 0.06f);
  game.run(0.4);
  EXPECT_TRUE(shown->all<MeshNode>("Attack*").empty());
  for (int i = 0; i < 20; ++i) attack(AttackStyle::beam, {0, 1, 0}, {4, 1, 0});
  EXPECT_EQ(shown->all<MeshNode>("Attack*").size(), 16u);
}

TEST_F(Heroes, ShootFromTheirWeapon) {
  tell(-100);
  game.run(0.3);
  const Vec3f from = hero()->transform.origin;
  game.match().emit(HeroEvent{.hero = "mural", .summon = 7, .origin = {0, 1, 0}, .impact = {11, 1, 0}});
  game.frame(1000);
  const Vec3f bolt = shown->all<MeshNode>("Attack*").back()->transform.origin - from;
  EXPECT_GT(bolt.x, 0.5f) << "ahead of him";
  EXPECT_GT(bolt.y, 1.4f) << "not out of his belly";
}

TEST(HeroLook, SaysWhatIsMissing) {
  const Resources files = shipped_resources();
  Assets assets(files);
  const LogCapture log;
  Node3D empty, boneless;
  boneless.add<Node3D>("Model");
  OriginalHeroLook::set_up(empty, "mural", assets);
  OriginalHeroLook::set_up(boneless, "mural", assets);
  EXPECT_EQ(log.errors(),
            (std::vector<std::string>{"Original hero is missing its imported Model node: mural",
                                      "Original hero is missing its expected CC0 skeleton: mural"}));
}

}  // namespace
}  // namespace zrv
