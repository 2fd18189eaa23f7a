#include "net/transport.h"

#include <arpa/inet.h>
#include <enet/enet.h>

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>

#include "base/json.h"
#include "net/dtls_link.h"
#include "net/enet_hooks.h"

namespace zrv {

namespace {

constexpr std::int64_t RATE_WINDOW_MS = 1000;
constexpr std::int64_t STALL_MS = 100;
constexpr int EVENTS_PER_POLL = 128;
// How long a poll takes in datagrams: more may have arrived than there is time for.
constexpr std::int64_t TAKE_IN_US = 5000;
// So many full takes between two polls are more than all players send together: a flood.
constexpr int FLOOD_TAKES = 6;
// The system keeps some 500 small datagrams, enough for this time.
constexpr std::int64_t NAP_US = 2000;

// Larger than anything that is allowed, so that the sender of too much is found out and disconnected;
// ENet itself throws away what is larger still before it takes memory for it.
constexpr std::size_t MAX_ENET_PACKET = 4 * ZrvNetwork::SNAPSHOT_BYTES;
constexpr std::size_t MAX_ENET_WAITING = 1024 * 1024;

// Whoever has a session finds a place at ENet.
static_assert(DtlsLink::MAX_SESSIONS == ZrvNetwork::MAX_PEERS);

struct HostDeleter {
  void operator()(ENetHost* host) const { enet_host_destroy(host); }
};
// A packet is shared by all peers that it is queued for.
struct PacketDeleter {
  void operator()(ENetPacket* packet) const {
    if (packet->referenceCount == 0) enet_packet_destroy(packet);
  }
};
using PacketOwner = std::unique_ptr<ENetPacket, PacketDeleter>;

PeerId id_of(const ENetPeer& peer) {
  return static_cast<PeerId>(reinterpret_cast<std::uintptr_t>(peer.data));
}

std::unique_ptr<ENetHost, HostDeleter> create_host(const ENetAddress* address, std::size_t peers,
                                                   std::uint32_t in_bps, std::uint32_t out_bps) {
  if (enet_initialize() != 0) return nullptr;
  std::unique_ptr<ENetHost, HostDeleter> host(
      enet_host_create(address, peers, ZrvNetwork::CHANNELS, in_bps, out_bps));
  if (!host) return nullptr;
  host->maximumPacketSize = MAX_ENET_PACKET;
  host->maximumWaitingData = MAX_ENET_WAITING;
  return host;
}

PacketOwner make_packet(const Packet& packet) {
  // Without the second flag ENet sends what it must split reliably.
  const auto flags = packet.reliable      ? ENET_PACKET_FLAG_RELIABLE
                     : packet.unsequenced ? ENET_PACKET_FLAG_UNSEQUENCED
                                          : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
  return PacketOwner(enet_packet_create(packet.text.data(), packet.text.size(), flags));
}

UdpAddress address_of(const ENetPeer& peer) {
  return {peer.address.host, peer.address.port};
}

// Null when nobody is connected from there.
ENetPeer* peer_at(const ENetHost& host, UdpAddress address) {
  for (ENetPeer& peer : std::span(host.peers, host.peerCount))
    if (peer.state != ENET_PEER_STATE_DISCONNECTED && address_of(peer) == address) return &peer;
  return nullptr;
}

// What a message costs ENet besides its text while it waits for those before it. Each new one is compared
// with all that wait, so this is more than the memory they take.
std::size_t cost(std::size_t fragments) {
  return 512 + fragments / 8;
}

// Of all that a datagram brings. ENet believes what stands in it: one byte may pretend to be a fragment of a
// million.
std::size_t cost(std::span<const std::uint8_t> datagram) {
  const bool timed = (datagram[0] & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME >> 8) != 0;
  std::size_t at = timed ? sizeof(ENetProtocolHeader) : offsetof(ENetProtocolHeader, sentTime);
  std::size_t bytes = 0;
  // ENet reads no further than to a kind that it doesn't know, and has no size for it either.
  while (at < datagram.size() && (datagram[at] & ENET_PROTOCOL_COMMAND_MASK) < ENET_PROTOCOL_COMMAND_COUNT) {
    const std::size_t size = enet_protocol_command_size(datagram[at]);
    if (size == 0 || size > datagram.size() - at) break;
    ENetProtocol message{};
    std::memcpy(&message, datagram.data() + at, size);
    at += size;
    std::size_t fragments = 0;
    switch (message.header.command & ENET_PROTOCOL_COMMAND_MASK) {
      case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
        at += ntohs(message.sendReliable.dataLength);
        break;
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
      case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED:
        at += ntohs(message.sendUnreliable.dataLength);
        break;
      case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
        at += ntohs(message.sendFragment.dataLength);
        fragments = ntohl(message.sendFragment.fragmentCount);
        break;
      default:
        break;
    }
    bytes += cost(fragments);
  }
  return bytes;
}

// ENet shows this every datagram first; 1 drops it. A session has one connection, or a single client could
// take all places, and it fills neither the memory nor the time of the others.
int refuse_datagram(ENetHost* host, ENetEvent*) {
  const std::span<const std::uint8_t> datagram(host->receivedData, host->receivedDataLength);
  ENetPeer* peer = peer_at(*host, {host->receivedAddress.host, host->receivedAddress.port});
  std::uint16_t header = 0;
  if (!peer || datagram.size() < sizeof header) return 0;
  std::memcpy(&header, datagram.data(), sizeof header);
  if ((ntohs(header) & ENET_PROTOCOL_MAXIMUM_PEER_ID) == ENET_PROTOCOL_MAXIMUM_PEER_ID) return 1;
  peer->totalWaitingData += cost(datagram);
  return peer->totalWaitingData > MAX_ENET_WAITING;
}

std::size_t waiting_bytes(ENetList& commands) {
  std::size_t bytes = 0;
  for (ENetListIterator at = enet_list_begin(&commands); at != enet_list_end(&commands);
       at = enet_list_next(at)) {
    const auto& command = *reinterpret_cast<const ENetIncomingCommand*>(at);
    bytes += cost(command.fragmentCount) + (command.packet ? command.packet->dataLength : 0);
  }
  return bytes;
}

// ENet never takes packets off its count of which a part got lost. On a bad line the count reaches the limit
// within minutes, and from then on nothing is received any more.
void recount_waiting(ENetPeer& peer) {
  if (peer.totalWaitingData == 0 || !peer.channels) return;
  peer.totalWaitingData = waiting_bytes(peer.dispatchedCommands);
  for (ENetChannel& channel : std::span(peer.channels, peer.channelCount)) {
    peer.totalWaitingData +=
        waiting_bytes(channel.incomingReliableCommands) + waiting_bytes(channel.incomingUnreliableCommands);
  }
}

// ENet waits twice as long before each repetition, and so after a silence for as long again as that lasted.
// Whoever is heard gets at once what he has missed.
void repeat_at_once(ENetPeer& peer) {
  constexpr enet_uint32 IN_VAIN = 4;  // times the usual wait: two repetitions
  constexpr int MOST = 40;            // whoever doesn't take it by then never does, and would be flooded
  const enet_uint32 usual = peer.roundTripTime + 4 * peer.roundTripTimeVariance;
  ENetList& sent = peer.sentReliableCommands;
  for (ENetListIterator at = enet_list_begin(&sent); at != enet_list_end(&sent); at = enet_list_next(at)) {
    auto& command = *reinterpret_cast<ENetOutgoingCommand*>(at);
    if (command.roundTripTimeout < IN_VAIN * usual || command.sendAttempts >= MOST) continue;
    command.roundTripTimeout = usual;
    peer.nextTimeout = peer.host->serviceTime;
  }
}

}  // namespace

struct ZrvNetwork::Host {
  Host(std::unique_ptr<ENetHost, HostDeleter> host, std::unique_ptr<DtlsLink> secured)
      : enet(std::move(host)), link(std::move(secured)) {
    secure_socket(enet->socket, link.get());
  }
  ~Host() { secure_socket(enet->socket, nullptr); }
  Host(const Host&) = delete;
  Host& operator=(const Host&) = delete;

