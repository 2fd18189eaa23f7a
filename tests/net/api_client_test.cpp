#include "net/api_client.h"

#include <set>

#include "tests/net/backend_fixture.h"
#include "tools/local/certificates.h"

namespace zrv {
namespace {

struct ApiClient : ApiTest {
  void sign_in(const std::string& access = "old", const std::string& refresh = "r1") {
    api.bind_identity(PLAYER);
    api.adopt_session(session_of(PLAYER, access, refresh));
  }
  // Accepts only one access token and sells it for a refresh token.
  void demand_token(const std::string& access) {
    otherwise = [access](const HttpCall& call) -> HttpAnswer {
      if (call.path == "/v1/auth/refresh") return {200, to_text(session_of(PLAYER, access, "r2"))};
      const auto header = call.headers.find("authorization");
      if (header == call.headers.end() || header->second != "Bearer " + access)
        return {401, R"({"code":"expired"})"};
      return {200, "{}"};
    };
  }
};

TEST_F(ApiClient, TakesOnlySecureAddresses) {
  const struct {
    const char* url;
    bool debug;
    bool release;
    const char* stored;
  } cases[] = {{"https://play.example/", true, true, "https://play.example"},
               {"https://play.example/beta", true, true, "https://play.example/beta"},
               {"http://127.0.0.1:8080", true, false, "http://127.0.0.1:8080"},
               {"http://localhost:8080/", true, false, "http://localhost:8080"},
               {"http://localhost", false, false, ""},
               {"http://127.0.0.1.play.example:80", false, false, ""},
               {"http://play.example", false, false, ""},
               {"ftp://play.example", false, false, ""},
               {"", false, false, ""}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.url);
    for (const bool debug : {true, false}) {
      ZrvApiClient fresh(loop, contracts(), {.debug = debug});
      const bool accepted = debug ? c.debug : c.release;
      EXPECT_EQ(fresh.configure(c.url), accepted);
      EXPECT_EQ(fresh.base_url(), accepted ? c.stored : "");
    }
  }
}

TEST_F(ApiClient, JudgesEveryKindOfAnswer) {
  const std::string accepted = R"({"accepted":true})";
  const struct {
    const char* name;
    HttpAnswer answer;
    const char* record;
    int attempts;
    bool ok;
    const char* code;
    int status;
    bool retryable;
  } cases[] = {
      {"success", {200, R"({"a":1})"}, "", 1, true, "ok", 200, false},
      {"success with a code", {201, R"({"code":"queued"})"}, "", 1, true, "queued", 201, false},
      {"typed success", {200, accepted}, "AcknowledgementDto", 1, true, "ok", 200, false},
      {"success of another type",
       {200, "{}"},
       "AcknowledgementDto",
       1,
       false,
       "invalid_response",
       200,
       false},
      {"empty", {200, ""}, "", 1, false, "invalid_response", 200, false},
      {"page of a proxy", {502, "<html>"}, "", 1, false, "invalid_response", 502, false},
      {"list", {200, "[]"}, "", 1, false, "invalid_response", 200, false},
      {"list of a broken backend", {500, "[]"}, "", 3, false, "unavailable", 0, true},
      {"refusal", {409, R"({"code":"conflict"})"}, "AcknowledgementDto", 1, false, "conflict", 409, false},
      {"refusal without a code", {404, "{}"}, "", 1, false, "ok", 404, false},
      {"overload", {429, R"({"code":"rate_limited"})"}, "", 3, false, "unavailable", 0, true},
      {"feedback limit",
       {429, R"({"code":"feedback_rate_limited"})"},
       "",
       1,
       false,
       "feedback_rate_limited",
       429,
       true},
      {"hangs up", {0, ""}, "", 3, false, "unavailable", 0, true},
      {"too long",
       {200, "{\"a\":\"" + std::string(65536, 'x') + "\"}"},
       "",
       3,
       false,
       "unavailable",
       0,
       true},
      {"redirect", {302, "{}"}, "", 1, false, "ok", 302, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    calls.clear();
    otherwise = [&](const HttpCall&) { return c.answer; };
    const ApiResponse response = ask({.path = "/v1/thing", .method = "POST", .response_record = c.record});
    EXPECT_EQ(response.ok, c.ok);
    EXPECT_EQ(response.code, c.code);
    EXPECT_EQ(response.status, c.status);
    EXPECT_EQ(response.retryable, c.retryable);
    // A connection that was kept open may be used in vain before.
    const std::size_t vain = c.answer.status == 0 && calls.size() > 3 ? 1 : 0;
    EXPECT_EQ(calls.size(), static_cast<std::size_t>(c.attempts) + vain);
    std::set<std::string> keys;
    for (const HttpCall& call : calls) keys.insert(call.headers.at("idempotency-key"));
    EXPECT_EQ(keys.size(), 1u) << "all attempts are one request";
  }
}

TEST_F(ApiClient, SendsWhatTheContractsSay) {
  ask({.path = "/v1/profile"});
  EXPECT_EQ(calls[0].method, "GET");
  EXPECT_FALSE(calls[0].headers.contains("idempotency-key"));

  ask({.path = "/v1/queue/x", .method = "DELETE", .request_key = "k"});
  EXPECT_EQ(calls[1].method, "DELETE");
  EXPECT_EQ(calls[1].body, "{}");
  EXPECT_EQ(calls[1].headers.at("idempotency-key"), "k");

  ask({.path = "/v1/account/name",
       .method = "POST",
       .body = {{"name", "Ace"}},
       .request_record = "NameRequest"});
  EXPECT_EQ(calls[2].body, R"({"name":"Ace"})");

  EXPECT_EQ(
      ask({.path = "/x", .method = "POST", .body = {{"nme", "Ace"}}, .request_record = "NameRequest"}).code,
      "invalid_request");
  for (const char* path : {"v1/x", "//evil.example/x", "/v1/x?next=https://evil.example", ""}) {
    EXPECT_EQ(ask({.path = path}).code, "invalid_request");
  }
  EXPECT_EQ(calls.size(), 3u);
}

TEST_F(ApiClient, MarksRequestsOnlyForAPlayerWhoAgreed) {
  const auto marked = [&](const std::string& server_token = "") {
    ask({.path = "/v1/x", .server_token = server_token});
    return calls.back().headers.contains("x-zrv-optional-measurement");
  };
  sign_in();
  EXPECT_FALSE(marked());
  api.optional_measurement_permission = [](const std::string& player) { return player == PLAYER; };
  EXPECT_TRUE(marked());
  EXPECT_FALSE(marked("server"));
  EXPECT_EQ(calls.back().headers.at("authorization"), "Bearer server");
  api.bind_identity("");
  EXPECT_FALSE(marked());
}

TEST_F(ApiClient, RefreshesOnceForAllThatWait) {
  sign_in();
  demand_token("new");
  std::vector<std::string> events;
  const Connection checkpoint =
      api.refresh_checkpoint.connect([&](const std::string&) { events.push_back("key"); });
  const Connection updated = api.session_updated.connect([&](const Json&) { events.push_back("session"); });
  Task<ApiResponse> first = api.send_request({.path = "/v1/a"});
  Task<ApiResponse> second = api.send_request({.path = "/v1/b"});
  EXPECT_TRUE(finish(std::move(first)).ok);
  EXPECT_TRUE(finish(std::move(second)).ok);
  EXPECT_EQ(count("/v1/auth/refresh"), 1);
  EXPECT_EQ(events, (std::vector<std::string>{"key", "session"}));
  EXPECT_EQ(api.refresh_token(), "r2");
  EXPECT_EQ(api.refresh_request_key(), "");
}

TEST_F(ApiClient, ARefreshOutlivesTheCallThatNeededIt) {
  sign_in();
  demand_token("new");
  {
    Task<ApiResponse> given_up = api.send_request({.path = "/v1/a"});
    ASSERT_TRUE(run_until([&] { return !api.refresh_request_key().empty(); }));
  }
  EXPECT_TRUE(ask({.path = "/v1/b"}).ok);
  EXPECT_EQ(count("/v1/auth/refresh"), 1);
}

TEST_F(ApiClient, ARefusedRefreshEndsTheSessionAndAFailedOneDoesNot) {
  sign_in();
  int revoked = 0;
  const Connection counts = api.session_revoked.connect([&] { ++revoked; });
  HttpAnswer refresh{0, ""};
  otherwise = [&](const HttpCall& call) {
    return call.path == "/v1/auth/refresh" ? refresh : HttpAnswer{401, "{}"};
  };
  EXPECT_EQ(ask({.path = "/v1/a"}).code, "unauthenticated");
  const std::string key = api.refresh_request_key();
  EXPECT_NE(key, "");
  EXPECT_EQ(api.refresh_token(), "r1");
  EXPECT_EQ(revoked, 0);

  refresh = {403, "{}"};
  EXPECT_EQ(ask({.path = "/v1/a"}).code, "unauthenticated");
  EXPECT_EQ(calls.back().headers.at("idempotency-key"), key) << "the backend may have answered the first";
  EXPECT_EQ(api.access_token() + api.refresh_token() + api.refresh_request_key(), "");
  EXPECT_EQ(revoked, 1);

  EXPECT_EQ(ask({.path = "/v1/auth/guest", .method = "POST"}).status, 401) << "no refresh for a sign-in";
}

TEST_F(ApiClient, NoRefreshUntilItsKeyIsStored) {
  sign_in();
  demand_token("new");
  api.refresh_checkpoint_required = true;
  EXPECT_EQ(ask({.path = "/v1/a"}).code, "unauthenticated");
  api.refresh_checkpoint_guard = [](const std::string&) { return false; };
  EXPECT_EQ(ask({.path = "/v1/a"}).code, "unauthenticated");
  EXPECT_EQ(count("/v1/auth/refresh"), 0);
  api.refresh_checkpoint_guard = [&](const std::string& key) { return key == api.refresh_request_key(); };
  EXPECT_TRUE(ask({.path = "/v1/a"}).ok);
}

TEST_F(ApiClient, ACallGoesOnWithTheSessionThatCameMeanwhile) {
  sign_in();
  demand_token("new");
  Task<ApiResponse> waiting = api.send_request({.path = "/v1/a"});
  ASSERT_TRUE(run_until([&] { return !api.refresh_request_key().empty(); }));
  api.adopt_session(session_of(PLAYER, "new", "by mail"));
  EXPECT_TRUE(finish(std::move(waiting)).ok);
  EXPECT_EQ(api.refresh_token(), "by mail");
}

// The key of the last player's unfinished refresh would bring back that player's session.
TEST_F(ApiClient, SessionsNeverMix) {
  sign_in();
  otherwise = [](const HttpCall& call) {
    return HttpAnswer{call.path == "/v1/auth/refresh" ? 0 : 401, "{}"};
  };
  ask({.path = "/v1/a"});
  EXPECT_NE(api.refresh_request_key(), "");
  api.adopt_session(session_of(OTHER_PLAYER, "a", "r"));
  EXPECT_EQ(api.refresh_request_key(), "");

  api.configure(address() + "/");
  EXPECT_EQ(api.access_token(), "a") << "the same backend";
  answers = {{503, "{}"}};
  Task<ApiResponse> waiting = api.send_request({.path = "/v1/a"});
  ASSERT_TRUE(run_until([&] { return answers.empty(); }));
  api.configure("http://localhost:1");
  EXPECT_EQ(api.access_token() + api.refresh_token(), "");
  EXPECT_EQ(finish(std::move(waiting)).code, "cancelled");
}

TEST_F(ApiClient, CallsOfTheLastPlayerAreGivenUpAtOnce) {
  sign_in();
  const char* where[] = {"in flight", "between attempts"};
  for (const char* name : where) {
    SCOPED_TRACE(name);
    api.bind_identity(PLAYER);
    answers = {{503, "{}"}};
    Task<ApiResponse> task = api.send_request({.path = "/v1/a"});
    if (name == where[1]) {
      ASSERT_TRUE(run_until([&] { return answers.empty(); }));
      turn();
    }
    EXPECT_FALSE(api.bind_identity("no id"));
    EXPECT_FALSE(task.done());
    EXPECT_TRUE(api.bind_identity(OTHER_PLAYER));
    if (name == where[1]) turn();
    ASSERT_TRUE(task.done());
    EXPECT_EQ(task.take().code, "cancelled");
  }
}

TEST_F(ApiClient, GuardsAreAskedBeforeAndAfter) {
  const auto optional = [&](ZrvApiClient::Guard guard) {
    return finish(api.send_optional_request({.path = "/v1/x"}, std::move(guard))).code;
  };
  EXPECT_EQ(optional({}), "cancelled");
  EXPECT_EQ(optional([] { return false; }), "cancelled");
  EXPECT_EQ(calls.size(), 0u);
  EXPECT_EQ(optional([&] { return calls.empty(); }), "cancelled") << "withdrawn while it was sent";
  EXPECT_EQ(optional([] { return true; }), "ok");
}

TEST_F(ApiClient, AHeartbeatMayMendItsBody) {
  answers = {{409, R"({"code":"conflict"})"}};
  const auto mend = [](const std::string&, const std::string&, Json& body, const ApiResponse& refusal) {
    body["state"] = "running";
    return refusal.code == "conflict";
  };
  ApiRequest beat{.path = "/beat", .body = {{"state", "idle"}}, .request_key = "k", .server_token = "t"};
  EXPECT_TRUE(finish(api.send_heartbeat_request(beat, mend, [] { return true; })).ok);
  ASSERT_EQ(calls.size(), 2u);
  EXPECT_EQ(calls[1].body, R"({"state":"running"})");
  EXPECT_EQ(calls[1].headers.at("idempotency-key"), "k");
}

TEST_F(ApiClient, TrustsOnlyTheAuthorityThatItWasGiven) {
  const Certificate authority = make_authority("zorvane test");
  const struct {
    const char* name;
    std::string trust;
    const char* certified;
    const char* code;
    int first_day = -1;
    bool wrong_date = false;
  } cases[] = {{"its own", authority.certificate, "DNS:localhost,IP:127.0.0.1", "ok"},
               {"another name", authority.certificate, "DNS:play.example", "unavailable"},
               {"a foreign one", make_authority("somebody else").certificate, "IP:127.0.0.1", "unavailable"},
               {"the platform's", "", "IP:127.0.0.1", "unavailable"},
               {"one that has ended", authority.certificate, "IP:127.0.0.1", "unavailable", -40, true},
               {"one of tomorrow", authority.certificate, "IP:127.0.0.1", "unavailable", 1, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const Certificate identity = issue_certificate(authority, c.certified, c.first_day);
    HttpServer secure(
        0, [](const HttpCall&) { return HttpAnswer{200, "{}"}; }, identity.certificate, identity.key);
    ASSERT_TRUE(secure.running());
    api.trusted_ca = c.trust;
    ASSERT_TRUE(api.configure("https://127.0.0.1:" + std::to_string(secure.port())));
    Task<ApiResponse> task = api.send_request({.path = "/"});
    ASSERT_TRUE(run_until([&] {
      secure.poll(1);
      return task.done();
    }));
    const ApiResponse response = task.take();
    EXPECT_EQ(response.code, c.code);
    EXPECT_EQ(response.wrong_date, c.wrong_date);
  }
}

struct DemoClient : ApiTest {
  DemoClient() : ApiTest({.debug = true, .brox_demo = true}) {
    otherwise = [this](const HttpCall& call) -> HttpAnswer {
      if (call.path == "/v1/client-policy") return {200, to_text(policy)};
      return {200, to_text(profile)};
    };
  }
  Json policy{{"edition", "demo"}, {"earned_only", true}, {"ranked", false}};
  Json profile{{"player_id", PLAYER},
               {"inventory", Json::object()},
               {"earned_inventory", Json::object()},
               {"heroes", {{"owned", Json::array()}, {"earned", Json::array()}}}};
};

TEST_F(DemoClient, ProvesThePolicyFirstAndOnlyOnce) {
  EXPECT_TRUE(ask({.path = "/v1/config"}).ok);
  EXPECT_EQ(calls.size(), 1u);
  EXPECT_TRUE(ask({.path = "/v1/profile"}).ok);
  EXPECT_TRUE(ask({.path = "/v1/profile"}).ok);
  EXPECT_EQ(calls.size(), 4u);
  api.configure(address());
  policy["ranked"] = true;
  EXPECT_EQ(ask({.path = "/v1/profile"}).code, "demo_policy_mismatch");
  EXPECT_EQ(ask({.path = "/v1/reports", .method = "POST"}).code, "demo_restricted");
  EXPECT_EQ(ask({.path = "/v1/config", .server_token = "t"}).code, "demo_restricted");
}

TEST_F(DemoClient, RefusesProfilesThatWereBoughtOrBelongToOthers) {
  api.bind_identity(PLAYER);
  EXPECT_TRUE(ask({.path = "/v1/profile"}).ok);
  profile["gold"] = 0;
  EXPECT_EQ(ask({.path = "/v1/profile"}).code, "invalid_response");
  profile.erase("gold");
  profile["player_id"] = OTHER_PLAYER;
  EXPECT_EQ(ask({.path = "/v1/profile"}).code, "invalid_response");
}

}  // namespace
}  // namespace zrv
