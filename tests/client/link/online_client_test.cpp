#include "client/link/online_client.h"

#include "base/log.h"
#include "tests/client/link/scripted_server.h"

namespace zrv {
namespace {

constexpr const char* OTHER_MATCH = "11111111-2222-4333-8444-555555555555";

TEST_F(LinkTest, ConnectsOnlyToAServerForThisMatchAndBuild) {
  const struct {
    const char* name;
    std::function<void(Allocation&)> spoil;
    const char* code;
  } cases[] = {
      {"other match", [](Allocation& a) { a.match_id = OTHER_MATCH; }, "invalid_data"},
      {"no endpoint", [](Allocation& a) { a.endpoint.reset(); }, "invalid_data"},
      {"newer protocol", [](Allocation& a) { a.endpoint->protocol_version = 2; }, "version_mismatch"},
      {"other content", [](Allocation& a) { a.endpoint->content_hash[0] ^= 1; }, "version_mismatch"},
      {"no such host", [](Allocation& a) { a.endpoint->hostname = "zorvane.invalid"; }, "cannot_resolve"},
      {"no such port", [](Allocation& a) { a.endpoint->port = 0; }, "cannot_connect"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Allocation spoiled = allocation();
    c.spoil(spoiled);
    EXPECT_EQ(client.connect_match(spoiled, {ScriptedServer::MATCH_ID, "ticket"}, "").code(), c.code);
    EXPECT_TRUE(client.closed());
  }
  EXPECT_TRUE(failures.empty());
}

TEST_F(LinkTest, ShowsItsTicketAndPlays) {
  join();
  EXPECT_EQ(server.admissions.at(0)["ticket"], "ticket");
  EXPECT_EQ(client.actor_id(), 1);
  Command command = ZrvRules::command(0, 5);
  command.yaw = server.fighter()->yaw;
  EXPECT_TRUE(client.send_command(command));
  EXPECT_LE(client.last_command().view_tick, client.latest_tick());
  run_ms(200);
  EXPECT_EQ(server.fighter()->last_sequence, 5);
  command.yaw = 3.2;
  command.sequence = 6;
  EXPECT_FALSE(client.send_command(command)) << "no server takes it";
  EXPECT_EQ(client.last_command().sequence, 5);
  run_ms(3000);
  EXPECT_EQ(admitted.size(), 1u);

  client.close();
  run_ms(1000);
  EXPECT_TRUE(failures.empty()) << "it was wanted";
  EXPECT_EQ(client.last_command(), Command()) << "the next match has ticks of its own";
  EXPECT_FALSE(client.send_command(command));
}

TEST_F(LinkTest, TellsWhyItHadToStop) {
  const struct {
    const char* name;
    std::function<void(ScriptedServer&)> spoil;
    const char* code;
  } cases[] = {
      {"refused", [](auto& s) { s.tell(messages::rejected("seat_conflict")); }, "seat_conflict"},
      {"refused without a word", [](auto& s) { s.tell(Json{{"kind", "rejected"}}); }, "forbidden"},
      {"another match", [](auto& s) { s.tell(messages::admitted({1, OTHER_MATCH})); }, "invalid_response"},
      {"nobody",
       [](auto& s) { s.tell(Json{{"kind", "admitted"}, {"match_id", s.MATCH_ID}, {"actor_id", 0}}); },
       "invalid_response"},
      {"junk for a snapshot", [](auto& s) { s.tell(Json{{"kind", "snapshot"}, {"tick", 1}}); },
       "invalid_response"},
      {"too many events",
       [](auto& s) { s.tell(Json{{"kind", "events"}, {"events", Json(Json::array_t(33, Json::object()))}}); },
       "invalid_response"},
      {"silence", [](auto& s) { s.silent = true; }, "unavailable"},
      {"gone", [](auto& s) { s.network.close(); }, "disconnected"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const LogCapture diagnostics;
    server.silent = false;
    admitted.clear();
    failures.clear();
    join();
    c.spoil(server);
    EXPECT_TRUE(run_until([&] { return !failures.empty(); }, 6000));
    EXPECT_EQ(failures, std::vector<std::string>{c.code});
    EXPECT_TRUE(client.closed());
    ASSERT_EQ(diagnostics.diagnostics().size(), 1u);
  }
}

TEST_F(LinkTest, WaitsTenSecondsToBeLetIn) {
  const LogCapture diagnostics;
  server.admit = [](PeerId) {};
  ASSERT_TRUE(connect());
  run_ms(9900);
  EXPECT_TRUE(failures.empty());
  run_ms(200);
  EXPECT_EQ(failures, std::vector<std::string>{"timeout"});
}

TEST_F(LinkTest, TellsItsTimingInABoundedNumberOfLines) {
  client.transport_diagnostics_enabled = true;
  const LogCapture log;
  join();
  EXPECT_FALSE(client.send_command(ZrvRules::command(0, -1)));
  run_ms(100000);
  EXPECT_EQ(log.diagnostics().size(), 95u);
  client.close();
  client.close();
  ASSERT_EQ(log.diagnostics().size(), 96u) << "the last one is kept for the end";
  const Json last = parse_json(log.diagnostics().back()).value();
  EXPECT_EQ(last["stage"], "close");
  EXPECT_EQ(last["rejections"]["invalid_command"], 1);
  EXPECT_GT(last["snapshots"], 1900);
  EXPECT_LT(last["max_poll_gap_ms"], 20);
}

// Nothing for a while: the fighter must not run on as if somebody heard him.
TEST_F(LinkTest, SendsNoCommandsIntoSilence) {
  join();
  std::vector<std::string_view> reasons;
  connections.push_back(client.command_attempted.connect(
      [&](const CommandAttempt& attempt) { reasons.push_back(attempt.reason); }));
  server.silent = true;
  run_ms(400);
  EXPECT_FALSE(client.send_command(ZrvRules::command(0, 1)));
  server.silent = false;
  run_ms(200);
  EXPECT_TRUE(client.send_command(ZrvRules::command(0, 2)));
  server.timeless = true;
  run_ms(400);
  EXPECT_FALSE(client.send_command(ZrvRules::command(0, 3)));
  EXPECT_EQ(reasons, (std::vector<std::string_view>{"snapshot_silence", "sent", "clock_window"}));
}

TEST_F(LinkTest, ThePlayerIsHeardAsSoonAsTheLineIsBack) {
  relay.conditions.delay_ms = 30;
  join();
  int sequence = 0;
  for (const int cut_ms : {900, 1300, 2500}) {
    run_ms(1000);
    relay.conditions.loss = 1.0;
    run_ms(cut_ms);
    relay.conditions.loss = 0.0;
    run_ms(300);
    EXPECT_TRUE(client.send_command(ZrvRules::command(0, ++sequence))) << cut_ms;
  }
}

// What is wrong in a batch ends the connection, but not the news before it. What comes again is no news.
TEST_F(LinkTest, EventsComeInOrderUpToTheWrongOne) {
  join();
  std::vector<std::string> kinds;
  connections.push_back(
      client.confirmed_event.connect([&](const ConfirmedEvent& event) { kinds.emplace_back(event.kind()); }));
  const auto event = [](const char* kind, Json details) {
    Json record{{"kind", kind}, {"event_id", "e"}, {"match_id", ScriptedServer::MATCH_ID}, {"tick", 5}};
    record.update(details);
    return record;
  };
  const Json fall = event("kill", {{"killer", 1}, {"victim", 2}, {"cause", "tickling"}, {"streak", 1}});
  const Json hurl = event("throw", {{"actor_id", 1}});
  const Json wrong = event("throw", {{"actor_id", 0}});
  const LogCapture diagnostics;
  server.tell(Json{{"kind", "events"}, {"events", Json::array({fall, hurl, hurl, wrong})}});
  EXPECT_TRUE(run_until([&] { return !failures.empty(); }));
  EXPECT_EQ(kinds, std::vector<std::string>{"throw"});
}

}  // namespace
}  // namespace zrv
