/*
 * Checks the cosmetics catalogue: which entries it keeps, what may be worn where, and how a
 * player's choice travels. The fixture writes a small catalogue with flaws and loads it once for
 * each test. Profiles, admissions, wire texts and files on the device all pass through the same
 * catalogue, which drops what it doesn't know or what doesn't fit its slot. Places in the list
 * matter, because an identity is sent as numbers that point into it.
 */
#include <gmock/gmock.h>

#include "base/json.h"
#include "sim/rules/cosmetics.h"
#include "sim/rules/weapons.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Entries that are left out take no index.
constexpr std::string_view CATALOGUE = R"({"version":1,"items":[
  {"id":"skin_all_tar","kind":"weapon_skin","name":"Tar","price_gold":100.0,
   "skin":{"finishes":["matte","satin","glossy","chrome"],"default_finish":"glossy"}},
  {"id":"skin_rpg_tar","kind":"weapon_skin","name":"No such slot","price_gold":1},
  {"id":"coat_red","kind":"outfit","name":"No outfit's id","price_gold":1},
  {"id":"outfit_red","kind":"outfit","name":"Red","price_gold":50},
  {"id":"outfit_red","kind":"outfit","name":"Twice","price_gold":50},
  {"id":"outfit_free","kind":"outfit","name":"No price"},
  {"id":"skin_r_ak_tar","kind":"weapon_skin","name":"AK Tar","price_gold":80,"price_cents":199,
   "skin":{"set":"paint"}},
  {"id":"emote_wave","kind":"emote","name":"Wave","price_gold":10,"text":"waves"},
  {"id":"tag_a","kind":"crew_tag","name":"A","price_gold":10,"text":"AAA"},
  {"id":"tag_b","kind":"crew_tag","name":"B","price_gold":10,"text":"BBB"},
  {"id":"skin_all_mint","kind":"weapon_skin","name":"Mint","price_gold":100}
]})";

class Cosmetics : public testing::Test {
 protected:
  // Turned back into Json so that the kept map can be compared with a literal.
  Json equipped(std::string_view json) const { return Json(catalogue.sanitize(*parse_json(json))); }

  // Must stay above the catalogue: members are made in this order, and the catalogue's initialiser
  // writes into this folder before it reads from it.
  ResourceFolder content;
  const ZrvCosmetics catalogue = [this] {
    content.write("Content/cosmetics-catalog.json", CATALOGUE);
    return ZrvCosmetics(content.resources());
  }();
};

TEST_F(Cosmetics, SoundEntriesAreListedByTheirPlace) {
  std::vector<std::string> ids;
  for (const CatalogItem& item : catalogue.items()) ids.push_back(item.id);
  // Four of the eleven entries are dropped: the one for a slot that doesn't exist, the one with a
  // foreign id, the repeated id and the one without a price. That is why emote_wave has place 3
  // and not 7.
  EXPECT_THAT(ids, ElementsAre("skin_all_tar", "outfit_red", "skin_r_ak_tar", "emote_wave", "tag_a", "tag_b",
                               "skin_all_mint"));
  EXPECT_EQ(catalogue.index_of("emote_wave"), 3);
  EXPECT_EQ(catalogue.index_of("skin_rpg_tar"), -1);
  EXPECT_EQ(catalogue.id_at(6), "skin_all_mint");
  EXPECT_EQ(catalogue.id_at(7), "");
  EXPECT_EQ(catalogue.id_at(-1), "");
  EXPECT_EQ(catalogue.item("skin_r_ak_tar")->price_cents, 199);
}

TEST(CosmeticsCatalogue, BrokenFilesLeaveNothing) {
  for (const std::string_view text :
       {"", "[]", R"({"version":2,"items":[]})", R"({"version":1,"items":{}})"}) {
    ResourceFolder content;
    content.write("Content/cosmetics-catalog.json", text);
    const ZrvCosmetics catalogue(content.resources());
    EXPECT_THAT(catalogue.items(), IsEmpty()) << text;
    // Choosing for a bot has to cope with an empty list too.
    EXPECT_THAT(catalogue.bot_equipped(9), IsEmpty());
  }
}

// A skin for all weapons fits the common slot and any weapon that has a slot of its own, which the
// rpg lacks. A skin for one weapon fits that weapon alone, not the common slot.
TEST_F(Cosmetics, ItemsFitTheirSlots) {
  const struct {
    std::string_view slot, id;
    bool fits;
  } cases[] = {
      {"weapon_skin.all", "skin_all_tar", true},
      {"weapon_skin.p_9mm", "skin_all_tar", true},
      {"weapon_skin.rpg", "skin_all_tar", false},
      {"weapon_skin.r_ak", "skin_r_ak_tar", true},
      {"weapon_skin.r_m4", "skin_r_ak_tar", false},
      {"weapon_skin.all", "skin_r_ak_tar", false},
      {"outfit", "outfit_red", true},
      {"outfit", "emote_wave", false},
      {"hat", "outfit_red", false},
      {"outfit", "outfit_blue", false},
  };
  for (const auto& row : cases) EXPECT_EQ(catalogue.fits(row.slot, row.id), row.fits) << row.slot << row.id;
}

