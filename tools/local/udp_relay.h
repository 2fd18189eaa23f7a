// A bad network between one client and a server on this machine: it delays, shuffles and loses.
#pragma once

#include <cstdint>
#include <queue>
#include <string>
#include <vector>

#include "base/clock.h"
#include "base/random.h"

namespace zrv {

// For each direction.
struct LinkConditions {
  int delay_ms = 0;
  int jitter_ms = 0;  // added to the delay, evenly spread
  double loss = 0.0;  // share of the datagrams, 0..1
};

class UdpRelay {
 public:
  // Clients connect to port() of 127.0.0.1; what they send goes to `server_port` there. The clients that
  // use it one after the other all have the same address for the server.
  UdpRelay(int server_port, const Clock& clock, std::uint64_t seed);
  ~UdpRelay();
  UdpRelay(const UdpRelay&) = delete;
  UdpRelay& operator=(const UdpRelay&) = delete;

  LinkConditions conditions;

  int port() const { return port_; }
  // Takes what has come and passes on what is due. Call it as often as the two ends poll.
  void poll();

 private:
  struct Datagram {
    std::int64_t due_us;
    std::int64_t order;
    bool to_server;
    std::string bytes;
    bool operator<(const Datagram& other) const {
      return due_us != other.due_us ? due_us > other.due_us : order > other.order;
    }
  };

  void take(int socket, bool to_server);

  const Clock& clock_;
  Random random_;
  const int server_port_;
  int client_side_ = -1;
  int server_side_ = -1;
  int port_ = 0;
  int client_port_ = 0;
  std::int64_t order_ = 0;
  std::priority_queue<Datagram> waiting_;  // the next one first
};

}  // namespace zrv
