#include "server/assignment.h"

#include <gtest/gtest.h>

#include <functional>

#include "base/random.h"
#include "tests/backend/local_backend.h"

namespace zrv {
namespace {

const std::string LEASE = make_uuid();

Json seat(int actor_id, const std::string& team) {
  return {{"player_id", make_uuid()}, {"team", team}, {"actor_id", actor_id}, {"removed", false}};
}
Json answer() {
  return {{"server_id", "dev-1"},
          {"lease_id", LEASE},
          {"match_id", make_uuid()},
          {"bot_fill", true},
          {"mode", "tdm"},
          {"map", nullptr},
          {"roster", Json::array({seat(1, "red"), seat(2, "blue")})}};
}

TEST(Assignment, TellsAMissingMatchFromAnImpossibleOne) {
  const struct {
    const char* name;
    std::function<void(Json&)> spoil;
    const char* code;
  } cases[] = {
      {"sound", [](Json&) {}, ""},
      {"none yet", [](Json& a) { a["match_id"] = nullptr; }, "not_assigned"},
      {"another server's", [](Json& a) { a["server_id"] = "dev-2"; }, "not_assigned"},
      {"an older lease's", [](Json& a) { a["lease_id"] = make_uuid(); }, "not_assigned"},
      {"nobody", [](Json& a) { a["roster"] = Json::array(); }, "invalid_roster"},
      {"no seat 9", [](Json& a) { a["roster"][0]["actor_id"] = 9; }, "invalid_roster"},
      {"a seat twice", [](Json& a) { a["roster"][0]["actor_id"] = 2; }, "invalid_roster"},
      {"a player twice", [](Json& a) { a["roster"][0]["player_id"] = a["roster"][1]["player_id"]; },
       "invalid_roster"},
      {"a tag that nobody knows", [](Json& a) { a["roster"][0]["equipped_cosmetic_id"] = "city_liar"; },
       "invalid_roster"},
      {"five on red",
       [](Json& a) {
         for (int id = 3; id < 7; ++id) a["roster"].push_back(seat(id, "red"));
       },
       "invalid_roster"},
  };
  for (const auto& c : cases) {
    Json spoiled = answer();
    c.spoil(spoiled);
    EXPECT_EQ(parse_assignment(contracts(), spoiled, "dev-1", LEASE).code(), c.code) << c.name;
  }
}

TEST(Assignment, AnEmptyChoiceCountsAndAMissingOneDoesNot) {
  const auto assignment = parse_assignment(contracts(), answer(), "dev-1", LEASE);
  ASSERT_TRUE(assignment);
  EXPECT_EQ(assignment->mode, Mode::tdm);
  EXPECT_EQ(assignment->map, "");
  EXPECT_FALSE(assignment->bot_difficulty);
}

}  // namespace
}  // namespace zrv
