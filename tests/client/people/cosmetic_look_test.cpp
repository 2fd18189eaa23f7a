#include "client/people/cosmetic_look.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "client/people/avatar_from_photo.h"

namespace zrv {
namespace {

class CosmeticLookTest : public testing::Test {
 protected:
  std::optional<WornLook> dressed(const std::optional<WornLook>& chosen,
                                  const EquippedCosmetics& worn) const {
    return ZrvCosmeticLook::compose(catalogue, chosen, worn, Team::blue, 7);
  }

  Resources resources = shipped_resources();
  ZrvCosmetics catalogue{resources};
  WornLook own{ZrvAvatarFromPhoto::default_look()};
};

TEST_F(CosmeticLookTest, OutfitsChangeClothesAndLeaveThePerson) {
  WornLook expected = own;
  expected.top = expected.bottom = "#20242c";
  expected.shoes = "#c8ff3d";
  expected.pattern = "stripes";
  EXPECT_EQ(dressed(own, {{"outfit", "outfit_night_run"}}), expected);
}

TEST_F(CosmeticLookTest, CharactersReplaceThePersonAndWearOutfits) {
  const auto character = dressed(own, {{"character", "char_rookie"}});
  ASSERT_TRUE(character);
  EXPECT_EQ(character->base, "Female_Adult_04");
  EXPECT_EQ(character->pattern, "stripes");
  WornLook expected = *character;
  expected.top = "#2f7d4f";
  expected.bottom = "#2b2e35";
  expected.shoes = "#f2f0ea";  // and the stripes stay: this outfit has no pattern of its own
  EXPECT_EQ(dressed(own, {{"character", "char_rookie"}, {"outfit", "outfit_corner_store"}}), expected);
}

TEST_F(CosmeticLookTest, WithoutALookOnlyAnOutfitGivesOne) {
  EXPECT_EQ(dressed(std::nullopt, {}), std::nullopt);
  EXPECT_EQ(dressed(std::nullopt, {{"outfit", "no_such"}, {"character", "outfit_court_day"}}), std::nullopt);
  WornLook broken = own;
  broken.skin = "brown";
  const auto look = dressed(broken, {{"outfit", "outfit_court_day"}});
  ASSERT_TRUE(look);
  EXPECT_EQ(look->base, avatar_for(Team::blue, 7));
  EXPECT_EQ(look->top, "#c9302a");
  EXPECT_EQ(look->skin, ZrvCosmeticLook::default_look(Team::blue, 7).skin);
}

TEST(AvatarFor, EveryNumberHasABody) {
  for (const int id : {-7, -1, 0, 5, 6}) EXPECT_FALSE(avatar_for(Team::red, id).empty()) << id;
  EXPECT_EQ(avatar_for(Team::red, -1), avatar_for(Team::red, 5));
}

}  // namespace
}  // namespace zrv
