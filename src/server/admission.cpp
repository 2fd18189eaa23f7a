#include <algorithm>

#include "base/log.h"
#include "server/identity.h"
#include "server/server.h"

namespace zrv {

ServerStage ZrvServer::stage() const {
  if (!initialized_ || recovery_fenced_) return ServerStage::closed;
  if (match_->id.empty()) return ServerStage::waiting;
  return match_->world.phase == Phase::finishing ? ServerStage::finishing : ServerStage::playing;
}

// Commands are nearly all that players send, so they get by without JSON. Other messages are left to
// receive().
bool ZrvServer::take_command(PeerId id, std::string_view text) {
  const auto at = peers_.find(id);
  if (at == peers_.end() || !at->second.admitted() || stage() != ServerStage::playing) return false;
  // Players send twice what must not get lost.
  std::string& taken = at->second.taken_command;
  if (text == taken && !command_trace_.wanted()) return true;
  const auto command = messages::read_command(text);
  if (command && submit_command(id, at->second.actor_id, *command)) taken = text;
  return command.has_value();
}

void ZrvServer::receive(PeerId id, const Json& message) {
  const auto at = peers_.find(id);
  if (at == peers_.end()) return;
  Peer& peer = at->second;
  IntakeState state{
      .stage = stage(), .registered = registered_, .content_hash = contracts_.build_identity_hash()};
  state.waiting_admissions = static_cast<std::size_t>(
      std::ranges::count_if(peers_, [](const auto& p) { return p.second.waiting_admission.has_value(); }));
  const Sender sender{peer.admitted(), peer.pending, peer.waiting_admission.has_value()};
  Intake intake = sort_message(state, sender, message);
  switch (intake.action) {
    case Intake::Action::ignore:
      return;
    case Intake::Action::disconnect:
      return network_.disconnect(id);
    case Intake::Action::hold_admission:
      return hold_admission(peer, std::move(intake.admission));
    case Intake::Action::admit:
      return tasks_.run(admit(id, std::move(intake.admission)));
    case Intake::Action::answer_ping:
      pongs_.emplace_back(id, messages::clock_pong({intake.nonce, match_->id, match_->world.tick}));
      return;
    case Intake::Action::submit_command:
      submit_command(id, peer.actor_id, intake.command);
      return;
  }
}

void ZrvServer::hold_admission(Peer& peer, Admission admission) {
  peer.waiting_admission = std::move(admission);
  print_diagnostic({{"admission_waiting_for_assignment", true}});
  if (!std::exchange(match_->admission_assignment_wake_used, true)) match_->admission_assignment_wake = true;
}

bool ZrvServer::submit_command(PeerId peer, int actor_id, const Command& command) {
  const ZrvActor* actor = match_->world.get_actor(actor_id);
  if (!actor) return false;
  const bool accepted = match_->world.submit(actor_id, command);
  const bool updated = accepted && match_->seats.input_received(actor->player_id, peer, now_ms());
  if (command_trace_.wanted()) trace_command(*actor, command, accepted, updated);
  return accepted;
}

void ZrvServer::trace_command(const ZrvActor& actor, const Command& command, bool accepted,
                              bool lifecycle_updated) {
  command_trace_.add({{"at_ms", now_ms()},
                      {"server_tick", match_->world.tick},
                      {"process_frame", loop_.frames()},
                      {"physics_frame", loop_.ticks()},
                      {"health", actor.health},
                      {"life_id", actor.life_id},
                      {"last_received_sequence", actor.last_received_sequence},
                      {"tick", command.tick},
                      {"sequence", command.sequence},
                      {"move_x", command.move_x},
                      {"move_y", command.move_y},
                      {"accepted", accepted},
                      {"lifecycle_updated", lifecycle_updated},
                      {"last_applied_sequence", actor.last_sequence},
                      {"last_applied_tick", actor.last_command_tick},
                      {"x", actor.position().x},
                      {"z", actor.position().z},
                      {"physics_hz", MainLoop::TICKS_PER_SECOND}});
}

Task<> ZrvServer::admit(PeerId id, Admission admission) {
  peers_[id].pending = true;
  const int epoch = epoch_;
  ApiRequest request{.path = "/internal/admissions/consume",
                     .method = "POST",
                     .body = {{"ticket", admission.ticket},
                              {"match_id", match_->id},
                              {"lease_id", lease_id_},
                              {"protocol_version", admission.protocol_version},
                              {"content_hash", admission.content_hash}},
                     .server_token = server_token_};
  const ApiResponse response = co_await api_.send_request(std::move(request));
  const auto peer = peers_.find(id);
  if (!initialized_ || peer == peers_.end()) co_return;
  peer->second.pending = false;
  if (!network_.peer_ready(id)) co_return forget_peer(id);
  if (!response.ok) {
    const bool told = !response.code.empty() && response.code != "ok";
    const std::string code = told ? response.code : "forbidden";
    print_diagnostic({{"admission_rejected", code}, {"status", response.status}});
    co_return reject(id, code);
  }
  const auto grant = parse_grant(response.body);
  if (!grant || epoch != epoch_) co_return network_.disconnect(id);
  reconcile_warmup(now_ms());
  if (match_->world.phase == Phase::finishing) co_return network_.disconnect(id);
  if (match_->seats.seats().contains(grant->player_id) &&
      match_->seats.remaining_ms(grant->player_id, now_ms()) == 0)
    co_return reject(id, "forbidden");
  ZrvActor* actor = find_fighter(*grant, response.body);
  if (!actor || !take_seat(id, *actor)) co_return network_.disconnect(id);
  apply_identity(*actor, match_->world, response.body);
  (void)network_.send(id, messages::admitted({actor->actor_id, match_->id}));
}

std::optional<ZrvServer::Grant> ZrvServer::parse_grant(const Json& answer) const {
  const auto record = contracts_.from_value("AdmissionGrantDto", answer);
  if (!record || field(*record, "match_id") != match_->id) return std::nullopt;
  const auto team = from_text<Team>(field(*record, "team").get<std::string>());
  const auto actor_id = read_whole(field(*record, "reserved_actor_id"), 1, ZrvRules::MAX_CORE_ACTORS);
  if (!actor_id || !team) return std::nullopt;
  return Grant{field(*record, "player_id").get<std::string>(), *team, static_cast<int>(*actor_id)};
}

// The fighter whom the ticket's player gets. Null when the grant doesn't fit who is there or expected.
ZrvActor* ZrvServer::find_fighter(const Grant& grant, const Json& identity) {
  for (const auto& actor : match_->world.actors) {
    const bool same_id = actor->actor_id == grant.reserved_actor_id;
    const bool same_player = actor->player_id == grant.player_id;
    if (same_id && same_player && actor->team == grant.team) return actor.get();
    if (same_id || same_player) return nullptr;
  }
  ZrvActor* fresh = nullptr;
  if (match_->warmup_deadline_ms) {
    const auto seat = match_->world.reserved_humans.find(grant.player_id);
    if (seat == match_->world.reserved_humans.end() || seat->second.actor_id != grant.reserved_actor_id ||
        seat->second.team != grant.team)
      return nullptr;
    fresh = match_->world.spawn_reserved_human(grant.player_id);
  } else {
    fresh = match_->world.spawn(grant.player_id, grant.team, false, grant.reserved_actor_id);
  }
  // A player who comes back goes on with what he has left.
  if (fresh) apply_equipment(*fresh, identity);
  return fresh;
}

bool ZrvServer::take_seat(PeerId id, ZrvActor& actor) {
  if (!match_->seats.admit(actor.player_id, actor.actor_id, id, now_ms())) return false;
  // The newest connection wins. The old one is forgotten first, or its end would count as the player's.
  const auto old = std::ranges::find_if(
      peers_, [&](const auto& entry) { return entry.second.actor_id == actor.actor_id; });
  if (old != peers_.end()) {
    reject(old->first, "forbidden", "played_elsewhere");
    peers_.erase(old);
  }
  match_->world.clear_commands(actor);
  actor.connected = true;
  actor.last_sequence = actor.last_received_sequence = -1;
  peers_[id].actor_id = actor.actor_id;
  network_.keep(id);
  match_->last_snapshot_tick = -1;  // the next one tells him who everybody is
  reconcile_warmup(now_ms());
  return true;
}

void ZrvServer::reject(PeerId id, std::string_view code, std::string_view reason) {
  (void)network_.send(id, messages::rejected(code, reason));
  network_.disconnect_later(id);
}

void ZrvServer::forget_peer(PeerId id) {
  const auto at = peers_.find(id);
  if (at == peers_.end()) return;
  ZrvActor* actor = match_ && at->second.admitted() ? match_->world.get_actor(at->second.actor_id) : nullptr;
  peers_.erase(at);
  if (!actor) return;
  actor->connected = false;
  if (match_->seats.connection_lost(actor->player_id, id, now_ms())) match_->world.clear_commands(*actor);
}

}  // namespace zrv
