// Cosmetics of the shipped catalogue, bought, worn and upgraded.
#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

struct Wardrobe : OnlineTest {
  Device device;
  std::unique_ptr<Online> player = arrive(device);
  const CatalogItem& skin = cheapest("weapon_skin");
  const CatalogItem& outfit = cheapest("outfit");
};

TEST_F(Wardrobe, WhatIsBoughtCanBeWornAndUpgraded) {
  finish(player->wardrobe.load_cosmetics());
  EXPECT_TRUE(player->wardrobe.cosmetics_online());
  EXPECT_EQ(finish(player->wardrobe.equip_cosmetic(skin.slot, skin.id)).code, "not_owned");
  EXPECT_EQ(finish(player->store.buy_cosmetic("nothing")).code, "invalid_request");
  EXPECT_TRUE(finish(player->store.buy_cosmetic(skin.id)).ok);
  EXPECT_EQ(player->flow.profile->gold, 500 - skin.price_gold);

  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(skin.slot, skin.id)).ok);
  EXPECT_EQ(player->wardrobe.cosmetics_view().equipped.at(skin.slot), skin.id);
  EXPECT_EQ(finish(player->wardrobe.equip_cosmetic("outfit", skin.id)).code, "invalid_request");
  EXPECT_EQ(finish(player->wardrobe.equip_cosmetic(skin.slot, skin.id, "no finish")).code, "finish_locked");

  EXPECT_EQ(finish(player->wardrobe.upgrade_cosmetic(skin.id, Currency::brox_points)).code,
            "invalid_request");
  const std::int64_t cash = player->flow.profile->cash;
  EXPECT_TRUE(finish(player->wardrobe.upgrade_cosmetic(skin.id, Currency::cash)).ok);
  EXPECT_EQ(player->wardrobe.skin_tier(skin.id), 2);
  EXPECT_EQ(player->flow.profile->cash, cash - *player->wardrobe.upgrade_prices(skin.id, 2)[Currency::cash]);
  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(skin.slot, "")).ok);
  EXPECT_FALSE(player->wardrobe.cosmetics_view().equipped.contains(skin.slot));
}

TEST_F(Wardrobe, AnUpgradeWhoseAnswerGotLostIsSettledBeforeTheNext) {
  EXPECT_TRUE(finish(player->store.buy_cosmetic(skin.id)).ok);
  finish(player->wardrobe.load_cosmetics());
  const auto price = [&](int tier) {
    return *player->wardrobe.upgrade_prices(skin.id, tier)[Currency::cash];
  };
  const std::int64_t cash = player->flow.profile->cash;
  spoiled.push_back({"/v1/profile/cosmetics/upgrade", {502, "<html>"}});
  EXPECT_TRUE(finish(player->wardrobe.upgrade_cosmetic(skin.id, Currency::cash)).unclear);
  EXPECT_EQ(player->wardrobe.unanswered(), std::vector{skin.id});
  finish(player->wardrobe.load_cosmetics());
  EXPECT_EQ(player->wardrobe.skin_tier(skin.id), 2);

  EXPECT_TRUE(finish(player->wardrobe.upgrade_cosmetic(skin.id, Currency::gold)).of_earlier);
  EXPECT_EQ(player->wardrobe.skin_tier(skin.id), 2) << "he is told of this one first";
  EXPECT_EQ(player->flow.profile->cash, cash - price(2));
  EXPECT_TRUE(finish(player->wardrobe.upgrade_cosmetic(skin.id, Currency::cash)).ok);
  EXPECT_EQ(player->wardrobe.skin_tier(skin.id), 3);
  EXPECT_EQ(player->flow.profile->cash, cash - price(2) - price(3));
}

TEST_F(Wardrobe, TheDeviceRemembersWhatTheBackendTold) {
  EXPECT_TRUE(finish(player->store.buy_cosmetic(outfit.id)).ok);
  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(outfit.slot, outfit.id)).ok);
  player = start(device);
  EXPECT_FALSE(player->wardrobe.cosmetics_online());
  EXPECT_EQ(player->wardrobe.cosmetics_view().equipped.at(outfit.slot), outfit.id);
  calls.clear();
  EXPECT_TRUE(player->wardrobe.equip_cosmetic(outfit.slot, "").take().ok) << "here, without asking anybody";
  EXPECT_TRUE(calls.empty());
  EXPECT_TRUE(player->wardrobe.cosmetics_view().equipped.empty());
}

