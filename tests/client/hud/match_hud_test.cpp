#include "client/hud/match_hud.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "client/menu/ui_theme.h"
#include "tests/client/input/player.h"
#include "tests/client/services.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

constexpr Device PHONE{.pixels = {914, 411}, .dpi = 160.0f, .handheld = true, .touchscreen = true};

struct Played {
  explicit Played(const Device& device = {}, bool practice = true) : player(device.handheld) {
    screen.ui.set_theme(ZrvUiTheme::create());
    screen.ui.show_on(device);
    hud = &screen.ui.add<ZrvMatchHud>(services.all, player.router, practice);
    tick();
  }

  void tick() {
    services.clock.advance_ms(33);
    hud->bind(play.match, &fighter);
    screen.frame(0.033);
  }
  template <class T = Control>
  T& find(const char* name) {
    return *hud->find<T>(name);
  }
  void press(const char* name, bool pressed = true) {
    screen.touch(1, find(name).screen_rect().centre(), pressed);
  }

  TestServices services;
  TestMatch play{Mode::turf};
  ZrvActor& fighter = play.add(Team::red, {0, 0, 12});
  TestPlayer player;
  Screen screen;
  ZrvMatchHud* hud = nullptr;
};

TEST(MatchHud, ThumbsPlayThroughIt) {
  Played game(PHONE);
  ASSERT_TRUE(game.find("Touch_fire").on_screen());
  game.press("Touch_fire");
  EXPECT_TRUE(game.player.next().fire);
  game.press("Touch_fire", false);
  EXPECT_FALSE(game.player.next().fire);
  game.press("Touch_jump");
  EXPECT_TRUE(game.player.next().jump);
  game.press("WeaponSlot2");
  game.press("WeaponSlot2", false);
  EXPECT_EQ(game.player.next().weapon_slot, 2);
  game.press("Touch_crouch");
  game.press("Touch_crouch", false);
  EXPECT_TRUE(game.player.next().crouch);
}

TEST(MatchHud, TheMovementPadIsLetGoWithTheFingers) {
  Played game(PHONE);
  const Vec2f pad = game.find("MovementPad").screen_rect().centre();
  game.screen.touch(1, pad);
  game.screen.drag(1, pad - Vec2f(0.0f, 200.0f));
  EXPECT_DOUBLE_EQ(game.player.next().move_y, -1.0);
  game.hud->clear_touch();
  EXPECT_DOUBLE_EQ(game.player.next().move_y, 0.0);
  game.screen.touch(1, pad, false);
  game.screen.touch(1, pad);
  game.screen.drag(1, pad - Vec2f(0.0f, 200.0f));
  game.player.tap(PadButton::a);
  game.tick();
  EXPECT_FALSE(game.find("Touch_fire").on_screen());
  EXPECT_DOUBLE_EQ(game.player.next().move_y, 0.0);
  EXPECT_EQ(game.player.router.active_input(), ActiveInput::gamepad);
}

TEST(MatchHud, TheLessonLiesOverNothingWhenItsTextGrows) {
  Played game;
  game.screen.ui.set_theme(ZrvUiTheme::create(1.5f));
  ZrvMatch& match = game.play.match;
  match.mode = Mode::ffa;
  match.snitch_until = {{match.side(game.fighter), match.tick + 600}};
  for (const int done : {4, 5}) {
    game.hud->set_practice_state({.active = true, .mode = Mode::ffa, .done = done});
    game.tick();
    game.tick();
    ASSERT_TRUE(game.find("CallStatus").on_screen());
    EXPECT_FALSE(game.find("PracticeGuide").screen_rect().overlaps(game.find("CallStatus").screen_rect()))
        << done;
  }
}

TEST(MatchHud, OnADesktopOnlyTheCallsCanBeClicked) {
  Played game;
  EXPECT_FALSE(game.find("Touch_fire").on_screen());
  game.fighter.streak = 3;
  game.tick();
  ASSERT_TRUE(game.find("Call_snitch").on_screen());
  game.press("Call_snitch");
  game.press("Call_snitch", false);
  EXPECT_EQ(game.player.next().call_in, CallIn::snitch);
}

