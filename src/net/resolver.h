// Finds the address of a host name.
#pragma once

#include <string>

namespace zrv {

// "127.0.0.1"; empty when the name has no IPv4 address. Blocks until it is known.
std::string resolve_ipv4(const std::string& hostname);

}  // namespace zrv
