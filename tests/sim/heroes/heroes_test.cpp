#include "sim/heroes/heroes.h"

#include <gtest/gtest.h>

#include "tests/sim/shipped_content.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// Nobody here dies of one attack, and enemies stand still.
struct Heroes : testing::Test {
  TestMatch test;
  ZrvHeroSim& heroes = test.match.hero_sim;
  ZrvActor& caller = test.add(Team::red, {0, 0, 0});

  ZrvActor& enemy(const Vec3& at) { return test.add(Team::blue, at); }
  void call(const std::string& hero) {
    ASSERT_TRUE(heroes.bind_selection(caller.actor_id, hero, {hero}));
    caller.streak = 10;
    ASSERT_TRUE(test.match.call_in(caller, CallIn::hero));
  }
  // Until the first attack.
  void strike() {
    for (int i = 0; i < 300; ++i) {
      test.step();
      if (!heroes.summons.empty() && heroes.summons[0].attack > 0) return;
    }
    FAIL() << "no attack";
  }
};

TEST_F(Heroes, OnlyOwnedOnesAreChosen) {
  EXPECT_FALSE(heroes.can_summon(&caller));
  EXPECT_TRUE(heroes.bind_selection(caller.actor_id, ""));
  EXPECT_FALSE(heroes.can_summon(&caller));
  EXPECT_FALSE(heroes.bind_selection(caller.actor_id, "mural", {"ashline", "undertow", "nobody"}));
  EXPECT_EQ(heroes.authorized_fallbacks[caller.actor_id], (std::vector<std::string>{"ashline", "undertow"}));
  EXPECT_TRUE(heroes.can_summon(&caller));

  // One of his own comes, and stays his choice for the match.
  heroes.summon(caller, 1);
  const std::string first = heroes.summons.at(0).hero;
  EXPECT_TRUE(first == "ashline" || first == "undertow");
  EXPECT_EQ(caller.hero_id, first);
  for (int i = 0; i < 20; ++i) heroes.summon(caller, 1);
  for (const auto& summon : heroes.summons) EXPECT_EQ(summon.hero, first);
}

TEST_F(Heroes, StayThirtySecondsAndComeOneAtATime) {
  call("nightshift");
  const int called = test.match.tick;
  EXPECT_EQ(heroes.snapshot().at(0).start, called + 54);
  caller.streak_used = 0;
  test.step(60);
  EXPECT_FALSE(test.match.call_in(caller, CallIn::hero));
  test.match.apply_damage(caller, 1000, nullptr, Cause::barrel);
  test.step(893);
  EXPECT_EQ(heroes.summons.size(), 1u);
  test.step();
  EXPECT_EQ(test.match.tick, called + 954);
  EXPECT_TRUE(heroes.summons.empty());
}

TEST_F(Heroes, VanishWithTheirCallerAndTheirBolts) {
  enemy({0, 0, -13});
  call("ashline");
  strike();
  ASSERT_EQ(heroes.bolts.size(), 1u);
  test.match.expire_human(caller.actor_id, false);
  test.step();
  EXPECT_TRUE(heroes.summons.empty());
  EXPECT_TRUE(heroes.bolts.empty());
}

TEST_F(Heroes, StandStillBelowTheirTarget) {
  test.wall({0, 1, -8}, {4, 2, 4});
  enemy({0, 2, -7});
  call("ashline");
  strike();
  for (int i = 0; i < 30; ++i) {
    test.step();
    EXPECT_TRUE(heroes.summons.at(0).body.grounded);
  }
}

