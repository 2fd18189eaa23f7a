#include "backend/backend.h"

#include <gmock/gmock.h>
#include <sqlite3.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <set>

#include "base/hash.h"
#include "base/log.h"
#include "tests/backend/local_backend.h"

namespace zrv {
namespace {

Json quick(const std::string& mode = "turf") {
  return {{"region", "beta"}, {"input_type", "Touch"}, {"mode", mode}, {"map", "block"}};
}

struct BackendTest : testing::Test, LocalBackend {
  BackendTest() { clock.set_unix_seconds(1'800'000'000); }
  const Caller nobody = caller("");
  const Caller server = caller(SERVER_TOKEN);
};

// No file of this process can grow while it lives.
struct FullDisk {
  FullDisk() {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

  rlimit before{};
};

struct RecordsFile {
  ~RecordsFile() {
    for (const char* part : {"", "-wal", "-shm"}) std::filesystem::remove(name + part);
  }
  // The kinds of records in which the text stands.
  std::set<std::string> kinds_with(const std::string& text) const {
    std::set<std::string> kinds;
    const auto take = [](void* found, int, char** columns, char**) {
      static_cast<std::set<std::string>*>(found)->insert(columns[0]);
      return 0;
    };
    sqlite3* database = nullptr;
    sqlite3_open(name.c_str(), &database);
    const std::string sql = "SELECT kind FROM records WHERE instr(id || record, '" + text + "')";
    EXPECT_EQ(sqlite3_exec(database, sql.c_str(), take, &kinds, nullptr), SQLITE_OK);
    sqlite3_close(database);
    return kinds;
  }

  const std::string name = testing::TempDir() + "zrv_backend_" + make_uuid();
};

TEST_F(BackendTest, ConfirmsOnlyWhatItHasStored) {
  const RecordsFile file;
  {
    Records on_disk(file.name);
    Backend kept(on_disk, clock, content(), contracts(), {.server_token = SERVER_TOKEN, .search_ms = 0});
    const Answer session = Caller{kept, "", ""}.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
    const Caller caller{kept, session["access_token"], session["player_id"]};
    const Caller game_server{kept, SERVER_TOKEN, ""};
    game_server.post("/internal/servers/register", {{"server_id", "one"}, {"endpoint", endpoint()}});
    caller.post("/v1/queue", quick());
    const Answer assignment = game_server.get("/internal/servers/one/assignment");
    const struct {
      const Caller& who;
      std::string path;
      Json body;
    } cases[] = {{caller, "/v1/store/buy", {{"item_id", "medkit"}, {"currency", "gold"}, {"quantity", 1}}},
                 {game_server, "/internal/matches/" + assignment["match_id"].get<std::string>() + "/results",
                  result_of(assignment.body)}};
    for (const auto& c : cases) {
      SCOPED_TRACE(c.path);
      const LogCapture log;
      const Json before = caller.get("/v1/profile").body;
      const std::string key = make_uuid();
      {
        const FullDisk disk;
        EXPECT_EQ(c.who.ask("POST", c.path, c.body, key).status, 503);
      }
      EXPECT_FALSE(log.errors().empty());
      EXPECT_EQ(caller.get("/v1/profile").body, before);
      EXPECT_EQ(c.who.ask("POST", c.path, c.body, key).status, 200) << "the same request, once there is room";
      EXPECT_NE(caller.get("/v1/profile").body, before);
    }
  }
}

TEST_F(BackendTest, AGameThatStaysOpenFillsNoDisk) {
  const Caller caller = player();
  const std::size_t before = records.all("answer").size();
  for (int i = 0; i < 3; ++i)
    EXPECT_EQ(caller.post("/v1/presence/heartbeat", {{"state", "menu"}}).status, 200);
  EXPECT_EQ(records.all("answer").size(), before);
}

TEST_F(BackendTest, ARepeatedSignUpMakesNoSecondAccount) {
  const Json body{{"installation_nonce", make_uuid()}};
  const std::string key = make_uuid();
  const Answer first = nobody.ask("POST", "/v1/auth/guest", body, key);
  const Answer again = nobody.ask("POST", "/v1/auth/guest", body, key);
  EXPECT_EQ(first["player_id"], again["player_id"]);
  EXPECT_NE(first["player_id"], player().id);
}

TEST_F(BackendTest, ARefreshTokenBuysOneSessionHoweverOftenItIsAsked) {
  const Answer session = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  Caller caller{backend, session["access_token"], ""};
  EXPECT_EQ(caller.get("/v1/profile").status, 200);
  clock.advance_ms(3600 * 1000);
  EXPECT_EQ(caller.get("/v1/profile").status, 401);

  const Json body{{"refresh_token", session["refresh_token"]}};
  const std::string key = make_uuid();
  const Answer renewed = caller.ask("POST", "/v1/auth/refresh", body, key);
  EXPECT_EQ(caller.ask("POST", "/v1/auth/refresh", body, key).body, renewed.body)
      << "the first answer may be lost";
  EXPECT_EQ(caller.ask("POST", "/v1/auth/refresh", body).status, 401);
  EXPECT_EQ(caller.ask("POST", "/v1/auth/refresh", {{"refresh_token", "other"}}, key).status, 409);
  caller.token = renewed["access_token"];
  EXPECT_EQ(caller.get("/v1/profile").status, 200);
}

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
  server.post("/internal/matches/" + allocation["match_id"].get<std::string>() + "/seats/expire",
              {{"player_id", guest.id}});
  EXPECT_EQ(guest.get(path + "/allocation").status, 404);
  EXPECT_EQ(guest.get("/v1/allocations/" + allocation["allocation_id"].get<std::string>())["status"],
            "failed");
  EXPECT_EQ(host.get(path + "/allocation")["status"], "ready");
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

TEST_F(BackendTest, GoodsCostWhatTheySay) {
  const Caller caller = player();
  const auto buy = [&](const char* item, const char* currency, int quantity = 1) {
    return caller.post("/v1/store/buy", {{"item_id", item}, {"currency", currency}, {"quantity", quantity}});
  };
  const Json loadout{{"rifle", "r_m4"}};
  EXPECT_EQ(caller.post("/v1/profile/loadout", loadout)["code"], "not_owned");
  EXPECT_EQ(buy("r_m4", "brox_points")["brox_points"], 3000);
  EXPECT_EQ(buy("r_m4", "cash")["code"], "already_owned");
  EXPECT_EQ(buy("r_scar", "gold")["gold"], 400);
  EXPECT_EQ(buy("medkit", "gold", 99)["code"], "insufficient_funds");
  EXPECT_EQ(buy("medkit", "cash", 2)["inventory"]["medkit"], 3);
  const Answer saved = caller.post("/v1/profile/loadout", loadout);
  EXPECT_EQ(saved["loadout"]["rifle"], "r_m4");
  EXPECT_EQ(saved["loadout"]["shotgun"], "s_sawed");
}

TEST_F(BackendTest, AMailAddressBringsTheAccountBack) {
  const LogCapture log;
  const auto verify = [&](const Json& guest_token) {
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    const std::string code = parse_json(log.diagnostics().back()).value()["code"];
    Json body{{"email", "ace@example.com"}, {"code", code}};
    if (!guest_token.is_null()) body["guest_refresh_token"] = guest_token;
    return nobody.post("/v1/auth/email/verify", body);
  };
  const Answer guest = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  nobody.post("/v1/auth/refresh", {{"refresh_token", guest["refresh_token"]}});  // another window of his
  EXPECT_EQ(verify(guest["refresh_token"])["player_id"], guest["player_id"]) << "his progress stays his";
  EXPECT_EQ(verify(nullptr)["player_id"], guest["player_id"]);
  EXPECT_EQ(nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"}, {"code", "0"}}).status, 400);

  nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
  const std::string code = parse_json(log.diagnostics().back()).value()["code"];
  clock.advance_ms(600 * 1000);
  EXPECT_EQ(nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"}, {"code", code}}).status, 400);
}

TEST_F(BackendTest, AGuestBringsWhatHeHasToHisOldAccountOnce) {
  const LogCapture log;
  const auto sign_in = [&](const Json& guest_token) {
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    const Answer session =
        nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"},
                                              {"code", parse_json(log.diagnostics().back()).value()["code"]},
                                              {"guest_refresh_token", guest_token}});
    return Caller{backend, session["access_token"], session["player_id"]};
  };
  const auto guest = [&] { return nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}}); };
  const Caller account = sign_in(guest()["refresh_token"]);
  const Answer visitor = guest();
  const Caller there{backend, visitor["access_token"], visitor["player_id"]};
  there.post("/v1/store/buy", {{"item_id", "r_m4"}, {"currency", "cash"}, {"quantity", 1}});
  const Answer pest = guest();
  there.post("/v1/blocks", {{"target_player_id", pest["player_id"]}});
  Json earned = records.find("player", there.id);
  earned["profile"]["brox_points"] = 5700;
  earned["profile"]["inventory"]["medkit"] = 4;
  records.save("player", there.id, earned);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(sign_in(visitor["refresh_token"]).id, account.id);
    const Answer profile = account.get("/v1/profile");
    EXPECT_EQ(profile["brox_points"], 5700) << "what every guest begins with stays behind";
    EXPECT_EQ(profile["inventory"]["medkit"], 4);
  }
  EXPECT_EQ(account.post("/v1/profile/loadout", {{"rifle", "r_m4"}}).status, 200);
  const Answer room = account.post("/v1/rooms", {{"bot_fill", true}});
  const Caller blocked{backend, pest["access_token"], pest["player_id"]};
  EXPECT_EQ(blocked.post("/v1/rooms/join", {{"join_code", room["join_code"]}}).status, 403);

