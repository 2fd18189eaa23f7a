// Datagrams of strangers, as a server's encrypted socket meets them. Each begins with its length.
#include <netinet/in.h>
#include <sys/socket.h>

#include <array>
#include <cstdint>
#include <memory>
#include <string>

#include "net/dtls_link.h"
#include "tools/local/certificates.h"

namespace {

using namespace zrv;

int open_socket(sockaddr_in& address) {
  const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
  address = {};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
  socklen_t size = sizeof address;
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  return socket;
}

struct Server {
  sockaddr_in address{};
  sockaddr_in stranger_address{};
  int socket = open_socket(address);
  int stranger = open_socket(stranger_address);
  Certificate identity = issue_certificate(make_authority("fuzz"), "DNS:localhost");
  std::unique_ptr<DtlsLink> link = DtlsLink::serve(socket, identity.key, identity.certificate);
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static Server server;
  for (std::size_t at = 0; at + 2 <= size;) {
    const std::size_t length = std::min<std::size_t>(size - at - 2, 256u * data[at] + data[at + 1]);
    (void)sendto(server.stranger, data + at + 2, length, 0,
                 reinterpret_cast<const sockaddr*>(&server.address), sizeof server.address);
    at += 2 + length;
  }
  UdpAddress from;
  std::array<std::uint8_t, 2048> plain;
  while (server.link->receive(from, plain) > 0) {
  }
  server.link->flush();
  std::array<char, 2048> answer;
  while (recv(server.stranger, answer.data(), answer.size(), 0) > 0) {
  }
  server.link->maintain(0, [](UdpAddress) { return false; });
  server.link->take_ended();
  return 0;
}
