#include "tests/server/online_match.h"

namespace zrv {
namespace {

struct Lease : OnlineMatch {
  bool registered() {
    return run_until([&] { return count("/heartbeat") > 0; });
  }
  std::string reason() {
    for (const std::string& told : log.diagnostics()) {
      const Json record = parse_json(told).value();
      if (record.contains("server_lease_retired")) return record["reason"];
    }
    return "";
  }
  HttpAnswer refuse_heartbeats(const HttpCall& call, const HttpAnswer& refusal) {
    return call.path.ends_with("/heartbeat") ? refusal : backend.handle(call);
  }
};

TEST_F(Lease, ASilentBackendEndsTheServerAfterFifteenSeconds) {
  start(pooled());
  enter_match(1);
  const std::int64_t since = clock.ms();
  answer = [](const HttpCall&) { return HttpAnswer{0, ""}; };
  EXPECT_TRUE(run_until([&] { return retirements > 0; }));
  EXPECT_EQ(reason(), "heartbeat_lease_expired");
  EXPECT_GT(clock.ms() - since, 9000);
  EXPECT_LT(clock.ms() - since, 16000);
  EXPECT_TRUE(run_until([&] { return !players[0]->lost.empty(); })) << "nobody plays on without a result";
  const std::size_t asked = calls.size();
  run_ms(10000);
  EXPECT_EQ(calls.size(), asked);
  EXPECT_EQ(retirements, 1);
}

TEST_F(Lease, OneLostHeartbeatDoesNoHarm) {
  start(pooled());
  EXPECT_TRUE(registered());
  int lost = 3;  // as often as it is tried
  answer = [&](const HttpCall& call) {
    const bool lose = call.path.ends_with("/heartbeat") && lost-- > 0;
    return lose ? HttpAnswer{503, R"({"code":"busy"})"} : backend.handle(call);
  };
  run_ms(40000);
  EXPECT_LT(lost, 0);
  EXPECT_EQ(retirements, 0);
}

// It goes at the worst moment, shortly before the next heartbeat.
TEST_F(Lease, LastsWhileTheBackendIsAwayForNineSeconds) {
  start(pooled());
  enter_match(1);
  const int beats = count("/heartbeat");
  EXPECT_TRUE(run_until([&] { return count("/heartbeat") > beats; }));
  run_ms(4500);
  answer = [](const HttpCall&) { return HttpAnswer{0, ""}; };
  run_ms(9200);
  answer = [&](const HttpCall& call) { return backend.handle(call); };
  run_ms(20000);
  EXPECT_EQ(retirements, 0);
  EXPECT_TRUE(players[0]->lost.empty());
}

TEST_F(Lease, EndsAtOnceWhenTheBackendTakesItBack) {
  start(pooled());
  EXPECT_TRUE(registered());
  answer = [&](const HttpCall& call) { return refuse_heartbeats(call, {403, R"({"code":"forbidden"})"}); };
  EXPECT_TRUE(run_until([&] { return retirements > 0; }, 200));
  EXPECT_EQ(reason(), "lease_forbidden");
}

TEST_F(Lease, AFailedRegistrationIsRepeatedWithItsKey) {
  answer = [](const HttpCall&) { return HttpAnswer{500, "{}"}; };
  start(pooled());
  run_ms(12000);
  const std::string key = calls.front().headers.at("idempotency-key");
  answer = [&](const HttpCall& call) { return backend.handle(call); };
  EXPECT_TRUE(registered());
  for (const HttpCall& call : calls) {
    if (call.path.ends_with("/register")) {
      EXPECT_EQ(call.headers.at("idempotency-key"), key);
    }
  }
}

TEST_F(Lease, AnExpiredOrForeignLeaseIsNone) {
  const struct {
    const char* name;
    const char* lease;
  } cases[] = {
      {"expired",
       R"({"server_id":"dev-1","lease_id":"0f8fad5b-d9cb-469f-a165-70867728950e","expires_at":"2020-01-01T00:00:00Z"})"},
      {"another server's",
       R"({"server_id":"dev-2","lease_id":"0f8fad5b-d9cb-469f-a165-70867728950e","expires_at":"2090-01-01T00:00:00Z"})"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    retirements = 0;
    answer = [&](const HttpCall&) { return HttpAnswer{200, c.lease}; };
    start(pooled());
    EXPECT_TRUE(run_until([&] { return retirements > 0; }, 200));
    EXPECT_EQ(reason(), "invalid_registration_lease");
  }
}

// The backend assigns the match while an "idle" heartbeat is on its way.
TEST_F(Lease, AHeartbeatThatTheAssignmentOvertookIsMended) {
  start(pooled());
  EXPECT_TRUE(registered());
  run_ms(1000);
  std::vector<std::string> states;
  answer = [&](const HttpCall& call) {
    if (call.path.ends_with("/heartbeat")) {
      states.push_back(parse_json(call.body).value()["state"]);
      if (states.size() == 1) {
        // The server learns of its match before it hears the refusal.
        queue(arrive());
        return HttpAnswer{503, R"({"code":"busy"})"};
      }
    }
    return backend.handle(call);
  };
  EXPECT_TRUE(run_until([&] { return states.size() >= 3; }));
  EXPECT_EQ(states.front(), "idle");
  EXPECT_EQ(states[2], "running");
  EXPECT_EQ(retirements, 0);
}

}  // namespace
}  // namespace zrv
