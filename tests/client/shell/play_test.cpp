// Somebody plays: what he does with keys, mouse, gamepad and fingers, as the window hands it over, is what
// his fighter does in the match.
#include <gtest/gtest.h>

#include <set>

#include "client/device/platform.h"
#include "client/hud/banner.h"
#include "client/people/avatar_from_photo.h"
#include "client/play/practice_match.h"
#include "engine/scene/particles.h"
#include "engine/ui/scroll.h"
#include "sim/heavy/geometry.h"
#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

class Play : public testing::Test {
 protected:
  explicit Play(const Features& features = {}) : game(folder.path(), Window::Kind::headless, features) {
    game.start_alone();
    own().place({-25.0, 0.0, 0.0}, {}, true);  // the length of the street lies before him
    game.app.input().set_view(-PI / 2.0, 0.0);
    game.run(0.1);
  }

  ZrvActor& own() { return *game.match().get_actor(game.fighter().actor_id); }
  // Metres that he gets ahead of where he looked first.
  double ahead(double seconds) {
    const Vec3 from = own().position();
    const Vec3 way = forward(own().yaw);
    game.run(seconds);
    return glm::dot(own().position() - from, way);
  }

  TemporaryFolder folder;
  PlayedGame game;
};

struct PlayOnAPhone : Play {
  PlayOnAPhone() : Play(Features{.mobile = true}) {}
};

// So hot that it would switch itself off.
struct HotPhone : ZrvPlatform {
  bool has_native_method(std::string_view name) const override { return name == "get_thermal_status"; }
  std::optional<int> get_thermal_status() override { return status; }
  std::optional<int> status = 0;
};

TEST(HotPhones, EndTheGameFromTheMenuAndFromAMatch) {
  for (const bool plays : {false, true}) {
    const TemporaryFolder folder;
    HotPhone phone;
    PlayedGame game(folder.path(), Window::Kind::headless, {.mobile = true}, &phone);
    game.app.open_first_screen();
    if (plays) game.start_alone();
    game.run(12.0, 10);
    ASSERT_FALSE(game.loop.stopped());
    phone.status = 6;
    for (int second = 0; second < 100 && !game.loop.stopped(); ++second) game.run(1.0, 10);
    EXPECT_TRUE(game.loop.stopped()) << (plays ? "in a match" : "in the menu");
  }
}

TEST(PracticeLook, IsTheOneThePlayerMade) {
  const TemporaryFolder folder;
  Files files(folder.path());
  WornLook look(ZrvAvatarFromPhoto::default_look());
  look.base = "Female_Adult_01";
  ASSERT_TRUE(ZrvAvatarFromPhoto::save(files, look));
  PlayedGame game(folder.path(), Window::Kind::headless);
  game.start_alone();
  EXPECT_EQ(game.match().get_actor(game.fighter().actor_id)->avatar, Avatar(look));
}

TEST_F(Play, KeysAndMouse) {
  game.key('W');
  const double walked = ahead(1.0);
  EXPECT_NEAR(walked, ZrvRules::WALK, 1.0);
  game.key(Key::shift);
  EXPECT_GT(ahead(1.0), walked + 0.5);
  game.key(Key::shift, false);
  game.key('W', false);
  game.run(0.2);

  const double yaw = own().yaw;
  game.turn({100.0f, 0.0f});
  game.run(0.2);
  EXPECT_NEAR(wrap_angle(own().yaw - yaw), -0.3, 0.01);

  const int ammo = own().weapon.ammo;
  game.mouse(MouseButton::left);
  game.mouse(MouseButton::left, false);
  game.run(0.3);
  EXPECT_EQ(own().weapon.ammo, ammo - 1) << "a click shorter than a frame is one shot";
  game.tap('R');
  game.run(0.1);
  EXPECT_GT(own().weapon.reload_until_tick, game.match().tick);

  const int grenades = own().grenades;
  game.tap('G');
  game.run(1.0);
  EXPECT_EQ(own().grenades, grenades - 1);
  game.tap(Key::ctrl);
  game.run(0.1);
  EXPECT_TRUE(own().crouched);
  game.tap(Key::space);
  game.run(0.1);
  EXPECT_FALSE(own().grounded());
}

// Nothing but the frame itself lies between the hand and the picture.
TEST_F(Play, ThePictureAnswersInTheFrameOfTheEvent) {
  const Camera& camera = *game.app.display().scene().find<Camera>("Camera");
  const auto* tracers = game.app.display().scene().find<Instances>("Tracers");
  for (int i = 0; i < 5; ++i) {
    const Vec3f before = camera.forward();
    game.turn({20.0f, 0.0f});
    game.frame(240);
    EXPECT_GT(glm::distance(camera.forward(), before), 0.05f);
  }
  game.mouse(MouseButton::left);
  game.frame(240);
  EXPECT_EQ(tracers->instances.size(), 1u);
}