TEST_F(Heroes, AttackInTheirOwnWay) {
  const struct {
    const char* hero;
    int target, beside, third, fourth;  // damage taken; they stand 2 m from each other
  } cases[] = {{"ashline", 20, 20, 0, 0},   {"brickline", 20, 20, 0, 0}, {"mural", 20, 20, 20, 0},
               {"nightshift", 20, 0, 0, 0}, {"switchyard", 20, 0, 0, 0}, {"undertow", 20, 0, 0, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.hero);
    TestMatch one;
    ZrvActor& friendly = one.add(Team::red, {1, 0, -10});
    ZrvActor& owner = one.add(Team::red, {0, 0, 0});
    const ZrvActor* row[4];
    for (int i = 0; i < 4; ++i) row[i] = &one.add(Team::blue, {0, 0, -10.0 - 2.0 * i});
    ASSERT_TRUE(one.match.hero_sim.bind_selection(owner.actor_id, c.hero, {c.hero}));
    one.match.hero_sim.summon(owner, 1);
    for (int i = 0; i < 200 && row[0]->health == 100; ++i) one.step();
    EXPECT_EQ(row[0]->health, 100 - c.target);
    EXPECT_EQ(row[1]->health, 100 - c.beside);
    EXPECT_EQ(row[2]->health, 100 - c.third);
    EXPECT_EQ(row[3]->health, 100 - c.fourth);
    EXPECT_EQ(friendly.health, 100);
    const auto told = one.take<HeroEvent>();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].actor_id, owner.actor_id);
  }
}

TEST_F(Heroes, BoltsBreakAtWalls) {
  ZrvActor& target = enemy({0, 0, -13});
  call("ashline");
  strike();
  test.wall({0, 1.5, -12}, {6, 3, 0.2});
  test.step(29);
  EXPECT_TRUE(heroes.bolts.empty());
  EXPECT_EQ(target.health, 100);
}

// On the block, by a hero who has to come close.
bool reaches(const Vec3& from, const Vec3& to) {
  ZrvMatch match(shipped_content(), {.mode = Mode::tdm});
  match.phase = Phase::active;
  ZrvActor& caller = *match.spawn_human("a", Team::red);
  ZrvActor& target = *match.spawn_human("b", Team::blue);
  caller.place(from, Vec3{0.0}, true);
  target.place(to, Vec3{0.0}, true);
  caller.hero_id = "undertow";
  match.hero_sim.summon(caller, 1);
  for (int tick = 0; tick < 800 && match.hero_sim.summons[0].attack == 0; ++tick) match.step();
  return match.hero_sim.summons[0].attack > 0;
}

TEST(HeroWays, LeadThroughTheStreetsAndUpTheStairs) {
  const RouteGraph& routes = shipped_content().maps.load_map("block")->routes;
  std::vector<Vec3> street;
  for (const int node : routes.ids())
    if (routes.position(node).y < 0.1) street.push_back(routes.position(node));
  for (std::size_t i = 0; i < 40; ++i) {
    const Vec3 from = street[i * 7 % street.size()];
    const Vec3 to = street[(i * 31 + 11) % street.size()];
    EXPECT_TRUE(reaches(from, to)) << "from " << from.x << ' ' << from.z << " to " << to.x << ' ' << to.z;
  }
  EXPECT_TRUE(reaches({0, 0, -5}, {15.4, 6.3, -10.3}));
}

TEST(HeroWays, LeadPastWhatHeRunsStraightAgainst) {
  EXPECT_TRUE(reaches({-28.7, 0, -20}, {22.9, 0, 17.6})) << "a barrel";
  EXPECT_TRUE(reaches({24.3, 6, 16}, {17.4, 6.3, 11.2})) << "the edge of a roof, from the stairs";
  EXPECT_TRUE(reaches({34.1, 0, -9.6}, {37.7, 0, -11})) << "the corner behind which somebody hides";
}

TEST(HeroWays, LeadToEveryOtherFighterInFreeForAll) {
  TestMatch ffa(Mode::ffa);
  ZrvActor& owner = ffa.add(Team::red, {0, 0, 0});
  ZrvActor& other = ffa.add(Team::red, {0, 0, -8});
  ffa.match.hero_sim.bind_selection(owner.actor_id, "nightshift", {"nightshift"});
  ffa.match.hero_sim.summon(owner, 1);
  ffa.step(5);
  EXPECT_EQ(other.health, 80);
  EXPECT_EQ(owner.health, 100);
}

}  // namespace
}  // namespace zrv