// Each bad entry is dropped by itself and the rest is kept. Where a weapon_skins list is present,
// it takes the place of the flat weapon_skin entries: skin_all_tar is gone from the second result,
// though it would fit, while the flat tag stays.
TEST_F(Cosmetics, ReceivedMapsAreSifted) {
  const struct {
    const char *name, *raw, *kept;
  } cases[] = {
      {"flat", R"({"outfit":"outfit_red","emote":"tag_a","weapon_skin.r_ak":"skin_all_tar","tag":3})",
       R"({"outfit":"outfit_red","weapon_skin.r_ak":"skin_all_tar"})"},
      {"admission",
       R"({"tag":"tag_a","weapon_skin.all":"skin_all_tar",
           "weapon_skins":[{"weapon":"r_ak","skin":"skin_r_ak_tar"},{"weapon":"r_m4","skin":"skin_r_ak_tar"},7]})",
       R"({"tag":"tag_a","weapon_skin.r_ak":"skin_r_ak_tar"})"},
      {"no_record", R"(["outfit_red"])", "{}"},
  };
  for (const auto& row : cases) EXPECT_EQ(equipped(row.raw), *parse_json(row.kept)) << row.name;
}

TEST_F(Cosmetics, AnOwnSkinGoesBeforeTheOneForAllWeapons) {
  const EquippedCosmetics worn{{"weapon_skin.all", "skin_all_tar"}, {"weapon_skin.r_ak", "skin_r_ak_tar"}};
  EXPECT_EQ(ZrvCosmetics::effective_skin(worn, Model::r_ak), "skin_r_ak_tar");
  // The rpg has no slot of its own but still wears the skin for all weapons.
  EXPECT_EQ(ZrvCosmetics::effective_skin(worn, Model::rpg), "skin_all_tar");
  EXPECT_EQ(ZrvCosmetics::effective_skin({}, Model::r_ak), "");
}

TEST_F(Cosmetics, IdentityTravelsAsPlacesInTheCatalogue) {
  const EquippedCosmetics worn{{"emote", "emote_wave"}, {"outfit", "outfit_red"}};
  // The outfit is at place 1 and the emote at place 3 of the catalogue; -1 marks a slot with
  // nothing in it.
  EXPECT_EQ(catalogue.identity_wire(worn), "1|-1|3|-1");
  EXPECT_EQ(catalogue.identity_from_wire("1|-1|3|-1"), worn);
  const struct {
    const char* wire;
    bool valid;
  } cases[] = {{"-1|-1|-1|-1", true}, {"1|-1|3|-1", true},  {"-1|-1|-1", false},
               {"3|-1|-1|-1", false}, {"-1|-1|-1|", false}, {"-1|-1|-1|-1|-1", false},
               {"1|x|-1|-1", false},  {"", false},          {"-1|-1|-1|-00000000000000000000000001", false}};
  // A place must also suit its slot: 3 is a real place, but it holds an emote and so can't stand
  // first, where the outfit goes. There must be four parts, and the last row shows that a number
  // padded with zeros is refused whatever its value.
  for (const auto& row : cases) EXPECT_EQ(catalogue.valid_identity_wire(row.wire), row.valid) << row.wire;
}

TEST_F(Cosmetics, StylesTravelAsOneNumber) {
  // The number is four times the finish plus the tier. Matte is finish 1, so with tier 1 it makes
  // 5; chrome is finish 5, so with tier 3 it makes 23. Multiples of four would mean tier 0, which
  // doesn't exist, and 24 would need a seventh finish.
  for (int value = -1; value <= 25; ++value) {
    const auto style = ZrvCosmetics::style_from_wire(value);
    EXPECT_EQ(style.has_value(), value > 0 && value < 24 && value % 4 != 0) << value;
    if (!style) continue;
    EXPECT_EQ(ZrvCosmetics::style_wire(style->finish, style->tier), value);
  }
  EXPECT_EQ(ZrvCosmetics::style_from_wire(5), (SkinStyle{"matte", 1}));
  EXPECT_EQ(ZrvCosmetics::style_from_wire(23), (SkinStyle{"chrome", 3}));
}

// Chrome asks for tier 2. The tier alone isn't enough: metallic isn't in the tar skin's list, so
// even tier 3 doesn't open it. The AK skin names no finishes and still has some, while mint has no
// skin record and takes only the empty finish.
TEST_F(Cosmetics, FinishesAreEarnedWithTheTier) {
  const struct {
    const char *skin, *finish;
    int tier;
    bool valid;
  } cases[] = {{"skin_all_tar", "", 1, true},        {"skin_all_tar", "matte", 1, true},
               {"skin_all_tar", "glossy", 1, true},  {"skin_all_tar", "chrome", 1, false},
               {"skin_all_tar", "chrome", 2, true},  {"skin_all_tar", "metallic", 3, false},
               {"skin_r_ak_tar", "glossy", 1, true}, {"skin_r_ak_tar", "chrome", 1, false},
               {"skin_r_ak_tar", "chrome", 2, true}, {"skin_r_ak_tar", "gilded", 2, false},
               {"skin_all_mint", "matte", 3, false}, {"skin_all_mint", "", 1, true},
               {"skin_all_gone", "matte", 3, false}};
  for (const auto& row : cases)
    EXPECT_EQ(catalogue.valid_finish(row.skin, row.finish, row.tier), row.valid) << row.skin << row.finish;
}

