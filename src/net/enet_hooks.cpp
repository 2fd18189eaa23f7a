// ENet has no place to put encryption in, but it calls these functions through the dynamic linker,
// which prefers the program's definitions to the library's own.
#include "net/enet_hooks.h"

#include <enet/enet.h>

#include <algorithm>
#include <array>
#include <map>

#include "net/dtls_link.h"

namespace zrv {

namespace {

// ENet passes its functions nothing but the socket's number, so the way back to the link is process-wide.
std::map<int, DtlsLink*>& links() {
  static std::map<int, DtlsLink*> all;
  return all;
}

DtlsLink* find_link(int socket) {
  const auto found = links().find(socket);
  return found == links().end() ? nullptr : found->second;
}

enet_uint32 enet_time = 0;

}  // namespace

void secure_socket(int socket, DtlsLink* link) {
  if (link) {
    links()[socket] = link;
  } else {
    links().erase(socket);
  }
}

void set_enet_time(std::int64_t now_ms) {
  enet_time = static_cast<enet_uint32>(now_ms);
}

}  // namespace zrv

extern "C" {

enet_uint32 enet_time_get(void) {
  return zrv::enet_time;
}

int enet_socket_send(ENetSocket socket, const ENetAddress* to, const ENetBuffer* buffers, size_t count) {
  std::array<std::uint8_t, ENET_PROTOCOL_MAXIMUM_MTU> datagram;
  std::size_t size = 0;
  for (std::size_t i = 0; i < count; ++i) {
    if (buffers[i].dataLength > datagram.size() - size) return -1;
    std::copy_n(static_cast<const std::uint8_t*>(buffers[i].data), buffers[i].dataLength,
                datagram.data() + size);
    size += buffers[i].dataLength;
  }
  if (zrv::DtlsLink* link = zrv::find_link(socket)) link->send({to->host, to->port}, {datagram.data(), size});
  return static_cast<int>(size);
}

int enet_socket_receive(ENetSocket socket, ENetAddress* from, ENetBuffer* buffers, size_t) {
  zrv::DtlsLink* link = zrv::find_link(socket);
  if (!link) return 0;
  zrv::UdpAddress sender;
  const int size = link->receive(sender, {static_cast<std::uint8_t*>(buffers->data), buffers->dataLength});
  *from = {sender.host, sender.port};
  return size;
}
}
