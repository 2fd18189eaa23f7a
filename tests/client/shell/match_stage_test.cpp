// The match on the screen while its player does something else, and when it ends.
#include <set>

#include "client/hud/banner.h"
#include "client/play/practice_match.h"
#include "engine/scene/particles.h"
#include "engine/ui/scroll.h"
#include "sim/heavy/geometry.h"
#include "tests/client/shell/play_fixture.h"

namespace zrv {
namespace {

TEST_F(PlayOnAPhone, AfterACallPracticeWaitsForItsPlayer) {
  game.window->play(WindowNotice::paused);
  game.run(0.1);
  game.window->play(WindowNotice::resumed);
  const int tick = game.match().tick;
  game.run(0.5);
  EXPECT_EQ(game.match().tick, tick);
  game.touch(1, {560.0f, 150.0f});
  game.touch(1, {560.0f, 150.0f}, false);
  game.run(0.5);
  EXPECT_GT(game.match().tick, tick);
}

TEST_F(Play, NothingStaysHeldWhenTheFocusGoes) {
  game.key('W');
  game.mouse(MouseButton::left);
  game.run(0.3);
  game.window->play(WindowNotice::focus_lost);
  game.run(0.3);
  EXPECT_FALSE(game.window->pointer_captured());
  const int ammo = own().weapon.ammo;
  EXPECT_NEAR(ahead(0.5), 0.0, 0.05);
  EXPECT_EQ(own().weapon.ammo, ammo);

  game.window->play(WindowNotice::focus_gained);
  game.run(0.1);
  EXPECT_TRUE(game.window->pointer_captured());
  game.mouse(MouseButton::left);
  game.run(0.1);
  EXPECT_LT(own().weapon.ammo, ammo) << "the first click counts";
}

// Nobody sees its frames, and few are drawn.
TEST_F(Play, AMinimisedWindowIsNoSlowDevice) {
  const auto run = [this](double seconds, int rate) {
    for (int i = 0; i < static_cast<int>(seconds * rate); ++i) {
      game.frame(rate);
      game.app.care().frames.frame_done();
    }
  };
  run(20.0, 60);
  game.window->play(WindowNotice::focus_lost);
  run(20.0, 10);
  game.window->play(WindowNotice::focus_gained);
  run(8.0, 60);
  EXPECT_EQ(game.app.care().governor.level(), 0);
}

TEST_F(Play, EscapeStopsTheMatchAndAClickGoesOn) {
  game.tap(Key::escape);
  game.run(0.1);
  EXPECT_FALSE(game.window->pointer_captured());
  const int tick = game.match().tick, ammo = own().weapon.ammo;
  game.run(0.3);
  EXPECT_EQ(game.match().tick, tick);
  game.mouse(MouseButton::left);
  game.mouse(MouseButton::left, false);
  game.run(0.3);
  EXPECT_TRUE(game.window->pointer_captured());
  EXPECT_GT(game.match().tick, tick);
  EXPECT_EQ(own().weapon.ammo, ammo) << "that click is no shot";
}

// At the end of a match, too, while the player has his last look at it.
TEST_F(Play, NothingShakesOrRunsOnTheSpotWhileTheMatchStands) {
  const auto eye = [this] {
    return game.app.display().scene().find<Stage>("MatchView")->camera()->world_transform().origin;
  };
  for (const bool over : {false, true}) {
    game.key('W');
    game.run(0.5);
    const Vec3f before = eye();
    game.run(0.1);
    ASSERT_GT(glm::distance(eye(), before), 0.1f);
    if (over)
      game.match().active_ticks = ZrvModes::duration_ticks(game.match().mode);
    else
      game.tap(Key::escape);
    game.run(0.1);
    const Vec3f stopped = eye();
    for (int i = 0; i < 5; ++i) {
      game.frame(144);
      EXPECT_LT(glm::distance(eye(), stopped), 1e-4f) << over;
    }
    EXPECT_EQ(game.app.practice()->whereabouts().of(own()).velocity, Vec3(0.0)) << "or his steps are heard";
    game.key('W', false);
    game.tap(Key::escape);
  }
}

TEST_F(Play, SmokeAndTheDeadStayWhereTheyAreInAPause) {
  ZrvActor& foe = *game.match().spawn_human("foe", Team::blue);
  foe.place(own().position() + Vec3(8.0, 0.0, 0.0), {}, true);
  foe.protection_until = 0;
  game.match().apply_damage(foe, 1000, nullptr, Cause::rifle);
  game.match().emit(ExplosionEvent{.cause = Cause::grenade, .position = foe.position()});
  game.run(1.0);
  const Node& street = *game.app.display().scene().find("MatchView");
  const auto* smoke = street.find("Explosion")->find<Particles>("Smoke");
  const auto* body = street.find("Fighters")->all<Node3D>("CharacterPresentation*").back();
  const auto puff = [&] { return smoke->instances.at(0).transform.origin; };
  game.tap(Key::escape);
  game.run(0.1);
  const Vec3f drifted = puff(), fell = body->world_position();
  game.run(8.0);
  EXPECT_EQ(puff(), drifted);
  EXPECT_EQ(body->world_position(), fell);
  game.tap(Key::escape);
  game.run(0.2);
  EXPECT_NE(puff(), drifted);
}

TEST_F(PlayOnAPhone, TheMatchMenuHearsFingersWhereTheMovementPadIs) {
  UiRoot& ui = game.app.display().ui();
  game.tap(Key::escape);
  game.run(0.1);
  const Rect resume = ui.find<Control>("Action_Resume")->screen_rect();
  const Vec2f corner = resume.at + 8.0f;
  ASSERT_TRUE(ui.find<Control>("MovementPad")->screen_rect().holds(corner));
  game.touch(0, corner);
  game.touch(0, corner, false);
  game.run(0.1);
  EXPECT_FALSE(ui.find("Action_Resume"));
}

// To the corners of each button, whatever else fingers hold.
TEST_F(PlayOnAPhone, WhatIsSeenToBePressedHearsFingersEverywhere) {
  UiRoot& ui = game.app.display().ui();
  const auto hears = [&](const Button& button, const Vec2f& at) {
    InputEvent finger{.kind = InputEvent::Kind::touch, .device = 5, .pressed = true, .position = at};
    game.app.display().tree().input(finger);
    const bool held = button.held();
    ui.release_all();
    finger.pressed = false;
    game.app.display().tree().input(finger);
    return held;
  };
  const auto deaf = [&] {
    constexpr float EDGE = 1.0f;
    std::set<std::string> names;
    const Control* above = ui.modal_control();
    for (const Button* button : ui.all<Button>()) {
      if (!button->on_screen() || button->disabled()) continue;
      if (above && (button == above || !button->is_inside(*above))) continue;
      Rect seen = button->screen_rect();
      if (const auto* list = button->above<Scroll>()) seen = seen.meet(list->screen_rect());
      if (seen.size.x < 4.0f * EDGE || seen.size.y < 4.0f * EDGE) continue;
      for (const Vec2f part : {Vec2f(0.0f), Vec2f(1.0f, 0.0f), Vec2f(0.0f, 1.0f), Vec2f(1.0f)})
        if (!hears(*button, seen.at + EDGE + part * (seen.size - 2.0f * EDGE))) names.insert(button->name());
    }
    return names;
  };
  const std::set<std::string> none;
  own().streak = ZrvRules::call_in_threshold(CallIn::hero);
  game.app.input().toggle_view();
  game.touch(0, ui.find<Control>("MovementPad")->screen_rect().centre());
  game.touch(1, {560.0f, 150.0f});
  game.run(0.2);
  EXPECT_EQ(deaf(), none) << "in the match";
  game.tap(Key::escape);
  game.run(0.2);
  EXPECT_EQ(deaf(), none) << "in its menu";
  ui.find<Button>("Action_Leave match")->activate();
  game.run(0.2);
  EXPECT_EQ(deaf(), none) << "when he leaves";
  ui.find<Button>("Action_Confirm leave match")->activate();
  game.run(0.2);
  EXPECT_EQ(deaf(), none) << "at home";
}

TEST_F(Play, TheScoreStandsBelowTheOutcome) {
  game.match().active_ticks = ZrvModes::duration_ticks(game.match().mode);
  game.run(1.0);
  const UiRoot& ui = game.app.display().ui();
  EXPECT_EQ(ui.find<ZrvHudWidgets::Banner>("Banner")->text(), "DRAW");
  EXPECT_EQ(ui.find<Label>("Caption")->text(), "DRAW · RED 0 kills / BLUE 0 kills");
}

TEST_F(PlayOnAPhone, ResultsBeginWithWhatHeDid) {
  game.match().phase = Phase::active;
  game.match().active_ticks = ZrvModes::duration_ticks(game.match().mode);
  game.run(6.0);
  UiRoot& ui = game.app.display().ui();
  const auto in_sight = [&](const char* name) {
    const auto* control = ui.find<Control>(name);
    const auto* list = control->above<Scroll>();
    const Rect room = (list ? list->screen_rect() : ui.safe_area()).grown(0.1f),
               place = control->screen_rect();
    return room.holds(place.at) && room.holds(place.at + place.size);
  };
  for (const char* name : {"ScreenDescription", "Action_Practice again", "Action_Home"})
    EXPECT_TRUE(in_sight(name)) << name;
  EXPECT_FALSE(in_sight("SponsorStrip"));
}

TEST_F(Play, TheNextMatchForgetsTheGunOfTheLast) {
  const auto turret = game.match().combat.turrets.back();
  for (int frames = 0; frames < 2; ++frames) {  // one of them begins with a tick
    own().place(ZrvHeavy::seat(turret.at, turret.yaw), {}, true);
    game.run(0.1);
    game.tap('E');
    game.run(0.2);
    ASSERT_GE(own().mounted, 0);
    for (int i = 0; i < frames; ++i) game.frame();
    game.app.start_practice({.mode = Mode::tdm});
    const double yaw = own().yaw;
    ASSERT_GT(std::abs(wrap_angle(yaw - turret.yaw)), PI / 2.0) << "out of the gun's arc";
    game.run(0.1);
    EXPECT_NEAR(game.app.input().yaw(), yaw, 1e-6);
  }
}

}  // namespace
}  // namespace zrv
