#include <gtest/gtest.h>

#include <set>

#include "tests/sim/shipped_content.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

TEST(Seats, FourATeamEightInAllAndNobodyTwice) {
  TestMatch test(Mode::turf, false);
  ZrvMatch& match = test.match;
  ASSERT_TRUE(match.spawn_human("one", Team::red));
  EXPECT_FALSE(match.spawn_human("one", Team::blue));
  match.fill_bots();
  EXPECT_EQ(match.core_count(), 8);
  EXPECT_FALSE(match.spawn("", Team::red, true));
  EXPECT_EQ(match.get_actor(4)->team, Team::red);
  EXPECT_EQ(match.get_actor(5)->team, Team::blue);
}

TEST(Seats, NobodyBeginsInFrontOfAWallOrRightBesideAVan) {
  for (const std::string& map : shipped_content().maps.ids())
    for (const Mode mode : ZrvModes::IDS) {
      const ZrvMatch match(shipped_content(), {.mode = mode, .map = map});
      for (const Team team : {Team::red, Team::blue})
        for (const Vec3& pad : match.spawn_points(team)) {
          const Vec3 eye = pad + UP * ZrvHeavy::STAND.eye;
          const Vec3 ahead = eye + forward(match.clear_spawn_yaw(team, pad)) * 5.0;
          EXPECT_TRUE(match.arena.visible_between(eye, ahead))
              << map << " " << text(mode) << " " << pad.x << " " << pad.z;
          for (const double aside : {-0.6, -0.3, 0.3, 0.6})
            EXPECT_TRUE(match.arena.visible_between(
                eye, eye + forward(match.clear_spawn_yaw(team, pad) + aside) * 1.25))
                << map << " " << text(mode) << " " << pad.x << " " << pad.z;
        }
    }
}

TEST(Seats, AHomieMakesRoomForAPlayer) {
  TestMatch test;
  for (int i = 0; i < 6; ++i) test.add(i % 2 == 0 ? Team::red : Team::blue, {4.0 * i, 0, 0}).streak = 5;
  for (int id = 1; id <= 4; ++id)  // twelve fighters are the most
    EXPECT_EQ(test.match.call_in(*test.match.get_actor(id), CallIn::homies), id <= 3);
  ASSERT_TRUE(test.match.spawn_human("late", Team::red));
  test.step();
  EXPECT_EQ(test.match.actors.size(), 12u);
  EXPECT_EQ(test.match.core_count(), 7);
  EXPECT_FALSE(test.match.get_actor(100));
}

TEST(Seats, ReservedSeatsKeepTheirPlacesAndIds) {
  TestMatch test(Mode::turf, false);
  ZrvMatch& match = test.match;
  match.next_actor_id = 9;
  match.reserved_humans = {{"a", {1, Team::red, 0}}, {"b", {2, Team::red, 1}}};
  match.fill_bots();
  EXPECT_EQ(match.core_count(), 6);  // two red bots beside the two who will come
  EXPECT_EQ(match.actors[0]->position(), match.spawn_points(Team::red)[2]);

  ZrvActor* a = match.spawn_reserved_human("a");
  ASSERT_TRUE(a);
  EXPECT_EQ(a->actor_id, 1);
  EXPECT_EQ(a->position(), match.spawn_points(Team::red)[0]);

  match.phase = Phase::active;
  EXPECT_FALSE(match.spawn_reserved_human("b"));  // too late, but the seat stays his
  match.expire_reserved_human("b", true);
  EXPECT_EQ(match.actors.back()->replacement_for, 2);
  ASSERT_EQ(match.departed_roster.size(), 1u);
  EXPECT_TRUE(match.departed_roster[0].abandoned);
}

TEST(Seats, ABotTakesOverWhereAPlayerLeft) {
  TestMatch test(Mode::turf);
  ZrvMatch& match = test.match;
  ZrvActor& player = test.add(Team::blue, {0, 0, 0});
  player.player_id = "gone";
  player.participated_ticks = 95;
  const int left = player.actor_id;
  ZrvActor* bot = match.expire_human(left, true);
  ASSERT_TRUE(bot);
  EXPECT_GE(bot->actor_id, 9);
  EXPECT_EQ(bot->replacement_for, left);
  EXPECT_EQ(match.departed_roster.at(0).participation_seconds, 3);
  EXPECT_FALSE(match.expire_human(bot->actor_id, true));
  EXPECT_FALSE(match.get_actor(left));
}

TEST(Seats, NoEventIdComesTwiceWhenASeatPassesOn) {
  TestMatch test;
  std::set<std::string> ids;
  for (const char* player : {"first", "second"}) {
    ZrvActor& actor = *test.match.spawn(player, Team::red, false, 3);
    Command fire = test.command(actor);
    fire.fire = true;
    test.act(actor, fire);
    test.match.apply_damage(actor, 1000, nullptr, Cause::barrel);
    const std::vector<ConfirmedEvent> events = test.take_events();
    EXPECT_EQ(events.size(), 2u);
    for (const ConfirmedEvent& event : events)
      EXPECT_TRUE(ids.insert(event.event_id).second) << event.event_id;
    test.match.expire_human(3, false);
  }
}

TEST(Respawn, PrefersUnseenPlacesThenFarOnes) {
  TestMatch test(Mode::tdm);
  ZrvActor& dead = test.add(Team::red, {0, 0, 0});
  test.add(Team::blue, {-20, 0, 8});
  test.match.respawn(dead);
  EXPECT_EQ(dead.position(), (Vec3{-35, 0, -12}));
  dead.place({0, 0, 0});
  test.wall({-34, 1.5, 0}, {0.4, 3, 2});  // hides a place that is nearer to the enemy
  test.match.respawn(dead);
  EXPECT_EQ(dead.position(), (Vec3{-35, 0, 0}));
  EXPECT_EQ(dead.life_id, 3);
  EXPECT_EQ(dead.protection_until, test.match.tick + 60);
}

TEST(Respawn, WaitsWhileEveryPlaceIsTaken) {
  TestMatch test(Mode::ffa);
  std::vector<ZrvActor*> standing;
  for (const Vec3& pad : test.match.spawn_points(Team::red)) {
    if (standing.size() == 7) break;
    standing.push_back(&test.add(standing.size() < 4 ? Team::red : Team::blue, pad));
  }
  ZrvActor& last = test.add(Team::blue, {0, 0, 0});
  last.health = 0;
  last.death_tick = 0;
  standing[0]->place({29, 0, 30.5}, Vec3{0.0}, true);  // the one free pad changes
  test.step(149);
  EXPECT_FALSE(last.alive());
  test.step(1);
  EXPECT_TRUE(last.alive());
  EXPECT_EQ(last.position(), (Vec3{-30, 0, -30}));
}

TEST(Respawn, BringsBackWhoFellOutOfTheWorld) {
  TestMatch test(Mode::tdm);
  ZrvActor& lost = test.add(Team::red, {0, 0, 0});
  lost.place({60, -19.9, 0}, {0, -10, 0});
  test.step(2);
  EXPECT_EQ(lost.position().x, -35);
  EXPECT_EQ(lost.deaths, 0);
}

}  // namespace
}  // namespace zrv
