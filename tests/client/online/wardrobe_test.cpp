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

TEST_F(Wardrobe, MoneyBuysOnlyWhatHasAPrice) {
  const auto& items = content().cosmetics.items();
  const auto priced =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  ASSERT_NE(priced, items.end());
  EXPECT_EQ(finish(player->store.cosmetic_checkout(outfit.id)).code, "invalid_request");
  const auto order = finish(player->store.crypto_checkout(priced->id));
  ASSERT_TRUE(order.ok);
  const std::string id = order.value.order_id;
  EXPECT_EQ(finish(player->store.crypto_order(id)).value, "confirming");
  EXPECT_EQ(finish(player->store.crypto_order(id)).value, "completed");
  finish(player->wardrobe.load_cosmetics());
  EXPECT_EQ(player->wardrobe.cosmetics_view().owned, std::vector{priced->id});
  EXPECT_EQ(finish(player->store.crypto_coins()), std::vector<std::string>{"BTC"});
  EXPECT_TRUE(device.pages.empty());
}

TEST_F(Wardrobe, AMockedStoreAsksNobody) {
  player->wardrobe.mock_cosmetics = true;
  calls.clear();
  EXPECT_TRUE(player->store.buy_cosmetic(skin.id).take().ok);
  EXPECT_TRUE(player->wardrobe.upgrade_cosmetic(skin.id).take().ok);
  EXPECT_EQ(player->wardrobe.skin_tier(skin.id), 2);
  EXPECT_TRUE(player->wardrobe.equip_cosmetic(skin.slot, skin.id).take().ok);
  const auto& items = content().cosmetics.items();
  const auto priced =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  const auto order = player->store.crypto_checkout(priced->id, "ETH").take();
  EXPECT_TRUE(valid_crypto_order(order.value));
  for (const char* status : {"pending", "confirming", "completed", "completed"})
    EXPECT_EQ(player->store.crypto_order(order.value.order_id).take().value, status);
  EXPECT_EQ(player->store.crypto_coins().take().size(), 3u);
  EXPECT_TRUE(calls.empty() && device.pages.empty());
}

}  // namespace
}  // namespace zrv