TEST_F(Play, TheHudKnowsTheMatchFromItsFirstFrame) {
  game.app.start_practice({.mode = Mode::tdm});
  const UiRoot& ui = game.app.display().ui();
  EXPECT_EQ(ui.find<Label>("Health")->text(), "♥ 100");
  EXPECT_TRUE(ui.find("Crosshair")->on_screen());
  own().health = 0;
  game.run(0.1);
  EXPECT_FALSE(ui.find("Crosshair")->on_screen());
}

// He fired, was dropped and has come back.
TEST_F(Play, TheLessonGoesOnWhenAFullGunIsToBeLoaded) {
  const auto lesson = [this] { return game.app.display().ui().find<Label>("PracticeProgress")->text(); };
  game.key('W');
  game.run(0.2);
  game.key('W', false);
  game.turn({100.0f, 0.0f});
  game.run(0.2);
  game.mouse(MouseButton::left);
  game.mouse(MouseButton::left, false);
  game.run(0.2);
  ASSERT_EQ(lesson(), "3 of 5 · Reload");
  own().reset_inventory();
  game.run(0.2);
  EXPECT_EQ(lesson(), "3 of 5 · Reload");
  game.tap('R');
  game.run(0.2);
  EXPECT_EQ(lesson(), "4 of 5 · Objective");
}

TEST_F(Play, ALauncherComesIntoHisHandsAtOnce) {
  ASSERT_TRUE(game.match().spawn_weapon("rpg"));
  game.run(0.2);
  EXPECT_EQ(own().weapon.model, Model::rpg);
  own().discard_special();
  game.run(0.2);
  EXPECT_EQ(game.app.input().weapon_slot(), RIFLE_SLOT) << "or his hands would wait for another one";
}

TEST_F(Play, TheTriggerLoadsAnEmptyGun) {
  own().weapon.ammo = 0;
  game.mouse(MouseButton::left);
  game.run(0.1);
  EXPECT_GT(own().weapon.reload_until_tick, game.match().tick);
}

// As when the system has let go of it, without a menu.
TEST_F(Play, TheClickThatTakesThePointerBackIsNoShot) {
  const int ammo = own().weapon.ammo;
  game.window->capture_pointer(false);
  for (const int shots : {0, 1}) {
    game.mouse(MouseButton::left);
    game.mouse(MouseButton::left, false);
    game.run(0.3);
    EXPECT_TRUE(game.window->pointer_captured());
    EXPECT_EQ(own().weapon.ammo, ammo - shots);
  }
}

