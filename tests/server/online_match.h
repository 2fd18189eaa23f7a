// Dedicated servers, the real backend and players on loopback, in the test's own time.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "backend/http_server.h"
#include "base/files.h"
#include "base/log.h"
#include "net/messages.h"
#include "server/server.h"
#include "tests/backend/local_backend.h"
#include "tests/net/wire.h"

namespace zrv {

// A player with an account and a connection.
struct WirePlayer : End {
  WirePlayer(const Clock& clock, Caller player) : End(clock), account(std::move(player)) {}

  std::vector<Json> all(MessageKind kind) const {
    std::vector<Json> found;
    for (const Json& message : messages)
      if (messages::kind(message) == kind) found.push_back(message);
    return found;
  }
  int actor_id() const {
    const auto answers = all(MessageKind::admitted);
    return answers.empty() ? 0 : answers.back()["actor_id"].get<int>();
  }
  std::string refusal() const {
    const auto answers = all(MessageKind::rejected);
    return answers.empty() ? "" : answers.back()["code"].get<std::string>();
  }

  Caller account;
  std::string allocation_id;
  PeerId server = 0;
};

struct OnlineMatch : testing::Test, LocalBackend {
  OnlineMatch() {
    clock.set_unix_seconds(1'800'000'000);
    backend.options.search_ms = 0;
    EXPECT_TRUE(write_file(folder / "key", identities().server.key));
    EXPECT_TRUE(write_file(folder / "certificate", identities().server.certificate));
    EXPECT_TRUE(write_file(folder / "token", std::string(SERVER_TOKEN) + "\n"));
  }
  ~OnlineMatch() override { std::filesystem::remove_all(folder); }

  ServerConfig pooled() const {
    return {.content_hash = contracts().build_identity_hash(),
            .api_url = "http://127.0.0.1:" + std::to_string(line.port()),
            .server_id = "dev-1",
            .server_token_path = folder / "token",
            .key_path = folder / "key",
            .certificate_path = folder / "certificate",
            .pooled = true,
            .port = 0,
            .hostname = "localhost",
            .outbox_path = folder / "outbox"};
  }
  std::unique_ptr<ZrvServer> launch(const ServerConfig& config) {
    auto launched = std::make_unique<ZrvServer>(
        ServerServices{loop, contracts(), content(), {.debug = true}, folder / "artifacts"});
    EXPECT_TRUE(launched->start(config));
    return launched;
  }
  // As after the end of the old process.
  void start(const ServerConfig& config) {
    server.reset();
    server = launch(config);
    retired = server->retired.connect([this] { ++retirements; });
  }

  void turn(std::int64_t ms = 33) {
    clock.advance_ms(ms);
    loop.turn();
    line.poll();
    for (const auto& player : players) player->network.poll();
  }
  bool run_until(const std::function<bool()>& done, int turns = 3000) {
    for (int i = 0; i < turns && !done(); ++i) turn();
    return done();
  }
  void run_ms(std::int64_t ms) {
    for (const std::int64_t end = clock.ms() + ms; clock.ms() < end;) turn();
  }

  WirePlayer& arrive() { return *players.emplace_back(std::make_unique<WirePlayer>(clock, player())); }
  void queue(WirePlayer& player, const Json& wishes = Json::object()) {
    Json request{{"region", "beta"}, {"input_type", "Touch"}};
    request.update(wishes);
    player.allocation_id = player.account.post("/v1/queue", request)["allocation_id"];
  }
  Answer allocation(const WirePlayer& player) {
    return player.account.get("/v1/allocations/" + player.allocation_id);
  }
  std::string match_of(const WirePlayer& player) {
    return read_text(allocation(player)["match_id"]).value_or("");
  }
  std::string ticket(const WirePlayer& player) {
    return player.account.post("/v1/matches/" + match_of(player) + "/admission")["ticket"];
  }
  // Connects and shows the ticket.
  void join(WirePlayer& player, const std::string& ticket) {
    player.messages.clear();
    player.network.close();
    player.server = player.network.connect_secure("127.0.0.1", server->port(), "localhost",
                                                  identities().authority.certificate);
    EXPECT_TRUE(run_until([&] { return player.network.peer_ready(player.server); }));
    EXPECT_TRUE(player.network.send(player.server,
                                    messages::admission({ticket, 1, contracts().build_identity_hash()})));
  }
  // Everybody queues for one match and enters it.
  void enter_match(int count, const Json& wishes = Json::object()) {
    backend.options.search_ms = 1000;
    for (int i = 0; i < count; ++i) queue(arrive(), wishes);
    EXPECT_TRUE(run_until([&] { return allocation(*players[0])["status"] == "ready"; }));
    for (const auto& player : players) join(*player, ticket(*player));
    EXPECT_TRUE(run_until([&] {
      return std::ranges::all_of(players, [](const auto& player) { return player->actor_id() > 0; });
    }));
  }
  ZrvActor& fighter(const WirePlayer& player) { return *server->world().get_actor(player.actor_id()); }

  // Skips the match up to its last moment.
  void end_match() {
    EXPECT_TRUE(run_until([&] { return server->world().phase == Phase::active; }));
    server->world().active_ticks = 20000;
    for (const auto& actor : server->world().actors) actor->participated_ticks = 9000;
    turn(34);
    EXPECT_EQ(server->world().phase, Phase::finishing);
  }
  Answer result(const WirePlayer& player) {
    return player.account.get("/v1/matches/" + match_of(player) + "/result");
  }
  int count(const std::string& part) const {
    return static_cast<int>(std::ranges::count_if(
        calls, [&](const HttpCall& call) { return call.path.find(part) != std::string::npos; }));
  }

  HttpAnswer pass(const HttpCall& call) {
    calls.push_back(call);
    return answer(call);
  }

  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("zrv_server_" + make_uuid());
  MainLoop loop{clock};
  // The line to the backend, for tests that spoil it.
  std::function<HttpAnswer(const HttpCall&)> answer = [this](const HttpCall& call) {
    return backend.handle(call);
  };
  std::vector<HttpCall> calls;
  HttpServer line{0, [this](const HttpCall& call) { return pass(call); }};
  LogCapture log;
  int retirements = 0;
  std::unique_ptr<ZrvServer> server;
  Connection retired;
  std::vector<std::unique_ptr<WirePlayer>> players;
};

}  // namespace zrv
