// Somebody plays: what he does with keys, mouse, gamepad and fingers, as the window hands it over, is what
// his fighter does in the match.
#include "client/device/platform.h"
#include "client/people/avatar_from_photo.h"
#include "sim/heavy/geometry.h"
#include "tests/client/shell/play_fixture.h"

namespace zrv {
namespace {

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

// After a slow first frame the camera is behind his shoulder and has never been in his head.
TEST_F(Play, RevealedEnemiesGlowInAMatchThatBeginsInThirdPerson) {
  game.app.input().toggle_view();
  game.app.start_practice({.mode = Mode::tdm});
  game.frame(10);
  game.match().snitch_until.front().second = game.match().tick + 30;
  game.frame();
  const auto meshes = game.app.display().scene().find("MatchView")->find("Fighters")->all<MeshNode>();
  EXPECT_TRUE(
      std::ranges::any_of(meshes, [](const MeshNode* mesh) { return mesh->overlay && mesh->overlay_shown; }));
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

TEST(PracticeLesson, GoesNoStepOnWhenSomebodyComesBack) {
  const TemporaryFolder folder;
  PlayedGame game(folder.path());
  game.start_alone();
  ZrvActor& own = *game.match().get_actor(game.fighter().actor_id);
  const Vec3 before = own.position();
  game.match().spawn_human("enemy", Team::blue)->place(before);  // so that he comes back elsewhere
  own.health = 0;
  own.death_tick = game.match().tick;
  game.run(ZrvRules::RESPAWN_TICKS * ZrvRules::TICK_SECONDS + 0.5);
  ASSERT_GT(glm::distance(own.position(), before), 1.0);
  EXPECT_EQ(game.app.display().ui().find<Label>("PracticeProgress")->text(), "0 of 5 · Move");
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
