#include "base/log.h"
#include "server/server.h"

#include <cstdlib>

namespace zrv {

namespace {

constexpr std::int64_t WARMUP_MS = 30000;

std::string environment(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

}  // namespace

Task<> ZrvServer::poll_assignment() {
  const std::int64_t sent_ms = now_ms();
  const int epoch = epoch_;
  match_->assignment.begin(sent_ms);
  match_->admission_assignment_wake = false;
  trace_lease("assignment_start");
  ApiRequest request{.path = "/internal/servers/" + config_.server_id + "/assignment",
                     .server_token = server_token_};
  const ApiResponse response = co_await api_.send_request(std::move(request));
  trace_lease("assignment_result", sent_ms, &response);
  if (epoch != epoch_) co_return;
  match_->assignment.pending = false;
  if (!response.ok || now_ms() >= lease_deadline_ms_) co_return;
  const auto assignment = parse_assignment(contracts_, response.body, config_.server_id, lease_id_);
  if (assignment) {
    take_assignment(*assignment);
  } else if (assignment.code() == "invalid_roster") {
    print_diagnostic({{"assignment_rejected", assignment.code()}});
  }
}

void ZrvServer::take_assignment(const Assignment& assignment) {
  match_->id = match_->world.match_id = assignment.match_id;
  match_->bot_fill = assignment.bot_fill;
  match_->world.set_map(content_.maps.resolve(assignment.map.value_or(config_.map)));
  match_->world.set_mode(assignment.mode);
  const std::string difficulty =
      config_.bot_difficulty ? *config_.bot_difficulty : environment("ZRV_BOT_DIFFICULTY");
  match_->world.bots.set_difficulty(normalize_difficulty(assignment.bot_difficulty.value_or(difficulty)));

  std::map<Team, int> pads;
  for (const AssignedSeat& seat : assignment.roster) {
    match_->world.reserved_humans[seat.player_id] = {seat.actor_id, seat.team, pads[seat.team]++};
    if (!seat.equipped_cosmetic_id.empty())
      match_->world.presentation_tags[seat.player_id] = seat.equipped_cosmetic_id;
  }
  match_->world.next_actor_id = FIRST_BOT_ID;
  match_->world.warmup_ready = false;
  if (match_->bot_fill) match_->world.fill_bots();
  for (const AssignedSeat& seat : assignment.roster)
    if (seat.removed) give_up_reservation(seat.player_id);
  match_->warmup_deadline_ms = now_ms() + (match_->world.reserved_humans.empty() ? 0 : WARMUP_MS);

  std::vector<std::pair<PeerId, Admission>> waiting;
  for (auto& [id, peer] : peers_) {
    auto admission = std::exchange(peer.waiting_admission, std::nullopt);
    // Whoever has gone meanwhile keeps his ticket for his return.
    if (admission && network_.peer_ready(id)) waiting.emplace_back(id, std::move(*admission));
  }
  for (auto& [id, admission] : waiting) tasks_.run(admit(id, std::move(admission)));
}

// The match is over and its result with the backend: the server is free for the next one.
void ZrvServer::release_match() {
  for (const auto& [id, peer] : peers_)
    if (peer.admitted()) network_.disconnect_later(id);
  // Who has only just connected may have come for the next match.
  std::erase_if(peers_, [](const auto& entry) { return entry.second.admitted(); });
  replace_match();
}

}  // namespace zrv
