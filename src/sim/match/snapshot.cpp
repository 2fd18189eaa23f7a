#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int IDENTITY_TICKS = 60;

// Whether a tick at which the fighter tells name and look lies in (since, tick]. Each has ticks of his own,
// so that they don't all come at once.
bool identity_due(int actor_id, int since, int tick) {
  if (since < 0) return true;
  const auto told = [&](int at) { return (at + std::int64_t{7} * actor_id) / IDENTITY_TICKS; };
  return told(tick) > told(since);
}

}  // namespace

Snapshot ZrvMatch::snapshot(int since) const {
  Snapshot out{.match_id = match_id,
               .tick = tick,
               .phase = phase,
               .active_ticks = active_ticks,
               .red_score = red_score,
               .blue_score = blue_score,
               .zones = zones,
               .snitch = snitch_until,
               .grenades = grenade_states(),
               .rpg = rpg_spots_ready(),
               .mode = mode,
               .map = map_id,
               .heavy = combat.snapshot_state(),
               .powerups = powerups.taken_mask,
               .fires = fire_sim.snapshot(),
               .environment = environment_sim.snapshot(),
               .heroes = hero_sim.snapshot(),
               .hero_fallbacks = hero_sim.authorization_snapshot()};
  out.actors.reserve(actors.size());
  for (const auto& actor : actors) {
    ActorState& state = out.actors.emplace_back(
        actor->snapshot(content.cosmetics, identity_due(actor->actor_id, since, tick)));
    if (actor->is_bot) continue;
    const auto tag = presentation_tags.find(actor->player_id);
    if (tag != presentation_tags.end()) state.equipped_cosmetic_id = tag->second;
  }
  for (const DrivebyCar& car : drivebys)
    out.drivebys.push_back({.id = car.id,
                            .team = car.team,
                            .owner = car.owner,
                            .lane = car.lane,
                            .direction = car.direction,
                            .start_tick = car.start_tick,
                            .end_tick = car.end_tick});
  return out;
}

}  // namespace zrv
