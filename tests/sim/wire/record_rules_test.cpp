// The shipped records with their own rules.
#include <gtest/gtest.h>

#include "base/resources.h"
#include "sim/wire/contracts.h"

namespace zrv {
namespace {

// Builds a UUID. Adding 10 keeps the number at two digits for n from 0 to 89, which fills the last
// group to its twelve: id(0) ends in 10 and id(7) in 17. A larger n would make it too long.
std::string id(int n) {
  return "00000000-0000-4000-8000-0000000000" + std::to_string(n + 10);
}

// Throws when the text isn't JSON, so a typing error in a test shows up as a failure and not as an
// expected refusal.
Json parsed(std::string_view text) {
  return parse_json(text).value();
}

Json member(int n, const char* team) {
  return {{"player_id", id(n)}, {"team", team}, {"ready", false}, {"connected", true}};
}

// The host is id(1), so the member lists below all contain member 1. The default join code is one
// that passes.
Json room(Json members, const char* code = "ABCD2345") {
  return {{"room_id", id(0)},
          {"version", 1},
          {"join_code", code},
          {"state", "lobby"},
          {"host_player_id", id(1)},
          {"bot_fill", false},
          {"members", std::move(members)}};
}

// Seats count from 1 and seat 2 is a bot, the rest people. Plates are passed in as they are, so
// null can stand for none.
Json result(Json plates, int roster_size = 2) {
  Json roster = Json::array();
  for (int seat = 1; seat <= roster_size; ++seat) {
    roster.push_back({{"actor_id", seat},
                      {"team", "red"},
                      {"is_bot", seat == 2},
                      {"participation_seconds", 1},
                      {"abandoned", false}});
  }
  // Round brackets matter: braces would make a text of two characters instead of 64.
  const std::string hash(64, '0');
  return {{"match_id", id(0)},
          {"content_hash", hash},
          {"reason", "timeout"},
          {"winner", "none"},
          {"red_score", 0},
          {"blue_score", 0},
          {"duration_seconds", 1},
          {"roster", roster},
          {"confirmed", true},
          {"result_hash", hash},
          {"nameplates", std::move(plates)}};
}

// Refers to the roster by seat, so whether a plate is accepted depends on the roster it is sent
// with.
Json plate(int seat) {
  return {{"actor_id", seat}, {"cosmetic_id", "tag"}};
}

// Gives each test its own contracts, built from the shipped resources, so the rules under test are
// those that ship.
class ShippedRecords : public testing::Test {
 protected:
  // A record counts as accepted when from_value returns a value. On failure the record's name and
  // its JSON are shown.
  void expect(const char* record, const Json& value, bool accepted) {
    EXPECT_EQ(contracts_.from_value(record, value).has_value(), accepted) << record << ' ' << to_text(value);
  }

  ZrvContracts contracts_{shipped_resources()};
};

TEST_F(ShippedRecords, BuildHasAnIdentity) {
  EXPECT_EQ(contracts_.build_identity_hash().size(), 64u);
}

// Eight members pass with four on each team. The same player on both teams is refused, and so are
// five on one team, although five is fewer than eight.
TEST_F(ShippedRecords, Rooms) {
  Json full = Json::array();
  for (int n = 0; n < 8; ++n) full.push_back(member(n, n % 2 ? "red" : "blue"));
  expect("RoomDto", room(full), true);
  Json twice = Json::array({member(1, "red"), member(1, "blue")});
  expect("RoomDto", room(twice), false);
  Json one_sided = Json::array();
  for (int n = 0; n < 5; ++n) one_sided.push_back(member(n, "red"));
  expect("RoomDto", room(one_sided), false);
  // The codes are too short, too long, hold a 0, and are in small letters. The members are the
  // eight that passed above, so the code alone is to blame.
  for (const char* code : {"ABCD234", "ABCD23456", "ABCD0345", "abcd2345"})
    expect("RoomDto", room(full, code), false);
}

// A plate has to belong to a person on the roster, at most one for each. With the usual roster of
// two, seat 1 is the sole one that can have a plate. Eight seats pass and nine don't; those eight
// are all red, so the limit per team that rooms have doesn't apply here.
TEST_F(ShippedRecords, ResultsNameEachPersonOnce) {
  expect("ResultDto", result(nullptr), true);
  expect("ResultDto", result(Json::array({plate(1)})), true);
  expect("ResultDto", result(Json::array({plate(1), plate(1)})), false);
  expect("ResultDto", result(Json::array({plate(2)})), false);  // a bot
  expect("ResultDto", result(Json::array({plate(3)})), false);  // nobody
  expect("ResultDto", result(nullptr, 8), true);
  expect("ResultDto", result(nullptr, 9), false);
}

// Each record comes with a good and a bad text, most of them a single value apart: port 65535
// against 0, or a wait of 30 seconds against 31. In the measurement context the members depend on
// each other: with analytics allowed the flag alone isn't enough, and without it the player_key
// has to be null.
TEST_F(ShippedRecords, SmallRecords) {
  const std::string session = id(1);
  const std::string context =
      R"({"analytics_allowed":true,"player_key":"a_-9","policy_version":"1.0","play_session_id":")" +
      session + R"(","expires_at":"2026-01-01T00:00:00Z"})";
  const struct {
    const char* record;
    std::string good;
    std::string bad;
  } cases[] = {
      {"MeasurementContextDto", context, R"({"analytics_allowed":true})"},
      {"MeasurementContextDto", R"({"analytics_allowed":false,"player_key":null})",
       R"({"analytics_allowed":false,"player_key":"a"})"},
      {"EndpointDto",
       R"({"hostname":"h","port":65535,"protocol_version":1,"content_hash":")" + std::string(64, '0') + "\"}",
       R"({"hostname":"h","port":0,"protocol_version":1,"content_hash":")" + std::string(64, '0') + "\"}"},
      {"ResultPendingDto", R"({"match_id":")" + session + R"(","state":"pending","retry_after_seconds":30})",
       R"({"match_id":")" + session + R"(","state":"pending","retry_after_seconds":31})"},
      {"MatchCancelledDto",
       R"({"match_id":")" + session + R"(","state":"cancelled","reason":"server_unavailable"})",
       R"({"match_id":")" + session + R"(","state":"cancelled","reason":"other"})"},
      {"EventPayload", R"({"placement":"results_cosmetic_v1"})", R"({"placement":"elsewhere"})"},
      {"ServerLeaseDto",
       R"({"server_id":"dev-1","lease_id":")" + session + R"(","expires_at":"2026-01-01T00:00:00Z"})",
       R"({"server_id":"dev-1","lease_id":"dev-1","expires_at":"2026-01-01T00:00:00Z"})"},
  };
  // The good text has to pass as well, or the bad one could be refused for a reason that isn't
  // meant.
  for (const auto& c : cases) {
    expect(c.record, parsed(c.good), true);
    expect(c.record, parsed(c.bad), false);
  }
}

}  // namespace
}  // namespace zrv
