// The realtime connection of a match: JSON messages over ENet and DTLS, for server and client alike.
//
//   server: network.listen(7777, key, certificate);      client: server = network.connect_secure(...);
//   both:   connect to the signals, call poll() every frame, send(peer, packet).
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/clock.h"
#include "base/json_fwd.h"
#include "base/result.h"
#include "base/signal.h"

struct _ENetEvent;
struct _ENetPacket;
struct _ENetPeer;

namespace zrv {

// One connection; a transport never gives the same number twice. 0 is nobody.
using PeerId = std::uint32_t;

// A message ready to be sent, to one peer or to many; net/messages.h makes them.
struct Packet {
  std::string text;       // one JSON object
  bool snapshot = false;  // of kind "snapshot": the server may send more of it
  bool reliable = true;
  int channel = 0;
  // Only of unreliable ones: comes through although something before it on the channel is still missing.
  bool unsequenced = false;
};

// The first thing that went wrong with a connection, for diagnostics.
struct TransportFault {
  std::string_view reason;
  std::int64_t at_ms = 0;
  std::size_t packet_bytes = 0;
  int window_packets = 0;
  std::int64_t window_age_ms = 0;
  int poll_iteration = 0;
  std::int64_t max_poll_gap_ms = 0;
};

// Since listen() or connect_secure(), before encryption.
struct Traffic {
  std::uint32_t bytes_sent = 0;
  std::uint32_t bytes_received = 0;
};

class ZrvNetwork {
 public:
  static constexpr std::size_t CONTROL_BYTES = 4096;
  static constexpr std::size_t SNAPSHOT_BYTES = 16384;
  static constexpr int CHANNELS = 2;
  static constexpr int MAX_PEERS = 16;
  // A peer that sends more within a second is disconnected, unless the line or this end held it up.
  static constexpr int MAX_PACKETS = 90;
  // Bytes a second; 0 is no limit. ENet reckons with 32 bits: it would take the 5 MB that a server may need
  // for less than one, and leave out snapshots of a full match.
  static constexpr std::uint32_t CLIENT_OUT_BPS = 131072;
  static constexpr std::uint32_t SERVER_IN_BPS = MAX_PEERS * CLIENT_OUT_BPS;
  static constexpr std::uint32_t SERVER_OUT_BPS = 0;
  static constexpr std::uint32_t CLIENT_IN_BPS = 640 * 1024;

  explicit ZrvNetwork(const Clock& clock);
  ~ZrvNetwork();
  ZrvNetwork(const ZrvNetwork&) = delete;
  ZrvNetwork& operator=(const ZrvNetwork&) = delete;

  // Emitted by poll(). Receivers may send, disconnect, close and connect again.
  Signal<PeerId> connected;
  Signal<PeerId> disconnected;
  Signal<PeerId, Json> received;  // always an object
  // Is shown each message first, and answers true when it needed no parsing.
  std::function<bool(PeerId, std::string_view text)> take_text;

  // Key and certificate chain are PEM texts. Port 0 takes a free one. Refused with "invalid_parameter"
  // when one is missing or unusable, with "cannot_create" when the address can't be bound.
  Result<> listen(int port, const std::string& key, const std::string& certificate,
                  const std::string& bind_address = "127.0.0.1");
  // `address` is the IPv4 address of `hostname`, for which the server's certificate must be valid.
  // `trust` is the authority's PEM text; empty: the platform's roots. Answers 0 when it can't begin.
  PeerId connect_secure(const std::string& address, int port, const std::string& hostname,
                        const std::string& trust);

  // "unavailable", "invalid_parameter" (no such channel) or "invalid_data" (over the size limit).
  Result<> send(PeerId peer, const Packet& packet);
  // The same for several, at less cost. Answers whom it can't be sent to.
  std::vector<PeerId> send_to_all(std::span<const PeerId> peers, const Packet& packet);

  // There are MAX_PEERS places, and newcomers take those of peers that the listener doesn't keep.
  void keep(PeerId peer);

  // What is still queued for the peer is dropped, or leaves first with disconnect_later.
  // `disconnected` follows from a later poll.
  void disconnect(PeerId peer);
  void disconnect_later(PeerId peer);

  // Handles what has arrived and lets out what is queued, without waiting.
  void poll();
  // Sends what is queued, and reads nothing.
  void flush();
  // Waits for the next poll with `sleep`. Strangers who flood the socket would leave players' messages no
  // room in it, so then it is emptied in between.
  void rest(std::int64_t us, const std::function<void(std::int64_t us)>& sleep);
  // Ends all connections without `disconnected` signals.
  void close();

  bool running() const { return host_ != nullptr; }
  int port() const;
  bool peer_ready(PeerId peer) const;
  Traffic traffic() const;

  static std::size_t packet_limit(bool snapshot, bool from_server) {
    return snapshot && from_server ? SNAPSHOT_BYTES : CONTROL_BYTES;
  }

  bool diagnostics_enabled = false;
  std::optional<TransportFault> diagnostic_snapshot() const;
  void reset_diagnostic();

 private:
  struct Host;

  _ENetPeer* find(PeerId peer) const;
  Result<> queue(PeerId peer, const Packet& packet, _ENetPacket& made);
  _ENetPeer* dismiss(PeerId peer);  // keeps his place no longer
  PeerId name(_ENetPeer& peer);
  void take_in();
  void handle_events();
  void handle(const _ENetEvent& event);
  void receive(_ENetPeer& peer, _ENetPacket* packet);
  std::int64_t packets_allowed(const _ENetPeer& peer) const;
  void refuse(_ENetPeer& peer, std::string_view reason, std::size_t bytes);
  void lose(_ENetPeer& peer);
  void lose_ended_sessions();
  void note_fault(std::string_view reason, std::size_t packet_bytes, int window_packets);

  const Clock& clock_;
  std::unique_ptr<Host> host_;
  std::uint32_t host_serial_ = 0;  // tells a poll that a receiver closed or replaced the host
  bool listening_ = false;
  PeerId last_peer_ = 0;
  std::unordered_map<PeerId, int> packet_counts_;
  std::int64_t rate_window_ = 0;       // ms; one window for all peers
  int packets_allowed_ = MAX_PACKETS;  // in this window
  std::int64_t last_poll_ms_ = -1;
  int poll_iteration_ = 0;
  int full_takes_ = 0;  // since the last rest
  std::int64_t diagnostic_previous_poll_ms_ = -1;
  std::int64_t diagnostic_max_poll_gap_ms_ = 0;
  std::optional<TransportFault> diagnostic_first_fault_;
};

}  // namespace zrv