  std::span<ENetPeer> peers() const { return {enet->peers, enet->peerCount}; }

  // In this order: the link says goodbye through the host's socket.
  std::unique_ptr<ENetHost, HostDeleter> enet;
  std::unique_ptr<DtlsLink> link;
};

ZrvNetwork::ZrvNetwork(const Clock& clock) : clock_(clock) {}

ZrvNetwork::~ZrvNetwork() = default;

Result<> ZrvNetwork::listen(int port, const std::string& key, const std::string& certificate,
                            const std::string& bind_address) {
  close();
  ENetAddress address{};
  if (key.empty() || certificate.empty() || port < 0 || port > 65535 ||
      enet_address_set_host_ip(&address, bind_address.c_str()) != 0) {
    return Failure{"invalid_parameter"};
  }
  address.port = static_cast<enet_uint16>(port);
  auto enet = create_host(&address, MAX_PEERS, SERVER_IN_BPS, SERVER_OUT_BPS);
  if (!enet) return Failure{"cannot_create"};
  enet->intercept = refuse_datagram;
  auto link = DtlsLink::serve(enet->socket, key, certificate);
  if (!link) return Failure{"invalid_parameter"};
  host_ = std::make_unique<Host>(std::move(enet), std::move(link));
  ++host_serial_;
  listening_ = true;
  return {};
}

PeerId ZrvNetwork::connect_secure(const std::string& address, int port, const std::string& hostname,
                                  const std::string& trust) {
  close();
  reset_diagnostic();
  ENetAddress server{};
  if (hostname.empty() || port < 1 || port > 65535 ||
      enet_address_set_host_ip(&server, address.c_str()) != 0) {
    return 0;
  }
  server.port = static_cast<enet_uint16>(port);
  auto enet = create_host(nullptr, 1, CLIENT_IN_BPS, CLIENT_OUT_BPS);
  if (!enet) return 0;
  auto link = DtlsLink::join(enet->socket, hostname, trust);
  if (!link) return 0;
  ENetPeer* peer = enet_host_connect(enet.get(), &server, CHANNELS, 0);
  if (!peer) return 0;
  host_ = std::make_unique<Host>(std::move(enet), std::move(link));
  ++host_serial_;
  listening_ = false;
  return name(*peer);
}

PeerId ZrvNetwork::name(ENetPeer& peer) {
  peer.data = reinterpret_cast<void*>(static_cast<std::uintptr_t>(++last_peer_));
  return last_peer_;
}

ENetPeer* ZrvNetwork::find(PeerId peer) const {
  if (!host_ || peer == 0) return nullptr;
  for (ENetPeer& candidate : host_->peers()) {
    if (id_of(candidate) == peer) return &candidate;
  }
  return nullptr;
}

bool ZrvNetwork::peer_ready(PeerId peer) const {
  const ENetPeer* found = find(peer);
  return found && found->state == ENET_PEER_STATE_CONNECTED && found->channelCount > 0;
}

int ZrvNetwork::port() const {
  return host_ ? host_->enet->address.port : 0;
}

Traffic ZrvNetwork::traffic() const {
  return host_ ? Traffic{host_->enet->totalSentData, host_->enet->totalReceivedData} : Traffic{};
}

Result<> ZrvNetwork::send(PeerId peer, const Packet& packet) {
  const PacketOwner made = make_packet(packet);
  return made ? queue(peer, packet, *made) : Failure{"unavailable"};
}

std::vector<PeerId> ZrvNetwork::send_to_all(std::span<const PeerId> peers, const Packet& packet) {
  const PacketOwner made = make_packet(packet);
  std::vector<PeerId> missed;
  for (const PeerId peer : peers)
    if (!made || !queue(peer, packet, *made)) missed.push_back(peer);
  return missed;
}

Result<> ZrvNetwork::queue(PeerId peer, const Packet& packet, _ENetPacket& made) {
  if (!peer_ready(peer)) return Failure{"unavailable"};
  ENetPeer& to = *find(peer);
  if (packet.channel < 0 || static_cast<std::size_t>(packet.channel) >= to.channelCount) {
    return Failure{"invalid_parameter"};
  }
  if (packet.text.size() > packet_limit(packet.snapshot, listening_)) return Failure{"invalid_data"};
  if (enet_peer_send(&to, static_cast<enet_uint8>(packet.channel), &made) != 0) return Failure{"unavailable"};
  return {};
}

void ZrvNetwork::keep(PeerId peer) {
  if (const ENetPeer* found = find(peer)) host_->link->keep(address_of(*found), true);
}

_ENetPeer* ZrvNetwork::dismiss(PeerId peer) {
  ENetPeer* found = find(peer);
  if (found) host_->link->keep(address_of(*found), false);
  return found;
}

void ZrvNetwork::disconnect(PeerId peer) {
  if (ENetPeer* found = dismiss(peer)) enet_peer_disconnect(found, 0);
}

void ZrvNetwork::disconnect_later(PeerId peer) {
  if (ENetPeer* found = dismiss(peer)) enet_peer_disconnect_later(found, 0);
}

void ZrvNetwork::close() {
  last_poll_ms_ = -1;
  if (!host_) return;
  host_.reset();
  ++host_serial_;
  listening_ = false;
  packet_counts_.clear();
}

void ZrvNetwork::poll() {
  if (!host_) return;
  const std::int64_t now = clock_.ms();
  if (diagnostics_enabled) {
    if (diagnostic_previous_poll_ms_ >= 0) {
      diagnostic_max_poll_gap_ms_ = std::max(diagnostic_max_poll_gap_ms_, now - diagnostic_previous_poll_ms_);
    }
    diagnostic_previous_poll_ms_ = now;
  }
  if (now - rate_window_ >= RATE_WINDOW_MS) {
    packet_counts_.clear();
    packets_allowed_ = MAX_PACKETS;
    rate_window_ = now;
  }
  // What waited while this end was busy came over all that time.
  const std::int64_t gap = last_poll_ms_ < 0 ? 0 : now - last_poll_ms_;
  if (gap >= STALL_MS) packets_allowed_ += static_cast<int>(MAX_PACKETS * gap / RATE_WINDOW_MS);
  last_poll_ms_ = now;
  set_enet_time(now);
  host_->link->maintain(now,
                        [this](UdpAddress address) { return peer_at(*host_->enet, address) != nullptr; });
  for (ENetPeer& peer : host_->peers()) recount_waiting(peer);
  take_in();
  handle_events();
  if (host_) host_->link->flush();
}

void ZrvNetwork::flush() {
  if (!host_) return;
  enet_host_flush(host_->enet.get());
  host_->link->flush();
}

void ZrvNetwork::take_in() {
  const std::int64_t end_us = clock_.us() + TAKE_IN_US;
  while (host_->link->take_in() && clock_.us() < end_us) ++full_takes_;
}

void ZrvNetwork::rest(std::int64_t us, const std::function<void(std::int64_t us)>& sleep) {
  const std::int64_t end_us = clock_.us() + us;
  if (std::exchange(full_takes_, 0) >= FLOOD_TAKES) {
    for (; host_ && end_us - clock_.us() > NAP_US; take_in()) sleep(NAP_US);
  }
  if (const std::int64_t left_us = end_us - clock_.us(); left_us > 0) sleep(left_us);
}

void ZrvNetwork::handle_events() {
  const auto serial = host_serial_;
  for (poll_iteration_ = 0; poll_iteration_ < EVENTS_PER_POLL && host_serial_ == serial; ++poll_iteration_) {
    ENetEvent event{};
    const int result = enet_host_service(host_->enet.get(), &event, 0);
    if (result < 0) {
      note_fault("service_error", 0, 0);
      close();
      return;
    }
    if (result == 0) break;
    handle(event);
  }
  // Ended sessions are told in every poll, since the next one may bring a new connection from the same
  // address.
  if (host_serial_ == serial) lose_ended_sessions();
}

void ZrvNetwork::handle(const ENetEvent& event) {
  if (event.type == ENET_EVENT_TYPE_CONNECT) {
    // ENet holds back unreliable packets when answers come unevenly. Ours are few, and each one is missed.
    enet_peer_throttle_configure(event.peer, ENET_PEER_PACKET_THROTTLE_INTERVAL,
                                 ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);
    connected.emit(listening_ ? name(*event.peer) : id_of(*event.peer));
  } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
    lose(*event.peer);
  } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
    receive(*event.peer, event.packet);
  }
}