// Number 9 gets the second of the two tags and the second of the two skins for all weapons; number
// 2 goes without.
TEST_F(Cosmetics, BotsGetSkinsAndTagsByTheirNumber) {
  EXPECT_THAT(catalogue.bot_equipped(9),
              ElementsAre(Pair("tag", "tag_b"), Pair("weapon_skin.all", "skin_all_mint")));
  EXPECT_THAT(catalogue.bot_equipped(2), IsEmpty());
}

// From the profile into a match and onto the device: nothing is lost on the way.
TEST_F(Cosmetics, AProfileReachesTheMatchAndTheDevice) {
  // The map inside cosmetics wins over the older-looking one outside, so the outfit is not worn.
  // Owned ids are kept once each and only if the catalogue has them, and a tier stays only with an
  // owned weapon skin.
  const CosmeticsState state = catalogue.from_profile(*parse_json(R"({
    "equipped":{"outfit":"outfit_red"},
    "cosmetics":{"owned":["skin_all_tar","skin_all_tar","tag_a","unknown"],
      "equipped":{"weapon_skin.r_ak":"skin_all_tar","tag":"tag_a"},
      "skins":[{"item_id":"skin_all_tar","tier":2},{"item_id":"tag_a","tier":4},{"item_id":"outfit_red","tier":2}],
      "finishes":[{"slot":"weapon_skin.r_ak","finish":"chrome"}]}})"));
  EXPECT_THAT(state.owned, ElementsAre("skin_all_tar", "tag_a"));
  EXPECT_THAT(state.tiers, ElementsAre(Pair("skin_all_tar", 2)));

  // The profile keeps the tier with the skin and the finish with the slot; the admission joins
  // both in one entry for each weapon.
  const Json admission = ZrvCosmetics::admission_shape(state);
  EXPECT_EQ(admission, *parse_json(R"({"tag":"tag_a","weapon_skins":[
    {"weapon":"r_ak","skin":"skin_all_tar","finish":"chrome","tier":2}]})"));
  // Reading the admission back must give the same choice, or the match would show something other
  // than the profile.
  EXPECT_EQ(catalogue.sanitize(admission), state.equipped);
  EXPECT_THAT(catalogue.styles_from(admission, state.equipped),
              ElementsAre(Pair("weapon_skin.r_ak", SkinStyle{"chrome", 2})));

  TemporaryFolder folder;
  Files device(folder.path());
  // With no file yet, loading gives an empty state.
  EXPECT_EQ(catalogue.load_local(device), CosmeticsState{});
  ASSERT_TRUE(ZrvCosmetics::save_local(device, state));
  EXPECT_EQ(catalogue.load_local(device), state);
}

TEST_F(Cosmetics, TheFileOnTheDeviceGivesOnlyWhatIsOwned) {
  TemporaryFolder folder;
  Files device(folder.path());
  // The file claims more than it may. The outfit isn't owned, and 7 is no tier, so it is dropped;
  // without it the skin can't have chrome, and that finish goes as well. The empty finish asks for
  // nothing and stays.
  ASSERT_TRUE(ZrvCosmetics::save_local(
      device, {.owned = {"tag_a", "skin_all_tar"},
               .equipped = {{"tag", "tag_a"}, {"outfit", "outfit_red"}, {"weapon_skin.all", "skin_all_tar"}},
               .tiers = {{"skin_all_tar", 7}},
               .finishes = {{"weapon_skin.all", "chrome"}, {"tag", ""}}}));
  const CosmeticsState loaded = catalogue.load_local(device);
  EXPECT_THAT(loaded.equipped, ElementsAre(Pair("tag", "tag_a"), Pair("weapon_skin.all", "skin_all_tar")));
  EXPECT_THAT(loaded.tiers, IsEmpty());
  EXPECT_THAT(loaded.finishes, ElementsAre(Pair("tag", "")));
}

TEST(CosmeticsCatalogue, ShippedEntriesAreAllSound) {
  const Json file = shipped_resources().read_json("Content/cosmetics-catalog.json").value();
  const ZrvCosmetics catalogue(shipped_resources());
  // The file is also read raw, because the catalogue drops bad entries silently and only the two
  // counts give that away.
  EXPECT_EQ(catalogue.items().size(), file["items"].size());
  EXPECT_FALSE(catalogue.bot_equipped(9).empty());
}

// A label needs the whole id; the beginning of one gives an empty text.
TEST(CosmeticLabels, KnowThreeTags) {
  EXPECT_EQ(ZrvCosmeticLabels::label("turf_runner"), "Turf Runner");
  EXPECT_EQ(ZrvCosmeticLabels::label("turf"), "");
}

}  // namespace
}  // namespace zrv
