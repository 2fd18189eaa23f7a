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
  if (world_->phase == Phase::finishing) return;
  for (const auto& [player_id, seat] : seats_.seats()) {
    // The fighter of an expired seat is gone, and another player may have got his number.
    if (seat.expired || !seats_.neutral_input(player_id, now_ms)) continue;
    if (ZrvActor* actor = world_->get_actor(seat.actor_id)) world_->clear_commands(*actor);
  }
  for (const auto& [player_id, actor_id] : seats_.expire(now_ms)) {
    world_->expire_human(actor_id, bot_fill_);
    pending_expirations_[player_id] = actor_id;
  }
}

// Decides whether a match with a roster may begin, must wait, or can't be.
void ZrvServer::reconcile_warmup(std::int64_t now_ms) {
  if (!warmup_deadline_ms_ || world_->phase != Phase::warmup) return;
  const bool late = now_ms >= *warmup_deadline_ms_;
  while (late && !world_->reserved_humans.empty())
    give_up_reservation(std::string(world_->reserved_humans.begin()->first));
  const Presence present = presence(*world_);
  const bool playable = bot_fill_ || present.opponents;
  world_->warmup_ready = world_->reserved_humans.empty() && playable;
  if (late && (!present.anybody || !playable)) cancel_match();
}

void ZrvServer::give_up_reservation(const std::string& player_id) {
  pending_expirations_[player_id] = world_->reserved_humans.at(player_id).actor_id;
  world_->expire_reserved_human(player_id, bot_fill_);
}

void ZrvServer::cancel_match() {
  MatchResult result{.reason = EndReason::cancelled, .roster = world_->departed_roster};
  for (const auto& actor : world_->actors) {
    if (actor->replacement_for > 0) continue;
    result.roster.push_back({.actor_id = actor->actor_id,
                             .team = actor->team,
                             .is_bot = actor->is_bot,
                             .player_id = actor->player_id,
                             .abandoned = !actor->is_bot});
  }
  world_->phase = Phase::finishing;
  ++world_->tick;  // or clients take the last snapshot for one that they have seen
  world_->result = result;
  world_->finished.emit(result);
}

}  // namespace zrv
