// A game server that lets everybody in at once, and a client at the far end of a line that the test can
// spoil. Time goes as the test says.
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/json.h"
#include "base/main_loop.h"
#include "client/link/online_client.h"
#include "net/messages.h"
#include "sim/match/match.h"
#include "sim/wire/contracts.h"
#include "tests/net/wire.h"
#include "tests/sim/shipped_content.h"
#include "tools/local/udp_relay.h"

namespace zrv {

inline const ZrvContracts& contracts() {
  static const ZrvContracts made(shipped_resources());
  return made;
}

// A match with the same order of things as on the dedicated server.
class ScriptedServer {
 public:
  static constexpr const char* MATCH_ID = "6f1c2a34-9b1d-4c55-8e21-0d3a7b9c1e02";

  explicit ScriptedServer(const Clock& clock) : network(clock), loop(clock) {
    EXPECT_TRUE(network.listen(0, identities().server.key, identities().server.certificate));
    world.match_id = MATCH_ID;
    world.next_actor_id = 9;
    connections_.push_back(loop.tick.connect([this] { tick(); }));
    connections_.push_back(loop.frame.connect([this](double) { network.poll(); }));
    connections_.push_back(
        network.received.connect([this](PeerId peer, const Json& message) { receive(peer, message); }));
    connections_.push_back(
        world.confirmed_event.connect([this](const ConfirmedEvent& event) { events_.push_back(event); }));
    connections_.push_back(world.finished.connect(
        [this](const MatchResult&) { tell(messages::snapshot(world.snapshot(last_snapshot_), true)); }));
  }

  // The player's fighter; null before the first admission.
  ZrvActor* fighter() const { return world.get_actor(1); }
  void tell(const Packet& packet) {
    for (const PeerId peer : players_) (void)network.send(peer, packet);
  }
  void tell(const Json& message, int channel = 1) { tell({.text = to_text(message), .channel = channel}); }

  ZrvNetwork network;
  MainLoop loop;
  ZrvMatch world{shipped_content(), {.mode = Mode::turf, .server = true}};
  // In place of a welcome, when set.
  std::function<void(PeerId)> admit;
  bool silent = false;    // sends no snapshots
  bool timeless = false;  // answers no clock pings
  bool hangs = false;     // does nothing at all
  std::vector<Json> admissions;

 private:
  void receive(PeerId peer, const Json& message) {
    const auto kind = messages::kind(message);
    if (kind == MessageKind::admission) {
      admissions.push_back(message);
      players_ = {peer};
      if (admit) return admit(peer);
      if (!fighter()) world.spawn("0b1f6f0e-2c7e-4f0a-9a6d-5d3c1f6f7a11", Team::red, false, 1);
      fighter()->last_sequence = fighter()->last_received_sequence = -1;
      tell(messages::admitted({1, MATCH_ID}));
    } else if (kind == MessageKind::clock_ping) {
      if (!timeless) tell(messages::clock_pong({*messages::parse_clock_ping(message), MATCH_ID, world.tick}));
    } else if (kind == MessageKind::command) {
      const auto command = ZrvRules::parse_command(field(message, "command"));
      ASSERT_TRUE(command);
      world.submit(1, *command);
    }
  }

  void tick() {
    if (!fighter()) return;
    world.step();
    if (!events_.empty()) tell(messages::take_events(events_));
    if (++ticks_ % 3 == 1 || silent) return;
    tell(messages::snapshot(world.snapshot(last_snapshot_)));
    last_snapshot_ = world.tick;
  }

  std::vector<PeerId> players_;
  std::deque<ConfirmedEvent> events_;
  int ticks_ = 0;
  int last_snapshot_ = 0;
  std::vector<Connection> connections_;
};

class LinkTest : public testing::Test {
 protected:
  explicit LinkTest(std::uint64_t seed = 7) : relay(server.network.port(), clock, seed) {
    clock.advance_ms(1000);
    next_frame_us_ = next_server_us_ = start_us_ = clock.us();
    connections.push_back(client.admitted.connect([this](const std::string& id) { admitted.push_back(id); }));
    connections.push_back(
        client.failed.connect([this](const std::string& code) { failures.push_back(code); }));
  }

  Allocation allocation() const {
    return {.status = AllocationStatus::ready,
            .match_id = ScriptedServer::MATCH_ID,
            .endpoint = Endpoint{"localhost", relay.port(), 1, contracts().build_identity_hash()}};
  }
  Result<> connect() {
    return client.connect_match(allocation(), {ScriptedServer::MATCH_ID, "ticket"},
                                identities().authority.certificate);
  }
  // Up to the first snapshot.
  void join() {
    EXPECT_TRUE(connect());
    EXPECT_TRUE(run_until([&] { return !admitted.empty() && client.last_snapshot_ms() > 0; }));
  }

  // Four milliseconds, in which both ends turn as often as they do in earnest.
  void turn(bool client_is_busy = false) {
    const std::int64_t end_us = clock.us() + TURN_US;
    for (;;) {
      const bool client_turns = !client_is_busy && next_frame_us_ <= next_server_us_;
      const std::int64_t next_us = client_turns ? next_frame_us_ : next_server_us_;
      if (next_us >= end_us) break;
      pass_time(next_us);
      if (client_turns) {
        loop.turn();
        next_frame_us_ =
            clock.us() + 1'000'000 / frame_rate + random_.whole(-frame_jitter_us, frame_jitter_us);
      } else {
        if (!server.hangs) server.loop.turn();
        next_server_us_ = start_us_ + (++server_turns_ * 1'000'000 + 59) / 60;
      }
    }
    pass_time(end_us);
  }
  void run_ms(int ms) {
    for (int i = 0; i < ms / 4; ++i) turn();
  }
  // In which the client does nothing.
  void run_busy_ms(int ms) {
    for (int i = 0; i < ms / 4; ++i) turn(true);
  }
  bool run_until(const std::function<bool()>& done, int ms = 12000) {
    for (int i = 0; i < ms / 4 && !done(); ++i) turn();
    return done();
  }

  int frame_rate = 60;
  int frame_jitter_us = 0;
  bool held_up = false;  // what travels waits on the line
  ManualClock clock;
  ScriptedServer server{clock};
  UdpRelay relay;
  MainLoop loop{clock};
  ZrvOnlineClient client{{loop, contracts(), shipped_content(), {.debug = true}}};
  std::vector<std::string> admitted;
  std::vector<std::string> failures;
  std::vector<Connection> connections;

 private:
  static constexpr std::int64_t TURN_US = 4000;

  void pass_time(std::int64_t until_us) {
    clock.advance_us(std::max<std::int64_t>(0, until_us - clock.us()));
    if (!held_up) relay.poll();
  }

  Random random_{1};
  std::int64_t next_frame_us_ = 0;
  std::int64_t next_server_us_ = 0;
  std::int64_t start_us_ = 0;
  std::int64_t server_turns_ = 0;
};

}  // namespace zrv
