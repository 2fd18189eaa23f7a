/*
 * Checks the way of a player's command between the Command struct, a Json record and text, and the
 * rules for taking it into a match. command_record writes it, parse_command reads the record and
 * read_command the text; valid_command then judges the values against the current tick and the
 * last sequence. The number helpers below them decide what counts as whole or as a point.
 */
#include "sim/rules/command_text.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/rules/numbers.h"

namespace zrv {
namespace {

using namespace ZrvRules;

TEST(Command, ReadsWhatItWrites) {
  Command sent = command(100, 7);
  // The first round sends a plain command. The changes at the end of it are what the second round
  // checks: an unset crouch, and fractions such as a third and -1e-7, which come back equal only
  // if the text keeps every digit.
  for (int i = 0; i < 2; ++i) {
    const Json record = command_record(sent);
    EXPECT_EQ(parse_command(record), sent);
    EXPECT_EQ(read_command(to_text(record)), sent) << to_text(record);
    sent.crouch.reset();
    sent.throwable = Throwable::molotov;
    sent.call_in = CallIn::hero;
    sent.move_y = -0.25;
    sent.yaw = 1.0 / 3.0;
    sent.pitch = -1e-7;
  }
}

// What it takes for a command is one for everybody.
TEST(Command, IsReadFromItsTextOnlyAsItWasWritten) {
  const std::string sound = to_text(command_record(command(100, 7)));
  const struct {
    const char *part, *instead;
  } cases[] = {{"{", ""},
               {"{", "{{"},
               {"}", "}}"},
               {"}", ",}"},
               {"\"fire\":", ","},
               {"false", "0"},
               {"\"yaw\":0", "\"yaw\":nan"},
               {":100", ":100.5"},
               {":100", ":-100"},
               {":100", ":99999999999"},
               {"\"weapon_slot\":1", "\"weapon_slot\":4"},
               {"\"throwable\":0", "\"throwable\":2"}};
  ASSERT_TRUE(read_command(sound));
  for (const auto& c : cases) {
    std::string text = sound;
    // A part that isn't found would leave the text sound, so the case must stop here. Only the
    // first place where it occurs is changed.
    ASSERT_NE(text.find(c.part), std::string::npos) << c.part;
    text.replace(text.find(c.part), std::string_view(c.part).size(), c.instead);
    EXPECT_FALSE(read_command(text)) << text;
  }
  // A text cut short at any length, even to nothing, must be refused.
  for (std::size_t size = 0; size < sound.size(); ++size) EXPECT_FALSE(read_command(sound.substr(0, size)));
}

// A missing field and an unknown one both spoil the record. Numbers go by value, so 3.0 is a sound
// slot, but 0 or 1 won't do for true or false.
TEST(Command, HasExactlyItsFields) {
  const struct {
    const char *key, *value;  // null removes the field
    bool sound;
  } cases[] = {
      {"crouch", "true", true},    {"crouch", "1", false},    {"throwable", "2", false},
      {"medkit", nullptr, false},  {"unknown", "1", false},   {"weapon_slot", "3.0", true},
      {"weapon_slot", "4", false}, {"call_in", "5", false},   {"tick", "1.5", false},
      {"fire", "0", false},        {"yaw", R"("1")", false},  {"sequence", "-1", false},
      {"move_x", "1", true},       {"view_mode", "2", false},
  };
  for (const auto& row : cases) {
    Json record = command_record(command(100, 7));
    if (row.value)
      record[row.key] = *parse_json(row.value);
    else
      record.erase(row.key);
    EXPECT_EQ(parse_command(record).has_value(), row.sound) << row.key;
  }
}

// At tick 100 a command may be six ticks late or two early, so 94 to 102 pass. What the player saw
// can't lie after the present, and the sequence must be above the last one.
TEST(Command, IsRefusedOutOfRangeOrderOrTime) {
  constexpr int NOW = 100, LAST = 6;
  const struct {
    const char* name;
    void (*change)(Command&);
    bool valid;
  } cases[] = {
      {"neutral", [](Command&) {}, true},
      {"late", [](Command& c) { c.tick = c.view_tick = 94; }, true},
      {"too_late", [](Command& c) { c.tick = c.view_tick = 93; }, false},
      {"early", [](Command& c) { c.tick = 102; }, true},
      {"too_early", [](Command& c) { c.tick = 103; }, false},
      {"saw_the_future", [](Command& c) { c.view_tick = 101; }, false},
      {"repeated", [](Command& c) { c.sequence = LAST; }, false},
      {"straight_up", [](Command& c) { c.pitch = 85.0 * PI / 180.0; }, true},
      {"bent_backwards", [](Command& c) { c.pitch = 1.49; }, false},
      {"half_turn", [](Command& c) { c.yaw = -PI; }, true},
      {"over_turned", [](Command& c) { c.yaw = 3.2; }, false},
      {"too_fast", [](Command& c) { c.move_x = 1.01; }, false},
      {"not_a_number", [](Command& c) { c.move_y = std::nan(""); }, false},
  };
  for (const auto& row : cases) {
    Command sent = command(NOW, 7);
    row.change(sent);
    EXPECT_EQ(valid_command(sent, NOW, LAST), row.valid) << row.name;
  }
}

// Whole numbers run from 0 to 4294967295, and 3.0 is one of them. The result must tell a valid 0
// from no number at all.
TEST(Numbers, AreWholeOrNot) {
  for (const char* text : {"0", "3", "3.0", "4294967295"}) EXPECT_TRUE(integer(*parse_json(text))) << text;
  for (const char* text :
       {"3.5", "-1", "4294967296", R"("3")", "true", "null", "18446744073709551615", "1e300"})
    EXPECT_FALSE(integer(*parse_json(text))) << text;
}

// A point has exactly three numbers, each at most 10000 from zero on either side.
TEST(Numbers, MakePoints) {
  EXPECT_EQ(vector(*parse_json("[1,-10000,0.5]")), Vec3(1, -10000, 0.5));
  for (const char* text : {"[1,2]", "[1,2,3,4]", "[1,2,10001]", R"([1,2,"3"])", "{}"})
    EXPECT_FALSE(vector_valid(*parse_json(text))) << text;
}

}  // namespace
}  // namespace zrv
