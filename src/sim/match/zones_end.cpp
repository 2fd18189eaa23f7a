/*
 * Scores the zones, decides when the match is over and builds its result. While the match is
 * active, zone owners and team scores are updated first, then end_decision reads them, and a
 * decision goes to finish, which freezes the roster and hands out the result. The phase set there
 * stops further ticks. Homies and replacements count in a fight for a zone but not in the kill
 * lists or the roster.
 */
#include <algorithm>

#include "sim/match/brox_points.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int SCORE_TICKS = 30;
constexpr std::size_t MAX_ROSTER = 8;  // a longer one is refused by the backend, and the result lost

}  // namespace

void ZrvMatch::step_zones() {
  for (int i = 0; i < static_cast<int>(zones.size()); ++i) {
    ActorList inside;
    int red = 0, blue = 0;
    for (const auto& actor : actors) {
      // A dead actor neither holds nor contests a zone.
      if (!actor->alive() || !arena.map().zone_contains(actor->position(), i)) continue;
      inside.push_back(actor.get());
      // Whoever is not red counts as blue here.
      ++(actor->team == Team::red ? red : blue);
    }
    ZoneState& zone = zones[static_cast<std::size_t>(i)];
    const Team previous = zone.owner;
    // Capture runs before scoring, so a zone that changes hands on a scoring tick already pays its
    // new owner.
    zone = ZrvRules::capture(zone, red, blue);
    if (zone.owner != previous) {
      for (ZrvActor* actor : inside) {
        // Homies help to tip the count but earn nothing, nor does anyone inside from the side that
        // lost.
        if (actor->team != zone.owner || actor->homie_owner > 0) continue;
        actor->earn_rep(ZrvRules::REP_CAPTURE);
        ++actor->captures;
      }
      emit(CaptureEvent{i, zone.owner, previous});
    }
    // Points fall on active ticks 30, 60 and so on. With two zones red and one blue, such a tick
    // adds 2 to red and 1 to blue.
    if (active_ticks % SCORE_TICKS != 0) continue;
    red_score += zone.owner == Team::red;
    blue_score += zone.owner == Team::blue;
  }
}

std::vector<ActorKills> ZrvMatch::core_kills() const {
  std::vector<ActorKills> kills;
  for (const auto& actor : actors)
    if (actor->homie_owner == 0 && actor->replacement_for == 0)
      kills.push_back({actor->actor_id, actor->kills});
  return kills;
}

ZrvModes::TopScores ZrvMatch::leader_kills() const {
  return ZrvModes::ffa_scores(core_kills());
}

std::optional<EndDecision> ZrvMatch::end_decision() const {
  if (mode == Mode::ffa) return ZrvModes::ffa_end(core_kills(), active_ticks);
  // On the practice clock a zone match ends by time alone, whatever the score; the leader at that
  // moment wins.
  if (practice_clock && ZrvModes::has_zones(mode)) {
    if (active_ticks < ZrvModes::duration_ticks(mode)) return std::nullopt;
    return EndDecision{.reason = EndReason::timeout, .winner = ZrvModes::leader(red_score, blue_score)};
  }
  return ZrvModes::team_end(mode, red_score, blue_score, active_ticks);
}

int ZrvMatch::participation_seconds(const ZrvActor& actor) const {
  // Whole seconds, rounded down and capped at the mode's length.
  return std::min(ZrvModes::duration_seconds(mode), actor.participated_ticks / ZrvRules::HZ);
}

std::vector<RosterMember> ZrvMatch::roster() const {
  std::vector<RosterMember> present;
  for (const auto& actor : actors) {
    if (actor->replacement_for > 0 || actor->homie_owner > 0) continue;
    present.push_back({.actor_id = actor->actor_id,
                       .team = actor->team,
                       .is_bot = actor->is_bot,
                       .player_id = actor->player_id,
                       .participation_seconds = participation_seconds(*actor),
                       .statistics = RosterMember::Statistics{.kills = actor->kills,
                                                              .deaths = actor->deaths,
                                                              .captures = actor->captures,
                                                              .consumables_used = actor->used,
                                                              .brox_stats = ZrvBroxPoints::stats(*actor)}});
  }
  // When more players came and went than the roster holds, those who played least are left out.
  std::vector<RosterMember> all = departed_roster;
  // Works on a copy, so departed_roster stays as it was. With 5 departed and 6 present, 3 departed
  // are dropped and 2 + 6 = 8 remain. Those present are not cut, and on equal time the earlier
  // entry goes first.
  while (!all.empty() && all.size() + present.size() > MAX_ROSTER)
    all.erase(std::ranges::min_element(all, {}, &RosterMember::participation_seconds));
  all.insert(all.end(), present.begin(), present.end());
  return all;
}

void ZrvMatch::finish(const EndDecision& decision) {
  hero_sim.clear();
  // Set before the signal, so a listener sees the match as finished, and step returns at once from
  // now on.
  phase = Phase::finishing;
  result =
      MatchResult{.reason = decision.reason,
                  .winner = decision.winner,
                  .red_score = red_score,
                  .blue_score = blue_score,
                  .duration_seconds = std::min(ZrvModes::duration_seconds(mode), active_ticks / ZrvRules::HZ),
                  .roster = roster(),
                  .mode = mode,
                  .map = map_id,
                  .winner_actor_id = decision.winner_actor_id};
  // Listeners get a copy; result itself stays with the match and is already filled when they run.
  finished.emit(MatchResult(*result));
}

}  // namespace zrv