void ZrvNetwork::receive(ENetPeer& peer, ENetPacket* packet) {
  PacketOwner owner(packet);
  repeat_at_once(peer);
  const std::string_view bytes(reinterpret_cast<const char*>(packet->data), packet->dataLength);
  const int count = ++packet_counts_[id_of(peer)];
  if (bytes.size() > packet_limit(true, !listening_)) return refuse(peer, "packet_bytes", bytes.size());
  if (count > packets_allowed(peer)) return refuse(peer, "packet_rate", bytes.size());
  const PeerId from = id_of(peer);
  if (take_text && take_text(from, bytes)) return;
  const std::optional<Json> message = parse_json(bytes);
  if (!message) return refuse(peer, "invalid_json", bytes.size());
  if (!message->is_object()) return refuse(peer, "non_object", bytes.size());
  const bool snapshot = field(*message, "kind") == "snapshot";
  if (bytes.size() > packet_limit(snapshot, !listening_)) return refuse(peer, "message_bytes", bytes.size());
  owner.reset();  // the receiver may close the transport
  received.emit(from, *message);
}

// A peer may send more than usual when its line has held things up: then all of it comes at once. What got
// lost comes a moment later, maybe in the next window.
std::int64_t ZrvNetwork::packets_allowed(const ENetPeer& peer) const {
  const std::int64_t since_ms = rate_window_ - RATE_WINDOW_MS;
  const std::int64_t held_up_ms = host_->link->held_up_ms(address_of(peer), since_ms);
  return packets_allowed_ + MAX_PACKETS * held_up_ms / RATE_WINDOW_MS;
}

