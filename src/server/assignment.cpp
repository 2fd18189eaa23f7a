/*
 * Turns the backend's answer to an assignment request into an Assignment, or refuses it whole. The
 * contract check comes first, then the ids of server and lease, then the roster seat by seat. Each
 * seat is held against the ones already taken, so a single bad entry refuses the match rather than
 * shrinking it.
 */
#include "server/assignment.h"

#include <algorithm>

#include "base/json.h"
#include "sim/rules/cosmetics.h"
#include "sim/rules/rules.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::int64_t MAX_SEATS = 8;

// Gives nothing for a seat that can't be used: a team other than red or blue, an actor id outside
// 1 to MAX_SEATS, or a cosmetic tag without a label. A missing player id doesn't refuse the seat;
// it becomes empty text.
std::optional<AssignedSeat> parse_seat(const Json& record) {
  const auto team = from_text<Team>(read_text(field(record, "team")).value_or(""));
  const auto actor_id = read_whole(field(record, "actor_id"), 1, MAX_SEATS);
  // An unset team differs from both values, so this test also covers text that names no team, and
  // *team below always has a value.
  if (!actor_id || (team != Team::red && team != Team::blue)) return std::nullopt;
  AssignedSeat seat{.player_id = read_text(field(record, "player_id")).value_or(""),
                    .team = *team,
                    .actor_id = static_cast<int>(*actor_id),
                    .equipped_cosmetic_id = read_text(field(record, "equipped_cosmetic_id")).value_or(""),
                    .removed = field(record, "removed") == true};
  const bool known_tag =
      seat.equipped_cosmetic_id.empty() || !ZrvCosmeticLabels::label(seat.equipped_cosmetic_id).empty();
  return known_tag ? std::optional(seat) : std::nullopt;
}

// Two seats without a player id count as the same player, so a roster can hold at most one of
// them.
bool has_room_for(const std::vector<AssignedSeat>& roster, const AssignedSeat& next) {
  const bool taken = std::ranges::any_of(roster, [&](const AssignedSeat& seat) {
    return seat.actor_id == next.actor_id || seat.player_id == next.player_id;
  });
  // The new seat isn't in the roster yet, hence the strict comparison: the team may hold MAX_TEAM
  // - 1 seats before it, not more.
  return !taken && std::ranges::count(roster, next.team, &AssignedSeat::team) < ZrvRules::MAX_TEAM;
}

// A key that is there with a null counts: it asks for the default.
std::optional<std::string> choice(const Json& answer, const char* key) {
  if (!answer.contains(key)) return std::nullopt;
  return read_text(answer[key]).value_or("");
}

}  // namespace

Result<Assignment> parse_assignment(const ZrvContracts& contracts, const Json& answer,
                                    const std::string& server_id, const std::string& lease_id) {
  const auto record = contracts.from_value("ProcessAssignmentDto", answer);
  if (!record || field(*record, "server_id") != server_id || field(*record, "lease_id") != lease_id ||
      !field(*record, "match_id").is_string())
    return Failure{"not_assigned"};
  Assignment assignment{.match_id = field(*record, "match_id").get<std::string>(),
                        .bot_fill = field(*record, "bot_fill") == true,
                        .mode = ZrvModes::normalize(field(answer, "mode")),
                        .map = choice(answer, "map"),
                        .bot_difficulty = choice(answer, "bot_difficulty")};
  for (const Json& entry : field(*record, "roster")) {
    const auto seat = parse_seat(entry);
    if (!seat || !has_room_for(assignment.roster, *seat)) return Failure{"invalid_roster"};
    assignment.roster.push_back(*seat);
  }
  if (assignment.roster.empty()) return Failure{"invalid_roster"};
  return assignment;
}

}  // namespace zrv
