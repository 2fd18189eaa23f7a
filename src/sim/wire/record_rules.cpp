/*
 * Holds the rules for records that go beyond the type of each field: limits on lists, fixed
 * values, and fields that depend on one another. Each rule is a plain function that takes the
 * record and tells whether it holds. record_rule finds it by the record's name, so a new rule
 * takes effect only with a row in that table.
 */
#include "sim/wire/record_rules.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>

#include "base/json.h"
#include "base/text.h"

namespace zrv {

namespace {

// Both ends are included, and a value that can't be read as a whole number counts as outside.
bool within(const Json& value, std::int64_t min, std::int64_t max) {
  return read_whole(value, min, max).has_value();
}

bool at_most(const Json& list, std::size_t count) {
  return list.size() <= count;
}

// ASCII letters, digits and the further characters given.
bool is_token(const Json& value, std::size_t max, std::string_view further) {
  constexpr std::string_view ALWAYS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
  const auto text = read_text(value, 1, max);
  return text && text->find_first_not_of(std::string(ALWAYS).append(further)) == std::string::npos;
}

bool measurement_context(const Json& r) {
  const Json& key = field(r, "player_key");
  const Json& session = field(r, "play_session_id");
  const Json& policy = field(r, "policy_version");
  const Json& expiry = field(r, "expires_at");
  // Anything but true counts as a refusal, null too, and then none of the four fields may be
  // filled.
  if (field(r, "analytics_allowed") != true) {
    return key.is_null() && session.is_null() && policy.is_null() && expiry.is_null();
  }
  // With consent all four are needed, but only the key and the policy are checked for length and
  // characters here.
  return !session.is_null() && !expiry.is_null() && is_token(key, 128, "_-") && is_token(policy, 64, "._-");
}

bool reward_intent(const Json& r) {
  // Equal ends: the amount must be exactly 100.
  return within(field(r, "reward_amount"), 100, 100) && field(r, "placement") == "results_cosmetic_v1" &&
         field(r, "reward_type") == "cosmetic_credits";
}

bool result_pending(const Json& r) {
  return field(r, "state") == "pending" && within(field(r, "retry_after_seconds"), 1, 30);
}

bool match_cancelled(const Json& r) {
  return field(r, "state") == "cancelled" && field(r, "reason") == "server_unavailable";
}

bool event_payload(const Json& r) {
  const Json& placement = field(r, "placement");
  return placement.is_null() || placement == "results_cosmetic_v1";
}

bool event_batch(const Json& r) {
  return at_most(field(r, "events"), 50);
}
bool result_submission(const Json& r) {
  return at_most(field(r, "roster"), 8);
}
bool endpoint(const Json& r) {
  return within(field(r, "port"), 1, 65535);
}
bool nameplate(const Json& r) {
  return within(field(r, "actor_id"), 1, 8);
}
bool hero_state(const Json& r) {
  return at_most(field(r, "owned"), 128) && at_most(field(r, "earned"), 128);
}
bool hero_catalog(const Json& r) {
  return at_most(field(r, "offers"), 128);
}

// Nameplates are for people: each names another seat, and one that no bot holds.
bool result(const Json& r) {
  const Json& plates = field(r, "nameplates");
  // The roster has the same limit as in a submission.
  if (!result_submission(r) || !at_most(plates, 8)) return false;
  std::set<std::int64_t> people;
  for (const Json& member : field(r, "roster")) {
    // A member whose is_bot is anything but false isn't counted as a person.
    if (field(member, "is_bot") == false)
      people.insert(read_whole(field(member, "actor_id"), 0, 4294967295).value_or(0));
  }
  return std::all_of(plates.begin(), plates.end(), [&](const Json& plate) {
    // Erasing gives 1 only for a person not yet named: with people 1 and 3, the plates 3, 3 fail
    // at the second. Neither fallback can match by mistake, as plates start at 1 and -1 is never
    // in the set.
    return people.erase(read_whole(field(plate, "actor_id"), 1, 8).value_or(-1)) == 1;
  });
}

bool room(const Json& r) {
  // I, O, 0 and 1 are not among them, nor are small letters.
  constexpr std::string_view CODE_LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
  const auto code = read_text(field(r, "join_code"), 8, 8);
  if (!code || code->find_first_not_of(CODE_LETTERS) != std::string::npos) return false;
  const Json& members = field(r, "members");
  std::set<std::string> players;
  std::map<std::string, int> teams;
  for (const Json& member : members) {
    // Compared in lower case, so the same id in another case is a duplicate. Two members without a
    // readable id clash too, both being "".
    if (!players.insert(lower_case(read_text(field(member, "player_id")).value_or(""))).second) return false;
    // A new team starts at 0, so its fifth member is refused. Members without a team share the
    // entry "" and the same limit.
    if (++teams[read_text(field(member, "team")).value_or("")] > 4) return false;
  }
  return at_most(members, 8);
}

}  // namespace

// Names must match exactly, case included.
RecordRule record_rule(std::string_view record) {
  static constexpr struct {
    std::string_view record;
    RecordRule rule;
  } RULES[] = {
      {"MeasurementContextDto", measurement_context},
      {"RewardIntentDto", reward_intent},
      {"ResultPendingDto", result_pending},
      {"EventPayload", event_payload},
      {"EventBatch", event_batch},
      {"ResultDto", result},
      {"ResultSubmission", result_submission},
      {"EndpointDto", endpoint},
      {"MatchCancelledDto", match_cancelled},
      {"NameplateDto", nameplate},
      {"HeroStateDto", hero_state},
      {"HeroCatalogDto", hero_catalog},
      {"RoomDto", room},
  };
  for (const auto& row : RULES) {
    if (row.record == record) return row.rule;
  }
  // No rule exists for this record, so the caller must test the pointer before a call.
  return nullptr;
}

}  // namespace zrv