TEST(MatchHud, KnowsWhereItIsRead) {
  Played game;
  game.hud->show_banner("DOUBLE KILL", {});
  game.tick();
  const auto covers = [&](const Vec2f& at) {
    return std::ranges::any_of(game.hud->covered(), [&](const Rect& place) { return place.holds(at); });
  };
  const auto middle_of = [&](const char* name) {
    return game.find(name).screen_rect().centre() / game.screen.ui.size();
  };
  for (const char* name : {"ScoreTimer", "ZoneB", "Minimap", "Call_snitch", "Banner"})
    EXPECT_TRUE(covers(middle_of(name))) << name;
  const Rect banner = game.find("Banner").screen_rect();
  EXPECT_FALSE(covers((banner.at + Vec2f(1.0f, 0.5f * banner.size.y)) / game.screen.ui.size())) << "no words";
  EXPECT_FALSE(covers(Vec2f(0.5f))) << "where he aims";
}

TEST(MatchHud, ALossRisesFromTheBarButNotANewLife) {
  Played game;
  const auto numbers = [&] { return game.find<DamageNumbers>("HealthDamageFloats").count(); };
  game.fighter.health = 60;
  game.tick();
  EXPECT_EQ(numbers(), 1u);
  EXPECT_TRUE(game.find("DamageVignette").shown());
  game.fighter.life_id += 1;
  game.fighter.health = 50;
  game.tick();
  EXPECT_EQ(numbers(), 0u);
}

TEST(MatchHud, CountingMovesNothing) {
  Played game;
  for (int i = 0; i < 5; ++i) game.tick();
  int placed = 0;
  std::vector<Connection> heard;
  for (Control* control : game.hud->all<Control>())
    heard.push_back(control->resized.connect([&] { ++placed; }));
  game.play.match.active_ticks += 30;
  game.fighter.weapon.ammo -= 1;
  game.tick();
  EXPECT_EQ(placed, 0);
}

TEST(MatchHud, NothingIsPlacedAnewForABearingOrASecond) {
  Played game(PHONE);
  ZrvMatch& match = game.play.match;
  match.snitch_until = {{match.side(game.fighter), match.tick + 900}};
  for (int i = 0; i < 5; ++i) game.tick();
  ASSERT_TRUE(game.find("CallStatus").on_screen());
  const std::string bearing = game.find<Label>("ObjectiveBearing").text();
  const std::string seconds = game.find<Label>("StatusText").text();
  // The next layout would put it back.
  game.find("Touch_fire").set_position(Vec2f(0.0f));
  game.player.router.set_view(2.0, 0.0);
  match.tick += 60;
  game.tick();
  EXPECT_NE(game.find<Label>("ObjectiveBearing").text(), bearing);
  EXPECT_NE(game.find<Label>("StatusText").text(), seconds);
  EXPECT_EQ(game.find("Touch_fire").rect().at, Vec2f(0.0f));
}

TEST(MatchHud, TheLessonTakesTheObjectivesPlace) {
  Played game;
  ASSERT_TRUE(game.find("ObjectiveDirectionPanel").on_screen());
  game.hud->set_practice_state({.active = true});
  game.tick();
  EXPECT_FALSE(game.find("ObjectiveDirectionPanel").on_screen());
  EXPECT_TRUE(game.find("PracticeGuide").on_screen());
  int skipped = 0;
  const Connection heard = game.hud->practice_skip_requested.connect([&] { ++skipped; });
  game.find<Button>("PracticeSkip").activate();
  EXPECT_EQ(skipped, 1);
  EXPECT_EQ(Played({}, false).hud->find("PracticeGuide"), nullptr);
}

TEST(MatchHud, TellsWhatToDoInAZone) {
  Played game;
  auto& caption = game.find<Label>("Caption");
  game.hud->inspect_objective(game.play.match, game.fighter);
  EXPECT_EQ(caption.text(), "");
  game.fighter.place({0, 0, 0});
  game.hud->inspect_objective(game.play.match, game.fighter);
  EXPECT_EQ(caption.text(), "B · Stay inside for 5 seconds. Automatic capture.");
}

}  // namespace
}  // namespace zrv
