#include "tools/local/udp_relay.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>

namespace zrv {

namespace {

sockaddr_in loopback(int port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return address;
}

int open_socket() {
  const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const sockaddr_in address = loopback(0);
  if (bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) ::close(socket);
  return socket;
}

int port_of(int socket) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  return ntohs(address.sin_port);
}

}  // namespace

UdpRelay::UdpRelay(int server_port, const Clock& clock, std::uint64_t seed)
    : clock_(clock),
      random_(seed),
      server_port_(server_port),
      client_side_(open_socket()),
      server_side_(open_socket()) {
  port_ = port_of(client_side_);
}

UdpRelay::~UdpRelay() {
  ::close(client_side_);
  ::close(server_side_);
}

void UdpRelay::poll() {
  take(client_side_, true);
  take(server_side_, false);
  while (!waiting_.empty() && waiting_.top().due_us <= clock_.us()) {
    const Datagram& next = waiting_.top();
    const sockaddr_in to = loopback(next.to_server ? server_port_ : client_port_);
    (void)sendto(next.to_server ? server_side_ : client_side_, next.bytes.data(), next.bytes.size(), 0,
                 reinterpret_cast<const sockaddr*>(&to), sizeof to);
    waiting_.pop();
  }
}

void UdpRelay::take(int socket, bool to_server) {
  std::array<char, 2048> buffer;
  for (;;) {
    sockaddr_in from{};
    socklen_t from_size = sizeof from;
    const auto size =
        recvfrom(socket, buffer.data(), buffer.size(), 0, reinterpret_cast<sockaddr*>(&from), &from_size);
    if (size < 0) return;
    if (to_server) client_port_ = ntohs(from.sin_port);
    if (random_.real(0.0, 1.0) < conditions.loss) continue;
    const std::int64_t delay_us = 1000 * conditions.delay_ms + random_.whole(0, 1000 * conditions.jitter_ms);
    waiting_.push({clock_.us() + delay_us, ++order_, to_server,
                   std::string(buffer.data(), static_cast<std::size_t>(size))});
  }
}

}  // namespace zrv
