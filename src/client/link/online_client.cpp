#include "client/link/online_client.h"

#include <algorithm>

#include "base/json.h"
#include "client/quality/frame_profile.h"
#include "net/messages.h"
#include "net/resolver.h"
#include "sim/wire/checks.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::int64_t CONNECT_MS = 10000;  // until the player is in and sees the match
constexpr std::int64_t SILENCE_MS = 5000;   // without a snapshot
constexpr std::int64_t CLOCK_PING_MS = 100;

}  // namespace

ZrvOnlineClient::ZrvOnlineClient(const LinkServices& services)
    : loop_(services.loop),
      contracts_(services.contracts),
      content_(services.content),
      features_(services.features),
      profile_(services.profile),
      network_(loop_.clock()) {
  // Polls after the ticks, so that what they sent leaves at once.
  connections_.push_back(loop_.frame.connect([this](double seconds) {
    frame_before_s_ = std::exchange(frame_s_, seconds);
    poll();
  }));
  connections_.push_back(network_.connected.connect([this](PeerId peer) {
    if (peer != peer_) return;
    (void)network_.send(
        peer, messages::admission({ticket_, ZrvContracts::PROTOCOL, contracts_.build_identity_hash()}));
  }));
  connections_.push_back(
      network_.received.connect([this](PeerId peer, const Json& message) { receive(peer, message); }));
  connections_.push_back(network_.disconnected.connect([this](PeerId peer) {
    if (peer == peer_) stop("disconnected");
  }));
}

Result<> ZrvOnlineClient::connect_match(const Allocation& allocation, const MatchTicket& admission,
                                        const std::string& trust) {
  close();
  const std::string& identity = contracts_.build_identity_hash();
  if (allocation.match_id != admission.match_id || !allocation.endpoint) return Failure{"invalid_data"};
  const Endpoint& endpoint = *allocation.endpoint;
  if (identity.empty() || endpoint.protocol_version != ZrvContracts::PROTOCOL ||
      endpoint.content_hash != identity)
    return Failure{"version_mismatch"};
  const std::string address = resolve_ipv4(endpoint.hostname);
  if (address.empty()) return Failure{"cannot_resolve"};

  network_.diagnostics_enabled = features_.debug || transport_diagnostics_enabled;
  peer_ = network_.connect_secure(address, endpoint.port, endpoint.hostname, trust);
  if (closed()) return Failure{"cannot_connect"};
  match_id_ = allocation.match_id;
  feedback_.reset(match_id_);
  ticket_ = admission.ticket;
  deadline_ms_ = now_ms() + CONNECT_MS;
  return {};
}

void ZrvOnlineClient::close() {
  if (!closed() && transport_diagnostics_enabled) trace_.closed("close", "closed", trace_state());
  network_.close();
  clock_.clear();
  peer_ = 0;
  ticket_.clear();
  actor_id_ = 0;
  admission_emitted_ = false;
  next_clock_ping_ms_ = latest_tick_ = last_snapshot_ms_ = 0;
  pace_.clear();
  last_command_ = {};
  outgoing_.clear();
  repeat_.reset();
}

void ZrvOnlineClient::stop(std::string code) {
  const ConnectionState state = trace_state();
  if (network_.diagnostics_enabled) trace_.stopped(code, state, network_.diagnostic_snapshot());
  if (transport_diagnostics_enabled) trace_.closed("stop", code, state);
  close();
  failed.emit(code);
}

void ZrvOnlineClient::poll() {
  if (closed()) return;
  const ZrvFrameProfile::Measured measured(profile_, "net_poll");
  const std::int64_t began_us = loop_.clock().us();
  const std::int64_t now = now_ms();
  if (loop_.frames() > repeat_after_frame_) repeat_command();
  (void)send_commands(clock_.arrival(now));
  // Pings before the poll, so that the ping travels at once, together with the tick's command.
  if (now >= next_clock_ping_ms_) {
    // Ten a second, whatever the frames: a single lost reply must not stop the commands.
    next_clock_ping_ms_ = std::max(next_clock_ping_ms_ + CLOCK_PING_MS, now + CLOCK_PING_MS / 2);
    request_clock();
  }
  network_.poll();
  listened_ms_ = now_ms();
  if (transport_diagnostics_enabled) trace_.polled(began_us, trace_state());
  if (closed()) return;
  const bool live = admission_emitted_ && last_snapshot_ms_ > 0;
  if (!live && now >= deadline_ms_)
    stop("timeout");
  else if (live && now - last_snapshot_ms_ >= SILENCE_MS)
    stop("unavailable");
}

void ZrvOnlineClient::request_clock() {
  if (actor_id_ == 0 || !secured()) return;
  if (const auto nonce = clock_.request(now_ms())) (void)network_.send(peer_, messages::clock_ping(*nonce));
}

void ZrvOnlineClient::receive(PeerId peer, const Json& message) {
  if (closed() || peer != peer_) return;
  const auto kind = messages::kind(message);
  if (kind == MessageKind::rejected) return stop(messages::parse_rejected(message));
  if (kind == MessageKind::admitted) return take_admission(message);
  if (actor_id_ == 0) return;
  if (kind == MessageKind::clock_pong) return take_clock(message);
  if (kind == MessageKind::events) return take_events(message);
  if (kind == MessageKind::snapshot) return take_snapshot(message);
}

void ZrvOnlineClient::take_admission(const Json& message) {
  const auto admission = messages::parse_admitted(message);
  if (!admission || admission->match_id != match_id_) return stop("invalid_response");
  actor_id_ = static_cast<int>(admission->actor_id);
  ticket_.clear();
  request_clock();
}

void ZrvOnlineClient::take_clock(const Json& message) {
  const auto pong = messages::parse_clock_pong(message);
  if (!pong || !clock_.accept(*pong, now_ms(), match_id_)) return;
  trace_.count_clock();
  if (std::exchange(admission_emitted_, true)) return;
  admitted.emit(match_id_);
}

void ZrvOnlineClient::take_events(const Json& message) {
  const PeerId peer = peer_;
  const EventBatch batch = parse_events(field(message, "events"), match_id_, content_);
  for (const ConfirmedEvent& event : batch.events) {
    if (feedback_.present(event)) confirmed_event.emit(event);
    if (peer_ != peer) return;
  }
  if (!batch.sound) stop("invalid_response");
}

void ZrvOnlineClient::take_snapshot(const Json& message) {
  const auto snapshot = parse_snapshot(message, match_id_, content_);
  if (!snapshot) return stop("invalid_response");
  if (snapshot->tick < latest_tick_) return;
  latest_tick_ = snapshot->tick;
  last_snapshot_ms_ = now_ms();
  trace_.count_snapshot();
  snapshot_received.emit(*snapshot);
}

ConnectionState ZrvOnlineClient::trace_state() const {
  const std::int64_t now = now_ms();
  return {.now_ms = now,
          .now_us = loop_.clock().us(),
          .unix_ms = static_cast<std::int64_t>(loop_.clock().unix_seconds() * 1000.0),
          .frame = loop_.frames(),
          .tick = loop_.ticks(),
          .closed = closed(),
          .has_actor = actor_id_ > 0,
          .latest_tick = latest_tick_,
          .last_sent_tick = pace_.last_tick(),
          .clock_ready = clock_.ready,
          .clock_tick = clock_.server_tick,
          .clock_age_ms = clock_.ready ? now - clock_.received_ms : -1,
          .snapshot_age_ms = last_snapshot_ms_ > 0 ? now - last_snapshot_ms_ : -1,
          .rtt_ms = clock_.rtt_ms};
}

}  // namespace zrv
