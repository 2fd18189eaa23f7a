// What ENet gets to see in place of the system's sockets and clock.
#pragma once

#include <cstdint>

namespace zrv {

class DtlsLink;

// From now on the ENet host on this socket speaks through the link; null when the host is about to go.
// Sockets without a link send and receive nothing.
void secure_socket(int socket, DtlsLink* link);

// The time that ENet reckons with. Its own would be the wall clock, which jumps.
void set_enet_time(std::int64_t now_ms);

}  // namespace zrv
