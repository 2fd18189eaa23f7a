// What strangers may do to a transport, and what it costs them.
#include <arpa/inet.h>
#include <enet/enet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <deque>

#include "net/dtls_link.h"
#include "net/enet_hooks.h"
#include "tests/net/wire.h"
#include "tools/local/udp_relay.h"

namespace zrv {
namespace {

// A bare UDP socket that talks to the server's port.
class Stranger {
 public:
  explicit Stranger(int server_port) : socket_(::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0)) {
    sockaddr_in server{};
    server.sin_family = AF_INET;
    server.sin_port = htons(static_cast<std::uint16_t>(server_port));
    server.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(::connect(socket_, reinterpret_cast<const sockaddr*>(&server), sizeof server), 0);
  }
  ~Stranger() { ::close(socket_); }
  Stranger(const Stranger&) = delete;
  Stranger& operator=(const Stranger&) = delete;

  void send(const std::string& datagram) const { (void)::send(socket_, datagram.data(), datagram.size(), 0); }
  // Empty when nothing has come.
  std::string receive() const {
    std::array<char, 2048> buffer;
    const auto size = ::recv(socket_, buffer.data(), buffer.size(), 0);
    return size > 0 ? std::string(buffer.data(), static_cast<std::size_t>(size)) : "";
  }
  int socket() const { return socket_; }

 private:
  int socket_;
};

// A client with a valid handshake and no manners.
class RudeClient {
 public:
  explicit RudeClient(int server_port, const char* own_address = "127.0.0.1", std::size_t connections = 1) {
    ENetAddress address{};
    enet_address_set_host_ip(&address, own_address);
    host_ = enet_host_create(&address, connections, 2, 0, 0);
    link_ = DtlsLink::join(host_->socket, "localhost", identities().authority.certificate);
    secure_socket(host_->socket, link_.get());
    enet_address_set_host_ip(&address, "127.0.0.1");
    address.port = static_cast<enet_uint16>(server_port);
    for (std::size_t i = 0; i < connections; ++i) peer_ = enet_host_connect(host_, &address, 2, 0);
  }
  ~RudeClient() {
    link_.reset();
    secure_socket(host_->socket, nullptr);
    enet_host_destroy(host_);
  }
  RudeClient(const RudeClient&) = delete;
  RudeClient& operator=(const RudeClient&) = delete;

  void poll() {
    ENetEvent event{};
    if (!deaf) link_->take_in();
    while (enet_host_service(host_, &event, 0) > 0) {
      if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
    }
    link_->flush();
  }
  bool connected() const { return peer_->state == ENET_PEER_STATE_CONNECTED && link_->take_ended().empty(); }
  void send(const std::string& text) {
    enet_peer_send(peer_, 0, enet_packet_create(text.data(), text.size(), ENET_PACKET_FLAG_RELIABLE));
  }

  // A datagram with messages as ENet never writes them.
  void send_raw(std::string datagram) {
    const std::uint16_t header = htons(static_cast<std::uint16_t>(
        peer_->outgoingPeerID | peer_->outgoingSessionID << ENET_PROTOCOL_HEADER_SESSION_SHIFT));
    datagram.insert(0, reinterpret_cast<const char*>(&header), sizeof header);
    link_->send({peer_->address.host, peer_->address.port},
                {reinterpret_cast<const std::uint8_t*>(datagram.data()), datagram.size()});
  }

  bool deaf = false;

 private:
  ENetHost* host_ = nullptr;
  std::unique_ptr<DtlsLink> link_;
  ENetPeer* peer_ = nullptr;
};

using TransportHostile = WireTest;

TEST_F(TransportHostile, DisconnectsWhoSendsWhatIsNoMessage) {
  const struct {
    const char* reason;
    std::string text;
  } cases[] = {
      {"non_object", "[]"},
      {"non_object", "7"},
      {"non_object", "\"kind\""},
      {"invalid_json", ""},
      {"invalid_json", "{\"kind\":"},
      {"invalid_json", "{\"kind\":\"\xff\xfe\"}"},
      {"invalid_json", "{\"kind\":" + std::string(1000, '[') + std::string(1000, ']') + "}"},
      {"packet_bytes", "{\"kind\":\"snapshot\",\"fill\":\"" + std::string(4096, 'x') + "\"}"},
      {"packet_bytes", std::string(60000, ' ')},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.reason + (": " + c.text.substr(0, 40)));
    server.connected.clear();
    server.lost.clear();
    server.network.reset_diagnostic();
    RudeClient client(server.network.port());
    each_turn = [&] { client.poll(); };
    ASSERT_TRUE(run_until([&] { return !server.connected.empty(); }));
    client.send(c.text);
    EXPECT_TRUE(run_until([&] { return server.lost == server.connected; }));
    EXPECT_EQ(server.fault(), c.reason);
    EXPECT_TRUE(server.messages.empty());
  }
}