TEST_F(Play, MountsAGunAndLooksAlongItsArc) {
  const auto& turret = game.match().combat.turrets.front();
  own().place(ZrvHeavy::seat(turret.at, turret.yaw), {}, true);
  game.app.input().set_view(turret.yaw, 0.0);
  game.run(0.1);
  own().place(own().position() - forward(turret.yaw) * 0.7, {}, true);
  game.run(0.1);
  game.tap('E');
  const Stage& view = *game.app.display().scene().find<Stage>("MatchView");
  const auto bodies = view.find("Fighters")->all<Node3D>("CharacterPresentation*");
  ASSERT_EQ(bodies.size(), 1u);
  for (int i = 0; i < 40; ++i) {
    game.frame();
    const Vec3f off = view.camera()->world_position() - bodies[0]->world_position();
    EXPECT_TRUE(!bodies[0]->shown() || std::hypot(off.x, off.z) < 0.03f) << "sees his own neck";
  }
  EXPECT_TRUE(bodies[0]->shown()) << "his hands";
  ASSERT_GE(own().mounted, 0);
  game.turn({-1000.0f, 0.0f});
  game.run(1.0);
  EXPECT_NEAR(std::abs(wrap_angle(own().yaw - own().mount_yaw)), PI / 2.0, 0.01);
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

TEST_F(Play, Gamepad) {
  game.axis(PadAxis::left_y, -1.0f);
  EXPECT_NEAR(ahead(1.0), ZrvRules::WALK, 1.0);
  game.axis(PadAxis::left_y, 0.0f);
  const double yaw = own().yaw;
  game.axis(PadAxis::right_x, 1.0f);
  game.run(0.5);
  game.axis(PadAxis::right_x, 0.0f);
  EXPECT_LT(wrap_angle(own().yaw - yaw), -0.3);
  const int ammo = own().weapon.ammo;
  game.axis(PadAxis::right_trigger, 1.0f);
  game.run(0.5);
  game.axis(PadAxis::right_trigger, 0.0f);
  EXPECT_LT(own().weapon.ammo, ammo);
}

TEST_F(PlayOnAPhone, OneThumbRunsAndTheOtherTurns) {
  const Vec2f pad = game.app.display().ui().find<Control>("MovementPad")->screen_rect().centre();
  game.touch(0, pad);
  game.drag(0, pad - Vec2f(0.0f, 300.0f), {0.0f, -300.0f});
  EXPECT_NEAR(ahead(1.0), ZrvRules::WALK, 1.0);
  const double yaw = own().yaw;
  game.touch(1, {560.0f, 150.0f});
  game.drag(1, {660.0f, 150.0f}, {100.0f, 0.0f});
  game.touch(1, {660.0f, 150.0f}, false);
  EXPECT_GT(ahead(0.5), 1.0) << "he runs on";
  EXPECT_NEAR(wrap_angle(own().yaw - yaw), -0.4, 0.01);
  game.touch(0, pad, false);
  game.run(0.1);
  EXPECT_NEAR(ahead(0.5), 0.0, 0.05);
}

TEST_F(PlayOnAPhone, TheThumbThatFiresTurns) {
  const auto middle = [this](const char* name) {
    return game.app.display().ui().find<Control>(name)->screen_rect().centre();
  };
  const Vec2f sprint = middle("Touch_sprint"), fire = middle("Touch_fire");
  game.touch(1, sprint);
  game.touch(1, sprint, false);
  game.run(0.1);
  EXPECT_TRUE(game.app.display().ui().find<Button>("Touch_sprint")->on());
  const int ammo = own().weapon.ammo;
  const double yaw = own().yaw;
  game.touch(1, fire);
  game.drag(1, fire - Vec2f(100.0f, 0.0f), {-100.0f, 0.0f});
  game.run(0.4);
  EXPECT_LT(own().weapon.ammo, ammo) << "who shoots has run enough";
  EXPECT_FALSE(game.app.display().ui().find<Button>("Touch_sprint")->on());
  EXPECT_NEAR(wrap_angle(own().yaw - yaw), 0.4, 0.01);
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

TEST_F(Play, TheScoreStandsBelowTheOutcome) {
  game.match().active_ticks = ZrvModes::duration_ticks(game.match().mode);
  game.run(1.0);
  const UiRoot& ui = game.app.display().ui();
  EXPECT_EQ(ui.find<ZrvHudWidgets::Banner>("Banner")->text(), "DRAW");
  EXPECT_EQ(ui.find<Label>("Caption")->text(), "DRAW · RED 0 kills / BLUE 0 kills");
}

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

TEST_F(Play, TheDeadReloadNoMore) {
  own().weapon.ammo = 1;
  game.tap('R');
  game.run(0.2);
  ASSERT_GT(own().weapon.reload_until_tick, game.match().tick);
  own().protection_until = 0;
  game.match().apply_damage(own(), 1000, nullptr, Cause::rifle);
  ASSERT_FALSE(own().alive());
  for (int i = 0; i < 120; ++i) {
    game.frame();
    ASSERT_FALSE(game.app.display().scene().find("reload_in")) << "hears it";
  }
}

TEST_F(Play, WhoDiesCrouchedStandsInHisNextLife) {
  game.tap(Key::ctrl);
  game.run(0.2);
  ASSERT_TRUE(own().crouched);
  own().protection_until = 0;
  game.match().apply_damage(own(), 1000, nullptr, Cause::rifle);
  game.run(5.5);
  ASSERT_TRUE(own().alive());
  EXPECT_FALSE(own().crouched);
}

TEST_F(Play, WhoIsShotHearsIt) {
  const auto struck = [this](std::vector<int> hits) {
    game.match().confirmed_event.emit({.event_id = "shot:" + std::to_string(hits.size()),
                                       .match_id = game.match().match_id,
                                       .details = ShotEvent{.actor_id = 99, .hits = std::move(hits)}});
    return game.app.display().scene().find<SoundPlayer3D>("hit_taken") != nullptr;
  };
  EXPECT_FALSE(struck({}));
  EXPECT_TRUE(struck({own().actor_id}));
}

TEST_F(Play, WhoAsksForAMedkitHearsThatHeHasNone) {
  const auto told = [this] { return game.app.display().ui().find<Label>("Caption")->text(); };
  for (const int medkits : {1, 0}) {
    own().medkits = medkits;
    own().health = 40;
    game.tap('H');
    game.run(0.2);
    EXPECT_EQ(own().health, 40 + 50 * medkits);
    EXPECT_EQ(told() == "MEDKIT ×0", medkits == 0) << told();
    game.run(3.5);
  }
}

TEST_F(Play, PracticePromisesNoPoints) {
  for (const bool practice : {true, false}) {
    game.match().practice_clock = practice;
    game.match().emit(BroxPointsEvent{own().actor_id, 250, 1});
    game.run(0.1);
    const std::string told = game.app.display().ui().find<Label>("Caption")->text();
    EXPECT_EQ(told == "+250 Brox Points · Firefighter bonus", !practice) << told;
  }
}

TEST_F(Play, TwoGamepadsAndAMouseDoNoHarm) {
  game.axis(PadAxis::left_y, -1.0f, 0);
  game.run(0.2);
  game.pad(PadButton::x, true, 1);
  game.turn({50.0f, 0.0f});
  game.run(0.2);
  EXPECT_NEAR(ahead(0.3), 0.0, 0.05) << "the second gamepad plays now";
  game.axis(PadAxis::left_y, -1.0f, 1);
  EXPECT_GT(ahead(0.5), 1.0);
}

}  // namespace
}  // namespace zrv
