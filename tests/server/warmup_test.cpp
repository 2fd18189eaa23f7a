#include "tests/server/online_match.h"

namespace zrv {
namespace {

struct Warmup : OnlineMatch {
  // Both have a place; nobody has come yet.
  void assign_two(bool bot_fill) {
    backend.options.search_ms = 1000;
    queue(arrive());
    queue(arrive());
    clock.advance_ms(1000);
    EXPECT_EQ(allocation(*players[0])["status"], "allocating");
    const std::string id = records.all("waiting_match").front().first;
    Json match = records.find("match", id);
    match["terms"]["bot_fill"] = bot_fill;
    records.save("match", id, match);
    start(pooled());
    EXPECT_TRUE(run_until([&] { return server->world().match_id == id; }));
  }
  void come(WirePlayer& player) {
    join(player, ticket(player));
    EXPECT_TRUE(run_until([&] { return player.actor_id() > 0; }));
  }
};

TEST_F(Warmup, WaitsForAllWhoHaveASeat) {
  assign_two(false);
  come(*players[0]);
  run_ms(10000);
  EXPECT_EQ(server->world().phase, Phase::warmup);
  come(*players[1]);
  run_ms(4500);
  EXPECT_EQ(server->world().phase, Phase::warmup);
  run_ms(1000);
  EXPECT_EQ(server->world().phase, Phase::active);
}

TEST_F(Warmup, ABotTakesTheSeatOfWhoeverDoesNotCome) {
  assign_two(true);
  come(*players[0]);
  run_ms(36000);
  const ZrvMatch& world = server->world();
  EXPECT_EQ(world.phase, Phase::active);
  EXPECT_EQ(world.actors.size(), 8u);
  EXPECT_EQ(count("/seats/expire"), 1);
}

TEST_F(Warmup, WithoutAnOpponentTheMatchIsCancelledForAllToSee) {
  assign_two(false);
  WirePlayer& player = *players[0];
  come(player);
  run_ms(29000);
  EXPECT_TRUE(run_until([&] { return server->world().phase == Phase::finishing; }));
  run_ms(100);
  const auto snapshots = player.all(MessageKind::snapshot);
  const auto last = std::ranges::find(snapshots, "finishing", [](const Json& s) { return s["phase"]; });
  ASSERT_TRUE(last != snapshots.begin() && last != snapshots.end());
  EXPECT_GT((*last)["tick"], (*std::prev(last))["tick"]) << "or the client drops it";

  EXPECT_TRUE(run_until([&] { return result(player).status == 200; }));
  const Answer told = result(player);
  EXPECT_EQ(told["reason"], "cancelled");
  EXPECT_EQ(told["winner"], "none");
  ASSERT_EQ(told["roster"].size(), 2u);
  for (const Json& member : told["roster"]) EXPECT_EQ(member["abandoned"], true);
}

}  // namespace
}  // namespace zrv