TEST_F(TransportHostile, WhoOnlyTalksIsNotToldTheSameForEver) {
  RudeClient client(server.network.port());
  each_turn = [&] { client.poll(); };
  ASSERT_TRUE(run_until([&] { return !server.connected.empty(); }));
  client.deaf = true;
  const auto before = server.network.traffic().bytes_sent;
  const std::string text = R"({"fill":")" + std::string(1000, 'x') + "\"}";
  EXPECT_TRUE(server.network.send(server.connected[0], {.text = text}));
  for (int i = 0; i < 80; ++i) {
    client.send("{}");
    run(50);
  }
  EXPECT_LT(server.network.traffic().bytes_sent - before, 60 * text.size());
}

template <class Command>
std::string bytes_of(const Command& command) {
  return {reinterpret_cast<const char*>(&command), sizeof command};
}

// They wait for others that never come.
TEST_F(TransportHostile, MessagesThatComeTooEarlyFillNoMemory) {
  constexpr std::size_t MOST = 1'500'000;
  static std::size_t taken = 0;  // by ENet, so far
  const auto take = [](std::size_t size) {
    taken += size;
    return std::malloc(size);
  };
  const ENetCallbacks counting{.malloc = take, .free = std::free, .no_memory = nullptr};
  ASSERT_EQ(enet_initialize_with_callbacks(ENET_VERSION, &counting), 0);
  const struct {
    const char* name;
    std::string (*message)(std::uint16_t number);
  } cases[] = {{"empty ones",
                [](std::uint16_t number) {
                  return bytes_of(ENetProtocolSendReliable{
                      .header = {ENET_PROTOCOL_COMMAND_SEND_RELIABLE, 0, htons(number)}});
                }},
               {"one of a million fragments", [](std::uint16_t number) {
                  return bytes_of(ENetProtocolSendFragment{
                             .header = {ENET_PROTOCOL_COMMAND_SEND_FRAGMENT, 0, htons(number)},
                             .startSequenceNumber = htons(number),
                             .dataLength = htons(1),
                             .fragmentCount = htonl(1'000'000),
                             .totalLength = htonl(2)}) +
                         "x";
                }}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    server.connected.clear();
    RudeClient client(server.network.port());
    each_turn = [&] { client.poll(); };
    ASSERT_TRUE(run_until([&] { return !server.connected.empty(); }));
    const std::size_t before = taken;
    for (std::uint16_t number = 20000; number > 100 && taken - before < MOST;) {
      std::string datagram;
      while (datagram.size() < 1300) datagram += c.message(number--);
      client.send_raw(datagram);
      run(1);
    }
    EXPECT_LT(taken - before, MOST);
  }
}

TEST_F(TransportHostile, AClientLeavesAServerThatSendsTooMuch) {
  End client(clock);
  clients = {&client};
  join(client);
  ASSERT_TRUE(run_until([&] { return !server.connected.empty(); }));
  // Sent as a snapshot, but of another kind.
  const std::string text = R"({"kind":"events","fill":")" + std::string(5000, 'x') + "\"}";
  EXPECT_TRUE(server.network.send(server.connected[0], {.text = text, .snapshot = true}));
  EXPECT_TRUE(run_until([&] { return !client.lost.empty(); }));
  EXPECT_EQ(client.fault(), "message_bytes");
}

