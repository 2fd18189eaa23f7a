#include "net/transport.h"

#include "tests/net/wire.h"
#include "tools/local/udp_relay.h"

namespace zrv {
namespace {

struct Transport : WireTest {
  Transport() {
    clients = {&client};
    peer = join(client);
    EXPECT_TRUE(run_until([&] { return !server.connected.empty() && !client.connected.empty(); }));
  }

  PeerId server_side() const { return server.connected.back(); }

  End client{clock};
  PeerId peer = 0;
};

// A message of exactly that many bytes.
Packet sized(std::size_t bytes, const std::string& kind = "events") {
  const std::string empty = to_text(Json{{"kind", kind}, {"fill", ""}});
  return {.text = to_text(Json{{"kind", kind}, {"fill", std::string(bytes - empty.size(), 'x')}}),
          .snapshot = kind == "snapshot"};
}

TEST_F(Transport, CarriesMessagesUpToTheirLimits) {
  EXPECT_EQ(client.connected, std::vector{peer});
  const struct {
    const char* name;
    bool from_server;
    const char* kind;
    std::size_t limit;
  } cases[] = {{"control from the server", true, "events", 4096},
               {"control from a client", false, "command", 4096},
               {"snapshot from the server", true, "snapshot", 16384},
               {"snapshot from a client", false, "snapshot", 4096}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    End& from = c.from_server ? server : client;
    End& to = c.from_server ? client : server;
    const PeerId target = c.from_server ? server_side() : peer;
    for (const bool reliable : {true, false}) {
      Packet packet = sized(c.limit, c.kind);
      packet.reliable = reliable;
      packet.channel = reliable ? 1 : 0;
      to.messages.clear();
      EXPECT_TRUE(from.network.send(target, packet));
      EXPECT_TRUE(run_until([&] { return !to.messages.empty(); }));
      EXPECT_EQ(to_text(to.messages.front()), packet.text);
    }
    EXPECT_EQ(from.network.send(target, sized(c.limit + 1, c.kind)).code(), "invalid_data");
  }
  EXPECT_TRUE(client.lost.empty() && server.lost.empty());
}

// They leave and arrive many datagrams at a time, but not all in one go.
TEST_F(Transport, ManyLongMessagesAtOnceArriveWhole) {
  Packet packet = sized(ZrvNetwork::SNAPSHOT_BYTES, "snapshot");
  packet.reliable = false;
  for (int i = 0; i < 7; ++i) EXPECT_TRUE(server.network.send(server_side(), packet));
  run(2);
  ASSERT_EQ(client.messages.size(), 7u);
  for (const Json& message : client.messages) EXPECT_EQ(to_text(message), packet.text);
}

TEST_F(Transport, RefusesToSendWhatCannotArrive) {
  EXPECT_EQ(client.network.send(peer, {.text = "{}", .channel = 2}).code(), "invalid_parameter");
  EXPECT_EQ(client.network.send(peer + 1, {.text = "{}"}).code(), "unavailable");
  client.network.close();
  EXPECT_EQ(client.network.send(peer, {.text = "{}"}).code(), "unavailable");

  join(client);
  EXPECT_EQ(client.network.send(peer + 1, {.text = "{}"}).code(), "unavailable") << "still connecting";
}

TEST_F(Transport, TheQueueLeavesBeforeALateDisconnection) {
  EXPECT_TRUE(server.network.send(server_side(), {.text = R"({"kind":"rejected"})"}));
  server.network.disconnect_later(server_side());
  EXPECT_TRUE(run_until([&] { return !client.lost.empty() && !server.lost.empty(); }));
  EXPECT_EQ(client.messages.size(), 1u);
  EXPECT_EQ(client.fault(), "peer_disconnect");
}

TEST_F(Transport, BothEndsNoticeAtOnceThatTheOtherClosed) {
  client.network.close();
  EXPECT_TRUE(run_until([&] { return server.lost == server.connected; }, 5));
  EXPECT_TRUE(client.lost.empty());

  peer = join(client);
  EXPECT_TRUE(run_until([&] { return client.connected.size() == 2; }));
  server.network.close();
  EXPECT_TRUE(run_until([&] { return client.lost == std::vector{peer}; }, 5));
}

TEST_F(Transport, ReceiversMayCloseAndReopenIt) {
  PeerId next = 0;
  const Connection closes = client.network.received.connect([&](PeerId, const Json&) {
    if (next == 0) next = join(client);
  });
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(server.network.send(server_side(), {.text = "{}"}));
  EXPECT_TRUE(run_until([&] { return client.connected.size() == 2; }));
  EXPECT_EQ(client.messages.size(), 1u) << "the rest belonged to the connection that was closed";
  EXPECT_NE(next, peer);
  EXPECT_TRUE(client.network.peer_ready(next));
}

TEST_F(Transport, PacketsCountAnewEachSecond) {
  const auto send = [&](int count) {
    for (int i = 0; i < count; ++i) EXPECT_TRUE(client.network.send(peer, {.text = "{}"}));
    run(1100);
  };
  send(90);
  send(90);
  EXPECT_EQ(server.messages.size(), 180u);
  send(91);
  EXPECT_EQ(server.messages.size(), 270u);
  EXPECT_EQ(server.fault(), "packet_rate");
  EXPECT_EQ(server.lost, server.connected);
  EXPECT_EQ(client.lost, std::vector{peer});
}

TEST_F(Transport, AnEndThatWasBusyDoesNotBlameTheOther) {
  for (int i = 0; i < 180; ++i) {
    clock.advance_ms(16);
    EXPECT_TRUE(client.network.send(peer, {.text = "{}"}));
    client.network.poll();
  }
  run(500);
  EXPECT_EQ(server.messages.size(), 180u);
  EXPECT_TRUE(server.lost.empty());
}

TEST_F(Transport, RefusesPortsAndIdentitiesThatCannotWork) {
  const auto& own = identities().server;
  const auto& authority = identities().authority;
  End other(clock);
  EXPECT_EQ(other.network.listen(0, "", own.certificate).code(), "invalid_parameter");
  EXPECT_EQ(other.network.listen(0, own.key, "").code(), "invalid_parameter");
  EXPECT_EQ(other.network.listen(0, authority.key, own.certificate).code(), "invalid_parameter");
  EXPECT_EQ(other.network.listen(0, own.key, "junk").code(), "invalid_parameter");
  EXPECT_EQ(other.network.listen(server.network.port(), own.key, own.certificate).code(), "cannot_create");
  EXPECT_FALSE(other.network.running());
  for (const int port : {0, 65536}) {
    EXPECT_EQ(other.network.connect_secure("127.0.0.1", port, "localhost", authority.certificate), 0u);
  }
  EXPECT_EQ(join(other, ""), 0u);
  EXPECT_EQ(join(other, "localhost", "junk"), 0u);
}

// To eight players, with all the homies that they may call.
TEST_F(WireTest, EverySnapshotOfAFullMatchLeaves) {
  std::vector<std::unique_ptr<End>> players;
  for (int i = 0; i < 8; ++i) {
    clients.push_back(players.emplace_back(std::make_unique<End>(clock)).get());
    join(*players.back());
    ASSERT_TRUE(run_until([&] { return server.connected.size() == players.size(); }));
  }
  Packet snapshot = sized(7000, "snapshot");
  snapshot.reliable = false;
  constexpr std::size_t COUNT = 60;
  for (std::size_t i = 0; i < COUNT; ++i) {
    EXPECT_TRUE(server.network.send_to_all(server.connected, snapshot).empty());
    run(50);
  }
  for (const auto& player : players) EXPECT_EQ(player->messages.size(), COUNT);
}

// What a real line does: reliable messages arrive all and in order, of the others most.
TEST_F(WireTest, SurvivesDelayJitterAndLoss) {
  UdpRelay relay(server.network.port(), clock, 7);
  relay.conditions = {.delay_ms = 30, .jitter_ms = 20, .loss = 0.02};
  each_turn = [&] { relay.poll(); };
  End client(clock);
  clients = {&client};
  client.network.connect_secure("127.0.0.1", relay.port(), "localhost", identities().authority.certificate);
  // A lost handshake message is repeated after a second of real time, which this test doesn't have.
  relay.conditions.loss = 0;
  ASSERT_TRUE(run_until([&] { return !client.connected.empty() && !server.connected.empty(); }));
  relay.conditions.loss = 0.02;

  constexpr int SECONDS = 30;
  for (int i = 0; i < 20 * SECONDS; ++i) {
    const std::string number = std::to_string(i);
    EXPECT_TRUE(
        server.network.send(server.connected[0], {.text = "{\"event\":" + number + "}", .channel = 1}));
    Packet snapshot{.text = R"({"kind":"snapshot","fill":")" + std::string(15000, 'x') + "\"}",
                    .snapshot = true};
    snapshot.reliable = false;
    EXPECT_TRUE(server.network.send(server.connected[0], snapshot));
    run(50);
  }
  run(2000);
  int events = 0;
  int snapshots = 0;
  for (const Json& message : client.messages) {
    if (field(message, "event") == events) ++events;
    if (field(message, "kind") == "snapshot") ++snapshots;
  }
  EXPECT_EQ(events, 20 * SECONDS);
  EXPECT_GT(snapshots, 20 * SECONDS * 7 / 10);
  EXPECT_TRUE(client.lost.empty() && server.lost.empty());
}

TEST_F(WireTest, WhatGotLostComesAsSoonAsTheLineIsBack) {
  UdpRelay relay(server.network.port(), clock, 7);
  relay.conditions = {.delay_ms = 30, .jitter_ms = 10};
  each_turn = [&] { relay.poll(); };
  End client(clock);
  clients = {&client};
  const PeerId peer = client.network.connect_secure("127.0.0.1", relay.port(), "localhost",
                                                    identities().authority.certificate);
  ASSERT_TRUE(run_until([&] { return !client.connected.empty() && !server.connected.empty(); }));
  std::size_t told = 0;
  const auto play = [&](int ms) {
    for (int i = 0; i < ms / 33; ++i, ++told) {
      EXPECT_TRUE(client.network.send(peer, {.text = "{}", .reliable = false}));
      EXPECT_TRUE(server.network.send(server.connected[0], {.text = "{}"}));
      run(33);
    }
  };
  play(2000);
  for (const int cut_ms : {900, 1400, 2000, 2700, 3100, 3500, 3900, 4300, 4500}) {
    relay.conditions.loss = 1.0;
    play(cut_ms);
    relay.conditions.loss = 0.0;
    play(330);
    EXPECT_GE(client.messages.size() + 5, told) << cut_ms;
    play(2000);
  }
}

TEST_F(WireTest, ALineThatLosesHalfCostsNobodyTheConnection) {
  UdpRelay relay(server.network.port(), clock, 7);
  relay.conditions = {.delay_ms = 25, .jitter_ms = 10};
  each_turn = [&] { relay.poll(); };
  End client(clock);
  clients = {&client};
  client.network.connect_secure("127.0.0.1", relay.port(), "localhost", identities().authority.certificate);
  ASSERT_TRUE(run_until([&] { return !client.connected.empty() && !server.connected.empty(); }));
  relay.conditions.loss = 0.5;
  for (int i = 0; i < 1800 && client.lost.empty(); ++i) {
    EXPECT_TRUE(client.network.send(client.connected[0], {.text = "{}", .reliable = false}));
    EXPECT_TRUE(server.network.send(server.connected[0], {.text = "{}"}));
    run(33);
  }
  EXPECT_TRUE(client.lost.empty()) << client.fault();
}

// Phones meet it with every change of cell: nothing for two seconds, then all at once.
TEST_F(WireTest, ALineThatHeldEverythingUpCostsNobodyTheConnection) {
  UdpRelay relay(server.network.port(), clock, 7);
  bool held_up = false;
  each_turn = [&] {
    if (!held_up) relay.poll();
  };
  End client(clock);
  clients = {&client};
  const PeerId peer = client.network.connect_secure("127.0.0.1", relay.port(), "localhost",
                                                    identities().authority.certificate);
  ASSERT_TRUE(run_until([&] { return !client.connected.empty() && !server.connected.empty(); }));
  const auto play = [&](int seconds) {
    for (int i = 0; i < 50 * seconds; ++i) {
      EXPECT_TRUE(client.network.send(peer, {.text = "{}", .reliable = false}));
      EXPECT_TRUE(server.network.send(server.connected[0], {.text = "{}", .reliable = false}));
      run(20);
    }
  };
  play(1);
  held_up = true;
  play(2);
  held_up = false;
  play(1);
  EXPECT_EQ(client.messages.size(), 200u) << client.fault();
  EXPECT_EQ(server.messages.size(), 200u) << server.fault();
}

}  // namespace
}  // namespace zrv
