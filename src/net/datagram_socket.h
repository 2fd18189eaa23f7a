// Sends and receives datagrams many at a time: one system call for each costs a server more than its match.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace zrv {

// IPv4, as ENet holds it: the host in network order, the port in the machine's.
struct UdpAddress {
  std::uint32_t host = 0;
  std::uint16_t port = 0;
  bool operator==(const UdpAddress&) const = default;
};

class DatagramSocket {
 public:
  // Borrows the socket.
  explicit DatagramSocket(int socket) : socket_(socket) {}

  // Leaves with the next flush(), or as soon as many wait.
  void send(UdpAddress to, std::span<const std::uint8_t> datagram);
  void flush();

  // The next one that has arrived, good until the next call; nothing when there is none, and empty when it is
  // none of ours.
  std::optional<std::span<const std::uint8_t>> receive(UdpAddress& from);
  bool broken() const { return broken_; }

 private:
  static constexpr std::size_t MAX_DATAGRAM = 2048;
  static constexpr std::size_t BATCH = 32;
  static constexpr std::size_t MOST_WAITING = 128;  // to be sent

  struct Outgoing {
    UdpAddress to;
    std::size_t at = 0;  // in outgoing_bytes_
    std::size_t size = 0;
  };
  struct Incoming {
    UdpAddress from;
    std::size_t size = 0;
    std::array<std::uint8_t, MAX_DATAGRAM> bytes;
  };

  std::size_t alike(std::span<const Outgoing> datagrams) const;
  void fill();

  const int socket_;
  bool broken_ = false;
  bool splits_ = true;  // the system can send several in one call
  std::vector<Outgoing> outgoing_;
  std::vector<std::uint8_t> outgoing_bytes_;  // one after the other
  std::vector<Incoming> incoming_;
  std::size_t arrived_ = 0;  // how many of incoming_ hold a datagram
  std::size_t next_ = 0;
  bool emptied_ = false;  // by the last call
};

}  // namespace zrv
