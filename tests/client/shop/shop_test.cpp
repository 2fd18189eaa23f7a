#include "tests/client/shop/shop_fixture.h"

#include "base/log.h"
#include "engine/scene/mesh_node.h"
#include "engine/ui/scroll.h"

namespace zrv {
namespace {

TEST_F(ShopTest, AGuestSignsInAndTakesAName) {
  open("account");
  ASSERT_EQ(title(), "ACCOUNT");
  EXPECT_TRUE(says("Brox Points 5000 · Cash 5000 · Gold 500 · Level 1"));
  EXPECT_FALSE(screen.ui.find<TextField>("AccountName"));
  type("AccountEmail", " nowhere ");
  press("Action_Email me a code");
  EXPECT_TRUE(says("Enter your email address."));
  EXPECT_EQ(count("/v1/auth/email/start"), 0);

  type("AccountEmail", " Ace@example.com ");
  std::string code;
  {
    const LogCapture log;
    press("Action_Email me a code");
    code = parse_json(log.diagnostics().back()).value()["code"];
  }
  EXPECT_TRUE(says("Code sent to Ace@example.com — it's good for 10 minutes."));
  type("AccountCode", "000");
  press("Action_Verify code");
  EXPECT_TRUE(says("Wrong or expired code."));
  type("AccountCode", code);
  press("Action_Verify code");
  EXPECT_TRUE(says("Signed in. Now claim your name."));
  type("AccountName", "Marlo");
  press("Action_Save name");
  EXPECT_TRUE(says("You're now Marlo on the streets."));
  EXPECT_EQ(text("SignedIn"), "Signed in as Marlo");
  EXPECT_TRUE(economy.linked_account());
}

TEST_F(ShopTest, AfterABrokenStartNobodyReadsThatHeHasNothing) {
  broken = "/v1/profile";
  answer_of_broken = {403, "{}"};
  finish(player->player->ensure_connected());
  ASSERT_TRUE(player->player->session);
  broken.clear();
  open("account");
  EXPECT_TRUE(says("Gold 500")) << text("ScreenDescription");
}

TEST_F(ShopTest, GoldThatIsPaidForInTheBrowserIsSeenOnTheAccountPage) {
  open("account");
  give_address(self());
  economy.mark_linked();
  const LogCapture log;
  open("store");
  press("Pack_gold_550");
  const std::string page = parse_json(log.diagnostics().back()).value()["pay"];
  EXPECT_EQ(pay(page.substr(page.rfind('/') + 1), "paid"), 200);
  open("account");
  EXPECT_TRUE(says("Gold 1050")) << text("ScreenDescription");
}

TEST_F(ShopTest, NoCashIsPromisedForAdsWhereThereAreNone) {
  open("store");
  EXPECT_EQ(text("FreeCash"), "Wins and captures pay cash every match.");
}

TEST_F(ShopTest, WhatIsBoughtCanBeCarried) {
  open("store");
  ASSERT_EQ(title(), "STORE & GEAR");
  EXPECT_FALSE(screen.ui.find<Panel>("Item_r_ak")) << "everybody has it";
  press("Buy_r_m4_cash");
  EXPECT_TRUE(says("Cash 1500")) << text("ScreenDescription");
  EXPECT_TRUE(says("Bought M4 Carbine."));
  EXPECT_FALSE(screen.ui.find<Button>("Buy_r_m4_cash"));
  EXPECT_TRUE(button("Buy_r_m4_brox_points").has_focus() || screen.ui.focused())
      << "nobody is left without focus";
  press("Buy_medkit_gold");
  EXPECT_TRUE(button("Buy_medkit_gold").has_focus()) << "to buy another";
  EXPECT_EQ(text("Outcome"), "Bought Medkit.") << "where he looks";

  open("loadout");
  EXPECT_TRUE(button("Choose_rifle_r_ak").on());
  EXPECT_TRUE(button("Choose_armor_").on());
  EXPECT_FALSE(screen.ui.find<Button>("Choose_rifle_r_scar"));
  press("Choose_rifle_r_m4");
  EXPECT_EQ(screen.ui.find<ZrvGearPreview>("LoadoutPreview")->caption().text(),
            "M4 Carbine · drag to rotate");
  press("Action_Save loadout");
  EXPECT_EQ(title(), "STORE & GEAR");
  EXPECT_TRUE(says("Loadout saved."));
  EXPECT_EQ(player->player->profile->loadout.rifle, Model::r_m4);
}

TEST_F(ShopTest, AHeroIsUnlockedOnceAndCalled) {
  open("account");
  open("heroes");
  press("Unlock_brickline");
  EXPECT_EQ(title(), "ACCOUNT") << "guests can't";
  player->player->profile->name = "Marlo";
  open("heroes");
  const int before = count("/v1/heroes/unlock");
  for (int i = 0; i < 3; ++i) spoiled.push_back({"/v1/heroes/unlock", {503, "{}"}});  // done, but not heard
  broken = "/v1/profile";
  press("Unlock_brickline");
  for (int i = 0; i < 3; ++i) {
    clock.advance_ms(1000);
    settle();
  }
  broken.clear();
  EXPECT_EQ(button("Unlock_brickline").text(), "Retry unlock request");
  EXPECT_TRUE(button("Unlock_ashline").disabled());
  EXPECT_FALSE(button("Unlock_ashline").notes.disabled_reason.empty());
  press("Unlock_brickline");
  EXPECT_GT(count("/v1/heroes/unlock"), before);
  EXPECT_EQ(profile_of(*player)["brox_points"], 3000) << "paid once";
  EXPECT_EQ(player->player->profile->heroes.selected, "brickline");
}

TEST_F(ShopTest, HeroesAreSeenFromHeadToToe) {
  open("account");
  open("heroes");
  const auto& preview = *screen.ui.find<ZrvGearPreview>("HeroPreview");
  Scroll& page = *preview.above<Scroll>();
  for (const std::string_view id : ZrvHeroCatalog::ORIGINAL_IDS) {
    page.set_offset(page.content_length());
    const int lowest = page.offset();
    press("Show_" + std::string(id));
    EXPECT_LT(page.offset(), lowest) << id << " is out of sight";
    const Vec3f feet = preview.find<Node3D>("Model")->world_position(),
                top(0.0f, preview.find<MeshNode>("Body")->bounds().high.y, 0.0f);
    for (const Vec3f& end : {feet, feet + top}) {
      const auto seen = preview.find<Camera>("Camera")->project(end);
      ASSERT_TRUE(seen) << id;
      EXPECT_NEAR(seen->y, 0.5f, 0.5f) << id;
    }
  }
}

TEST_F(ShopTest, GoldForMoneyNeedsAnAccountAndABrowser) {
  open("store");
  press("Pack_gold_550");
  EXPECT_EQ(title(), "ACCOUNT");
  EXPECT_TRUE(says("Sign in with email first so your gold stays safe."));
  EXPECT_EQ(count("/v1/store/whop/checkout"), 0);
  give_address(self());
  economy.mark_linked();
  open("store");
  press("Pack_gold_550");
  EXPECT_TRUE(says("Checkout opened in your browser."));
  ASSERT_EQ(device.pages.size(), 1u);
  pay(device.pages.back().substr(device.pages.back().rfind('/') + 1), "paid");
  open("store");
  EXPECT_TRUE(says("Gold 1050")) << "as the page promises";
  device.has_browser = false;
  press("Pack_gold_550");
  EXPECT_TRUE(says("Checkout is unavailable right now."));
}

// Each call of these screens, spoiled in each way.
TEST_F(ShopTest, EveryTroubleIsTold) {
  const struct {
    const char* name;
    HttpAnswer answer;
  } troubles[] = {{"away", {0, ""}},
                  {"overloaded", {503, "{}"}},
                  {"refused", {403, R"({"code":"insufficient_funds"})"}},
                  {"unreadable", {200, "no"}}};
  const struct {
    const char *screen, *path, *press, *label;
  } steps[] = {{"store", "/v1/store", nullptr, "Loading"},
               {"store", "/v1/store/buy", "Buy_grenade_gold", nullptr},
               {"store", "/v1/store/whop/checkout", "Pack_gold_100", nullptr},
               {"store", "/v1/store/zinq/checkout", "Zinq_gold_100", nullptr},
               {"loadout", "/v1/profile/loadout", "Action_Save loadout", nullptr},
               {"heroes", "/v1/heroes", nullptr, "Unavailable"},
               {"heroes", "/v1/heroes/unlock", "Unlock_mural", "AccountNote"},
               {"account", "/v1/account/name", "Action_Save name", nullptr}};
  open("account");
  give_address(self());
  economy.mark_linked();
  self().post("/v1/account/name", {{"name", "Marlo"}});
  finish(player->player->refresh_profile());
  for (const auto& step : steps) {
    for (const auto& trouble : troubles) {
      SCOPED_TRACE(std::string(step.path) + " " + trouble.name);
      economy.account_note.clear();
      if (step.press) open(step.screen);
      broken = step.path;
      answer_of_broken = trouble.answer;
      step.press ? press(step.press) : open(step.screen);
      for (int i = 0; i < 3; ++i) {
        clock.advance_ms(1000);
        settle();
      }
      broken.clear();
      const std::string told = step.label ? text(step.label) : economy.account_note;
      EXPECT_FALSE(told.empty() || told == "Loading the store…") << title();
      EXPECT_FALSE(player->player->busy);
    }
  }
}

TEST_F(ShopTest, ALateAnswerLeavesOtherScreensAlone) {
  open("store");
  button("Buy_r_m4_gold").activate();
  frame.shell("MATCH");
  settle();
  EXPECT_EQ(title(), "MATCH");
  EXPECT_EQ(economy.account_note, "Bought M4 Carbine.") << "he reads it when he comes back";
}

TEST_F(ShopTest, WhatBecameOfAPurchaseIsKnownBeforeMoreIsSold) {
  const auto wait_long = [&] {
    for (int i = 0; i < 4; ++i) {
      clock.advance_ms(1000);
      settle();
    }
  };
  const auto has = [&](int medkits, int cash, int gold) {
    const Json now = profile_of(*player);
    EXPECT_EQ(now["inventory"]["medkit"], medkits);
    EXPECT_EQ(now["cash"], cash);
    EXPECT_EQ(now["gold"], gold);
    EXPECT_EQ(player->player->profile->cash, cash) << "the purse is up to date";
  };
  open("store");
  has(1, 5000, 500);
  for (int i = 0; i < 3; ++i) spoiled.push_back({"/v1/store/buy", {503, "{}"}});  // done, but not heard
  press("Buy_medkit_cash");
  wait_long();
  EXPECT_EQ(text("Outcome"), "Bought Medkit. You paid only once.");
  has(2, 4750, 500);
  press("Buy_medkit_cash");
  EXPECT_EQ(text("Outcome"), "Bought Medkit.");
  has(3, 4500, 500);

  broken = "/v1/store/buy";
  press("Buy_medkit_cash");
  wait_long();
  EXPECT_TRUE(text("Outcome").starts_with("Not confirmed yet")) << text("Outcome");
  broken.clear();
  press("Buy_medkit_gold");
  EXPECT_EQ(text("Outcome"), "Bought Medkit. You paid only once.") << "the one that he asked for first";
  has(4, 4250, 500);
  press("Buy_medkit_gold");
  has(5, 4250, 492);

  broken = "/v1/store/buy";
  press("Buy_medkit_gold");
  wait_long();
  open("home");
  broken.clear();
  open("store");
  EXPECT_TRUE(says("Bought Medkit. You paid only once.")) << "he hears of it when he comes back";
}

TEST_F(ShopTest, WhatIsSaidIsAboutTheLastPress) {
  open("store");
  press("Buy_grenade_gold");
  EXPECT_EQ(text("Outcome"), "Bought Grenade.");
  button("Buy_medkit_gold").activate();
  screen.frame();
  EXPECT_EQ(text("Outcome"), "One moment…");
  EXPECT_FALSE(says("Bought Grenade."));
  settle();
  EXPECT_EQ(text("Outcome"), "Bought Medkit.");
}

TEST_F(ShopTest, ASecondClickAtTheSameSpotBuysNothingElse) {
  open("store");
  for (const char* name : {"Buy_r_m4_cash", "Buy_p_deagle_gold", "Buy_mag_ext_rifle_brox_points",
                           "Buy_armor_light_cash", "Buy_medkit_gold", "Buy_grenade_cash"}) {
    SCOPED_TRACE(name);
    button(name).grab_focus();
    settle();
    const Vec2f at = button(name).screen_rect().centre();
    press(name);
    for (const Button* other : screen.ui.all<Button>())
      EXPECT_FALSE(other->name() != name && other->name().starts_with("Buy_") &&
                   other->screen_rect().holds(at))
          << other->name();
  }
}

TEST_F(ShopTest, TheSecondClickOfAPairAsksForNothingMore) {
  open("account");
  give_address(self());
  economy.mark_linked();
  economy.account_email = "ace@example.com";
  const struct {
    const char *page, *press, *path;
  } rows[] = {{"account", "Action_Email me a code", "/v1/auth/email/start"},
              {"store", "Buy_medkit_gold", "/v1/store/buy"},
              {"store", "Pack_gold_550", "/v1/store/whop/checkout"}};
  for (const auto& row : rows) {
    open(row.page);
    const int before = count(row.path);
    press(row.press);  // answered by now
    button(row.press).activate();
    settle();
    EXPECT_EQ(count(row.path), before + 1) << row.press;
  }
}

TEST_F(ShopTest, NothingIsSoldFromAnOldPage) {
  open("store");
  button("Buy_r_m4_gold").activate();
  for (int i = 0; i < 60; ++i) {
    turn();
    screen.frame();
    const auto* same = screen.ui.find<Button>("Buy_r_m4_gold");
    EXPECT_TRUE(!same || same->disabled()) << "he has it already";
  }
}

TEST_F(ShopTest, WhatIsSaidOfAPaymentIsInSight) {
  const auto seen = [&] {
    const auto* outcome = screen.ui.find<Label>("Outcome");
    if (!outcome) return false;
    const Rect view = outcome->above<Scroll>()->screen_rect(), words = outcome->screen_rect();
    return words.top() >= view.top() && words.bottom() <= view.bottom();
  };
  open("store");
  for (const char* name : {"Buy_armor_light_gold", "Buy_medkit_gold", "Buy_r_m4_cash"}) {
    SCOPED_TRACE(name);
    button(name).grab_focus();
    settle();
    Scroll& page = *button(name).above<Scroll>();  // the button at its lower edge
    const Rect view = page.screen_rect(), price = button(name).screen_rect();
    page.set_offset(page.offset() - static_cast<int>(view.bottom() - price.bottom()));
    settle();
    press(name);
    EXPECT_TRUE(seen()) << text("Outcome");
  }
  open("account");
  give_address(self());
  self().post("/v1/account/name", {{"name", "Marlo"}});
  finish(player->player->refresh_profile());
  open("heroes");
  for (const char* hero : {"ashline", "mural", "undertow"}) {  // not enough for the last
    press("Unlock_" + std::string(hero));
    EXPECT_TRUE(seen()) << hero;
  }
  EXPECT_TRUE(text("Outcome").starts_with("Not enough")) << text("Outcome");
  EXPECT_TRUE(button("Unlock_undertow").has_focus());
}

struct ZinqOrdersTest : ShopTest {
  ZinqOrdersTest() {
    open("account");
    give_address(self());
    economy.mark_linked();
    open("store");
    press("Zinq_gold_100");
  }
  std::string id() { return orders.active() ? orders.active()->order_id : ""; }
  bool can_copy() { return button("CopyAmount").on_screen(); }
};

TEST_F(ZinqOrdersTest, ADoubleClickOrdersOnce) {
  const std::string last = id();
  const int before = count("/v1/store/zinq/checkout");
  button("Zinq_gold_550").activate();
  button("Zinq_gold_550").activate();
  settle();
  EXPECT_NE(id(), last);
  EXPECT_TRUE(can_copy()) << "he sees what to pay";
  EXPECT_EQ(count("/v1/store/zinq/checkout"), before + 1);
}

TEST_F(ZinqOrdersTest, AnOrderIsFollowedToItsGold) {
  EXPECT_TRUE(text("ZinqOrder").starts_with("Send exactly 199 wZINQ on Base to 0x0000"));
  EXPECT_TRUE(can_copy());
  const std::string order = id();
  open("home");
  open("store");
  EXPECT_EQ(id(), order) << "it survives leaving the store";
  pay(order, "confirming");
  open("store");
  EXPECT_EQ(text("ZinqOrder"), "Payment received; waiting for Base confirmations.");
  EXPECT_FALSE(can_copy());
  pay(order, "credited");
  open("store");
  EXPECT_EQ(text("ZinqOrder"), "Payment completed. Gold has been credited.");
  EXPECT_TRUE(says("Gold 600")) << text("ScreenDescription");
}

TEST_F(ZinqOrdersTest, NobodyIsAskedToPayAnExpiredOrder) {
  pay(id(), "confirming");  // it is on its way when the clock runs out
  clock.advance_ms(31 * 60 * 1000);
  screen.frame();
  EXPECT_FALSE(can_copy());
  settle();
  EXPECT_EQ(text("ZinqOrder"), "Payment received; waiting for Base confirmations.") << "asked once more";

  press("Zinq_gold_550");
  clock.advance_ms(31 * 60 * 1000);
  settle();
  EXPECT_EQ(text("ZinqOrder"), "This payment order has expired. Start a new order if needed.");
  EXPECT_FALSE(orders.payable());
}

TEST_F(ZinqOrdersTest, AnotherPlayerSeesNoInstructions) {
  player->player->end_session();
  settle();
  EXPECT_FALSE(orders.active());
  EXPECT_EQ(text("ZinqOrder"), "Payment instructions hidden because the signed-in account changed.");
  EXPECT_FALSE(can_copy());
}

TEST(ZrvZinqTest, AcceptsOnlyWhatCanBePaid) {
  const std::string digits(40, 'a');
  const struct {
    std::string address;
    bool valid;
  } addresses[] = {{"0x" + digits, true},        {"0xAb" + digits.substr(2), true},
                   {"0x" + digits + "1", false}, {"0x" + digits.substr(1), false},
                   {"0X" + digits, false},       {" 0x" + digits.substr(1), false}};
  for (const auto& c : addresses) EXPECT_EQ(ZrvZinq::valid_base_destination(c.address), c.valid) << c.address;
  for (const char* amount : {"0.5", "12", "0.000000001"})
    EXPECT_TRUE(ZrvZinq::exact_positive_finite_token_amount(amount)) << amount;
  for (const char* amount : {"", "0", "0.0", "01", "1.", ".5", "1e3", "0.0000000001", "-1"})
    EXPECT_FALSE(ZrvZinq::exact_positive_finite_token_amount(amount)) << amount;
}

}  // namespace
}  // namespace zrv
