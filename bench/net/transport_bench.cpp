// What a server spends on its connections: one second of a match with eight players.
#include <benchmark/benchmark.h>

#include <chrono>
#include <memory>
#include <string>
#include <vector>

#include "base/json.h"
#include "net/messages.h"
#include "sim/rules/command.h"
#include "tools/local/certificates.h"

namespace zrv {
namespace {

constexpr int PLAYERS = 8;
constexpr int TICKS = 30;
// Only the filler; the JSON around it comes on top.
constexpr std::size_t SNAPSHOT_BYTES = 5000;

// A server and eight clients in one process, joined over loopback but with a clock that is moved
// by hand. The constructor returns once the server has reported as many peers as there are
// clients, so connecting is over before any timing begins.
struct Table {
  Table() {
    clock.advance_ms(1000);
    const Certificate authority = make_authority("bench");
    const Certificate identity = issue_certificate(authority, "DNS:localhost");
    (void)server.listen(0, identity.key, identity.certificate);
    for (int i = 0; i < PLAYERS; ++i) {
      clients.push_back(std::make_unique<ZrvNetwork>(clock));
      seats.push_back(
          clients.back()->connect_secure("127.0.0.1", server.port(), "localhost", authority.certificate));
      // One after the other: a busy server lets some repeat their greeting, which takes a second of real
      // time.
      while (peers.size() < clients.size()) {
        clock.advance_ms(1);
        server.poll();
        poll_clients();
      }
    }
  }
  void poll_clients() {
    for (const auto& client : clients) client->poll();
  }

  ManualClock clock;
  ZrvNetwork server{clock};
  std::vector<std::unique_ptr<ZrvNetwork>> clients;
  std::vector<PeerId> seats;
  std::vector<PeerId> peers;
  // Hooked up as a member, so it is in place before the constructor's body starts to listen; being
  // last, it is destroyed first, ahead of the server and of the list it fills.
  Connection joins = server.connected.connect([this](PeerId peer) { peers.push_back(peer); });
};

// Only the server's part counts: polling twice a tick, reading commands, sending snapshots and events.
void server_second_with_8_players(benchmark::State& state) {
  Table table;
  const Packet snapshot{.text = R"({"kind":"snapshot","fill":")" + std::string(SNAPSHOT_BYTES, '7') + "\"}",
                        .snapshot = true,
                        .reliable = false};
  const Packet events{.text = R"({"kind":"events","events":[")" + std::string(400, '7') + "\"]}",
                      .channel = 1};
  for (auto _ : state) {
    std::chrono::steady_clock::duration spent{};
    const auto serve = [&](auto&& work) {
      const auto begin = std::chrono::steady_clock::now();
      work();
      spent += std::chrono::steady_clock::now() - begin;
    };
    for (int tick = 0; tick < TICKS; ++tick) {
      for (int i = 0; i < PLAYERS; ++i) {
        (void)table.clients[i]->send(table.seats[i], messages::command(ZrvRules::command(tick, tick)));
      }
      table.poll_clients();
      serve([&] {
        table.server.poll();
        for (const PeerId peer : table.peers) {
          // Ticks 0, 3, 6 and so on bring no snapshot: 20 of the 30 ticks do, which makes 160
          // snapshots a round for eight peers, beside 240 packets of events.
          if (tick % 3 != 0) (void)table.server.send(peer, snapshot);
          (void)table.server.send(peer, events);
        }
        table.server.poll();
      });
      table.clock.advance_ms(33);
    }
    // The benchmark reports this sum instead of the time of the whole loop, as it is registered
    // with UseManualTime.
    state.SetIterationTime(std::chrono::duration<double>(spent).count());
  }
}
BENCHMARK(server_second_with_8_players)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
