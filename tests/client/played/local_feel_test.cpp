#include "client/played/local_feel.h"

#include <functional>
#include <optional>
#include <utility>

#include "base/random.h"
#include "client/link/live_match.h"
#include "client/played/whereabouts.h"
#include "tests/client/link/scripted_server.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// A player's hands. A press counts for the next command and for the next frame, even when it is over by then.
class Hands {
 public:
  void pull(bool down) {
    if (down && !down_) untold_ = unseen_ = true;
    down_ = down;
  }
  // Taps and holds without pause, and now and then does what keeps him from shooting.
  void play_wildly(std::int64_t now_us) {
    for (; now_us >= next_us_; next_us_ = now_us + random_.whole(10'000, down_ ? 700'000 : 300'000))
      pull(!down_);
    if (now_us < busy_until_us_) return;
    busy_ = random_.whole(0, 9);
    busy_until_us_ = now_us + random_.whole(40'000, 400'000);
  }

  Command command(int tick, const ZrvActor* fighter) {
    Command command = ZrvRules::command(tick, ++sequence_);
    command.fire = std::exchange(untold_, false) || down_;
    if (!fighter) return command;
    command.yaw = fighter->yaw;
    command.sprint = sprints();
    command.reload = busy_ == 1 || (command.fire && fighter->weapon.ammo == 0);
    command.grenade = busy_ == 2 || throws;
    return command;
  }
  bool fires() { return std::exchange(unseen_, false) || down_; }
  bool sprints() const { return busy_ == 3; }
  bool throws = false;

 private:
  Random random_{7};
  bool down_ = false, untold_ = false, unseen_ = false;
  std::int64_t next_us_ = 0, busy_until_us_ = 0;
  std::int64_t busy_ = 0;
  std::int64_t sequence_ = 0;
};

// Shows the shots of a fighter as the game does.
class Showing {
 public:
  // `match` is asked to begin each frame.
  Showing(MainLoop& loop, ZrvLocalFeel& feel, auto& match) {
    connections_.push_back(loop.input.connect([&] {
      if (wild) hands.play_wildly(loop.clock().us());
    }));
    connections_.push_back(loop.frame.connect([&](double seconds) {
      match.frame(seconds, loop.tick_fraction());
      const bool fires = hands.fires();
      while (feel.want_shot(fires, hands.sprints())) shown_us.push_back(loop.clock().us());
    }));
  }

  Hands hands;
  bool wild = false;
  std::vector<std::int64_t> shown_us;

 private:
  std::vector<Connection> connections_;
};

// In practice the match answers within the tick.
class PracticeFeel : public testing::TestWithParam<int> {
 protected:
  PracticeFeel() {
    fighter.grenades = fighter.free_grenades = 1000;
    connections.push_back(practice.match.confirmed_event.connect([this](const ConfirmedEvent& event) {
      if (const auto* shot = event.as<ShotEvent>()) unseen += feel.confirm_hand(*shot, event.tick) ? 0 : 1;
    }));
    connections.push_back(loop.tick.connect([this] {
      const Command command = showing.hands.command(practice.match.tick + 1, &fighter);
      practice.match.submit(fighter.actor_id, feel.complete(command));
      practice.match.step();
      whereabouts.tick(&fighter);
    }));
    run(1.0);
  }
  void run(double seconds) {
    for (int i = 0; i < seconds * GetParam(); ++i) {
      loop.turn();
      clock.advance_us(1'000'000 / GetParam());
    }
  }

  ManualClock clock;
  MainLoop loop{clock};
  TestMatch practice;
  ZrvActor& fighter = practice.add(Team::red, {0, 0, 10});
  ZrvLocalFeel feel{clock};
  Whereabouts whereabouts{practice.match, &feel};
  Showing showing{loop, feel, whereabouts};
  int unseen = 0;  // shots that were confirmed before they could be shown
  std::vector<Connection> connections;
};

TEST_P(PracticeFeel, ShotsFollowThePressEvenly) {
  const double frame_us = 1'000'000.0 / GetParam();
  for (int turn = 0; turn < 8; ++turn) {
    run((60.0 + turn) / GetParam());
    fighter.weapon.ammo = 30;
    showing.shown_us.clear();
    showing.hands.pull(true);
    const std::int64_t press_us = clock.us();
    run(1.0);
    showing.hands.pull(false);
    ASSERT_GE(showing.shown_us.size(), 10u);
    EXPECT_EQ(showing.shown_us.front(), press_us);
    for (std::size_t i = 1; i < showing.shown_us.size(); ++i)
      EXPECT_NEAR(static_cast<double>(showing.shown_us[i] - press_us), 100'000.0 * static_cast<double>(i),
                  frame_us);
  }
}

// The match fires them two ticks apart and one by turns.
TEST_P(PracticeFeel, AGunInEachHandFiresAsEvenly) {
  fighter.begin_dual(practice.match.tick);
  run(0.5);
  showing.hands.pull(true);
  run(1.0);
  ASSERT_GE(showing.shown_us.size(), 18u);
  for (std::size_t i = 2; i < showing.shown_us.size(); ++i)
    EXPECT_NEAR(static_cast<double>(showing.shown_us[i] - showing.shown_us[i - 1]), 50'000.0,
                1'000'000.0 / GetParam() + 1.0);
}

// They have a shot to tell in every tick.
TEST_P(PracticeFeel, TwoFastGunsDontKeepHimFromThrowing) {
  for (int turn = 0; turn < 8; ++turn) {
    fighter.weapon = ZrvRules::weapon(Slot::rifle, Model::r_m4);
    fighter.begin_dual(practice.match.tick);
    run(2.0 + static_cast<double>(turn) / GetParam());
    showing.hands.pull(true);
    run(0.2);
    showing.hands.throws = true;
    run(0.2);
    EXPECT_GE(fighter.cook_tick, 0) << turn;
    showing.hands.throws = false;
    showing.hands.pull(false);
  }
}

TEST_P(PracticeFeel, ShowsEveryShotOnceAndNoOther) {
  showing.wild = true;
  run(60.0);
  fighter.begin_dual(practice.match.tick);
  run(60.0);
  showing.wild = false;
  showing.hands.pull(false);
  run(1.0);
  EXPECT_GT(fighter.shot_sequence, 250);
  EXPECT_EQ(static_cast<int>(showing.shown_us.size()) + unseen, fighter.shot_sequence);
  EXPECT_LT(unseen, fighter.shot_sequence / 10) << "only with a grenade in a hand that can't throw it yet";
}

INSTANTIATE_TEST_SUITE_P(FrameRates, PracticeFeel, testing::Values(25, 30, 60, 144, 240));

// Online the answers take their time, and some get lost.
class OnlineFeel : public testing::WithParamInterface<int>, public LinkTest {};

TEST_P(OnlineFeel, ShowsEveryShotOnceAndHardlyAnyOther) {
  frame_rate = GetParam();
  frame_jitter_us = 500;
  relay.conditions = {.delay_ms = 30, .jitter_ms = 20};
  join();
  relay.conditions.loss = 0.02;
  server.world.phase = Phase::active;
  ZrvLocalFeel feel(clock);
  LiveMatch live(client, clock, shipped_content(), &feel);
  Showing showing(loop, feel, live);
  int confirmed = 0;
  connections.push_back(client.confirmed_event.connect([&](const ConfirmedEvent& event) {
    const auto* shot = event.as<ShotEvent>();
    if (!shot || shot->actor_id != 1) return;
    ++confirmed;
    (void)feel.confirm_hand(*shot, event.tick);
  }));
  connections.push_back(loop.tick.connect([&] {
    live.take_news();
    live.act(feel.complete(showing.hands.command(live.next_tick(), live.fighter())));
  }));
  run_ms(2000);
  showing.wild = true;
  run_ms(180000);
  showing.wild = false;
  showing.hands.pull(false);
  run_ms(2000);
  const ZrvLocalFeel::Stats stats = feel.stats();
  EXPECT_GT(confirmed, 400);
  EXPECT_EQ(confirmed, server.fighter()->shot_sequence);
  EXPECT_EQ(stats.shots_matched + stats.shots_unpredicted, confirmed);
  EXPECT_LE(stats.shots_predicted - stats.shots_matched, 4) << "without a shot in the match";
  EXPECT_LT(stats.shots_unpredicted, confirmed / 20) << "late";
  EXPECT_EQ(feel.predicted_ammo(), server.fighter()->weapon.ammo);
  connections.clear();
}

INSTANTIATE_TEST_SUITE_P(FrameRates, OnlineFeel, testing::Values(25, 30, 60, 144));

// --- One decision at a time.

class FeelTest : public testing::Test {
 protected:
  FeelTest() {
    practice.step();
    feel.bind(&practice.match, &fighter);
    frame();
  }
  void frame() { feel.frame(1.0 / 60.0, 0.0); }
  bool pulls_trigger(bool sprinting = false) {
    const bool shot = feel.want_shot(true, sprinting);
    feel.want_shot(false, false);
    return shot;
  }
  Command command(bool fire = false) {
    Command command = practice.command(fighter);
    command.sequence = ++sequence;
    command.fire = fire;
    return command;
  }

  ManualClock clock;
  TestMatch practice;
  ZrvActor& fighter = practice.add(Team::red, {0, 0, 10});
  ZrvLocalFeel feel{clock};
  std::int64_t sequence = 0;
};

TEST_F(FeelTest, ShowsNoShotThatTheMatchRefuses) {
  const struct {
    const char* name;
    std::function<void(ZrvActor&, ZrvMatch&)> hinder;
  } cases[] = {{"the match has not begun", [](auto&, auto& match) { match.phase = Phase::warmup; }},
               {"dead", [](auto& he, auto&) { he.health = 0; }},
               {"at a mounted gun", [](auto& he, auto&) { he.mounted = 0; }},
               {"on the phone", [](auto& he, auto&) { he.phone_until = 100; }},
               {"reloading", [](auto& he, auto&) { he.weapon.reload_until_tick = 100; }},
               {"empty", [](auto& he, auto&) { he.weapon.ammo = 0; }},
               {"a rocket", [](auto& he, auto&) { he.weapon = ZrvRules::weapon(Slot::special); }}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TestMatch other;
    ZrvActor& hindered = other.add(Team::red, {0, 0, 10});
    feel.bind(&other.match, &hindered);
    c.hinder(hindered, other.match);
    EXPECT_FALSE(pulls_trigger());
  }
  feel.bind(&practice.match, &fighter);
  EXPECT_FALSE(pulls_trigger(true)) << "sprinting";
  Command cooks = command();
  cooks.grenade = true;
  (void)feel.complete(cooks);
  EXPECT_FALSE(pulls_trigger()) << "a grenade in his hand";
  Command reloads = command();
  reloads.reload = true;
  fighter.weapon.ammo = 20;
  (void)feel.complete(reloads);
  EXPECT_FALSE(pulls_trigger()) << "the match may be reloading by now";
  EXPECT_TRUE(feel.loads()) << "so his hands begin";
  fighter.last_sequence = reloads.sequence;
  EXPECT_FALSE(feel.loads());
  EXPECT_TRUE(pulls_trigger()) << "it is not";
  feel.bind(nullptr, nullptr);
  EXPECT_FALSE(pulls_trigger());
}

TEST_F(FeelTest, ARefusedShotGivesItsRoundBack) {
  EXPECT_TRUE(pulls_trigger());
  EXPECT_EQ(feel.predicted_ammo(), 29);
  const Command fires = feel.complete(command(true));
  EXPECT_EQ(feel.predicted_ammo(), 29);
  fighter.last_sequence = fires.sequence;
  EXPECT_EQ(feel.predicted_ammo(), 30);
  EXPECT_EQ(feel.stats().pending_shots, 1);
  clock.advance_ms(601);
  feel.want_shot(false, false);
  EXPECT_EQ(feel.stats().pending_shots, 0);
}

// Or the match would find the weapon in other hands.
TEST_F(FeelTest, AShownShotGoesBeforeWhatWasPressedAfterIt) {
  EXPECT_TRUE(pulls_trigger());
  Command both = command(true);
  both.reload = both.grenade = both.sprint = true;
  const Command first = feel.complete(both);
  EXPECT_TRUE(first.fire);
  EXPECT_FALSE(first.reload || first.grenade || first.sprint);
  const Command second = feel.complete(command());
  EXPECT_TRUE(second.reload && second.grenade) << "though he only tapped";
}

TEST_F(FeelTest, CorrectionsGlideAndLeapsDoNot) {
  const Vec3 start = fighter.position();
  const auto correct = [&](double by) {
    fighter.place(fighter.position() + Vec3(by, 0, 0));
    feel.tick(fighter.position());
  };
  correct(1.0);
  EXPECT_EQ(feel.render_position(), start);
  double drawn = 0.0;
  for (int i = 0; i < 60; ++i) {
    frame();
    const double now = feel.render_position().x - start.x;
    EXPECT_LE(now - std::exchange(drawn, now), 0.05);
  }
  EXPECT_EQ(drawn, 1.0);
  correct(2.6);
  EXPECT_EQ(feel.render_position(), fighter.position());
  ++fighter.life_id;
  correct(1.0);
  EXPECT_EQ(feel.render_position(), fighter.position()) << "a new life";
}

}  // namespace
}  // namespace zrv
