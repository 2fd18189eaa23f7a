// The player chooses a place, and his fighter runs there by himself.
#include "client/assist/cover_run.h"

#include <gtest/gtest.h>

#include "client/menu/screen_frame.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tests/client/services.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class CoverRun : public testing::Test {
 protected:
  explicit CoverRun(const Features& features = {}) : game(folder.path(), Window::Kind::headless, features) {
    start();
    game.tap('V');
    game.run(0.1);
    game.tap('B');
    game.run(1.0);
  }

  // Alone on the street, with cover before him.
  void start() {
    game.start_alone(Mode::turf);
    own().place({-22.0, 0.0, 2.0}, {}, true);
    game.app.input().set_view(-PI / 2.0, -0.15);
    game.run(0.1);
  }

  ZrvActor& own() { return *game.match().get_actor(game.fighter().actor_id); }
  ZrvCoverRun& cover_run() { return *game.app.display().scene().find<ZrvCoverRun>("CoverRun"); }
  // Metres that he gets on.
  double way(double seconds) {
    const Vec3 from = own().position();
    game.run(seconds);
    return glm::distance(own().position(), from);
  }

  TemporaryFolder folder;
  PlayedGame game;
};

TEST_F(CoverRun, TheKeyChoosesAndTheSecondTimeHeRuns) {
  game.tap('F');
  EXPECT_LT(way(0.5), 0.01);
  game.tap('F');
  EXPECT_GT(way(0.5), 1.0);
  game.mouse(MouseButton::left);
  const int ammo = own().weapon.ammo;
  game.run(0.5);
  EXPECT_LT(own().weapon.ammo, ammo) << "he shoots on the way";
  game.mouse(MouseButton::left, false);
  game.run(6.0);
  EXPECT_GE(own().cover_id, 0);
  EXPECT_LT(way(0.5), 0.1);
}

TEST_F(CoverRun, OwnStepsAndJumpsTakeOver) {
  for (const int key : {int{'S'}, int{Key::space}}) {
    game.tap('F');
    game.tap('F');
    ASSERT_GT(way(0.5), 1.0);
    game.key(key);
    game.run(0.1);
    game.key(key, false);
    game.run(1.0);
    EXPECT_LT(way(0.5), 0.1);
    start();
  }
}

TEST_F(CoverRun, TheStickDoesNotCrouchWhenItFindsATarget) {
  game.axis(PadAxis::left_y, -1.0f);
  game.run(0.1);
  game.axis(PadAxis::left_y, 0.0f);
  for (int i = 0; i < 2; ++i) {
    game.pad(PadButton::right_stick);
    game.pad(PadButton::right_stick, false);
    game.run(0.1);
  }
  EXPECT_GT(way(0.5), 1.0);
  EXPECT_FALSE(own().crouched);
  game.tap('B');
  game.run(0.1);
  EXPECT_LT(way(1.0), 1.0) << "switched off on the way";
  game.pad(PadButton::right_stick);
  game.run(0.2);
  EXPECT_TRUE(own().crouched);
}

struct CoverRunOnAPhone : CoverRun {
  CoverRunOnAPhone() : CoverRun(Features{.mobile = true}) {}
};

TEST_F(CoverRunOnAPhone, TwoTapsOnAMarker) {
  const Camera& camera = *game.app.display().scene().find<Camera>("Camera");
  const auto* marker = cover_run().find<MeshNode>("CoverMarker");
  const Vec2f at = camera.project(marker->world_position()).value() * game.app.display().ui().size();
  const auto tap = [&](double seconds) {
    game.touch(1, at);
    game.run(seconds);
    game.touch(1, at, false);
    game.run(0.1);
  };
  tap(0.1);
  tap(0.5);
  EXPECT_LT(way(0.3), 0.01) << "a long press is none";
  tap(0.1);
  EXPECT_GT(way(0.5), 1.0);
}

TEST_F(CoverRun, TheNextMatchBeginsAsTheLastOneEnded) {
  Files files(folder.path());
  ZrvCoverRun::save_difficulty(files, Difficulty::hard);
  start();
  EXPECT_EQ(game.match().bots.difficulty(), Difficulty::hard);
  EXPECT_TRUE(cover_run().enabled());
  cover_run().set_enabled(false);
  start();
  EXPECT_FALSE(cover_run().enabled());
  EXPECT_EQ(ZrvCoverRun::saved_difficulty(files), Difficulty::hard);
}

TEST_F(CoverRun, TheMatchMenuSwitchesItAndTheBotsSkill) {
  TestServices services;
  Screen screen;
  ScreenFrame frame{screen.ui, services.all};
  cover_run().add_menu_options(frame, frame.shell("Menu"), &game.match().bots);
  const auto press = [&](const char* name) {
    screen.frame();
    screen.ui.find<Button>(name)->pressed.emit();
    screen.frame();
    return screen.ui.find<Button>(name)->text();
  };
  EXPECT_NE(screen.ui.find<Button>("CoverRunOption")->tooltip.find("press F"), std::string::npos)
      << "nobody taps with a mouse";
  EXPECT_EQ(press("CoverRunOption"), "Cover run (third person): Off");
  EXPECT_FALSE(cover_run().enabled());
  Files files(folder.path());
  for (const Difficulty next : {Difficulty::hard, Difficulty::easy, Difficulty::normal}) {
    press("BotSkillOption");
    EXPECT_EQ(game.match().bots.difficulty(), next);
    EXPECT_EQ(ZrvCoverRun::saved_difficulty(files), next);
  }
}

TEST_F(CoverRun, WhatThePlayerHasChosenStaysAmongTheTargets) {
  const auto sees = [](const Vec3&) { return true; };
  own().place({0.0, 0.0, 5.0}, {}, true);
  game.run(0.1);
  const std::vector<RunTarget> nearest = find_run_targets(game.match(), own(), sees);
  ASSERT_EQ(nearest.size(), MAX_RUN_TARGETS);
  const auto& cover = *game.match().arena.map().cover;
  std::vector<RunTarget> far;
  for (int id = 0; id < cover.size() && far.size() < 2; ++id)
    if (glm::distance(cover.point(id).position, own().position()) > 30.0)
      far.push_back({RunTarget::Kind::low, id, cover.point(id).position});
  const std::vector<RunTarget> targets = find_run_targets(game.match(), own(), sees, far);
  EXPECT_EQ(targets.size(), MAX_RUN_TARGETS);
  for (const RunTarget& chosen : far)
    EXPECT_EQ(std::ranges::count_if(targets, [&](const RunTarget& one) { return one.same(chosen); }), 1);
}

}  // namespace
}  // namespace zrv
