#include "client/play/shot_cues.h"

#include <gtest/gtest.h>

#include "client/hud/hit_feedback.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

// Others shoot near the player, who hears what their bullets meet.
TEST(ShotCues, BulletsAreHeardOnWallsNearby) {
  struct Case {
    const char* what;
    Vec3 from, to;  // of the player's feet
    std::vector<int> hits;
    bool heard;
  };
  // clang-format off
  const Case cases[] = {
      // what              from         to              hits heard
      {"the ground",       {3, 1.4, 0}, {5, 0, 0},      {},  true},
      {"the air",          {3, 1.4, 0}, {5, 3, 0},      {},  false},
      {"somebody there",   {3, 1.4, 0}, {5, 0, 0},      {99}, false},
      {"the far ground",   {3, 1.4, 0}, {40, 0, 0},     {},  false},
  };
  // clang-format on
  const TemporaryFolder folder;
  PlayedGame game(folder.path());
  game.start_alone();
  const Vec3 feet(-25.0, 0.0, 0.0);
  game.match().get_actor(game.fighter().actor_id)->place(feet, {}, true);
  game.run(0.3);
  const auto* audio = game.app.display().scene().find<ZrvCombatAudio>("CombatAudio");
  ASSERT_TRUE(audio);
  int sequence = 0;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    game.match().emit(ShotEvent{.actor_id = 77,
                                .shot_sequence = ++sequence,
                                .weapon_id = Cause::mounted,
                                .origin = feet + c.from,
                                .impact = feet + c.to,
                                .hits = c.hits});
    game.frame();
    EXPECT_FALSE(audio->find("impact_concrete")) << "the gun comes first";
    game.run(0.15);
    EXPECT_EQ(audio->find("impact_concrete") != nullptr, c.heard);
    std::vector<float> played(2 * 44100);
    game.app.display().sound().mix(played);
    game.run(0.1);
  }
}

// When the line comes back all that happened meanwhile is told at once.
TEST(ShotCues, WhatIsLongOverIsNeitherSeenNorHeard) {
  const TemporaryFolder folder;
  PlayedGame game(folder.path());
  game.start_alone();
  game.run(2.0);
  const Node& scene = game.app.display().scene();
  const Vec3 place = game.fighter().position() + Vec3(5.0, 1.4, 0.0);
  const auto tell = [&](int ticks_ago, EventDetails what) {
    ZrvMatch& match = game.match();
    match.confirmed_event.emit({.event_id = "late:" + std::to_string(ticks_ago),
                                .match_id = match.match_id,
                                .tick = match.tick - ticks_ago,
                                .details = std::move(what)});
  };
  for (const int ticks_ago : {40, 5}) {
    SCOPED_TRACE(ticks_ago);
    tell(ticks_ago, ShotEvent{.actor_id = 77, .weapon_id = Cause::rifle, .origin = place, .impact = place});
    tell(ticks_ago, ShotEvent{.actor_id = 77, .weapon_id = Cause::mounted, .origin = place, .impact = place});
    tell(ticks_ago, ExplosionEvent{.cause = Cause::grenade, .position = place});
    tell(ticks_ago, HeroEvent{.hero = "mural", .summon = 7, .origin = place, .impact = place + UP});
    for (const char* sign : {"rifle", "Burst", "Explosion", "Attack"})
      EXPECT_EQ(scene.find("MatchView")->find(sign) != nullptr, ticks_ago == 5) << sign;
  }
}

// Online he still stands when his death is told.
TEST(ShotCues, AKillIsMarkedBeforeTheBodyFalls) {
  const TemporaryFolder folder;
  PlayedGame game(folder.path());
  game.start_alone();
  const int own = game.fighter().actor_id, foe = 99;
  const auto* marker = game.app.display().ui().find<HitMarker>("HitMarker");
  ASSERT_TRUE(marker);
  for (const bool kills : {false, true, false}) {
    game.run(0.1);
    if (kills) {
      game.match().emit(KillEvent{.killer = own, .victim = foe});
      game.match().emit(KillEvent{.killer = own, .victim = 98});  // by a barrel that the shot met too
    }
    game.match().emit(ShotEvent{.actor_id = own, .hits = {foe}});
    EXPECT_EQ(marker->shows_kill(), kills);
  }
}

// The trigger is still held, and online he stands for a moment longer.
TEST(ShotCues, ShotsAtWhoIsToldDeadLeaveTheMarkOfTheKill) {
  const TemporaryFolder folder;
  PlayedGame game(folder.path());
  game.start_alone();
  ZrvMatch& match = game.match();
  const ZrvActor& own = game.fighter();
  ZrvActor& foe = *match.spawn_human("foe", Team::blue);
  foe.place(own.position() + forward(own.yaw) * 2.0, {}, true);
  foe.protection_until = match.tick + 100;  // this match tells of no hit
  const auto tell = [&, later = match.tick + 30](EventDetails what) {
    match.confirmed_event.emit({.match_id = match.match_id, .tick = later, .details = std::move(what)});
  };
  tell(KillEvent{.killer = own.actor_id, .victim = foe.actor_id});
  tell(ShotEvent{.actor_id = own.actor_id, .weapon_id = Cause::mounted, .hits = {foe.actor_id}});
  game.mouse(MouseButton::left);
  game.run(0.2);
  EXPECT_GT(own.shot_sequence, 0);
  EXPECT_TRUE(game.app.display().ui().find<HitMarker>("HitMarker")->shows_kill());
}

}  // namespace
}  // namespace zrv