void ZrvNetwork::refuse(ENetPeer& peer, std::string_view reason, std::size_t bytes) {
  note_fault(reason, bytes, packet_counts_[id_of(peer)]);
  disconnect(id_of(peer));
}

void ZrvNetwork::lose(ENetPeer& peer) {
  const PeerId id = id_of(peer);
  peer.data = nullptr;
  if (id == 0) return;
  const auto count = packet_counts_.extract(id);
  note_fault("peer_disconnect", 0, count ? count.mapped() : 0);
  disconnected.emit(id);
}

// A goodbye or a refused handshake says at once what ENet would find out by waiting.
void ZrvNetwork::lose_ended_sessions() {
  const auto serial = host_serial_;
  for (const UdpAddress ended : host_->link->take_ended()) {
    for (std::size_t i = 0; host_serial_ == serial && i < host_->enet->peerCount; ++i) {
      ENetPeer& peer = host_->enet->peers[i];
      if (peer.state == ENET_PEER_STATE_DISCONNECTED) continue;
      if (address_of(peer) != ended) continue;
      enet_peer_reset(&peer);
      lose(peer);
    }
  }
}

void ZrvNetwork::note_fault(std::string_view reason, std::size_t packet_bytes, int window_packets) {
  if (!diagnostics_enabled || diagnostic_first_fault_) return;
  const std::int64_t now = clock_.ms();
  diagnostic_first_fault_ = TransportFault{.reason = reason,
                                           .at_ms = now,
                                           .packet_bytes = packet_bytes,
                                           .window_packets = window_packets,
                                           .window_age_ms = std::max<std::int64_t>(0, now - rate_window_),
                                           .poll_iteration = poll_iteration_,
                                           .max_poll_gap_ms = diagnostic_max_poll_gap_ms_};
}

std::optional<TransportFault> ZrvNetwork::diagnostic_snapshot() const {
  return diagnostics_enabled ? diagnostic_first_fault_ : std::nullopt;
}

void ZrvNetwork::reset_diagnostic() {
  diagnostic_previous_poll_ms_ = -1;
  diagnostic_max_poll_gap_ms_ = 0;
  diagnostic_first_fault_.reset();
}

}  // namespace zrv
