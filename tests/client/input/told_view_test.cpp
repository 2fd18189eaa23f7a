// How the view follows the hand, and commands the view.
#include <gmock/gmock.h>

#include "base/resources.h"
#include "sim/heavy/geometry.h"
#include "sim/match/match.h"
#include "tests/client/input/player.h"

namespace zrv {
namespace {

constexpr double MOST = 24.0, CLOSE = 1e-4;

// Turns and frames as the game's loop has them: events, the tick that is due, the frame.
struct Flick {
  double speed;  // degrees a second
  double seconds;
  int frames_a_second;
};

struct Outcome {
  double view;
  std::vector<Command> commands;
};

Outcome play(TestPlayer& player, const Flick& flick) {
  Outcome outcome;
  const int frames = static_cast<int>(std::lround(flick.seconds * flick.frames_a_second));
  for (int frame = 0; frame < frames + flick.frames_a_second; ++frame) {
    if (frame < frames) player.turn_mouse(flick.speed / flick.frames_a_second);
    const int due = (frame + 1) * ZrvRules::HZ / flick.frames_a_second;
    while (player.tick < due) outcome.commands.push_back(player.next());
    player.router.frame_look(1.0 / flick.frames_a_second);
  }
  outcome.view = degrees(player.router.yaw());
  return outcome;
}

TEST(View, AFlickOfAnySpeedEndsAtTheSameViewAtAnyFrameRate) {
  for (const double speed : {50.0, 700.0, 1500.0, 4000.0}) {
    for (const int rate : {30, 60, 144, 240}) {
      TestPlayer player;
      const Outcome outcome = play(player, {speed, 1.0 / 6.0, rate});
      const double turned = std::remainder(speed / 6.0, 360.0);
      EXPECT_NEAR(outcome.view, turned, 0.01) << speed << " at " << rate;
      EXPECT_NEAR(degrees(outcome.commands.back().yaw), turned, 0.01) << speed << " at " << rate;
      double before = 0.0;
      for (const Command& command : outcome.commands) {
        EXPECT_LE(std::abs(degrees(wrap_angle(command.yaw - before))), MOST + CLOSE);
        before = command.yaw;
      }
    }
  }
}

std::vector<double> yaws(TestPlayer& player, int count) {
  std::vector<double> all;
  for (int i = 0; i < count; ++i) all.push_back(std::round(degrees(player.next().yaw) * 100.0) / 100.0);
  return all;
}

TEST(View, CommandsCatchUp) {
  using testing::ElementsAre;
  TestPlayer player;
  player.turn_mouse(60);
  EXPECT_NEAR(degrees(player.router.yaw()), 60.0, CLOSE);
  EXPECT_THAT(yaws(player, 4), ElementsAre(24, 48, 60, 60));

  player.turn_mouse(-60);
  player.router.clear_held_actions();
  EXPECT_THAT(yaws(player, 1), ElementsAre(36)) << "a clear forgets no turn";
  player.router.set_enabled(false);
  EXPECT_THAT(yaws(player, 2), ElementsAre(12, 0)) << "neutral commands catch up as well";

  player.router.set_view(PI / 2, 0.0);
  EXPECT_THAT(yaws(player, 1), ElementsAre(90)) << "there is nothing to catch up with after a respawn";
}

TEST(View, ThePlayerRunsWhereHeLooks) {
  TestPlayer player;
  player.press('W');
  player.turn_mouse(170);
  player.press(MouseButton::left);
  for (int i = 0; i < 9; ++i) {
    player.turn_mouse(7);
    const Command command = player.next();
    const Vec3 way = turned({command.move_x, 0.0, command.move_y}, command.yaw);
    EXPECT_LT(glm::distance(way, forward(player.router.yaw())), 1e-9) << "tick " << i;
  }
}

// --- Fire

TEST(View, AShotGoesWhereTheCrosshairWas) {
  for (const bool held : {false, true}) {
    TestPlayer player;
    player.turn_mouse(60);
    player.press(MouseButton::left);
    if (!held) player.release(MouseButton::left);
    player.router.frame_look(0.004);
    EXPECT_TRUE(player.router.consume_fire_press()) << "is shown at once";
    player.turn_mouse(10);
    EXPECT_FALSE(player.next().fire);
    EXPECT_FALSE(player.next().fire);
    const Command shot = player.next();
    EXPECT_TRUE(shot.fire);
    EXPECT_NEAR(degrees(shot.yaw), 60.0, CLOSE);
    const Command after = player.next();
    EXPECT_EQ(after.fire, held);
    EXPECT_NEAR(degrees(after.yaw), 70.0, CLOSE) << "and goes on from there";
  }
}

TEST(View, ALateShotLastsAsLongAsItsPress) {
  TestPlayer player;
  player.turn_mouse(72);
  player.press(MouseButton::left);
  int fired = 0;
  for (int i = 0; i < 5; ++i) fired += player.next().fire;
  player.release(MouseButton::left);
  for (int i = 0; i < 5; ++i) fired += player.next().fire;
  EXPECT_EQ(fired, 5);
}

TEST(View, NoShotOutlivesAnInterruption) {
  TestPlayer player;
  player.turn_mouse(90);
  player.tap(MouseButton::left);
  player.next();
  player.router.clear_held_actions();
  for (int i = 0; i < 8; ++i) EXPECT_FALSE(player.next().fire);
}

// A press between the tick and the frame of one turn of the loop.
TEST(View, ATapIsShownOnceAndToldOnce) {
  TestPlayer player;
  player.tap(MouseButton::left);
  EXPECT_TRUE(player.next().fire);
  player.router.frame_look(0.016);
  EXPECT_TRUE(player.router.consume_fire_press());
  EXPECT_FALSE(player.router.consume_fire_press() || player.router.fire_down());
  EXPECT_FALSE(player.next().fire);
}

// --- Devices

TEST(View, EveryDeviceHasItsOwnSensitivity) {
  TestPlayer player;
  player.router.preferences.mouse_sensitivity = 2.0;
  player.router.preferences.gamepad_sensitivity = 0.5;
  player.router.preferences.touch_sensitivity = 3.0;
  player.tap(PadButton::a);  // and then the mouse: it must not turn as a stick does
  player.move_mouse({-100.0f, 0.0f});
  EXPECT_NEAR(player.router.yaw(), 0.6, 1e-6);
  player.router.set_view(0.0, 0.0);
  player.router.touch_look({-100.0f, 0.0f});
  EXPECT_NEAR(player.router.yaw(), 1.2, 1e-6);
  player.push(PadAxis::right_x, -1.0f);
  for (const int rate : {30, 60, 144, 240}) {
    player.router.set_view(0.0, 0.0);
    for (int i = 0; i < rate; ++i) player.router.frame_look(1.0 / rate);
    EXPECT_NEAR(player.router.yaw(), 0.055 * 30 * 0.5, 1e-6) << rate << " frames a second";
  }
}

TEST(View, LooksDownWhenTheHandGoesDown) {
  for (const bool invert : {false, true}) {
    TestPlayer player;
    player.router.preferences.invert_y = invert;
    player.move_mouse({0.0f, 100.0f});
    EXPECT_NEAR(player.router.pitch(), invert ? 0.3 : -0.3, 1e-6);
    player.move_mouse({0.0f, 9000.0f});
    EXPECT_NEAR(std::abs(player.router.pitch()), ZrvRules::MAX_PITCH, 1e-9);
  }
}

TEST(View, AFreePointerDoesNotTurn) {
  TestPlayer player;
  player.captured = false;
  player.turn_mouse(10);
  player.press(MouseButton::left);
  EXPECT_EQ(player.router.yaw(), 0.0);
  EXPECT_FALSE(player.next().fire);
}

// --- The match

struct ViewInMatch : testing::Test {
  Resources resources = shipped_resources();
  Content content{resources};
  ZrvMatch match{content, {}};
  ZrvActor& fighter = *match.spawn_human("player", Team::red);
  TestPlayer player;

