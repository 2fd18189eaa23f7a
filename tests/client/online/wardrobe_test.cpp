// Cosmetics of the shipped catalogue, bought, worn and upgraded.
#include "tests/client/online/online_fixture.h"

namespace zrv {
namespace {

struct Wardrobe : OnlineTest {
  // The cheapest of a kind.
  static const CatalogItem& cheapest(std::string_view kind) {
    const auto items = content().cosmetics.of_kind(kind);
    return **std::ranges::min_element(items, {}, [](const CatalogItem* item) { return item->price_gold; });
  }

  Device device;
  std::unique_ptr<ZrvAppCoordinator> flow = arrive(device);
  const CatalogItem& skin = cheapest("weapon_skin");
  const CatalogItem& outfit = cheapest("outfit");
};

TEST_F(Wardrobe, WhatIsBoughtCanBeWornAndUpgraded) {
  finish(flow->load_cosmetics());
  EXPECT_TRUE(flow->cosmetics_online());
  EXPECT_EQ(finish(flow->equip_cosmetic(skin.slot, skin.id)).code, "not_owned");
  EXPECT_EQ(finish(flow->buy_cosmetic("nothing")).code, "invalid_request");
  EXPECT_TRUE(finish(flow->buy_cosmetic(skin.id)).ok);
  EXPECT_EQ(flow->profile->gold, 500 - skin.price_gold);

  EXPECT_TRUE(finish(flow->equip_cosmetic(skin.slot, skin.id)).ok);
  EXPECT_EQ(flow->cosmetics_view().equipped.at(skin.slot), skin.id);
  EXPECT_EQ(finish(flow->equip_cosmetic("outfit", skin.id)).code, "invalid_request");
  EXPECT_EQ(finish(flow->equip_cosmetic(skin.slot, skin.id, "no finish")).code, "finish_locked");

  EXPECT_EQ(finish(flow->upgrade_cosmetic(skin.id, "brox_points")).code, "invalid_request");
  const std::int64_t cash = flow->profile->cash;
  EXPECT_TRUE(finish(flow->upgrade_cosmetic(skin.id, "cash")).ok);
  EXPECT_EQ(flow->skin_tier(skin.id), 2);
  EXPECT_EQ(flow->profile->cash, cash - flow->upgrade_prices(skin.id, 2)["cash"].get<int>());
  EXPECT_TRUE(finish(flow->equip_cosmetic(skin.slot, "")).ok);
  EXPECT_FALSE(flow->cosmetics_view().equipped.contains(skin.slot));
}

TEST_F(Wardrobe, TheDeviceRemembersWhatTheBackendTold) {
  EXPECT_TRUE(finish(flow->buy_cosmetic(outfit.id)).ok);
  EXPECT_TRUE(finish(flow->equip_cosmetic(outfit.slot, outfit.id)).ok);
  flow = start(device);
  EXPECT_FALSE(flow->cosmetics_online());
  EXPECT_EQ(flow->cosmetics_view().equipped.at(outfit.slot), outfit.id);
  calls.clear();
  EXPECT_TRUE(flow->equip_cosmetic(outfit.slot, "").take().ok) << "here, without asking anybody";
  EXPECT_TRUE(calls.empty());
  EXPECT_TRUE(flow->cosmetics_view().equipped.empty());
}

TEST_F(Wardrobe, MoneyBuysOnlyWhatHasAPrice) {
  const auto& items = content().cosmetics.items();
  const auto priced =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  ASSERT_NE(priced, items.end());
  EXPECT_EQ(finish(flow->cosmetic_checkout(outfit.id, "whop")).code, "invalid_request");
  const ApiResponse order = finish(flow->cosmetic_checkout(priced->id, "crypto"));
  ASSERT_TRUE(order.ok);
  const std::string id = order.body["order_id"];
  EXPECT_EQ(finish(flow->crypto_order(id)).body["status"], "confirming");
  EXPECT_EQ(finish(flow->crypto_order(id)).body["status"], "completed");
  finish(flow->load_cosmetics());
  EXPECT_EQ(flow->cosmetics_view().owned, std::vector{priced->id});
  EXPECT_EQ(finish(flow->crypto_coins()), std::vector<std::string>{"BTC"});
  EXPECT_TRUE(device.pages.empty());
}

TEST_F(Wardrobe, AMockedStoreAsksNobody) {
  flow->mock_cosmetics = true;
  calls.clear();
  EXPECT_TRUE(flow->buy_cosmetic(skin.id).take().ok);
  EXPECT_EQ(flow->upgrade_cosmetic(skin.id).take().body["tier"], 2);
  EXPECT_EQ(flow->skin_tier(skin.id), 2);
  EXPECT_TRUE(flow->equip_cosmetic(skin.slot, skin.id).take().ok);
  const auto& items = content().cosmetics.items();
  const auto priced =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  const ApiResponse order = flow->cosmetic_checkout(priced->id, "crypto", "ETH").take();
  EXPECT_TRUE(ZrvAppCoordinator::valid_crypto_order(order.body));
  for (const char* status : {"pending", "confirming", "completed", "completed"})
    EXPECT_EQ(flow->crypto_order(order.body["order_id"]).take().body["status"], status);
  EXPECT_EQ(flow->crypto_coins().take().size(), 3u);
  EXPECT_TRUE(calls.empty() && device.pages.empty());
}

}  // namespace
}  // namespace zrv
