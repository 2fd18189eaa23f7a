// What players choose outside the match, as it arrives.
#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/rules/avatar.h"
#include "sim/rules/constants.h"
#include "sim/rules/loadout.h"

namespace zrv {
namespace {

// Eight fields split by bars. Colours travel without their "#", so the seventh, 00ff00, comes back
// as the bottom "#00ff00".
constexpr const char* LOOK = "0|c68642|1a1a1a|1|2|2b4c7e|00ff00|3";

TEST(Avatar, TravelsAsOneText) {
  const auto avatar = avatar_from_wire(LOOK);
  ASSERT_TRUE(avatar);
  EXPECT_EQ(avatar->hair_style, "fade");
  EXPECT_EQ(avatar->bottom, "#00ff00");
  EXPECT_EQ(avatar_wire(*avatar), LOOK);
  EXPECT_EQ(ZrvRules::parse_avatar(ZrvRules::avatar_record(*avatar)), avatar);
}

TEST(Avatar, TextsAreReadWithCare) {
  // A whole number outside the list is not refused: 12 and a number of twenty digits land on the
  // same base, -3 on another, so a number too long for an int may neither fail nor wrap. A colour
  // needs exactly six hex digits, and a sign is none of them.
  const struct {
    const char* wire;
    const char* base;  // null: refused
  } cases[] = {
      {"12|000000|000000|0|0|000000|000000|0", "Female_Adult_04"},
      {"-3|000000|000000|0|0|000000|000000|0", "Male_Adult_04"},
      {"99999999999999999999|000000|000000|0|0|000000|000000|0", "Female_Adult_04"},
      {"x|000000|000000|0|0|000000|000000|0", nullptr},
      {"|000000|000000|0|0|000000|000000|0", nullptr},
      {"+-3|000000|000000|0|0|000000|000000|0", nullptr},
      {"0|000000|000000|0|0|000000|000000", nullptr},
      {"0|00000g|000000|0|0|000000|000000|0", nullptr},
      {"0|+00000|000000|0|0|000000|000000|0", nullptr},
      {"0|00000|000000|0|0|000000|000000|0", nullptr},
      {"", nullptr},
  };
  for (const auto& row : cases) {
    const auto avatar = avatar_from_wire(row.wire);
    ASSERT_EQ(avatar.has_value(), row.base != nullptr) << row.wire;
    if (avatar) {
      EXPECT_EQ(avatar->base, row.base);
    }
  }
}

TEST(Avatar, RecordsNeedEveryMember) {
  // The same record is changed step by step: five digits fail, six capital ones pass, and then
  // only the missing accessory can be the reason for the refusal.
  Json record = ZrvRules::avatar_record(*avatar_from_wire(LOOK));
  record["hair"] = "#12345";
  EXPECT_FALSE(ZrvRules::avatar_valid(record));
  record["hair"] = "#ABCDEF";
  EXPECT_TRUE(ZrvRules::avatar_valid(record));
  record.erase("accessory");
  EXPECT_FALSE(ZrvRules::avatar_valid(record));
}

TEST(Loadout, IsAcceptedWhenEveryChoiceIsKnown) {
  // A choice may be missing, but a weapon may not be empty, while armor and magazines may. p_9mm
  // is a known model, yet no rifle. A magazine only has to be known, not to fit: the rifle's
  // passes for the sidearm.
  const struct {
    const char* record;
    bool valid;
  } cases[] = {
      {"{}", true},
      {R"({"sidearm":"p_deagle","mag_sidearm":"mag_ext_rifle","armor":""})", true},
      {R"({"sidearm":""})", false},
      {R"({"rifle":"p_9mm"})", false},
      {R"({"close":"rpg"})", false},
      {R"({"mag_rifle":"mag_of_wonder"})", false},
      {R"({"armor":"armor_heavy","mag_rifle":""})", true},
      {R"({"armor":3})", false},
      {"[]", false},
  };
  for (const auto& row : cases)
    EXPECT_EQ(ZrvRules::loadout_valid(*parse_json(row.record)), row.valid) << row.record;
}

TEST(Loadout, HasOtherNamesAtTheBackend) {
  // Null and missing choices both become empty texts, so the game's record has all six members.
  const Json game =
      ZrvLoadout::from_api(*parse_json(R"({"pistol":null,"shotgun":"s_pump","mag_rifle":"mag_ext_rifle"})"));
  EXPECT_EQ(game, *parse_json(R"({"sidearm":"","rifle":"","close":"s_pump","mag_sidearm":"",
                                 "mag_rifle":"mag_ext_rifle","armor":""})"));
  EXPECT_EQ(ZrvLoadout::to_api(game),
            *parse_json(R"({"pistol":"","rifle":"","shotgun":"s_pump","mag_pistol":"",
                                                     "mag_rifle":"mag_ext_rifle","armor":""})"));
  // A whole number written as 1.0 still counts.
  EXPECT_EQ(ZrvLoadout::consumables(*parse_json(R"({"grenade":9,"hollow_points":1.0})")),
            (ConsumableStock{.grenade = 9, .hollow_points = 1}));
}

TEST(BotNames, GoRoundAndFit) {
  // Names repeat after 100 ids at the latest; size() counts bytes, not letters.
  for (int id = 0; id < 20; ++id) {
    EXPECT_EQ(ZrvRules::bot_name(id + 100), ZrvRules::bot_name(id));
    EXPECT_LE(ZrvRules::bot_name(id).size(), 16u);
  }
}

}  // namespace
}  // namespace zrv
