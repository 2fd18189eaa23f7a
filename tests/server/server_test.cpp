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

TEST_F(Server, NobodyWaitsForBotsThatPlayAmongThemselves) {
  start(pooled());
  enter_match(2);
  EXPECT_TRUE(run_until([&] { return server->world().phase == Phase::active; }));
  const std::string left = match_of(*players[0]);
  for (const auto& player : players) player->network.close();
  WirePlayer& again = *players[0];
  const std::int64_t since = clock.ms();
  run_ms(15000);  // no search waits longer than half a minute for a server
  queue(again);
  int longest_turn = 0;
  for (int before = 0; match_of(again).empty() && clock.ms() < since + 60000; before = server->world().tick) {
    turn();
    longest_turn = std::max(longest_turn, server->world().tick - before);
  }
  EXPECT_EQ(allocation(again)["status"], "ready");
  EXPECT_LT(clock.ms() - since, 45000) << "half a minute of it his seat was kept";
  EXPECT_LT(longest_turn, 1000) << "or players would wait for an answer";

  const Answer result = again.account.get("/v1/matches/" + left + "/result");
  EXPECT_NE(result["reason"], "cancelled");
  EXPECT_GT(result["duration_seconds"], 60);
  for (const Json& member : result["roster"]) EXPECT_EQ(member["abandoned"], !member["is_bot"].get<bool>());
}

TEST_F(Server, WhoComesIsToldAtOnceWhoEverybodyIs) {
  start(pooled());
  enter_match(2);
  for (const auto& actor : server->world().actors) actor->display_name = "Rex";
  run_ms(2100);
  join(*players[1], ticket(*players[1]));
  EXPECT_TRUE(run_until([&] { return !players[1]->all(MessageKind::snapshot).empty(); }));
  const auto snapshots = players[1]->all(MessageKind::snapshot);
  for (const Json& actor : field(snapshots[0], "actors")) EXPECT_EQ(field(actor, "name"), "Rex");
}

TEST_F(Server, SendsTwentySnapshotsASecondAndAnswersPings) {
  start(pooled());
  enter_match(2);
  turn();
  WirePlayer& player = *players[0];
  for (const auto& each : players) each->messages.clear();
  const int first = server->world().tick;
  while (server->world().tick < first + 30) turn();
  const auto snapshots = player.all(MessageKind::snapshot);
  EXPECT_EQ(snapshots.size(), 20u);
  EXPECT_EQ(snapshots.size(), players[1]->all(MessageKind::snapshot).size());
  EXPECT_TRUE(player.network.send(player.server, messages::clock_ping(7)));
  EXPECT_TRUE(run_until([&] { return !player.all(MessageKind::clock_pong).empty(); }));
  EXPECT_EQ(player.all(MessageKind::clock_pong)[0]["match_id"], server->world().match_id);
}

// One match is given in its configuration; there is no assignment, and nobody to wait for.
TEST_F(Server, PlaysAMatchOfItsOwn) {
  queue(arrive());
  ServerConfig config = pooled();
  config.pooled = false;
  config.lease_id = register_server("dev-1");
  config.match_id = match_of(*players[0]);
  start(config);
  run_ms(1000);
  EXPECT_EQ(server->world().tick, 0) << "time begins with the first player";
  join(*players[0], ticket(*players[0]));
  EXPECT_TRUE(run_until([&] { return players[0]->actor_id() > 0; }));
  end_match();
  EXPECT_TRUE(run_until([&] { return result(*players[0]).status == 200; }));
  run_ms(20000);
  EXPECT_EQ(retirements, 0);
  EXPECT_EQ(count("/assignment") + count("/register"), 0);
  EXPECT_EQ(count("/results"), 1);
}

TEST_F(Server, StartsWithASoundConfigurationOnly) {
  const struct {
    const char* name;
    std::function<void(ServerConfig&)> spoil;
    const char* code;
  } cases[] = {
      {"other content", [](auto& c) { c.content_hash[0] = '-'; }, "invalid_data"},
      {"no backend", [](auto& c) { c.api_url = "ftp://x"; }, "invalid_parameter"},
      {"no authority", [](auto& c) { c.api_ca_path = "/nowhere"; }, "cannot_open"},
      {"no key", [](auto& c) { c.key_path = ""; }, "cannot_open"},
      {"no token", [](auto& c) { c.server_token_path = "/dev/null"; }, "invalid_parameter"},
      {"no name", [](auto& c) { c.server_id = ""; }, "invalid_parameter"},
      {"a path for a name", [](auto& c) { c.server_id = "../dev"; }, "invalid_parameter"},
      {"neither match nor pool", [](auto& c) { c.pooled = false; }, "invalid_parameter"},
      {"no such address", [](auto& c) { c.bind_address = "203.0.113.1"; }, "cannot_create"},
  };
  for (const auto& c : cases) {
    ServerConfig config = pooled();
    c.spoil(config);
    ZrvServer refused({loop, contracts(), content(), {.debug = true}, folder});
    EXPECT_EQ(refused.start(config).code(), c.code) << c.name;
  }
}

TEST(ServerConfig, ReadsWhatIsThereAndRefusesWrongTypes) {
  const auto config =
      parse_server_config({{"server_id", "eu-1"}, {"pooled", true}, {"bot_difficulty", "hard"}});
  ASSERT_TRUE(config);
  EXPECT_EQ(config->server_id, "eu-1");
  EXPECT_EQ(config->bot_difficulty, "hard");
  EXPECT_EQ(config->port, 7777);
  EXPECT_EQ(config->bind_address, "127.0.0.1");
  EXPECT_EQ(parse_server_config({{"bot_difficulty", nullptr}})->bot_difficulty, "");
  EXPECT_FALSE(parse_server_config(Json::object())->bot_difficulty);
  EXPECT_FALSE(parse_server_config({{"port", "7777"}}));
  EXPECT_FALSE(parse_server_config(Json::array()));
}

}  // namespace
}  // namespace zrv