  const Answer other = guest();
  Json signed_in = records.find("player", other["player_id"].get<std::string>());
  signed_in["email"] = "other@example.com";
  signed_in["profile"]["gold"] = 900;
  records.save("player", other["player_id"].get<std::string>(), signed_in);
  sign_in(other["refresh_token"]);
  EXPECT_EQ(records.find("player", other["player_id"].get<std::string>())["profile"]["gold"], 900)
      << "an account with an address of its own keeps what it has";
}

TEST_F(BackendTest, AGuestsBetterSkinsAndOpenOrdersComeToHisAccount) {
  const LogCapture log;
  const auto sign_in = [&](const Json& guest_token) {
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    Json body{{"email", "ace@example.com"}, {"code", parse_json(log.diagnostics().back()).value()["code"]}};
    if (!guest_token.is_null()) body["guest_refresh_token"] = guest_token;
    const Answer session = nobody.post("/v1/auth/email/verify", body);
    return Caller{backend, session["access_token"], session["player_id"]};
  };
  sign_in(nullptr);
  const Answer visitor = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  const Caller guest{backend, visitor["access_token"], visitor["player_id"]};
  const auto skins = content().cosmetics.of_kind("weapon_skin");
  const std::string skin = (*std::ranges::min_element(skins, {}, &CatalogItem::price_gold))->id;
  guest.post("/v1/store/buy", {{"item_id", skin}, {"currency", "gold"}, {"quantity", 1}});
  guest.post("/v1/profile/cosmetics/upgrade", {{"item_id", skin}, {"currency", "cash"}});
  const auto& items = content().cosmetics.items();
  const auto for_money =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  const std::string page =
      guest.post("/v1/store/whop/checkout", {{"item_id", for_money->id}})["checkout_url"];

  const Caller account = sign_in(visitor["refresh_token"]);
  EXPECT_EQ(pay(page.substr(page.rfind('/') + 1), "paid"), 200);
  const Json cosmetics = account.get("/v1/profile")["cosmetics"];
  EXPECT_EQ(cosmetics["skins"], Json::array({{{"item_id", skin}, {"tier", 2}}}));
  EXPECT_EQ(cosmetics["owned"], Json::array({skin, for_money->id}));
}

// Whatever is pressed on an order's page, it is delivered once, and nothing else delivers it.
TEST_F(BackendTest, OnlyAPaidOrderIsDelivered) {
  const Caller caller = player();
  const auto gold = [&] { return caller.get("/v1/profile")["gold"].get<int>(); };
  EXPECT_EQ(caller.post("/v1/store/whop/checkout", {{"pack_id", "gold_100"}})["code"], "account_required");
  EXPECT_EQ(caller.post("/v1/store/zinq/checkout", {{"pack_id", "gold_100"}})["code"], "account_required");
  give_address(caller);

  const std::string page = caller.post("/v1/store/whop/checkout", {{"pack_id", "gold_100"}})["checkout_url"];
  const std::string card = page.substr(page.rfind('/') + 1);
  EXPECT_TRUE(page.starts_with(backend.options.address));
  EXPECT_EQ(backend.handle({.method = "GET", .path = "/pay/" + card}).status, 200);
  EXPECT_EQ(pay(card, "cancelled"), 200);
  EXPECT_EQ(pay(card, "credited"), 400) << "that is another kind of order";
  EXPECT_EQ(gold(), 500);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(pay(card, "paid"), 200);
  EXPECT_EQ(gold(), 600);

  const std::string order = caller.post("/v1/store/zinq/checkout", {{"pack_id", "gold_100"}})["order_id"];
  const std::string path = "/v1/store/zinq/orders/" + order;
  EXPECT_EQ(caller.get(path)["status"], "pending");
  EXPECT_EQ(caller.get(path)["status"], "pending") << "looking pays nothing";
  pay(order, "credited");
  EXPECT_EQ(caller.get(path)["status"], "credited");
  EXPECT_EQ(gold(), 700);
  EXPECT_EQ(player().get(path).status, 404) << "somebody else's";
  EXPECT_EQ(pay(make_uuid(), "paid"), 404);
}

TEST_F(BackendTest, SafetyIsAboutPeopleWhoHaveMet) {
  const Caller host = player(), guest = player();
  const std::string code = host.post("/v1/rooms", {{"bot_fill", true}})["join_code"];
  EXPECT_EQ(guest.post("/v1/rooms/join", {{"join_code", code}}).status, 200);
  const Json report{{"match_id", make_uuid()}, {"target_player_id", guest.id}, {"reason", "cheating"}};
  EXPECT_EQ(host.post("/v1/reports", report)["code"], "forbidden");
  EXPECT_EQ(host.post("/v1/blocks", {{"target_player_id", guest.id}})["accepted"], true);
  const Answer room = guest.post("/v1/rooms/join", {{"join_code", code}});
  EXPECT_EQ(room.status, 200) << "who is in stays in";
  const std::string path = "/v1/rooms/" + room["room_id"].get<std::string>() + "/leave";
  EXPECT_EQ(guest.post(path, {{"expected_version", room["version"]}}).status, 200);
  EXPECT_EQ(guest.post("/v1/rooms/join", {{"join_code", code}})["code"], "forbidden");
}

TEST_F(BackendTest, AMailedCodeCannotBeGuessed) {
  const LogCapture log;
  for (const int wrong_tries : {4, 5}) {
    SCOPED_TRACE(wrong_tries);
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    const std::string right = parse_json(log.diagnostics().back()).value()["code"];
    const auto status = [&](const std::string& code) {
      return nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"}, {"code", code}}).status;
    };
    for (int i = 0; i < wrong_tries; ++i) EXPECT_EQ(status("0"), 400);
    EXPECT_EQ(status(right), wrong_tries < 5 ? 200 : 400);
  }
  const auto ask = [&](const char* email) { return nobody.post("/v1/auth/email/start", {{"email", email}}); };
  for (int i = 0; i < 3; ++i) EXPECT_EQ(ask("ace@example.com").status, 200);
  EXPECT_EQ(ask("Ace@example.com")["code"], "too_many_codes") << "each brings five more tries";
  EXPECT_EQ(ask("ben@example.com").status, 200);
  clock.advance_ms(3600 * 1000);
  EXPECT_EQ(ask("ace@example.com").status, 200);
}

TEST_F(BackendTest, AnAccountEndsOnlyWhenConfirmed) {
  const Answer session = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  const Caller caller{backend, session["access_token"], session["player_id"]};
  EXPECT_EQ(caller.ask("DELETE", "/v1/account", {{"confirm", true}, {"confirmation_token", "x"}}).status,
            403);
  const Answer confirmation = caller.post("/v1/account/confirmation",
                                          {{"confirm", true}, {"refresh_token", session["refresh_token"]}});
  const Json body{{"confirm", true}, {"confirmation_token", confirmation["confirmation_token"]}};
  give_address(caller);
  const std::string order = caller.post("/v1/store/zinq/checkout", {{"pack_id", "gold_100"}})["order_id"];
  EXPECT_EQ(caller.ask("DELETE", "/v1/account", body).status, 200);
  EXPECT_EQ(caller.get("/v1/profile").status, 401);
  EXPECT_EQ(pay(order, "credited"), 404) << "nobody is there to get it";
}

TEST_F(BackendTest, OfADeletedAccountOnlyItsMatchesStay) {
  const RecordsFile file;
  LocalBackend kept(file.name);
  kept.backend.options.search_ms = 0;
  const Caller other = kept.player();
  const Answer guest = kept.caller("").post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  const Answer session =
      kept.caller("").post("/v1/auth/refresh", {{"refresh_token", guest["refresh_token"]}});
  const Caller caller{kept.backend, session["access_token"], session["player_id"]};
  kept.give_address(caller);
  caller.post("/v1/account/name", {{"name", "Ace"}});
  const std::string code = other.post("/v1/rooms", {{"bot_fill", true}})["join_code"];
  caller.post("/v1/rooms/join", {{"join_code", code}});

  caller.post("/v1/queue", quick());
  kept.register_server("one");
  const std::string match =
      kept.caller(LocalBackend::SERVER_TOKEN).get("/internal/servers/one/assignment")["match_id"];
  caller.post("/v1/matches/" + match + "/admission");
  EXPECT_EQ(kept.play("one").status, 200);
  caller.post("/v1/reward-intents", {{"match_id", match}, {"placement", "results_cosmetic_v1"}});
  caller.post("/v1/reports", {{"match_id", match}, {"target_player_id", caller.id}, {"reason", "cheating"}});
  caller.post("/v1/blocks", {{"target_player_id", other.id}});
  caller.post("/v1/presence/heartbeat", {{"state", "menu"}});
  caller.post("/v1/store/zinq/checkout", {{"pack_id", "gold_100"}});
  caller.post(
      "/v1/feedback",
      {{"kind", "bug"}, {"text", "It rains."}, {"platform", "linux"}, {"app_version", "1"}, {"build", "1"}});
  caller.post("/v1/queue", quick("ffa"));
  const auto before = file.kinds_with(caller.id);
  EXPECT_GT(before.size(), 15u) << testing::PrintToString(before);

  const Answer asked = caller.post("/v1/account/confirmation",
                                   {{"confirm", true}, {"refresh_token", session["refresh_token"]}});
  EXPECT_EQ(caller
                .ask("DELETE", "/v1/account",
                     {{"confirm", true}, {"confirmation_token", asked["confirmation_token"]}})
                .status,
            200);
  EXPECT_THAT(file.kinds_with(caller.id), testing::ElementsAre("match"));
  EXPECT_THAT(file.kinds_with("Ace"), testing::IsEmpty());
}

// What a client sends around play; the backend itself checks each answer against its record.
TEST_F(BackendTest, AnswersEveryServiceAroundPlay) {
  const Caller caller = player();
  const std::string id = make_uuid();
  const Json event{{"event_id", id},
                   {"schema_version", 1},
                   {"player_key", "k"},
                   {"play_session_id", id},
                   {"event_name", "session_started"},
                   {"client_timestamp", "2026-02-28T12:00:00Z"},
                   {"payload", Json::object()}};
  const auto& items = content().cosmetics.items();
  const std::string for_money =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; })->id;
  const struct {
    const char* method;
    std::string path;
    Json body;
  } requests[] = {
      {"GET", "/v1/config?protocol_version=1", {}},
      {"GET", "/v1/client-policy", {}},
      {"POST", "/v1/account/name", {{"name", "Ace"}}},
      {"GET", "/v1/heroes", {}},
      {"GET", "/v1/store", {}},
      {"POST", "/v1/store/whop/checkout", {{"item_id", for_money}}},
      {"GET", "/v1/store/zinq", {}},
      {"GET", "/v1/store/crypto", {}},
      {"POST", "/v1/profile/cosmetics/equip", {{"cosmetic_id", "block_regular"}}},
      {"POST", "/v1/profile/cosmetics/unlock", {{"cosmetic_id", "turf_runner"}}},
      {"POST", "/v1/presence/heartbeat", {{"state", "menu"}}},
      {"GET", "/v1/public/stats", {}},
      {"POST", "/v1/presence/leave", Json::object()},
      {"GET", "/v1/measurement/context", {}},
      {"GET", "/v1/experiments/" + id + "/assignment?match_id=" + id, {}},
      {"POST", "/v1/events", {{"events", Json::array({event})}}},
      {"POST",
       "/v1/feedback",
       {{"kind", "bug"}, {"text", "It rains."}, {"platform", "linux"}, {"app_version", "1"}, {"build", "1"}}},
      {"GET", "/v1/feedback/mine", {}},
      {"POST", "/v1/blocks", {{"target_player_id", id}}},
  };
  for (const auto& request : requests) {
    EXPECT_EQ(caller.ask(request.method, request.path, request.body).status, 200) << request.path;
  }
  const Json written = caller.get("/v1/feedback/mine")["items"][0];
  EXPECT_EQ(written["text"], "It rains.");
  const Caller team{backend, SERVER_TOKEN, ""};
  EXPECT_EQ(team.post("/internal/feedback/" + written["feedback_id"].get<std::string>(),
                      {{"status", "planned"}, {"public_reply", "Soon."}})
                .status,
            200);
  EXPECT_EQ(caller.get("/v1/feedback/mine")["items"][0]["public_reply"], "Soon.");
  EXPECT_EQ(caller.post("/v1/account/name", {{"name", "Ace 1"}})["code"], "name_rejected");
  EXPECT_EQ(caller.get("/v1/anything").status, 404);
}

