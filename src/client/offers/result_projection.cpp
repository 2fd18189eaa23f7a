#include "client/offers/result_projection.h"

#include <algorithm>
#include <set>

#include "base/random.h"
#include "base/text.h"
#include "client/player/play_records.h"
#include "sim/rules/cosmetics.h"

namespace zrv::ZrvConfirmedResultProjection {
namespace {

constexpr int MAX_SCORE = 202;  // what the last corner of a Turf War may add to 199
constexpr std::size_t MAX_MEMBERS = 8;
constexpr std::size_t MAX_TEAM = 4;

// How the match ended is what its mode's rules make of the scores and the time.
bool sound_end(const MatchResult& match) {
  const int best = std::max(match.red_score, match.blue_score), limit = ZrvModes::score_limit(match.mode);
  const int longest = ZrvModes::duration_seconds(match.mode);
  const auto within = [](int value, int most) { return value >= 0 && value <= most; };
  if (!within(match.red_score, MAX_SCORE) || !within(match.blue_score, MAX_SCORE) ||
      !within(match.duration_seconds, longest))
    return false;
  if (match.reason == EndReason::cancelled) return match.winner == Team::none;
  const bool over = match.reason == EndReason::timeout ? match.duration_seconds == longest
                                                       : match.duration_seconds > 0 && best >= limit;
  return over && match.winner == ZrvModes::leader(match.red_score, match.blue_score);
}

bool sound_member(const RosterMember& member, int duration_seconds) {
  return member.actor_id > 0 && member.team != Team::none && member.participation_seconds >= 0 &&
         member.participation_seconds <= duration_seconds &&
         (member.is_bot ? member.player_id.empty() : is_uuid(member.player_id));
}

bool sound_roster(const MatchResult& match) {
  std::set<int> actors;
  std::set<std::string> players;
  for (const RosterMember& member : match.roster) {
    if (!sound_member(member, match.duration_seconds) || !actors.insert(member.actor_id).second) return false;
    if (!member.is_bot && !players.insert(lower_case(member.player_id)).second) return false;
  }
  const auto too_many = [&](Team team) {
    return std::ranges::count(match.roster, team, &RosterMember::team) > std::ptrdiff_t{MAX_TEAM};
  };
  return !match.roster.empty() && match.roster.size() <= MAX_MEMBERS && !too_many(Team::red) &&
         !too_many(Team::blue);
}

bool sound_nameplates(const OnlineResult& result) {
  std::set<int> actors;
  return result.nameplates.size() <= MAX_MEMBERS &&
         std::ranges::all_of(result.nameplates, [&](const OnlineResult::Nameplate& plate) {
           const auto wears = [&](const RosterMember& member) {
             return !member.is_bot && member.actor_id == plate.actor_id;
           };
           return plate.actor_id <= static_cast<int>(MAX_MEMBERS) && actors.insert(plate.actor_id).second &&
                  !ZrvCosmeticLabels::label(plate.cosmetic_id).empty() &&
                  std::ranges::any_of(result.match.roster, wears);
         });
}

}  // namespace

Result<ResultProjection> project(const OnlineResult& result, std::string_view player_id) {
  const MatchResult& match = result.match;
  if (!is_uuid(player_id)) return Failure{"bad_authenticated_player"};
  if (result.state != ResultState::confirmed) return Failure{"not_confirmed"};
  if (!ZrvModes::has_teams(match.mode)) return Failure{"mode_without_teams"};
  if (!sound_end(match)) return Failure{"bad_result"};
  if (!sound_roster(match)) return Failure{"bad_roster"};
  const std::string id = lower_case(std::string(player_id));
  const auto own = std::ranges::find_if(
      match.roster, [&](const RosterMember& member) { return lower_case(member.player_id) == id; });
  if (own == match.roster.end()) return Failure{"local_player_not_found"};
  if (!sound_nameplates(result)) return Failure{"bad_nameplates"};
  const int bots = static_cast<int>(std::ranges::count(match.roster, true, &RosterMember::is_bot));
  const auto plate = std::ranges::find(result.nameplates, own->actor_id, &OnlineResult::Nameplate::actor_id);
  return ResultProjection{.winner = match.winner,
                          .local_team = own->team,
                          .red_score = match.red_score,
                          .blue_score = match.blue_score,
                          .human_count = static_cast<int>(match.roster.size()) - bots,
                          .bot_count = bots,
                          .nameplate_tag = plate == result.nameplates.end() ? "" : plate->cosmetic_id};
}

}  // namespace zrv::ZrvConfirmedResultProjection
