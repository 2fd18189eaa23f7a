#include "client/link/live_match.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "tests/client/link/scripted_server.h"
#include "tools/headless_client/autopilot.h"

namespace zrv {
namespace {

// Runs from zone to zone, turning as a player does, and does now and then what players do on their way.
class Runner {
 public:
  Command next(LiveMatch& live) {
    Command command = ZrvRules::command(0, ++sequence_);
    const ZrvActor* fighter = live.fighter();
    if (!fighter) return command;
    while (!way_.empty() && flat_distance(fighter->position(), way_.front()) < 0.8) way_.erase(way_.begin());
    if (way_.empty()) {
      const auto& zones = live.world.arena.map().zones;
      way_ = live.world.bots.plan_route(fighter->position(), zones[static_cast<std::size_t>(goal_++) % 3].at);
    }
    if (!way_.empty()) {
      const Vec3 to = way_.front() - fighter->position();
      const double turn = wrap_angle(std::atan2(-to.x, -to.z) - yaw_);
      yaw_ = wrap_angle(yaw_ + std::clamp(turn, -0.15, 0.15));
      command.move_y = std::abs(turn) < 1.0 ? -1.0 : 0.0;
    }
    command.yaw = yaw_;
    command.sprint = true;
    command.jump = sequence_ % 150 == 0;
    command.crouch = sequence_ % 400 < 40;
    command.fire = sequence_ % 250 < 20;
    command.reload = sequence_ % 500 == 0;
    return command;
  }

 private:
  std::int64_t sequence_ = 0;
  std::vector<Vec3> way_;
  int goal_ = 0;
  double yaw_ = 0.0;
};

class LiveMatchTest : public LinkTest {
 protected:
  using LinkTest::LinkTest;

  template <class Player>
  void play(Player& player) {
    live.emplace(client, clock, shipped_content());
    connections.push_back(loop.tick.connect([&] {
      live->take_news();
      count_corrections();
      live->act(player.next(*live));
    }));
    connections.push_back(
        loop.frame.connect([&](double seconds) { live->frame(seconds, loop.tick_fraction()); }));
  }

  // Those that one could see.
  void count_corrections() {
    const ZrvPredictionState* prediction = live->prediction();
    if (!prediction) return;
    const int all = prediction->replays_run() + prediction->replays_skipped();
    for (int i = std::exchange(reconciled, all); i < all; ++i) {
      const auto& distances = prediction->corrections();
      if (distances[distances.size() - static_cast<std::size_t>(all - i)] > ZrvPredictionState::MATCH_EPSILON)
        ++corrected;
    }
  }