TEST_F(Wardrobe, WhatIsPutOnOfflineIsSentIfItIsStillHis) {
  for (const CatalogItem* item : {&skin, &outfit})
    EXPECT_TRUE(finish(player->store.buy_cosmetic(item->id)).ok);
  player = start(device);
  for (const CatalogItem* item : {&skin, &outfit})
    EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(item->slot, item->id)).ok);
  player = arrive(device);
  Json record = records.find("player", player->flow.session_player_id());
  record["profile"]["cosmetics"]["owned"] = Json::array({skin.id});
  record["profile"]["cosmetics"]["equipped"] = {{"emote", "of another device"}};
  records.save("player", player->flow.session_player_id(), record);
  const EquippedCosmetics both{{skin.slot, skin.id}, {outfit.slot, outfit.id}};
  EXPECT_EQ(player->wardrobe.cosmetics_view().equipped, both);

  broken = "/v1/profile/cosmetics/equip";
  answer_of_broken = {0, ""};
  finish(player->wardrobe.send_unsent());
  const EquippedCosmetics his{{skin.slot, skin.id}};
  EXPECT_EQ(player->wardrobe.cosmetics_view().equipped, his) << "he need not choose again";
  broken.clear();
  finish(player->wardrobe.send_unsent());
  const Json worn{{"emote", "of another device"}, {skin.slot, skin.id}};
  EXPECT_EQ(profile_of(*player)["cosmetics"]["equipped"], worn);
  EXPECT_TRUE(player->wardrobe.cosmetics_view().unsent.empty());
}

TEST_F(Wardrobe, WhatIsPutOnRightAfterAnUpdateIsSent) {
  EXPECT_TRUE(finish(player->store.buy_cosmetic(skin.id)).ok);
  CosmeticsState earlier = player->wardrobe.cosmetics_view();
  earlier.player_id.clear();  // earlier versions didn't write it
  ASSERT_TRUE(ZrvCosmetics::save_local(device.files, earlier));
  player = start(device);
  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(skin.slot, skin.id)).ok);
  player = arrive(device);
  finish(player->wardrobe.send_unsent());
  EXPECT_EQ(field(profile_of(*player)["equipped"], skin.slot), skin.id);
}

TEST_F(Wardrobe, WhatOnePlayerTookOffTheNextStillWears) {
  EXPECT_TRUE(finish(player->store.buy_cosmetic(skin.id)).ok);
  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(skin.slot, skin.id)).ok);
  const Json worn = profile_of(*player)["cosmetics"];
  player = start(device);
  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(skin.slot, "")).ok);
  device.storage.clear_session();
  player = arrive(device);
  Json record = records.find("player", player->flow.session_player_id());
  record["profile"]["cosmetics"] = worn;
  records.save("player", player->flow.session_player_id(), record);
  finish(player->wardrobe.send_unsent());
  EXPECT_EQ(profile_of(*player)["cosmetics"], worn);
  EXPECT_TRUE(player->wardrobe.cosmetics_view().unsent.empty());
}

TEST_F(Wardrobe, WhatTheBackendRefusesIsTakenOff) {
  EXPECT_TRUE(finish(player->store.buy_cosmetic(skin.id)).ok);
  player = start(device);
  EXPECT_TRUE(finish(player->wardrobe.equip_cosmetic(skin.slot, skin.id)).ok);
  player = arrive(device);
  broken = "/v1/profile/cosmetics/equip";
  answer_of_broken = {403, R"({"code":"not_allowed"})"};
  finish(player->wardrobe.send_unsent());
  EXPECT_EQ(player->wardrobe.cosmetics_view().equipped, EquippedCosmetics{});
}

}  // namespace
}  // namespace zrv