TEST_F(TransportHostile, ClientsTrustOnlyTheServerTheyWereSentTo) {
  const Certificate foreign = make_authority("somebody else");
  const std::string& trust = identities().authority.certificate;
  const struct {
    const char* name;
    std::string hostname;
    std::string trust;
    bool accepted;
  } cases[] = {{"its name", "localhost", trust, true},
               {"its address", "127.0.0.1", trust, true},
               {"another name", "game.example", trust, false},
               {"another address", "127.0.0.2", trust, false},
               {"a foreign authority", "localhost", foreign.certificate, false},
               {"the platform's authorities", "localhost", "", false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    server.connected.clear();
    End client(clock);
    clients = {&client};
    const PeerId peer = join(client, c.hostname, c.trust);
    EXPECT_TRUE(run_until([&] { return !client.connected.empty() || !client.lost.empty(); }, 50));
    run(5);
    EXPECT_EQ(client.connected, c.accepted ? std::vector{peer} : std::vector<PeerId>());
    EXPECT_EQ(server.connected.size(), c.accepted ? 1u : 0u);
  }
}

TEST_F(TransportHostile, PlainConnectionsAndJunkGetNoAnswer) {
  struct {
    ENetProtocolHeader header{htons(0x8000 | 0xFFF), 0};
    ENetProtocolConnect connect{};
  } hello;
  hello.connect.header = {ENET_PROTOCOL_COMMAND_CONNECT | 0x80, 0xFF, htons(1)};
  hello.connect.mtu = htonl(1400);
  hello.connect.channelCount = htonl(2);
  hello.connect.windowSize = htonl(65536);

  const Stranger stranger(server.network.port());
  stranger.send(std::string(reinterpret_cast<const char*>(&hello), sizeof hello));
  stranger.send(std::string(1400, '\x16'));
  stranger.send(std::string(9000, '\x16'));
  stranger.send("");
  run(20);
  EXPECT_TRUE(server.connected.empty());
  EXPECT_EQ(stranger.receive(), "");
  EXPECT_TRUE(server.network.running());
}

// Begins a handshake with the server, and goes on with it only when told.
struct HalfOpen {
  explicit HalfOpen(int server_port) : stranger(server_port) {
    link->send({htonl(INADDR_LOOPBACK), static_cast<std::uint16_t>(server_port)},
               std::array<std::uint8_t, 1>{});
    link->flush();
  }
  void go_on() {
    UdpAddress from;
    std::array<std::uint8_t, 2048> buffer;
    link->take_in();
    link->receive(from, buffer);
    link->flush();
  }

  Stranger stranger;
  std::unique_ptr<DtlsLink> link =
      DtlsLink::join(stranger.socket(), "localhost", identities().authority.certificate);
};

TEST_F(TransportHostile, AFloodOfJunkTakesNoMessageFromPlayers) {
  End player(clock);
  clients = {&player};
  join(player);
  ASSERT_TRUE(run_until([&] { return !player.connected.empty() && !server.connected.empty(); }, 50));
  const Stranger stranger(server.network.port());
  constexpr int TURNS = 20;
  for (const std::string& junk : {std::string("junk"), std::string(), std::string(3000, 'x')}) {
    SCOPED_TRACE(junk.size());
    server.messages.clear();
    const auto flood = [&](std::int64_t us) {  // 150,000 datagrams a second
      clock.advance_us(us);
      for (std::int64_t i = 0; i < us * 3 / 20; ++i) stranger.send(junk);
    };
    for (int i = 0; i <= TURNS; ++i) {
      server.network.poll();
      server.network.rest(33000, flood);
      if (i == 0) continue;  // nobody expects a flood before it is there
      EXPECT_TRUE(player.network.send(player.connected[0], {.text = "{}", .reliable = false}));
      player.network.poll();
    }
    server.network.poll();
    EXPECT_EQ(server.messages.size(), TURNS);
  }
}

// With a forged source address the server's answer goes elsewhere, so the cookie in it never comes back.
TEST_F(TransportHostile, AForgedSourceCostsNoSession) {
  std::vector<std::unique_ptr<HalfOpen>> forged;
  for (int i = 0; i < 100; ++i) forged.push_back(std::make_unique<HalfOpen>(server.network.port()));
  run(5);
  for (const auto& one : forged) {
    const std::string answer = one->stranger.receive();
    EXPECT_GT(answer.size(), 0u);
    EXPECT_LT(answer.size(), 100u) << "less than what was asked with, so it amplifies nothing";
  }
  End client(clock);
  clients = {&client};
  join(client);
  EXPECT_TRUE(run_until([&] { return !client.connected.empty(); }, 50));
}

TEST_F(TransportHostile, NobodyEndsAPlayersSessionInHisName) {
  UdpRelay relay(server.network.port(), clock, 1);
  each_turn = [&] { relay.poll(); };
  End player(clock);
  clients = {&player};
  player.network.connect_secure("127.0.0.1", relay.port(), "localhost", identities().authority.certificate);
  ASSERT_TRUE(run_until([&] { return !player.connected.empty() && !server.connected.empty(); }, 50));
  const Stranger forger(relay.port());
  for (const char type : std::string("\x14\x15\x16\x17"))
    for (const char epoch : std::string("\0\1\2", 3))
      for (const std::size_t size : {0, 2, 8, 23, 24, 60}) {
        const std::string header{
            type, '\xfe', '\xfd', 0, epoch, 0, 0, 0, 0, 1, 0, 0, static_cast<char>(size)};
        const std::string record = header + std::string(size, '\2');
        forger.send(record);
        // OpenSSL goes on right behind the header of a record that has another version.
        forger.send("\x16\xfe\xff" + std::string(9, '\0') + static_cast<char>(record.size()) + record);
      }
  run(20);
  EXPECT_TRUE(player.network.send(player.connected[0], {.text = "{}"}));
  EXPECT_TRUE(run_until([&] { return !server.messages.empty(); }, 500));
  EXPECT_TRUE(server.lost.empty());
}

TEST_F(TransportHostile, UnfinishedHandshakesAreLimitedAndForgotten) {
  std::vector<std::unique_ptr<HalfOpen>> waiting;
  for (int i = 0; i < 40; ++i) {
    waiting.push_back(std::make_unique<HalfOpen>(server.network.port()));
    run(1);
    waiting.back()->go_on();
    run(1);
  }
  EXPECT_GT(waiting.front()->stranger.receive().size(), 100u);
  EXPECT_EQ(waiting.back()->stranger.receive(), "");

  clock.advance_ms(10000);
  run(1);
  End client(clock);
  clients = {&client};
  join(client);
  EXPECT_TRUE(run_until([&] { return !client.connected.empty(); }, 50));
}

TEST_F(TransportHostile, ACrowdAtTheDoorDoesNotHoldUpTheMatch) {
  std::vector<std::unique_ptr<HalfOpen>> crowd;
  for (int i = 0; i < 20; ++i) crowd.push_back(std::make_unique<HalfOpen>(server.network.port()));
  run(1);
  for (const auto& one : crowd) one->go_on();
  run(1);
  const auto begun =
      std::ranges::count_if(crowd, [](const auto& one) { return !one->stranger.receive().empty(); });
  EXPECT_EQ(begun, 4);
}

// Eight players are in their match when a crowd comes that says nothing and never stops coming.
TEST_F(TransportHostile, SilentConnectionsKeepNobodyOut) {
  const struct {
    const char* name;
    std::size_t connections;  // of each in the crowd
    const char* address;      // of the player who comes then
    int stays_ms;             // at least, also when he is not admitted
  } cases[] = {{"a neighbour", 1, "127.0.0.2", 2000},
               {"somebody behind the same address", 1, "127.0.0.1", 900},
               {"all places for a single client", 16, "127.0.0.2", 2000}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    std::vector<std::unique_ptr<End>> players;
    for (int i = 0; i < 8; ++i) {
      server.connected.clear();
      clients.push_back(players.emplace_back(std::make_unique<End>(clock)).get());
      join(*players.back());
      ASSERT_TRUE(run_until([&] { return !server.connected.empty(); }, 50));
      server.network.keep(server.connected[0]);
    }
    std::deque<RudeClient> crowd;
    const auto renew_crowd = [&](int ms) {
      for (int i = 0; i < ms / 50; ++i) {
        if (crowd.size() == 24) crowd.pop_front();
        crowd.emplace_back(server.network.port(), "127.0.0.1", c.connections);
        run(50);
      }
    };
    each_turn = [&] {
      for (RudeClient& one : crowd) one.poll();
    };
    renew_crowd(2000);
    RudeClient player(server.network.port(), c.address);
    each_turn = [&] {
      for (RudeClient& one : crowd) one.poll();
      player.poll();
    };
    EXPECT_TRUE(run_until([&] { return player.connected(); }, 50));
    renew_crowd(c.stays_ms);
    EXPECT_TRUE(player.connected());
    for (const auto& kept : players) EXPECT_TRUE(kept->lost.empty());
    each_turn = [] {};
    clients.clear();
    clock.advance_ms(10000);
  }
}

TEST_F(TransportHostile, AClientThatLostItsSessionBeginsAnewFromTheSameAddress) {
  UdpRelay relay(server.network.port(), clock, 1);
  each_turn = [&] { relay.poll(); };
  End before(clock);
  End after(clock);
  for (End* client : {&before, &after}) {  // the first one is never heard of again
    clients = {client};
    client->network.connect_secure("127.0.0.1", relay.port(), "localhost",
                                   identities().authority.certificate);
    ASSERT_TRUE(run_until([&] { return !client->connected.empty(); }, 50));
  }
  ASSERT_TRUE(run_until([&] { return server.connected.size() == 2; }, 50));
  EXPECT_EQ(server.lost, std::vector{server.connected[0]});
  EXPECT_TRUE(server.network.peer_ready(server.connected[1]));
}

}  // namespace
}  // namespace zrv
