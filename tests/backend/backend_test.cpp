#include "backend/backend.h"

#include <gmock/gmock.h>
#include <sqlite3.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <set>

#include "base/log.h"
#include "tests/backend/backend_fixture.h"

namespace zrv {
namespace {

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
