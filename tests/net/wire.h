// A server and clients on loopback, in a time of their own: a turn lasts a millisecond.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/clock.h"
#include "base/json.h"
#include "net/transport.h"
#include "tools/local/certificates.h"

namespace zrv {

struct Identities {
  Certificate authority = make_authority("zorvane test");
  Certificate server = issue_certificate(authority, "DNS:localhost,IP:127.0.0.1");
};

inline const Identities& identities() {
  static const Identities made;
  return made;
}

// A transport that remembers what it was told.
struct End {
  explicit End(const Clock& clock) : network(clock) {
    network.diagnostics_enabled = true;
    connections.push_back(network.connected.connect([this](PeerId peer) { connected.push_back(peer); }));
    connections.push_back(network.disconnected.connect([this](PeerId peer) { lost.push_back(peer); }));
    connections.push_back(
        network.received.connect([this](PeerId, const Json& message) { messages.push_back(message); }));
  }
  std::string fault() const {
    const auto fault = network.diagnostic_snapshot();
    return fault ? std::string(fault->reason) : "";
  }

  ZrvNetwork network;
  std::vector<PeerId> connected;
  std::vector<PeerId> lost;
  std::vector<Json> messages;
  std::vector<Connection> connections;
};

class WireTest : public testing::Test {
 protected:
  WireTest() {
    clock.advance_ms(1000);
    EXPECT_TRUE(server.network.listen(0, identities().server.key, identities().server.certificate));
  }

  PeerId join(End& client, const std::string& hostname = "localhost",
              const std::string& trust = identities().authority.certificate) {
    return client.network.connect_secure("127.0.0.1", server.network.port(), hostname, trust);
  }

  // False when it has not come true after `turns`.
  bool run_until(const std::function<bool()>& done, int turns = 2000) {
    for (int i = 0; i < turns && !done(); ++i) turn();
    return done();
  }
  void run(int turns) {
    for (int i = 0; i < turns; ++i) turn();
  }

  void turn() {
    clock.advance_ms(1);
    server.network.poll();
    for (End* end : clients) end->network.poll();
    each_turn();
  }

  ManualClock clock;
  End server{clock};
  std::vector<End*> clients;
  std::function<void()> each_turn = [] {};
};

}  // namespace zrv