  void SetUp() override {
    player.router.set_view(fighter.yaw, fighter.pitch);
    player.tick = match.tick;
  }
  bool tick() {
    const bool taken = match.submit(fighter.actor_id, player.next());
    match.step();
    return taken;
  }
};

TEST_F(ViewInMatch, TakesEveryCommand) {
  Random random(7);
  for (int i = 0; i < 300; ++i) {
    if (random.real(0, 1) < 0.3) player.move_mouse(Vec2f(random.real(-2000, 2000), random.real(-2000, 2000)));
    if (i % 40 == 39) player.router.clear_held_actions();
    player.router.set_enabled(i % 50 < 40);
    EXPECT_TRUE(tick()) << "tick " << i;
  }
}

TEST_F(ViewInMatch, AMountedGunTurnsThePlayerIntoItsArc) {
  ASSERT_FALSE(match.combat.turrets.empty());
  player.router.set_view(wrap_angle(match.combat.turrets[0].yaw + 2.9), 1.0);
  fighter.yaw = player.router.yaw();
  fighter.pitch = player.router.pitch();
  ASSERT_TRUE(match.combat.mount(fighter, 0));
  player.router.look_limit = fighter.mount_yaw;
  for (int i = 0; i < 30; ++i) {
    EXPECT_TRUE(tick()) << "tick " << i;
    player.turn_mouse(20);
    EXPECT_LE(std::abs(wrap_angle(player.router.yaw() - fighter.mount_yaw)), ZrvHeavy::HALF_ARC + 1e-9);
  }
}

}  // namespace
}  // namespace zrv
