// "DRIP & IRON" with a backend that can be spoiled.
#include <gtest/gtest.h>

#include "client/shop/cosmetics/studio.h"
#include "tests/client/shop/shop_fixture.h"

namespace zrv {
namespace {

constexpr const char* GOLD_SKIN = "skin_all_corner_gold";  // 900 gold, or money; default finish metallic
constexpr const char* CAMO = "skin_all_concrete";          // 240 gold
constexpr const char* TIGER = "skin_all_alleycat";

struct CosmeticsTest : ShopTest {
  // A guest with plenty of gold, in the store.
  CosmeticsTest() {
    finish(player->player->ensure_connected());
    give([](Json& profile) { profile["gold"] = 5000; });
    open("cosmetics");
  }
  // The game hears of it when it asks.
  template <class Change>
  void give_unseen(const Change& change) {
    Json record = records.find("player", player->player->session_player_id());
    change(record["profile"]);
    records.save("player", player->player->session_player_id(), record);
  }
  template <class Change>
  void give(const Change& change) {
    give_unseen(change);
    finish(player->player->refresh_profile());
    finish(player->wardrobe.load_cosmetics());
  }
  void give_item(const char* id) {
    give([id](Json& profile) { profile["cosmetics"]["owned"].push_back(id); });
  }

  Button* in(const std::string& id, const char* name) {
    const auto* row = screen.ui.find<Control>("Item_" + id);
    return row ? row->find<Button>(name) : nullptr;
  }
  void press_in(const std::string& id, const char* name) {
    services.clock.advance_ms(500);
    auto* found = in(id, name);
    ASSERT_TRUE(found && found->grab_focus() && found->activate()) << id << " " << name;
    settle();
  }
  std::string name_of(const std::string& id) {
    return screen.ui.find<Control>("Item_" + id)->find<Label>("Name")->text();
  }
  std::string status() { return text("Status"); }
  const Exhibit& seen() { return screen.ui.find<ZrvStudio>("PreviewStage")->shown(); }
  // Until repeated calls have given up.
  void wait_long(int seconds = 3) {
    for (int i = 0; i < seconds; ++i) {
      clock.advance_ms(1000);
      settle();
    }
  }
  void poll() {
    for (int i = 0; i < 600; ++i) screen.frame();
    settle();
  }
};

TEST_F(CosmeticsTest, WhatIsTriedOnIsBoughtAndWorn) {
  EXPECT_EQ(name_of(CAMO), "Concrete Camo");
  press_in(CAMO, "Preview");
  EXPECT_EQ(status(), "Previewing Concrete Camo");
  EXPECT_EQ(seen().skin, CAMO);
  press_in(CAMO, "BuyGold");
  EXPECT_EQ(status(), "Copped Concrete Camo. Equip it to flex.");
  EXPECT_EQ(text("Wallet"), "Gold 4760 · Owned 1");
  ASSERT_TRUE(screen.ui.focused());
  EXPECT_TRUE(screen.ui.focused()->is_inside(*screen.ui.find<Control>("Item_" + std::string(CAMO))))
      << "he keeps his place";
  press_in(CAMO, "Equip");
  EXPECT_EQ(name_of(CAMO), "Concrete Camo · EQUIPPED");
  EXPECT_FALSE(screen.ui.find<Control>("StylePanel")->shown());
  press_in(CAMO, "Equip");
  EXPECT_EQ(status(), "Took it off.");
  EXPECT_EQ(seen().skin, "");
  press("Tab_character");
  press_in("char_silk", "Preview");
  EXPECT_FALSE(seen().hero);
  EXPECT_EQ(seen().look.base, "Male_Adult_12");
  press("Back");
  EXPECT_EQ(title(), "HOME");
}

TEST_F(CosmeticsTest, AGunStaysWhileItsSkinIsPutOnAndTakenOff) {
  constexpr const char* BLUEPRINT = "skin_r_m4_blueprint";
  give_item(BLUEPRINT);
  open("cosmetics");
  press_in(BLUEPRINT, "Preview");
  for (const char* worn : {BLUEPRINT, ""}) {
    press_in(BLUEPRINT, "Equip");
    EXPECT_EQ(seen().model, Model::r_m4);
    EXPECT_EQ(seen().skin, worn);
  }
}

TEST_F(CosmeticsTest, AFinishIsShownBeforeItMayBeWorn) {
  give_item(TIGER);  // its own finish is satin
  press_in(TIGER, "Preview");
  EXPECT_EQ(text("StyleTitle"), "Alley Cat · Mk I · Finish");
  EXPECT_EQ(button("Finish_chrome").text(), "Chrome ·Mk II");
  const int before = count("/v1/profile/cosmetics/equip");
  press("Finish_chrome");
  EXPECT_EQ(seen().style, (SkinStyle{"chrome", 2}));
  EXPECT_TRUE(button("Finish_chrome").on());
  EXPECT_EQ(count("/v1/profile/cosmetics/equip"), before);
  press("Finish_matte");
  EXPECT_EQ(status(), "Finish set: Matte.");
  EXPECT_EQ(player->wardrobe.cosmetics_view().finishes.at("weapon_skin.all"), "matte");
  press("UpgradeGold");
  button("UpgradeCash").activate();
  settle();
  EXPECT_EQ(status(), "Upgraded to Mk II.") << "a double click pays once";
  press("UpgradeCash");
  EXPECT_EQ(status(), "Upgraded to Mk III.");
  EXPECT_EQ(text("Complete"), "Fully upgraded · Mk III");
  press("Finish_chrome");
  EXPECT_EQ(status(), "Finish set: Chrome.");
  button("Finish_matte").activate();
  button("Finish_satin").activate();
  settle();
  EXPECT_EQ(status(), "Finish set: Satin.");
  EXPECT_EQ(player->wardrobe.cosmetics_view().finishes.at("weapon_skin.all"), "satin") << "the last choice";
  button("Finish_matte").activate();
  settle();
  EXPECT_EQ(player->wardrobe.cosmetics_view().finishes.at("weapon_skin.all"), "matte") << "and back";
  button("Finish_glossy").activate();
  for (const char* skin : {CAMO, TIGER}) in(skin, "Preview")->activate();
  settle();
  EXPECT_EQ(player->wardrobe.cosmetics_view().finishes.at("weapon_skin.all"), "glossy");
}

TEST_F(CosmeticsTest, ALateAnswerNamesWhatWasAskedFor) {
  give_item(TIGER);
  give_item(CAMO);
  press_in(TIGER, "Preview");
  button("UpgradeGold").activate();
  in(CAMO, "Preview")->activate();
  settle();
  EXPECT_EQ(status(), "Upgraded to Mk II.");
  EXPECT_EQ(text("StyleTitle"), "Concrete Camo · Mk I · Finish");
  in(TIGER, "Equip")->activate();
  settle();
  EXPECT_EQ(status(), "Equipped Alley Cat.");
  EXPECT_EQ(seen().skin, TIGER) << "he sees what he has put on";
  services.clock.advance_ms(500);
  in(TIGER, "Equip")->activate();
  in(CAMO, "Preview")->activate();
  settle();
  EXPECT_EQ(seen().skin, CAMO) << "it is still being looked at";
  in(CAMO, "Equip")->activate();
  frame.shell("MATCH");
  settle();
  EXPECT_EQ(title(), "MATCH");
}

// Its answer comes at each moment while that one loads.
TEST_F(CosmeticsTest, WhatIsBoughtHereDoesNotStopTheOtherStore) {
  int wait = 12;
  for (const CatalogItem* skin : content().cosmetics.of_kind("weapon_skin")) {
    give([](Json& profile) { profile["gold"] = 5000; });
    open("cosmetics");
    spoiled = {{"/v1/store/buy", {503, "{}"}}};  // asked for again after a quarter of a second
    in(skin->id, "BuyGold")->activate();
    for (int i = 0; i < wait; ++i) turn();
    ++wait;
    open("store");
    EXPECT_TRUE(screen.ui.find<Button>("Buy_medkit_gold")) << text("Loading");
  }
}

TEST_F(CosmeticsTest, MayBeClosedByTheAnswerThatItWaitsFor) {
  press("Back");
  navigator.open("cosmetics");
  const Connection goes = player->player->changed.connect([this] { navigator.open("home"); });
  settle();
  EXPECT_EQ(title(), "HOME");
}

// Each call of this screen, spoiled in each way: money is only said to be safe when that is known.
TEST_F(CosmeticsTest, EveryTroubleIsTold) {
  give_item(TIGER);
  constexpr const char* LOST = "Not confirmed yet";
  constexpr const char* CLOSED = "Checkout is unavailable right now.";
  const struct {
    const char *path, *item, *press, *refused, *lost, *then = nullptr;  // pressed last, in trouble
  } steps[] = {{"/v1/store/buy", CAMO, "BuyGold", "Purchase didn't go through. No gold was taken.", LOST},
               {"/v1/profile/cosmetics/equip", TIGER, "Equip", "Couldn't equip that right now. Try again.",
                "Couldn't equip that right now. Try again."},
               {"/v1/profile/cosmetics/upgrade", nullptr, "UpgradeGold",
                "Upgrade didn't go through. Nothing was charged.", LOST},
               {"/v1/store/whop/checkout", GOLD_SKIN, "BuyUsd", CLOSED, CLOSED},
               {"/v1/store/crypto", GOLD_SKIN, "BuyCrypto", "Crypto checkout is unavailable right now.",
                "Crypto checkout is unavailable right now."},
               {"/v1/store/crypto/checkout", GOLD_SKIN, "BuyCrypto", CLOSED, CLOSED, "Coin_ETH"}};
  const struct {
    const char* name;
    HttpAnswer answer;
    bool lost;
  } troubles[] = {{"away", {0, ""}, true},
                  {"overloaded", {503, "{}"}, true},
                  {"refused", {403, R"({"code":"not_allowed"})"}, false},
                  {"unreadable", {200, "no"}, true},
                  {"of something else", {200, "{}"}, true}};
  for (const auto& step : steps)
    for (const auto& trouble : troubles) {
      SCOPED_TRACE(std::string(step.path) + " " + trouble.name);
      press_in(TIGER, "Preview");
      const auto begin = [&] { step.item ? press_in(step.item, step.press) : press(step.press); };
      if (step.then) begin();
      broken = step.path;
      answer_of_broken = trouble.answer;
      step.then ? press(step.then) : begin();
      wait_long();
      broken.clear();
      EXPECT_TRUE(status().starts_with(trouble.lost ? step.lost : step.refused)) << status();
      EXPECT_FALSE(screen.ui.find<Label>("PaymentInstructions")->shown()) << "nobody pays without an order";
    }
  press("Back");
  open("cosmetics");
  EXPECT_EQ(name_of(CAMO), "Concrete Camo · OWNED") << "what was asked for is settled";
  EXPECT_EQ(player->wardrobe.skin_tier(TIGER), 2);
  EXPECT_EQ(profile_of(*player)["gold"], player->player->profile->gold);
}

TEST_F(CosmeticsTest, WhatIsPaidForByCardIsHisAtOnceAndNotSoldAgain) {
  const std::function<void()> ways[] = {
      [&] { screen.ui.noticed.emit(WindowNotice::focus_gained); },  // he comes back from the browser
      [&] { poll(); },                                              // or has been back for a while
      [&] { press_in(GOLD_SKIN, "BuyUsd"); },                       // or only looks here again
  };
  for (const auto& next : ways) {
    give([](Json& profile) { profile["cosmetics"]["owned"].clear(); });
    open("cosmetics");
    press_in(GOLD_SKIN, "BuyUsd");
    const int checkouts = count("/v1/store/whop/checkout");
    in(GOLD_SKIN, "BuyUsd")->activate();
    settle();
    EXPECT_EQ(count("/v1/store/whop/checkout"), checkouts) << "a double click opens one page";
    give_unseen([](Json& profile) { profile["cosmetics"]["owned"].push_back(GOLD_SKIN); });
    next();
    settle();
    EXPECT_EQ(status(), "Payment confirmed. It's yours — equip it to flex.");
    EXPECT_TRUE(in(GOLD_SKIN, "Equip"));
    EXPECT_EQ(count("/v1/store/whop/checkout"), checkouts);
  }
}

TEST_F(CosmeticsTest, EveryOpenPaymentIsFollowedToItsEnd) {
  constexpr const char* OTHER = "skin_all_openlate";
  for (const char* id : {GOLD_SKIN, OTHER}) press_in(id, "BuyUsd");
  for (const char* id : {OTHER, GOLD_SKIN}) {
    give_unseen([id](Json& profile) { profile["cosmetics"]["owned"].push_back(id); });
    poll();
    EXPECT_TRUE(in(id, "Equip")) << id;
  }
  constexpr const char* THIRD = "skin_all_pavement_ice";
  press_in(THIRD, "BuyUsd");
  press_in(THIRD, "BuyGold");
  poll();
  EXPECT_EQ(status(), "Copped Pavement Ice. Equip it to flex.") << "and not paid for by card as well";
}

TEST_F(CosmeticsTest, WithoutGoldNobodyIsAsked) {
  give([](Json& profile) { profile["gold"] = 10; });
  press_in(CAMO, "BuyGold");
  EXPECT_EQ(status(), "Not enough gold. Grab a gold pack in the store.");
  EXPECT_EQ(count("/v1/store/buy"), 0);
}

TEST_F(CosmeticsTest, GoldThatIsPaidForMeanwhileCanBeSpent) {
  give([](Json& profile) { profile["gold"] = 10; });
  give_unseen([](Json& profile) { profile["gold"] = 560; });
  press_in(CAMO, "BuyGold");
  EXPECT_EQ(status(), "Copped Concrete Camo. Equip it to flex.");
}

TEST_F(CosmeticsTest, WhatWasBoughtElsewhereIsHisHereToo) {
  self().post("/v1/store/buy", {{"item_id", CAMO}, {"currency", "gold"}, {"quantity", 1}});
  press_in(CAMO, "BuyGold");
  EXPECT_TRUE(in(CAMO, "Equip")) << status();
}

TEST_F(CosmeticsTest, NobodyPaysForAnotherTierThanHeRead) {
  give_item(TIGER);
  press_in(TIGER, "Preview");
  self().post("/v1/profile/cosmetics/upgrade", {{"item_id", TIGER}, {"currency", "gold"}});
  const Json gold = profile_of(*player)["gold"];
  press("UpgradeGold");
  EXPECT_EQ(status(), "Upgraded to Mk II.");
  EXPECT_EQ(profile_of(*player)["gold"], gold);
}

TEST_F(CosmeticsTest, ACoinOrderIsFollowedToItsEnd) {
  const struct {
    const char *status, *says;
    bool owned;
  } ends[] = {{"expired", "That crypto order expired. Start a new one to pay.", false},
              {"review", "Your payment needs a manual check. Support will sort it out.", false},
              {"completed", "Payment confirmed. It's yours — equip it to flex.", true}};
  for (const auto& end : ends) {
    SCOPED_TRACE(end.status);
    press_in(GOLD_SKIN, "BuyCrypto");
    EXPECT_EQ(status(), "Pay with which coin?");
    button("Coin_BTC").grab_focus();
    press("Coin_BTC");
    EXPECT_TRUE(button("CopyAddress").has_focus()) << "the coin is gone";
    EXPECT_TRUE(text("PaymentInstructions").starts_with("Send exactly 0.00010000 BTC to "));
    press_in(CAMO, "Preview");
    EXPECT_TRUE(screen.ui.find<Label>("PaymentInstructions")->shown()) << "they stay";
    EXPECT_FALSE(screen.ui.find<Button>("OpenCheckout")) << "no exchange is configured";
    for (const auto& [order, record] : records.all("order"))
      if (record["order"]["status"] == "pending") pay(order, "confirming");
    poll();
    EXPECT_EQ(status(), "Payment seen on the network. Waiting for a confirmation…");
    for (const auto& [order, record] : records.all("order"))
      if (record["order"]["status"] == "confirming") pay(order, end.status);
    poll();
    EXPECT_EQ(status(), end.says);
    EXPECT_TRUE(screen.ui.focused());
    EXPECT_FALSE(screen.ui.find<Button>("CopyAddress")) << "nobody pays a dead order";
    EXPECT_EQ(in(GOLD_SKIN, "Equip") != nullptr, end.owned);
  }
}

TEST_F(CosmeticsTest, OnlyTheExchangeIsOpenedForOtherCoins) {
  const struct {
    const char *prefix, *url;
    bool opens;
  } cases[] = {{"https://x.example/w/", "https://x.example/w/1", true},
               {"https://x.example/w/", "https://x.example/v/1", false},
               {"https://x.example", "https://x.example.evil/", false},
               {"https:///", "https:///etc", false},
               {"http://x.example/", "http://x.example/1", false},
               {"", "https://x.example/1", false}};
  for (const auto& c : cases) {
    exchange = c.prefix;
    EXPECT_TRUE(player->player->find_backend());
    device.pages.clear();
    EXPECT_EQ(player->store.open_crypto_checkout({.checkout_url = c.url}), c.opens) << c.prefix;
    EXPECT_EQ(device.pages.size(), c.opens ? 1u : 0u);
  }
}

TEST(StudioTest, AGunFillsItsStage) {
  EXPECT_NEAR(ZrvStudio::hero_scale({560, 690}, 1.0f), 0.543f, 0.001f);
  EXPECT_NEAR(ZrvStudio::hero_scale({1200, 600}, 1.0f), 1.286f, 0.001f) << "held by its height";
}

}  // namespace
}  // namespace zrv
