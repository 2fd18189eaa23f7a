// DTLS for one UDP socket: every plain datagram travels as one encrypted datagram.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "net/datagram_socket.h"
#include "net/tls_context.h"

namespace zrv {

struct DtlsSession;

class DtlsLink {
 public:
  static constexpr std::size_t MAX_SESSIONS = 16;

  // Key and certificate chain are PEM texts. Null when they are refused.
  static std::unique_ptr<DtlsLink> serve(int socket, const std::string& key, const std::string& certificate);
  // The server's certificate must be valid for `hostname` and chain to `trust` (PEM text), or to the
  // platform's roots when that is empty.
  static std::unique_ptr<DtlsLink> join(int socket, const std::string& hostname, const std::string& trust);
  // Says goodbye to every session.
  ~DtlsLink();
  DtlsLink(const DtlsLink&) = delete;
  DtlsLink& operator=(const DtlsLink&) = delete;

  // Lost, like any datagram, when there is no session with the address. A client's first datagram
  // starts the handshake and leaves when that is done. Nothing leaves before flush().
  void send(UdpAddress to, std::span<const std::uint8_t> plain);

  void flush() { socket_.flush(); }

  // Empties a part of the socket, so that there is room for more; true when the rest may hold something. Junk
  // is thrown away, and of what comes from one address only so much is kept as a player may send.
  bool take_in();

  // Size of the next plain datagram of what was taken in; 0 when none waits, -1 when the socket is broken.
  int receive(UdpAddress& from, std::span<std::uint8_t> plain);

  // A server's sessions make room for newcomers, but for those it keeps.
  void keep(UdpAddress peer, bool kept);

  // How long nothing at all had come from the address, when that ended after `since_ms`; else 0. Both ends
  // ping twice a second, so then the line has held things up.
  std::int64_t held_up_ms(UdpAddress from, std::int64_t since_ms) const;

  // Repeats lost handshake messages and forgets sessions that nobody uses. Call it once a poll.
  void maintain(std::int64_t now_ms, const std::function<bool(UdpAddress)>& in_use);

  // Forgets the sessions that the other side or a failed handshake has ended, and tells their addresses.
  std::vector<UdpAddress> take_ended();

 private:
  DtlsLink(int socket, bool server, TlsContext context, std::string hostname);

  DtlsSession* find(UdpAddress address) const;
  DtlsSession& start_client_session(UdpAddress server);
  void renew_listener();
  // The next session in turn from which something has arrived; null when there is none.
  DtlsSession* next_sender();
  // A datagram that belongs to no session: makes one once the sender has proved its address.
  void greet(UdpAddress from, std::span<const std::uint8_t> datagram);
  // Makes a session for the client that the listener has just met.
  void begin_server_session();
  bool make_room(std::uint32_t host);

  DatagramSocket socket_;
  const bool server_;
  const std::string hostname_;
  // Signs the cookies with which clients prove their address. The TLS callbacks point to it.
  std::array<std::uint8_t, 32> cookie_key_{};
  TlsContext context_;
  // Answers first messages of unknown clients without remembering them.
  std::unique_ptr<DtlsSession> listener_;
  std::vector<std::unique_ptr<DtlsSession>> sessions_;  // the oldest first
  // Clients whose sessions others have got, who are still to be told of.
  std::vector<UdpAddress> replaced_;
  std::deque<std::pair<UdpAddress, std::vector<std::uint8_t>>> greetings_;  // of those who want a session
  UdpAddress last_reader_;
  std::int64_t now_ms_ = 0;
  int handshakes_ = 0;  // begun since the last maintain()
};

}  // namespace zrv