  std::optional<LiveMatch> live;
  int reconciled = 0;
  int corrected = 0;
};

struct Line {
  std::uint64_t seed;
  int delay_ms;
  int stall_ms;  // for which the client is busy now and then
};

class BadLine : public testing::WithParamInterface<Line>, public LiveMatchTest {
 protected:
  BadLine() : LiveMatchTest(GetParam().seed) {}
};

TEST_P(BadLine, TheOwnFighterRunsAndTheOthersMoveEvenly) {
  relay.conditions = {.delay_ms = GetParam().delay_ms, .jitter_ms = 20};
  join();
  relay.conditions.loss = 0.02;
  server.world.fill_bots();
  server.world.phase = Phase::active;
  for (const auto& actor : server.world.actors) actor->damage_mult = 0.0;  // nobody falls and starts anew
  Runner runner;
  play(runner);

  double way = 0.0;
  Vec3 last = server.fighter()->position();
  connections.push_back(server.loop.tick.connect([&] {
    way += glm::distance(last, server.fighter()->position());
    last = server.fighter()->position();
  }));
  int jumps = 0;
  std::map<int, Vec3> shown;
  connections.push_back(loop.frame.connect([&](double seconds) {
    const double jump = 18.0 * seconds;  // more than twice the fastest run
    for (const auto& actor : live->world.actors) {
      const Vec3 place = live->whereabouts().of(*actor).position;
      const auto [before, first] = shown.try_emplace(actor->actor_id, place);
      if (!first && actor->actor_id != 1 && glm::distance(before->second, place) > jump) ++jumps;
      before->second = place;
    }
  }));

  constexpr int SECONDS = 60;
  for (int i = 0; i < SECONDS / 10; ++i) {
    run_ms(10000 - GetParam().stall_ms);
    run_busy_ms(GetParam().stall_ms);
  }
  EXPECT_GT(way, 5.0 * SECONDS);
  EXPECT_LT(corrected, SECONDS / 10);
  EXPECT_LT(jumps, SECONDS / 5) << "of seven fighters; some take a seat";
  EXPECT_TRUE(failures.empty());
}

// About 80 ms there and back. With each delay, commands arrive at another moment of the server's tick.
INSTANTIATE_TEST_SUITE_P(Lines, BadLine,
                         testing::Values(Line{1, 25, 0}, Line{2, 30, 0}, Line{3, 35, 0}, Line{4, 40, 0},
                                         Line{5, 30, 100}, Line{6, 40, 100}),
                         [](const auto& line) { return "seed" + std::to_string(line.param.seed); });

// The news of his own hand are old: by them he would throw a second time.
TEST_F(LiveMatchTest, AGrenadeIsInTheHandAtOnceAndLeavesItOnce) {
  relay.conditions = {.delay_ms = 40, .jitter_ms = 10};
  join();
  server.world.phase = Phase::active;
  struct {
    std::int64_t sequence = 0;
    Command next(LiveMatch&) {
      Command command = ZrvRules::command(0, ++sequence);
      command.grenade = (sequence > 90 && sequence <= 94) || (sequence > 104 && sequence <= 108);
      return command;
    }
  } hand;
  play(hand);
  std::vector<std::int64_t> changes;
  bool held = false;
  connections.push_back(loop.frame.connect([&](double) {
    const bool holds = live->fighter() && live->fighter()->cook_tick >= 0;
    if (std::exchange(held, holds) != holds) changes.push_back(hand.sequence);
  }));
  run_ms(6000);
  EXPECT_EQ(changes, (std::vector<std::int64_t>{91, 95})) << "the next one has to wait";
  EXPECT_EQ(server.fighter()->grenades, 1);
}

// The match takes a control that is held throughout for a new press.
TEST_F(LiveMatchTest, AGrenadeIsInTheHandOfWhoReturnsWithTheControlHeld) {
  join();
  server.world.phase = Phase::active;
  struct {
    std::int64_t sequence = 0;
    Command next(LiveMatch&) {
      Command command = ZrvRules::command(0, ++sequence);
      command.grenade = true;
      return command;
    }
  } hand;
  play(hand);
  run_ms(1000);
  server.fighter()->health = 0;
  server.fighter()->death_tick = server.world.tick;
  run_ms(1000);
  ASSERT_FALSE(live->fighter()->alive());
  run_ms(4500);
  ASSERT_TRUE(live->fighter()->alive());
  ASSERT_GE(server.fighter()->cook_tick, 0);
  EXPECT_GE(live->fighter()->cook_tick, 0);
}

TEST_F(LiveMatchTest, IsCutOffBySilenceAndNotByAClientThatIsBusy) {
  join();
  Runner runner;
  play(runner);
  bool cut_off = false;
  connections.push_back(loop.tick.connect([&] { cut_off |= live->cut_off(); }));
  run_ms(500);
  run_busy_ms(2000);
  run_ms(500);
  EXPECT_FALSE(cut_off);
  server.silent = true;
  run_ms(1500);
  EXPECT_TRUE(cut_off);
}

// Phones meet it with every change of cell: nothing for seconds, then all at once.
TEST_F(LiveMatchTest, NewsThatTheLineHeldUpForLongAreOver) {
  relay.conditions = {.delay_ms = 40};
  join();
  Runner runner;
  play(runner);
  connections.push_back(server.loop.tick.connect([&] {
    const int tick = server.world.tick;
    server.world.confirmed_event.emit(
        {std::to_string(tick), ScriptedServer::MATCH_ID, tick, ThrowEvent{.actor_id = 1}});
  }));
  int shown = 0, oldest = 0;
  connections.push_back(live->confirmed_event().connect([&](const ConfirmedEvent& event) {
    if (live->long_over(event.tick)) return;
    ++shown;
    oldest = std::max(oldest, server.world.tick - event.tick);
  }));
  for (int i = 0; i < 3; ++i) {
    run_ms(2000);
    held_up = true;
    run_ms(2500);
    held_up = false;
  }
  EXPECT_GT(shown, 170) << "all that came in time";
  EXPECT_LT(oldest, 20);
}

// What it made up for runs ahead for a while, and the server refuses what comes too early.
TEST_F(LiveMatchTest, TheServerHearsEveryCommandAfterASlowFrame) {
  relay.conditions = {.delay_ms = 40, .jitter_ms = 10};
  join();
  server.world.phase = Phase::active;
  Runner runner;
  play(runner);
  int unheard = 0;
  std::int64_t heard = -1;
  connections.push_back(server.loop.tick.connect([&] {
    if (std::exchange(heard, server.fighter()->last_sequence) == heard) ++unheard;
  }));
  int afterwards = 0;
  for (int slow_ms = 32; slow_ms <= 120; slow_ms += 4) {
    run_ms(3000 + slow_ms);
    run_busy_ms(slow_ms);
    run_ms(500);
    unheard = 0;
    run_ms(2500);
    afterwards += unheard;
  }
  EXPECT_LT(afterwards, 10);
}

// Of two commands in a frame one could wait for the next frame, and come too late.
TEST_F(LiveMatchTest, ShotsCountOnASlowDevice) {
  relay.conditions = {.delay_ms = 40, .jitter_ms = 10};
  frame_rate = 15;
  frame_jitter_us = 2000;
  join();
  server.world.phase = Phase::active;
  struct {
    std::int64_t sequence = 0;
    int shots = 0;
    Command next(LiveMatch&) {
      Command command = ZrvRules::command(0, ++sequence);
      command.fire = sequence % 15 == 0;
      shots += command.fire ? 1 : 0;
      return command;
    }
  } finger;
  play(finger);
  run_ms(13000);
  EXPECT_GE(server.fighter()->shot_sequence, finger.shots - 1) << "of " << finger.shots;
}

// It leaves out the ticks that it can't make up for, and nothing may wait until it would be there.
TEST_F(LiveMatchTest, AServerThatHungForAMomentSoonHearsThePlayer) {
  relay.conditions = {.delay_ms = 40, .jitter_ms = 5};
  join();
  Runner runner;
  play(runner);
  frame_rate = 15;  // two commands at a time, and one of them waits
  for (int i = 0; i < 20; ++i) {
    run_ms(2000 + 4 * i);
    server.hangs = true;
    run_ms(1500);
    server.hangs = false;
    run_ms(200);  // in which it reads what has waited
    const std::int64_t before = server.fighter()->last_sequence;
    run_ms(500);
    EXPECT_GT(server.fighter()->last_sequence, before) << i;
  }
}

// However much the line has lost until then.
TEST_F(LiveMatchTest, TheEndIsHeardAtOnce) {
  join();
  relay.conditions = {.delay_ms = 30, .jitter_ms = 20, .loss = 0.1};
  server.world.fill_bots();
  server.world.phase = Phase::active;
  Runner runner;
  play(runner);
  run_ms(60000);
  server.world.active_ticks = ZrvModes::duration_ticks(server.world.mode);
  EXPECT_TRUE(run_until([&] { return live->world.phase == Phase::finishing; }, 500));
  client.close();
  ASSERT_TRUE(live->fighter()) << "the last picture stays behind the results";
  const Vec3 place = live->fighter()->position();
  run_ms(300);
  EXPECT_EQ(live->fighter()->position(), place) << "and nobody runs on in it";
  EXPECT_TRUE(failures.empty());
}

// The autopilot fights, falls and comes back, and the replica follows.
TEST_F(LiveMatchTest, AWholeFightLeavesClientAndServerInAgreement) {
  join();
  server.world.fill_bots();
  server.world.phase = Phase::active;
  Autopilot pilot;
  play(pilot);
  ASSERT_TRUE(run_until([&] { return server.fighter()->life_id > 2; }, 240000));
  EXPECT_GT(server.fighter()->shot_sequence, 0);
  run_ms(8000);
  ASSERT_TRUE(live->fighter());
  EXPECT_EQ(live->fighter()->life_id, server.fighter()->life_id);
  EXPECT_LT(glm::distance(live->fighter()->position(), server.fighter()->position()), 2.0);
  EXPECT_EQ(live->world.actors.size(), server.world.actors.size());
  EXPECT_TRUE(failures.empty());
}

}  // namespace
}  // namespace zrv
