// Datagrams as a server's socket meets them: from strangers, and from guests who have shaken hands but may
// not play. Each begins with its length; the highest bit of that is set for a guest's.
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>

#include "base/json.h"
#include "net/dtls_link.h"
#include "net/transport.h"
#include "tools/local/certificates.h"

namespace {

using namespace zrv;

struct Server {
  Server() {
    if (!network.listen(0, identity.key, identity.certificate)) std::abort();
    to = {htonl(INADDR_LOOPBACK), static_cast<std::uint16_t>(network.port())};
    // Whatever gets through is answered.
    answers = network.received.connect(
        [this](PeerId peer, const Json& message) { (void)network.send(peer, {to_text(message)}); });
  }

  ManualClock clock;
  ZrvNetwork network{clock};
  const Certificate authority = make_authority("fuzz");
  const Certificate identity = issue_certificate(authority, "DNS:localhost");
  UdpAddress to;
  Connection answers;
};

int open_socket() {
  return ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
}

class Guest {
 public:
  explicit Guest(Server& server) : link_(DtlsLink::join(socket_, "localhost", server.authority.certificate)) {
    for (int i = 0; i < 10; ++i) {
      send(server.to, {});
      server.network.poll();
      listen();
    }
  }
  ~Guest() {
    link_.reset();
    ::close(socket_);
  }
  void send(UdpAddress to, std::span<const std::uint8_t> plain) {
    link_->send(to, plain);
    link_->flush();
  }
  void listen() {
    UdpAddress from;
    std::array<std::uint8_t, 2048> plain;
    while (link_->take_in()) {
    }
    while (link_->receive(from, plain) > 0) {
    }
    link_->flush();
  }

 private:
  const int socket_ = open_socket();
  std::unique_ptr<DtlsLink> link_;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static Server server;
  static std::optional<Guest> guest;
  static DatagramSocket stranger(open_socket());
  // The server forgets sessions that nobody uses.
  if (!guest || server.clock.ms() % 5000 == 0) guest.emplace(server);
  for (std::size_t at = 0; at + 2 <= size;) {
    const bool from_guest = data[at] >= 128;
    const std::size_t length = std::min<std::size_t>(size - at - 2, 256u * (data[at] % 128) + data[at + 1]);
    const std::span datagram(data + at + 2, length);
    if (from_guest) {
      guest->send(server.to, datagram.first(std::min<std::size_t>(length, 1400)));
    } else {
      stranger.send(server.to, datagram);
      stranger.flush();
    }
    server.network.poll();
    at += 2 + length;
  }
  server.clock.advance_ms(1);
  if (!server.network.running()) std::abort();
  guest->listen();
  UdpAddress from;
  while (stranger.receive(from)) {
  }
  return 0;
}
