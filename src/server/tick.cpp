#include <algorithm>
#include <utility>

#include "base/log.h"
#include "server/server.h"

namespace zrv {

namespace {

constexpr std::int64_t ADMISSION_MS = 10000;  // for a new connection to be admitted
constexpr int SNAPSHOTS_PER_SECOND = 20;
// How much of a match without players is played in one tick of the server: some five milliseconds of work.
constexpr int TICKS_ALONE = 20 * ZrvRules::HZ;

}  // namespace

// The order matters: seats and waits that have run out are noticed before the world moves, and players hear
// of a tick within it.
void ZrvServer::tick() {
  if (!initialized_) return;
  const std::int64_t now = now_ms();
  if (recovery_fenced_) {
    if (heartbeat_.due(now)) tasks_.run(heartbeat());
    return;
  }
  if (registered_ && now >= lease_deadline_ms_) return retire_lease("heartbeat_lease_expired");
  drop_idle_peers(now);
  if (heartbeat_.due(now)) tasks_.run(heartbeat());
  const bool wants_match = config_.pooled && registered_ && match_->id.empty();
  if (wants_match &&
      (match_->assignment.due(now) || (match_->admission_assignment_wake && !match_->assignment.pending)))
    tasks_.run(poll_assignment());
  if (maintenance_due(now)) tasks_.run(maintain_match());
  reconcile_connections(now);
  reconcile_warmup(now);
  if (match_->seats.seats().empty() && !match_->warmup_deadline_ms) return;
  match_->world.step();
  if (deserted()) play_on_alone();
  send_events();
  send_snapshot();
}

void ZrvServer::drop_idle_peers(std::int64_t now_ms) {
  std::vector<PeerId> gone;
  for (const auto& [id, peer] : peers_) {
    const bool late = !peer.admitted() && now_ms - peer.connected_at > ADMISSION_MS;
    if (late) network_.disconnect(id);
    if (late || !network_.peer_ready(id)) gone.push_back(id);
  }
  for (const PeerId id : gone) forget_peer(id);
}

bool ZrvServer::maintenance_due(std::int64_t now_ms) const {
  if (!registered_ || match_->id.empty() || !match_->maintenance.due(now_ms)) return false;
  const bool unrecorded = match_->world.phase == Phase::finishing && !match_->result_enqueued;
  return !match_->pending_expirations.empty() || unrecorded ||
         (match_->result_enqueued && !match_->result_acknowledged);
}

// Nobody can come any more: a match with a roster lets only those in who have a seat, and all theirs have run
// out.
bool ZrvServer::deserted() const {
  return match_->warmup_deadline_ms && match_->world.phase == Phase::active &&
         std::ranges::all_of(match_->seats.seats(), [](const auto& entry) { return entry.second.expired; });
}

// The match still ends by its own rules, but players who search now don't wait for it. It goes on in pieces,
// so that the server keeps answering.
void ZrvServer::play_on_alone() {
  for (int i = 0; i < TICKS_ALONE; ++i) match_->world.step();
  match_->confirmed_events.clear();
}

void ZrvServer::send_events() {
  if (match_->confirmed_events.empty()) return;
  broadcast(messages::take_events(match_->confirmed_events), "Confirmed event batch transport failed");
}

void ZrvServer::send_snapshot() {
  match_->snapshot_budget += SNAPSHOTS_PER_SECOND;
  if (match_->snapshot_budget < ZrvRules::HZ) return;
  match_->snapshot_budget -= ZrvRules::HZ;
  if (count_admitted() == 0) return;
  broadcast(messages::snapshot(match_->world.snapshot(match_->last_snapshot_tick)),
            "Authoritative snapshot transport failed");
  match_->last_snapshot_tick = match_->world.tick;
}

void ZrvServer::broadcast(const Packet& packet, std::string_view failure) {
  std::vector<PeerId> admitted;
  for (const auto& [id, peer] : peers_)
    if (peer.admitted()) admitted.push_back(id);
  for (const PeerId id : network_.send_to_all(admitted, packet))
    if (network_.peer_ready(id)) log_error(failure);
}

// Each player gets as few datagrams as possible: every single one has to be encrypted.
void ZrvServer::let_out() {
  for (const auto& [peer, pong] : std::exchange(pongs_, {})) (void)network_.send(peer, pong);
  network_.flush();
}

int ZrvServer::count_admitted() const {
  return static_cast<int>(
      std::ranges::count_if(peers_, [](const auto& entry) { return entry.second.admitted(); }));
}

}  // namespace zrv
