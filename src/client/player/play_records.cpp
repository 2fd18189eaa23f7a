#include "client/player/play_records.h"

#include "base/text.h"
#include "client/player/fields.h"

namespace zrv {

namespace {

template <class E>
E name_of(const Json& record, std::string_view key) {
  return from_text<E>(text_of(record, key)).value_or(E{});
}

MatchResult read_match(const Json& record) {
  MatchResult match{.reason = name_of<EndReason>(record, "reason"),
                    .winner = name_of<Team>(record, "winner"),
                    .red_score = whole_of(record, "red_score"),
                    .blue_score = whole_of(record, "blue_score"),
                    .duration_seconds = whole_of(record, "duration_seconds"),
                    .winner_actor_id = whole_of(record, "winner_actor_id")};
  for (const Json& member : field(record, "roster")) {
    match.roster.push_back({.actor_id = whole_of(member, "actor_id"),
                            .team = name_of<Team>(member, "team"),
                            .is_bot = flag_of(member, "is_bot"),
                            .player_id = text_of(member, "player_id"),
                            .participation_seconds = whole_of(member, "participation_seconds"),
                            .abandoned = flag_of(member, "abandoned")});
  }
  return match;
}

}  // namespace

std::string normalize_room_code(std::string_view raw) {
  constexpr std::string_view LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
  constexpr std::size_t SIZE = 8;
  std::string code;
  for (const char c : raw) {
    if (!is_space(c)) code += upper_case(c);
  }
  return code.size() == SIZE && code.find_first_not_of(LETTERS) == std::string::npos ? code : "";
}

Room read_room(const Json& record) {
  Room room{.room_id = text_of(record, "room_id"),
            .version = whole_of<std::int64_t>(record, "version"),
            .join_code = text_of(record, "join_code"),
            .state = name_of<RoomState>(record, "state"),
            .host_player_id = text_of(record, "host_player_id"),
            .bot_fill = flag_of(record, "bot_fill"),
            .bot_difficulty = normalize_difficulty(text_of(record, "bot_difficulty")),
            .mode = ZrvModes::normalize(field(record, "mode")),
            .map = text_of(record, "map")};
  for (const Json& member : field(record, "members")) {
    room.members.push_back({.player_id = text_of(member, "player_id"),
                            .team = name_of<Team>(member, "team"),
                            .ready = flag_of(member, "ready"),
                            .connected = flag_of(member, "connected"),
                            .equipped_cosmetic_id = text_of(member, "equipped_cosmetic_id")});
  }
  return room;
}

Allocation read_allocation(const Json& record) {
  Allocation allocation{.allocation_id = text_of(record, "allocation_id"),
                        .status = name_of<AllocationStatus>(record, "status"),
                        .match_id = text_of(record, "match_id"),
                        .mode = ZrvModes::normalize(field(record, "mode")),
                        .map = text_of(record, "map")};
  if (const Json& endpoint = field(record, "endpoint"); endpoint.is_object()) {
    allocation.endpoint = Endpoint{.hostname = text_of(endpoint, "hostname"),
                                   .port = whole_of(endpoint, "port"),
                                   .protocol_version = whole_of(endpoint, "protocol_version"),
                                   .content_hash = text_of(endpoint, "content_hash")};
  }
  return allocation;
}

MatchTicket read_ticket(const Json& record) {
  return {text_of(record, "match_id"), text_of(record, "ticket")};
}

OnlineResult read_result(const Json& record) {
  OnlineResult result{.match_id = text_of(record, "match_id"),
                      .state = name_of<ResultState>(record, "state")};
  if (!flag_of(record, "confirmed")) return result;
  result.state = ResultState::confirmed;
  result.match = read_match(record);
  for (const Json& plate : field(record, "nameplates"))
    result.nameplates.push_back({whole_of(plate, "actor_id"), text_of(plate, "cosmetic_id")});
  result.content_hash = text_of(record, "content_hash");
  result.result_hash = text_of(record, "result_hash");
  return result;
}

}  // namespace zrv
