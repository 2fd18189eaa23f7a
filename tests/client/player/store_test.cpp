// Purchases, for what players earn and for money.
#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

struct Store : OnlineTest {
  // One that is sold for money, too.
  static const CatalogItem& for_money() {
    const auto& items = content().cosmetics.items();
    return *std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  }

  Caller self() { return {backend, player->api.access_token(), player->flow.session_player_id()}; }

  Device device;
  std::unique_ptr<Online> player = arrive(device);
  const CatalogItem& dear = for_money();
};

TEST_F(Store, TheStoreIsReadAgainAfterAPurchase) {
  // The answer comes after the purchase, but shows the time before.
  const Json before = caller(player->api.access_token()).get("/v1/store").body;
  spoiled.push_back({"/v1/store", {503, "{}"}});
  spoiled.push_back({"/v1/store", {200, to_text(before)}});
  Task<Outcome> reading = player->store.load_store();
  EXPECT_TRUE(finish(player->store.buy("r_m4", Currency::cash)).ok);
  EXPECT_TRUE(spoiled.size() == 1 && !reading.done());
  EXPECT_TRUE(finish(std::move(reading)).ok);
  const auto owned = [&](const char* id) {
    return std::ranges::any_of(player->store.stock->items,
                               [&](const StoreItem& item) { return item.id == id && item.owned; });
  };
  EXPECT_TRUE(owned("r_m4"));
  EXPECT_FALSE(owned("r_scar"));
}

// The backend repeats its first answer, with the purse of that time.
TEST_F(Store, ALateAnswerBringsNoOldPurseBack) {
  spoiled.push_back({"/v1/store/buy", {502, "<html>"}});
  EXPECT_TRUE(finish(player->store.buy("medkit", Currency::cash)).unclear);
  EXPECT_EQ(player->store.unanswered(), std::vector<std::string>{"medkit"});
  EXPECT_TRUE(finish(player->store.buy("r_m4", Currency::cash)).ok);
  EXPECT_TRUE(finish(player->store.buy("medkit", Currency::cash)).of_earlier);
  EXPECT_EQ(player->flow.profile->cash, 5000 - 250 - 3500);
  EXPECT_TRUE(player->store.unanswered().empty());
}

TEST_F(Store, OnlySecurePagesAreOpened) {
  give_address(self());
  EXPECT_TRUE(finish(player->store.gold_checkout("gold_100")).ok);
  EXPECT_EQ(device.pages.size(), 1u);
  finish(player->store.gold_checkout("gold_100", [] { return false; }));
  spoiled.push_back({"/v1/store/whop/checkout", {200, R"({"checkout_url":"http://pay.example"})"}});
  EXPECT_EQ(finish(player->store.gold_checkout("gold_100")).code, "checkout_unavailable");
  EXPECT_FALSE(player->store.open_crypto_checkout({.checkout_url = "https://pay.example"}));
  EXPECT_EQ(device.pages.size(), 1u);
  EXPECT_TRUE(finish(player->store.cosmetic_checkout(dear.id)).ok);
  EXPECT_EQ(device.pages.size(), 2u);
  device.has_browser = false;
  EXPECT_EQ(finish(player->store.gold_checkout("gold_100")).code, "checkout_unavailable");
}

TEST_F(Store, GoldComesForZinq) {
  give_address(self());
  EXPECT_TRUE(finish(player->store.zinq_options()));
  const ZinqOrder order = finish(player->store.zinq_checkout("gold_100")).value;
  EXPECT_EQ(order.status, "pending");
  EXPECT_EQ(order.treasury.size(), 42u);
  for (const char* status : {"confirming", "credited"}) {
    pay(order.order_id, status);
    const ZinqOrder now = finish(player->store.zinq_order(order.order_id)).value;
    EXPECT_EQ(now.status, status);
    EXPECT_EQ(now.amount, order.amount);
  }
  const std::int64_t before = player->flow.profile->gold;
  EXPECT_TRUE(finish(player->flow.refresh_profile()));
  EXPECT_EQ(player->flow.profile->gold, before + 100);
  EXPECT_EQ(finish(player->store.zinq_order(make_uuid() + "/../x")).status, 404);
}

TEST_F(Store, MoneyBuysOnlyWhatHasAPrice) {
  EXPECT_EQ(finish(player->store.cosmetic_checkout(cheapest("outfit").id)).code, "invalid_request");
  const auto order = finish(player->store.crypto_checkout(dear.id));
  ASSERT_TRUE(order.ok);
  const std::string id = order.value.order_id;
  EXPECT_EQ(finish(player->store.crypto_order(id)).value, "pending");
  pay(id, "completed");
  EXPECT_EQ(finish(player->store.crypto_order(id)).value, "completed");
  finish(player->wardrobe.load_cosmetics());
  EXPECT_EQ(player->wardrobe.cosmetics_view().owned, std::vector{dear.id});
  EXPECT_EQ(finish(player->store.crypto_coins()), (std::vector<std::string>{"BTC", "ETH"}));
  spoiled.push_back({"/v1/store/buy", {502, "<html>"}});
  finish(player->store.buy_cosmetic(dear.id));
  EXPECT_EQ(finish(player->store.cosmetic_checkout(dear.id)).code, "invalid_request")
      << "perhaps paid in gold";
  EXPECT_TRUE(device.pages.empty());
}

TEST_F(Store, AMockedStoreAsksNobody) {
  const CatalogItem& skin = cheapest("weapon_skin");
  Device new_device;
  const std::unique_ptr<Online> stranger = start(new_device);
  for (Online* who : {player.get(), stranger.get()}) {
    SCOPED_TRACE(who == stranger.get() ? "without a session" : "signed in");
    finish(who->wardrobe.load_cosmetics());
    const std::optional<Profile> before = who->player->profile;
    who->mock_cosmetics.turn_on();
    calls.clear();
    EXPECT_TRUE(who->store.buy_cosmetic(skin.id).take().ok);
    EXPECT_TRUE(who->wardrobe.upgrade_cosmetic(skin.id).take().ok);
    EXPECT_EQ(who->wardrobe.skin_tier(skin.id), 2);
    EXPECT_TRUE(who->wardrobe.equip_cosmetic(skin.slot, skin.id).take().ok);
    EXPECT_EQ(who->wardrobe.load_cosmetics().take().equipped.at(skin.slot), skin.id);
    EXPECT_EQ(who->player->profile, before) << "it costs nothing";

    const auto order = who->store.crypto_checkout(dear.id, "ETH").take();
    EXPECT_TRUE(valid_crypto_order(order.value));
    for (const char* status : {"pending", "confirming", "completed", "completed"})
      EXPECT_EQ(who->store.crypto_order(order.value.order_id).take().value, status);
    who->mock_cosmetics.mock_crypto_coins[dear.id] = {"BTC"};
    EXPECT_EQ(who->store.crypto_coins(dear.id).take().size(), 1u);
    EXPECT_EQ(who->store.crypto_coins().take().size(), 3u);
    EXPECT_TRUE(calls.empty() && who->wardrobe.cosmetics_view().owned.size() == 1u);
  }
}

TEST_F(Store, NoShippedGameGivesThingsAway) {
  MockCosmetics shipped(*player->player, content().cosmetics, device.files, false);
  shipped.turn_on();
  EXPECT_EQ(player->store.buy_cosmetic(cheapest("outfit").id).take().code, "unavailable");
  EXPECT_TRUE(player->wardrobe.cosmetics_view().owned.empty());
}

}  // namespace
}  // namespace zrv
