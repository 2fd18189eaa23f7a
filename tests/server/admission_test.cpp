#include "tests/server/online_match.h"

namespace zrv {
namespace {

struct Admissions : OnlineMatch {
  Admissions() { start(pooled()); }

  void command(WirePlayer& player, std::int64_t sequence) {
    Command run = ZrvRules::command(server->world().tick + 1, sequence);
    run.move_y = 1;
    run.yaw = fighter(player).yaw;
    EXPECT_TRUE(player.network.send(player.server, messages::command(run)));
  }
  bool admitted(WirePlayer& player) {
    return run_until([&] { return player.actor_id() > 0 || !player.lost.empty(); }) && player.lost.empty();
  }
};

TEST_F(Admissions, TicketsWorkOnceAndForTheirMatchOnly) {
  enter_match(2);
  const std::string used = ticket(*players[0]);
  join(*players[0], used);
  EXPECT_TRUE(admitted(*players[0]));
  WirePlayer& thief = arrive();
  for (const std::string& bad : {used, std::string("made-up"), std::string()}) {
    join(thief, bad);
    EXPECT_TRUE(run_until([&] { return !thief.refusal().empty(); })) << bad;
    EXPECT_EQ(thief.refusal(), "forbidden");
    EXPECT_TRUE(run_until([&] { return !thief.lost.empty(); }));
  }
  EXPECT_TRUE(players[0]->lost.empty());
}

TEST_F(Admissions, WhoComesBeforeTheMatchWaitsForIt) {
  EXPECT_TRUE(run_until([&] { return count("/assignment") == 1; }));
  WirePlayer& early = arrive();
  queue(early);
  const std::int64_t since = clock.ms();
  join(early, ticket(early));
  EXPECT_TRUE(admitted(early));
  EXPECT_LT(clock.ms() - since, 2000) << "the server asks at once, not with the next poll";
  EXPECT_EQ(count("/assignment"), 2);
}

TEST_F(Admissions, WhoSaysNothingIsDisconnected) {
  WirePlayer& silent = arrive();
  silent.server = silent.network.connect_secure("127.0.0.1", server->port(), "localhost",
                                                identities().authority.certificate);
  run_ms(9000);
  EXPECT_TRUE(silent.lost.empty());
  run_ms(2000);
  EXPECT_FALSE(silent.lost.empty());
}

// All from one address, as in a café.
TEST_F(Admissions, WhoLostHisLineComesBackThroughACrowdThatSaysNothing) {
  enter_match(8);
  const std::unique_ptr<WirePlayer> cut_off = std::move(players[0]);
  players[0] = std::make_unique<WirePlayer>(clock, cut_off->account);
  players[0]->allocation_id = cut_off->allocation_id;
  for (int i = 0; i < 24; ++i) {
    WirePlayer& silent = *players.emplace_back(std::make_unique<WirePlayer>(clock, caller("")));
    silent.network.connect_secure("127.0.0.1", server->port(), "localhost",
                                  identities().authority.certificate);
    run_ms(60);
  }
  run_ms(1000);
  join(*players[0], ticket(*players[0]));
  EXPECT_TRUE(admitted(*players[0]));
  EXPECT_EQ(players[0]->actor_id(), cut_off->actor_id());
  run_ms(3000);
  for (int i = 0; i < 8; ++i) EXPECT_TRUE(players[static_cast<std::size_t>(i)]->lost.empty()) << i;
}

TEST_F(Admissions, APlayerWhoComesBackHasHisFighterAsHeLeftHim) {
  enter_match(2);
  WirePlayer& player = *players[0];
  EXPECT_TRUE(run_until([&] { return server->world().phase == Phase::active; }));
  ZrvActor& actor = fighter(player);
  const int id = actor.actor_id;
  actor.health = 40;
  actor.medkits = 0;
  actor.last_sequence = actor.last_received_sequence = 3000;
  player.network.close();
  EXPECT_TRUE(run_until([&] { return !actor.connected; }));
  run_ms(28000);
  actor.health = 40;
  join(player, ticket(player));
  EXPECT_TRUE(admitted(player));
  EXPECT_EQ(player.actor_id(), id);
  EXPECT_EQ(&fighter(player), &actor);
  EXPECT_TRUE(actor.connected);
  EXPECT_LE(actor.health, 40) << "coming back heals nobody";
  EXPECT_EQ(actor.medkits, 0);
  command(player, 0);
  EXPECT_TRUE(run_until([&] { return actor.last_sequence == 0; }, 10))
      << "a game that was started anew counts its commands from the beginning";
}

TEST_F(Admissions, AWeaponThatWasNeverChosenVoidsNothingElse) {
  WirePlayer& player = arrive();
  Json account = records.find("player", player.account.id);
  account["profile"]["loadout"] = {{"pistol", "p_deagle"}, {"rifle", nullptr}, {"armor", "armor_heavy"}};
  account["profile"]["name"] = "Ace";
  records.save("player", player.account.id, account);
  queue(player);
  enter_match(0);
  const GameLoadout& carried = fighter(player).loadout;
  EXPECT_EQ(carried.armor, Armor::armor_heavy);
  EXPECT_EQ(carried.sidearm, Model::p_deagle);
  EXPECT_EQ(carried.rifle, GameLoadout{}.rifle);
  EXPECT_EQ(fighter(player).shown_name(), "Ace");
}

TEST_F(Admissions, AfterHalfAMinuteTheSeatIsGone) {
  enter_match(2);
  WirePlayer& player = *players[0];
  const int id = player.actor_id();
  player.network.close();
  run_ms(31000);
  EXPECT_EQ(server->world().get_actor(id), nullptr);
  EXPECT_TRUE(run_until([&] { return count("/seats/expire") == 1; }));
  const Answer refused = player.account.post("/v1/matches/" + match_of(player) + "/admission");
  EXPECT_EQ(refused.status, 403) << "the backend knows it too";
}

TEST_F(Admissions, TheNewestConnectionOfAPlayerWins) {
  enter_match(2);
  WirePlayer& phone = *players[0];
  const int id = phone.actor_id();
  WirePlayer& desktop = *players.emplace_back(std::make_unique<WirePlayer>(clock, phone.account));
  desktop.allocation_id = phone.allocation_id;
  join(desktop, ticket(desktop));
  EXPECT_TRUE(admitted(desktop));
  EXPECT_EQ(desktop.actor_id(), id);
  EXPECT_TRUE(run_until([&] { return !phone.lost.empty(); }));
  EXPECT_EQ(phone.refusal(), "forbidden") << "older clients come back after any other code";
  run_ms(1000);
  EXPECT_TRUE(fighter(desktop).connected) << "the end of the old connection is not the player's";
  EXPECT_TRUE(desktop.lost.empty());
}

TEST_F(Admissions, AFighterWhoseCommandsStopStandsStill) {
  enter_match(1);
  WirePlayer& player = *players[0];
  const ZrvActor& actor = fighter(player);
  const auto speed = [&] { return glm::length(Vec3(actor.velocity().x, 0.0, actor.velocity().z)); };
  for (int i = 0; i < 10; ++i) {
    command(player, i);
    turn(34);
  }
  EXPECT_GT(speed(), 1.0);
  run_ms(300);
  EXPECT_EQ(speed(), 0.0);
  EXPECT_TRUE(actor.connected);
}

// A server with one match of its own may see more players than there are numbers.
TEST_F(Admissions, TheNumberOfAnExpiredSeatIsFreeForAnotherPlayer) {
  backend.options.search_ms = 1000;
  queue(arrive());
  queue(arrive());
  clock.advance_ms(1000);
  ServerConfig config = pooled();
  config.pooled = false;
  config.lease_id = register_server("dev-1");
  config.match_id = match_of(*players[0]);
  start(config);
  WirePlayer& first = *players[0];
  WirePlayer& second = *players[1];
  join(first, ticket(first));
  EXPECT_TRUE(admitted(first));
  const int number = first.actor_id();
  const Team team = fighter(first).team;
  first.network.close();
  run_ms(31000);

  answer = [&](const HttpCall& call) {
    HttpAnswer grant = backend.handle(call);
    if (!call.path.ends_with("/consume")) return grant;
    Json body = parse_json(grant.body).value();
    body["reserved_actor_id"] = number;
    body["team"] = text(team);
    return HttpAnswer{grant.status, to_text(body)};
  };
  join(second, ticket(second));
  EXPECT_TRUE(admitted(second));
  EXPECT_EQ(second.actor_id(), number);
  for (int i = 0; i < 10; ++i) {
    command(second, i);
    turn(34);
  }
  EXPECT_GT(glm::length(fighter(second).velocity()), 1.0);
}

TEST_F(Admissions, TheirFirstCommandsAreTracedForTestsOnly) {
  for (const bool inside : {true, false}) {
    players.clear();
    ServerConfig config = pooled();
    config.test_command_trace_path =
        inside ? folder / "artifacts/run/trace.json" : folder / "artifacts/../trace.json";
    start(config);
    enter_match(1);
    for (int i = 0; i < 300; ++i) {
      command(*players[0], i);
      turn(34);
    }
    server.reset();
    const auto trace = parse_json(read_file(config.test_command_trace_path).value_or(""));
    ASSERT_EQ(trace.has_value(), inside);
    if (!trace) continue;
    EXPECT_EQ(trace->size(), 256u);
    EXPECT_EQ(trace->at(7)["sequence"], 7);
    EXPECT_EQ(trace->at(7)["accepted"], true);
  }
}

}  // namespace
}  // namespace zrv
