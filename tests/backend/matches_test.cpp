#include "base/hash.h"
#include "tests/backend/backend_fixture.h"

namespace zrv {
namespace {

TEST_F(BackendTest, AMatchGoesFromTheSearchToItsResult) {
  const Caller red = player();
  const Caller blue = player();
  const Answer searching = red.post("/v1/queue", quick());
  const std::string allocation = "/v1/allocations/" + searching["allocation_id"].get<std::string>();
  EXPECT_EQ(searching["status"], "queued");
  blue.post("/v1/queue", quick());
  clock.advance_ms(SEARCH_MS);
  EXPECT_EQ(red.get(allocation)["status"], "allocating") << "no server yet";

  const std::string lease = register_server("one");
  const Answer ready = red.get(allocation);
  EXPECT_EQ(ready["status"], "ready");
  EXPECT_EQ(ready["endpoint"], endpoint());
  const std::string match = "/matches/" + ready["match_id"].get<std::string>();

  EXPECT_EQ(beat("one", lease, "idle").status, 200) << "it does not know its match yet";
  const Answer assignment = server.get("/internal/servers/one/assignment");
  EXPECT_EQ(assignment["match_id"], ready["match_id"]);
  EXPECT_EQ(assignment["roster"].size(), 2u);
  EXPECT_EQ(beat("one", lease, "idle")["code"], "conflict");

  const Answer admission = red.post("/v1" + match + "/admission");
  const Json ticket{{"ticket", admission["ticket"]},
                    {"match_id", ready["match_id"]},
                    {"lease_id", lease},
                    {"protocol_version", 1},
                    {"content_hash", contracts().build_identity_hash()}};
  const std::string key = make_uuid();
  const Answer grant = server.ask("POST", "/internal/admissions/consume", ticket, key);
  EXPECT_EQ(grant["player_id"], red.id);
  EXPECT_EQ(grant["team"], "red");
  EXPECT_EQ(server.ask("POST", "/internal/admissions/consume", ticket, key).body, grant.body);
  EXPECT_EQ(server.post("/internal/admissions/consume", ticket).status, 403) << "used";

  EXPECT_EQ(red.get("/v1" + match + "/result").status, 202);
  const Json result = result_of(assignment.body);
  const std::string results = "/internal" + match + "/results";
  EXPECT_EQ(server.post(results, result)["result_hash"], sha256_hex(to_text(result)));
  EXPECT_EQ(server.post(results, result).status, 200);
  Json other = result;
  other["red_score"] = 1;
  EXPECT_EQ(server.post(results, other).status, 409);

  const Answer confirmed = blue.get("/v1" + match + "/result");
  EXPECT_TRUE(contracts().from_value("ResultDto", confirmed.body, true)) << to_text(confirmed.body);
  EXPECT_EQ(confirmed["confirmed"], true);
  EXPECT_EQ(red.get("/v1/profile")["inventory"]["grenade"], 1) << "booked once";
  EXPECT_EQ(player().get("/v1" + match + "/result").status, 404);

  const std::string second =
      "/v1/allocations/" + red.post("/v1/queue", quick("ffa"))["allocation_id"].get<std::string>();
  clock.advance_ms(SEARCH_MS);
  EXPECT_EQ(server.get("/internal/servers/one/assignment")["match_id"], nullptr);
  beat("one", lease, "idle");
  beat("one", lease, "idle");
  const Answer next = server.get("/internal/servers/one/assignment");
  EXPECT_EQ(next["mode"], "ffa");
  EXPECT_NE(next["map"], assignment["map"]) << "players see them all";
  EXPECT_EQ(red.get(second)["map"], next["map"]);
}

// As the store promises, however often the result is told.
TEST_F(BackendTest, WinsAndCapturesPayCashOnce) {
  const Caller red = player(), blue = player();
  const auto cash = [](const Caller& caller) { return caller.get("/v1/profile")["cash"].get<int>(); };
  const Json nothing = Json::object();
  const struct {
    const char* name;
    Json result, of_red;  // where they differ from a victory of red's
    int red, blue;
  } cases[] = {{"a victory", nothing, {{"captures", 2}}, 250, 0},
               {"a draw", {{"winner", "none"}}, {{"captures", 1}}, 25, 0},
               {"one against all", {{"winner", "none"}, {"winner_actor_id", 2}}, nothing, 0, 200},
               {"red has left", nothing, {{"abandoned", true}}, 0, 0},
               {"cancelled", {{"reason", "cancelled"}}, {{"captures", 1}}, 0, 0}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Json result = result_of({{"match_id", make_uuid()},
                             {"roster",
                              {{{"actor_id", 1}, {"team", "red"}, {"player_id", red.id}},
                               {{"actor_id", 2}, {"team", "blue"}, {"player_id", blue.id}}}}});
    result.update(c.result);
    result["roster"][0].update(c.of_red);
    const int red_before = cash(red), blue_before = cash(blue);
    for (int i = 0; i < 2; ++i) {
      const Answer taken =
          server.post("/internal/matches/" + result["match_id"].get<std::string>() + "/results", result);
      EXPECT_EQ(taken.status, 200);
    }
    EXPECT_EQ(cash(red) - red_before, c.red);
    EXPECT_EQ(cash(blue) - blue_before, c.blue);
  }
}

TEST_F(BackendTest, AMatchWhoseServerDiedIsCancelledUntilItsResultComesAfterAll) {
  const Caller caller = player();
  const std::string lease = register_server("one");
  const Answer searching = caller.post("/v1/queue", quick());
  clock.advance_ms(SEARCH_MS);
  const Answer ready = caller.get("/v1/allocations/" + searching["allocation_id"].get<std::string>());
  const Answer assignment = server.get("/internal/servers/one/assignment");
  const std::string match = "/matches/" + ready["match_id"].get<std::string>();

  clock.advance_ms(20000);
  const Answer cancelled = caller.get("/v1" + match + "/result");
  EXPECT_EQ(cancelled.status, 410);
  EXPECT_TRUE(contracts().from_value("MatchCancelledDto", cancelled.body));
  EXPECT_EQ(beat("one", lease, "running").status, 403);
  EXPECT_EQ(server.post("/internal" + match + "/results", result_of(assignment.body)).status, 200);
  EXPECT_EQ(caller.get("/v1" + match + "/result").status, 200);

  const Json unknown{{"match_id", make_uuid()}, {"roster", Json::array()}};
  EXPECT_EQ(server
                .post("/internal/matches/" + unknown["match_id"].get<std::string>() + "/results",
                      result_of(unknown))
                .status,
            200)
      << "or its server would wait for ever";
}

TEST_F(BackendTest, ALateResultLeavesTheNextMatchAlone) {
  const Caller host = player();
  const std::string path =
      "/v1/rooms/" + host.post("/v1/rooms", {{"bot_fill", true}})["room_id"].get<std::string>();
  const auto start = [&](const std::string& server_id) {
    host.post(path + "/ready",
              {{"ready", true}, {"team", "red"}, {"expected_version", host.get(path)["version"]}});
    host.post(path + "/start", {{"expected_version", host.get(path)["version"]}});
    register_server(server_id);
    return server.get("/internal/servers/" + server_id + "/assignment").body;
  };
  const Json lost = start("one");
  clock.advance_ms(20000);
  EXPECT_EQ(host.get(path)["state"], "lobby");
  const Json next = start("two");
  server.post("/internal/matches/" + lost["match_id"].get<std::string>() + "/results", result_of(lost));
  EXPECT_EQ(host.get(path)["state"], "active");

  const std::string search = host.get(path + "/allocation")["allocation_id"];
  host.ask("DELETE", "/v1/queue/" + search);
  EXPECT_EQ(host.get(path + "/allocation").status, 404) << "he left, and is not called back";
  EXPECT_EQ(player().get(path + "/allocation").status, 404) << "a stranger";
}

TEST_F(BackendTest, AServerKeepsItsLeaseWhileItsProcessLives) {
  const std::string key = make_uuid();
  const Json self{{"server_id", "one"}, {"endpoint", endpoint()}};
  const Answer first = server.ask("POST", "/internal/servers/register", self, key);
  clock.advance_ms(3000);
  const Answer again = server.ask("POST", "/internal/servers/register", self, key);
  EXPECT_EQ(again["lease_id"], first["lease_id"]);
  EXPECT_NE(again["expires_at"], first["expires_at"]);
  EXPECT_NE(first["lease_id"], register_server("one")) << "another process";
  EXPECT_EQ(nobody.post("/internal/servers/register", self).status, 403);
}

TEST_F(BackendTest, ACrewStartsWhenAllAreReadyAndThere) {
  const Caller host = player();
  const Caller guest = player();
  Answer room = host.post("/v1/rooms", {{"bot_fill", true}, {"mode", "tdm"}});
  const std::string path = "/v1/rooms/" + room["room_id"].get<std::string>();
  const auto ready = [&](const Caller& who, const char* team) {
    return who.post(path + "/ready",
                    {{"ready", true}, {"team", team}, {"expected_version", who.get(path)["version"]}});
  };
  const auto start = [&](const Caller& who) {
    return who.post(path + "/start", {{"expected_version", who.get(path)["version"]}}).status;
  };
  EXPECT_EQ(guest.get(path).status, 404);
  EXPECT_EQ(guest.get(path + "/allocation").status, 404);
  EXPECT_EQ(guest.post("/v1/rooms/join", {{"join_code", "ABCDEFGH"}}).status, 404);
  EXPECT_EQ(guest.post("/v1/rooms/join", {{"join_code", room["join_code"]}})["members"].size(), 2u);
  EXPECT_EQ(
      host.post(path + "/ready", {{"ready", true}, {"team", "red"}, {"expected_version", room["version"]}})
          .status,
      409)
      << "the room has changed";
  ready(host, "red");
  EXPECT_EQ(start(host), 409) << "somebody is not ready";
  EXPECT_EQ(ready(guest, "red").status, 200);
  clock.advance_ms(10000);
  EXPECT_EQ(start(host), 409) << "the guest is gone";
  EXPECT_EQ(start(guest), 403);
  EXPECT_EQ(guest.get(path + "/allocation").status, 404);
  EXPECT_EQ(start(host), 200);

  const std::string lease = register_server("one");
  const Answer allocation = guest.get(path + "/allocation");
  EXPECT_EQ(allocation["status"], "ready");
  EXPECT_EQ(allocation["mode"], "tdm");
  EXPECT_EQ(host.get(path)["state"], "active");
  const Answer assignment = server.get("/internal/servers/one/assignment");
  for (int i = 0; i < 60; ++i) {
    clock.advance_ms(10000);
    beat("one", lease, "running");
  }
  server.post("/internal/matches/" + assignment["match_id"].get<std::string>() + "/results",
              result_of(assignment.body));
  room = host.get(path);
  EXPECT_EQ(room["state"], "lobby");
  EXPECT_EQ(room["members"].size(), 2u) << "a match is long, but nobody was away";
  EXPECT_EQ(room["members"][0]["ready"], false);
  const auto wait = [&](std::int64_t ms) {
    clock.advance_ms(ms);
    guest.post("/v1/presence/heartbeat", {{"state", "menu"}});
    return host.get(path)["members"].size();
  };
  EXPECT_EQ(wait(60000), 2u) << "he reads the results";
  EXPECT_EQ(wait(10000), 1u) << "nobody waits longer";
  EXPECT_EQ(guest.get(path)["members"].size(), 2u);
  room = host.get(path);
  EXPECT_EQ(host.post(path + "/leave", {{"expected_version", room["version"]}}).status, 200);
  EXPECT_EQ(guest.get(path)["host_player_id"], guest.id);
}

TEST_F(BackendTest, ACrewGoesOnWithoutWhoeverStaysAway) {
  const Caller host = player();
  const Caller guest = player();
  const Answer room = host.post("/v1/rooms", {{"bot_fill", true}});
  const std::string path = "/v1/rooms/" + room["room_id"].get<std::string>();
  guest.post("/v1/rooms/join", {{"join_code", room["join_code"]}});
  for (int i = 0; i < 20; ++i) {
    clock.advance_ms(30000);
    host.post("/v1/presence/heartbeat", {{"state", "practice"}});
    const Json seen = guest.get(path).body;
    EXPECT_EQ(seen["host_player_id"], host.id) << "he only looks at something else";
    EXPECT_EQ(seen["members"][0]["connected"], true);
  }
  clock.advance_ms(300000);
  Backend restarted(records, clock, content(), contracts(), backend.options);
  const Caller there{restarted, guest.token, guest.id};
  EXPECT_EQ(there.get(path)["host_player_id"], host.id) << "nobody could ask while the backend was away";

  clock.advance_ms(110000);
  EXPECT_EQ(there.get(path)["host_player_id"], host.id);
  clock.advance_ms(10000);
  EXPECT_EQ(there.get(path)["host_player_id"], guest.id);
  EXPECT_EQ(there.get(path)["members"].size(), 1u);
  const Answer again = Caller{restarted, host.token, host.id}.get(path);
  EXPECT_EQ(again["members"].size(), 2u) << "he may come back";
  EXPECT_EQ(again["host_player_id"], guest.id);
}

TEST_F(BackendTest, NobodyWaitsForAFriendWhoWentBackBeforeHeWasLetIn) {
  const Caller host = player(), guest = player();
  const Answer room = host.post("/v1/rooms", {{"bot_fill", true}});
  const std::string path = "/v1/rooms/" + room["room_id"].get<std::string>();
  guest.post("/v1/rooms/join", {{"join_code", room["join_code"]}});
  for (int i = 0; i < 6; ++i) {
    clock.advance_ms(2000);
    host.get(path);
    guest.get("/v1/profile");  // his game runs
  }
  EXPECT_EQ(host.get(path)["members"].size(), 1u);
  EXPECT_EQ(guest.get(path)["members"].size(), 2u) << "his answer was only late";
}

TEST_F(BackendTest, WhoeverFoundAnotherCrewStaysThere) {
  const Caller host = player();
  const Caller guest = player();
  const Answer room = host.post("/v1/rooms", {{"bot_fill", true}});
  const std::string path = "/v1/rooms/" + room["room_id"].get<std::string>();
  guest.post("/v1/rooms/join", {{"join_code", room["join_code"]}});
  for (int i = 0; i < 5; ++i) {
    clock.advance_ms(30000);
    guest.get(path);
  }
  ASSERT_EQ(guest.get(path)["members"].size(), 1u) << "the host was away";

  const Answer another = host.post("/v1/rooms", {{"bot_fill", true}});
  EXPECT_EQ(host.get(path).status, 404) << "an old window still asks for the last one";
  EXPECT_EQ(guest.get(path)["members"].size(), 1u);
  EXPECT_EQ(host.get("/v1/rooms/" + another["room_id"].get<std::string>()).status, 200);
}

TEST_F(BackendTest, NobodyWaitsForAPlayerWhoVanishedWhileSearching) {
  const struct {
    const char* name;
    std::int64_t search_ms;  // the match is made then
    int server_s;            // a server is there then
  } cases[] = {{"before the match was made", 5000, 0}, {"before it had a server", 4000, 15}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    backend.options.search_ms = c.search_ms;
    const Caller vanished = player();
    const Caller patient = player();
    const auto search = [&](const Caller& who) {
      return "/v1/allocations/" + who.post("/v1/queue", quick())["allocation_id"].get<std::string>();
    };
    const std::string his = search(vanished);
    const std::string mine = search(patient);
    for (int second = 0; patient.get(mine)["status"] != "ready"; second += 2) {
      ASSERT_LT(second, 20);
      if (second >= c.server_s) register_server(c.name);
      clock.advance_ms(2000);
    }
    const std::string assignment = std::string("/internal/servers/") + c.name + "/assignment";
    const Json roster = server.get(assignment)["roster"];
    ASSERT_EQ(roster.size(), 1u);
    EXPECT_EQ(roster[0]["player_id"], patient.id);
    EXPECT_TRUE(records.all("queued").empty()) << "each request would look at all who ever vanished";

    EXPECT_EQ(vanished.get(his)["status"], "queued") << "he may come back";
    register_server("another");
    EXPECT_EQ(vanished.get(his)["status"], "ready");
  }
}

TEST_F(BackendTest, PlayersWhoSearchedMeetAlthoughTheBackendWasAway) {
  std::vector<std::pair<Caller, std::string>> searching;
  for (int i = 0; i < 3; ++i) {
    const Caller who = player();
    searching.emplace_back(who, who.post("/v1/queue", quick())["allocation_id"]);
  }
  clock.advance_ms(60000);
  Backend restarted(records, clock, content(), contracts(), backend.options);
  for (const auto& [who, search] : searching) {
    const Caller caller{restarted, who.token, who.id};
    EXPECT_EQ(caller.get("/v1/allocations/" + search)["status"], "allocating");
  }
  const Caller one{restarted, SERVER_TOKEN, ""};
  one.post("/internal/servers/register", {{"server_id", "one"}, {"endpoint", endpoint()}});
  EXPECT_EQ(one.get("/internal/servers/one/assignment")["roster"].size(), 3u);
}

TEST_F(BackendTest, ASearchEndsWhenNoServerGetsFree) {
  const Caller caller = player();
  const std::string search =
      "/v1/allocations/" + caller.post("/v1/queue", quick())["allocation_id"].get<std::string>();
  clock.advance_ms(SEARCH_MS);
  EXPECT_EQ(caller.get(search)["status"], "allocating");
  clock.advance_ms(29000);
  EXPECT_EQ(caller.get(search)["status"], "allocating");
  clock.advance_ms(1000);
  EXPECT_EQ(caller.get(search)["status"], "failed");
  register_server("one");
  EXPECT_EQ(server.get("/internal/servers/one/assignment")["match_id"], nullptr);
}

TEST_F(BackendTest, WhoLosesHisSeatIsNotCalledBackToIt) {
  const Caller host = player();
  const Caller guest = player();
  const Answer room = host.post("/v1/rooms", {{"bot_fill", true}});
  const std::string path = "/v1/rooms/" + room["room_id"].get<std::string>();
  guest.post("/v1/rooms/join", {{"join_code", room["join_code"]}});
  for (const Caller& who : {host, guest}) {
    who.post(path + "/ready",
             {{"ready", true}, {"team", "red"}, {"expected_version", who.get(path)["version"]}});
  }
  host.post(path + "/start", {{"expected_version", host.get(path)["version"]}});
  register_server("one");
  const Answer allocation = guest.get(path + "/allocation");
  ASSERT_EQ(allocation["status"], "ready");
  const std::string match = "/internal/matches/" + allocation["match_id"].get<std::string>();
  server.post(match + "/seats/expire", {{"player_id", guest.id}});
  EXPECT_EQ(guest.get(path + "/allocation").status, 404);
  EXPECT_EQ(guest.get("/v1/allocations/" + allocation["allocation_id"].get<std::string>())["status"],
            "failed");
  EXPECT_EQ(host.get(path + "/allocation")["status"], "ready");

  server.post(match + "/results", result_of(server.get("/internal/servers/one/assignment").body));
  EXPECT_EQ(host.get(path)["members"].size(), 2u);
  clock.advance_ms(10000);
  guest.post("/v1/presence/heartbeat", {{"state", "practice"}});
  EXPECT_EQ(host.get(path)["members"].size(), 1u) << "nobody waits for him";
  host.post(path + "/ready",
            {{"ready", true}, {"team", "red"}, {"expected_version", host.get(path)["version"]}});
  EXPECT_EQ(host.post(path + "/start", {{"expected_version", host.get(path)["version"]}}).status, 200);
  EXPECT_EQ(guest.get(path)["members"].size(), 2u) << "but he may come back, even while they play";
}

TEST_F(BackendTest, LeavingASearchAlwaysSucceeds) {
  const Caller caller = player();
  EXPECT_EQ(caller.ask("DELETE", "/v1/queue/" + make_uuid())["accepted"], true);
  const std::string id = caller.post("/v1/queue", quick())["allocation_id"];
  EXPECT_EQ(caller.ask("DELETE", "/v1/queue/" + id)["accepted"], true);
  clock.advance_ms(SEARCH_MS);
  register_server("one");
  EXPECT_EQ(caller.get("/v1/allocations/" + id)["status"], "failed");
  EXPECT_EQ(server.get("/internal/servers/one/assignment")["match_id"], nullptr);

  caller.post("/v1/queue", quick());
  const std::string last = caller.post("/v1/queue", quick())["allocation_id"];
  clock.advance_ms(SEARCH_MS);
  const auto roster = [&] { return server.get("/internal/servers/one/assignment")["roster"]; };
  ASSERT_EQ(roster().size(), 1u) << "one seat for each";
  EXPECT_EQ(roster()[0]["removed"], false);
  caller.ask("DELETE", "/v1/queue/" + last);
  EXPECT_EQ(roster()[0]["removed"], true) << "the others would wait half a minute for him";
}

}  // namespace
}  // namespace zrv