TEST_F(BackendTest, RewardsAreForPlayedMatchesAndComeOnceFromTheAdNetwork) {
  const Caller caller = player();
  caller.post("/v1/queue", quick());
  clock.advance_ms(SEARCH_MS);
  register_server("one");
  const std::string match = server.get("/internal/servers/one/assignment")["match_id"];
  const Json wish{{"match_id", match}, {"placement", "results_cosmetic_v1"}};
  EXPECT_EQ(caller.post("/v1/reward-intents", wish).status, 404) << "it is not over";
  play("one");
  EXPECT_EQ(player().post("/v1/reward-intents", wish).status, 404) << "he did not play it";
  const Answer reward = caller.post("/v1/reward-intents", wish);
  EXPECT_EQ(reward["state"], "Reserved");
  EXPECT_EQ(caller.post("/v1/reward-intents", wish).body, reward.body);

  const std::string intent = "/v1/reward-intents/" + reward["intent_id"].get<std::string>();
  const Json before = caller.get("/v1/profile").body;
  EXPECT_EQ(tell_watched(reward["custom_data"], "guessed"), 403);
  EXPECT_EQ(tell_watched(make_uuid()), 404);
  EXPECT_EQ(caller.get(intent)["state"], "Reserved");
  for (int i = 0; i < 2; ++i) EXPECT_EQ(tell_watched(reward["custom_data"]), 200);
  EXPECT_EQ(caller.get(intent)["state"], "Granted");
  EXPECT_EQ(caller.post("/v1/reward-intents", wish)["state"], "Granted");
  const Json after = caller.get("/v1/profile").body;
  EXPECT_EQ(after["cosmetic_credits"].get<int>() - before["cosmetic_credits"].get<int>(), 100);
  EXPECT_EQ(after["cash"].get<int>() - before["cash"].get<int>(), 150);

  backend.options.ad_network_key.clear();
  EXPECT_EQ(tell_watched(reward["custom_data"], ""), 403) << "without a key nobody is believed";
}

