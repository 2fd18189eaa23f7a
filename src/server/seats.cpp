#include <algorithm>

#include "server/server.h"

namespace zrv {

namespace {

struct Presence {
  bool anybody = false;
  bool opponents = false;
};

Presence presence(const ZrvMatch& world) {
  int red = 0;
  int blue = 0;
  for (const auto& actor : world.actors) {
    if (actor->is_bot || !actor->connected) continue;
    red += actor->team == Team::red;
    blue += actor->team == Team::blue;
  }
  const bool opponents = ZrvModes::has_teams(world.mode) ? red > 0 && blue > 0 : red + blue > 1;
  return {red + blue > 0, opponents};
}

}  // namespace

void ZrvServer::reconcile_connections(std::int64_t now_ms) {
  if (match_->world.phase == Phase::finishing) return;
  for (const auto& [player_id, seat] : match_->seats.seats()) {
    // Another player may have got the number of a fighter whose seat has expired.
    if (seat.expired || !match_->seats.neutral_input(player_id, now_ms)) continue;
    if (ZrvActor* actor = match_->world.get_actor(seat.actor_id)) match_->world.clear_commands(*actor);
  }
  for (const auto& [player_id, actor_id] : match_->seats.expire(now_ms)) {
    match_->world.expire_human(actor_id, match_->bot_fill);
    match_->pending_expirations[player_id] = actor_id;
  }
}

// Decides whether a match with a roster may begin, must wait, or can't be.
void ZrvServer::reconcile_warmup(std::int64_t now_ms) {
  if (!match_->warmup_deadline_ms || match_->world.phase != Phase::warmup) return;
  const bool late = now_ms >= *match_->warmup_deadline_ms;
  while (late && !match_->world.reserved_humans.empty())
    give_up_reservation(std::string(match_->world.reserved_humans.begin()->first));
  const Presence present = presence(match_->world);
  const bool playable = match_->bot_fill || present.opponents;
  match_->world.warmup_ready = match_->world.reserved_humans.empty() && playable;
  if (late && (!present.anybody || !playable)) cancel_match();
}

void ZrvServer::give_up_reservation(const std::string& player_id) {
  match_->pending_expirations[player_id] = match_->world.reserved_humans.at(player_id).actor_id;
  match_->world.expire_reserved_human(player_id, match_->bot_fill);
}

void ZrvServer::cancel_match() {
  MatchResult result{.reason = EndReason::cancelled, .roster = match_->world.departed_roster};
  for (const auto& actor : match_->world.actors) {
    if (actor->replacement_for > 0) continue;
    result.roster.push_back({.actor_id = actor->actor_id,
                             .team = actor->team,
                             .is_bot = actor->is_bot,
                             .player_id = actor->player_id,
                             .abandoned = !actor->is_bot});
  }
  match_->world.phase = Phase::finishing;
  ++match_->world.tick;  // or clients would take the last snapshot for one that they have seen
  match_->world.result = result;
  match_->world.finished.emit(result);
}

}  // namespace zrv
