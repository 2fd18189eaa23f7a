#include "client/link/local_feel.h"

#include <functional>
#include <optional>
#include <utility>

#include "base/random.h"
#include "client/link/live_match.h"
#include "client/link/whereabouts.h"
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
    command.grenade = busy_ == 2;
    return command;
  }
  bool fires() { return std::exchange(unseen_, false) || down_; }
  bool sprints() const { return busy_ == 3; }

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
  Showing(MainLoop& loop, Whereabouts& whereabouts, ZrvLocalFeel& feel) {
    connections_.push_back(loop.input.connect([&] {
      if (wild) hands.play_wildly(loop.clock().us());
    }));
    connections_.push_back(loop.frame.connect([&](double seconds) {
      whereabouts.frame(seconds, loop.tick_fraction());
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
  Showing showing{loop, whereabouts, feel};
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

TEST_P(PracticeFeel, ShowsEveryShotOnceAndNoOther) {
  showing.wild = true;
  run(120.0);
  showing.wild = false;
  showing.hands.pull(false);
  run(1.0);
  EXPECT_GT(fighter.shot_sequence, 250);
  EXPECT_EQ(static_cast<int>(showing.shown_us.size()) + unseen, fighter.shot_sequence);
  EXPECT_LT(unseen, fighter.shot_sequence / 10) << "only with a grenade in a hand that can't throw it yet";
}

INSTANTIATE_TEST_SUITE_P(FrameRates, PracticeFeel, testing::Values(25, 30, 60, 144, 240));

}  // namespace
}  // namespace zrv