TEST_F(BackendTest, AnEventThatIsToldTwiceIsOne) {
  const Caller caller = player();
  const auto tell = [&](const char* name, const Json& payload) {
    const Json event{{"event_id", make_uuid()}, {"schema_version", 1},
                     {"player_key", "k"},       {"play_session_id", caller.id},
                     {"event_name", name},      {"client_timestamp", "2026-02-28T12:00:00Z"},
                     {"payload", payload}};
    EXPECT_EQ(caller.post("/v1/events", {{"events", Json::array({event})}})["accepted_count"], 1);
    return records.all("event").size();
  };
  const Json match{{"match_id", make_uuid()}, {"duration_ms", 300000}};
  EXPECT_EQ(tell("match_finished", match), 1u);
  EXPECT_EQ(tell("match_finished", match), 1u);
  EXPECT_EQ(tell("result_shared", {{"match_id", match["match_id"]}}), 2u);
  EXPECT_EQ(tell("session_started", Json::object()), 3u);
  EXPECT_EQ(tell("session_started", Json::object()), 3u);
}

TEST_F(BackendTest, OnlyThePageThatIsNamedMayCall) {
  const auto ask = [&](const std::string& method, const std::string& origin) {
    return backend.handle(
        {.method = method, .path = "/v1/config", .query = {}, .headers = {{"origin", origin}}});
  };
  const auto allows = [](const HttpAnswer& answer, const std::string& origin) {
    const std::pair<std::string, std::string> wanted{"Access-Control-Allow-Origin", origin};
    return std::ranges::find(answer.headers, wanted) != answer.headers.end();
  };
  const std::string page = "http://localhost:8080", other = "http://localhost:8081";
  EXPECT_TRUE(ask("GET", "").headers.empty() && ask("GET", page).headers.empty()) << "no page is named";
  backend.options.page_origin = page;
  EXPECT_TRUE(allows(ask("GET", page), page));
  EXPECT_EQ(ask("OPTIONS", page).status, 204);
  EXPECT_TRUE(allows(ask("OPTIONS", page), page));
  for (const char* method : {"GET", "OPTIONS"}) EXPECT_TRUE(ask(method, other).headers.empty()) << method;
}

}  // namespace
}  // namespace zrv
