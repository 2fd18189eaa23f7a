#include "sim/wire/result.h"

#include "base/json.h"

namespace zrv {

namespace {

Json member_record(const RosterMember& member) {
  Json record = {{"actor_id", member.actor_id},
                 {"team", text(member.team)},
                 {"is_bot", member.is_bot},
                 {"player_id", member.player_id.empty() ? Json() : Json(member.player_id)},
                 {"participation_seconds", member.participation_seconds},
                 {"abandoned", member.abandoned}};
  if (!member.statistics) return record;
  const RosterMember::Statistics& s = *member.statistics;
  record["kills"] = s.kills;
  record["deaths"] = s.deaths;
  record["captures"] = s.captures;
  record["consumables_used"] = {{"grenade", s.consumables_used.grenade},
                                {"medkit", s.consumables_used.medkit},
                                {"hollow_points", s.consumables_used.hollow_points}};
  record["brox_stats"] = {{"eligible_kills", s.brox_stats.eligible_kills},
                          {"assists", s.brox_stats.assists},
                          {"firefighters", s.brox_stats.firefighters}};
  return record;
}

}  // namespace

Json result_record(const MatchResult& result) {
  Json roster = Json::array();
  for (const RosterMember& member : result.roster) roster.push_back(member_record(member));
  Json record = {{"reason", text(result.reason)},
                 {"winner", text(result.winner)},
                 {"red_score", result.red_score},
                 {"blue_score", result.blue_score},
                 {"duration_seconds", result.duration_seconds},
                 {"roster", std::move(roster)}};
  // A match that never began has neither mode nor map.
  if (result.reason != EndReason::cancelled) {
    record["mode"] = text(result.mode);
    record["map"] = result.map;
  }
  if (result.winner_actor_id > 0) record["winner_actor_id"] = result.winner_actor_id;
  return record;
}

}  // namespace zrv
