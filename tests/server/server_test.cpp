#include "server/server.h"

#include "tests/server/online_match.h"

namespace zrv {
namespace {

struct Server : OnlineMatch {};

TEST_F(Server, PlaysOneMatchAfterTheOther) {
  start(pooled());
  enter_match(2);
  const std::string first = match_of(*players[0]);
  EXPECT_EQ(server->world().match_id, first);
  end_match();
  const Json last = players[0]->all(MessageKind::snapshot).back();
  EXPECT_TRUE(run_until([&] { return result(*players[0]).status == 200; }));
  EXPECT_EQ(result(*players[0])["reason"], "timeout");
  EXPECT_EQ(result(*players[1])["roster"].size(), 8u);

  // Players are let go, and the server takes the next match.
  EXPECT_TRUE(run_until([&] { return !players[0]->lost.empty() && !players[1]->lost.empty(); }));
  EXPECT_EQ(players[0]->all(MessageKind::snapshot).back()["phase"], "finishing");
  players.clear();
  enter_match(1, {{"mode", "ffa"}, {"bot_difficulty", "hard"}});
  EXPECT_NE(match_of(*players[0]), first);
  EXPECT_EQ(server->world().mode, Mode::ffa);
  EXPECT_EQ(server->world().bots.difficulty(), Difficulty::hard);
  EXPECT_EQ(count("/results"), 1);
}

}  // namespace
}  // namespace zrv
