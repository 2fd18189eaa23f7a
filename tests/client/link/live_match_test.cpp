#include "client/link/live_match.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "tests/client/link/scripted_server.h"
#include "tools/headless_client/autopilot.h"

namespace zrv {
namespace {

// Runs from zone to zone, turning as a player does, and jumps now and then.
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
  template <class Player>
  void play(Player& player) {
    live.emplace(client, clock, shipped_content());
    connections.push_back(loop.tick.connect([&] {
      live->take_snapshots();
      count_corrections();
      live->act(player.next(*live));
    }));
    connections.push_back(loop.frame.connect([&](double) { live->present(); }));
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

TEST_F(LiveMatchTest, OnABadLineTheOwnFighterRunsAndTheOthersMoveEvenly) {
  relay.conditions = {.delay_ms = 30, .jitter_ms = 20};  // 80 ms there and back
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
  connections.push_back(loop.frame.connect([&](double) {
    for (const auto& actor : live->world.actors) {
      const auto [before, first] = shown.try_emplace(actor->actor_id, actor->position());
      constexpr double JUMP = 0.3;  // in a frame; the fastest run makes 0.13
      if (!first && actor->actor_id != 1 && glm::distance(before->second, actor->position()) > JUMP) ++jumps;
      before->second = actor->position();
    }
  }));

  constexpr int SECONDS = 120;
  run_ms(1000 * SECONDS);
  EXPECT_GT(way, 5.0 * SECONDS);
  EXPECT_LT(corrected, SECONDS / 10);
  EXPECT_LT(jumps, SECONDS / 10) << "of seven fighters; some take a seat";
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
