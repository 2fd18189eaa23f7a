#include "base/log.h"
#include "sim/rules/avatar.h"
#include "tests/client/online/online_fixture.h"

namespace zrv {
namespace {

struct Account : OnlineTest {
  Device device;
  std::unique_ptr<ZrvAppCoordinator> flow = arrive(device);

  std::string mailed_code(const std::string& email) {
    const LogCapture log;
    EXPECT_TRUE(finish(flow->email_start(email)).ok);
    return parse_json(log.diagnostics().back()).value()["code"];
  }
};

TEST_F(Account, AGuestTakesHisProgressToHisMailAddress) {
  const std::string guest = flow->player_id();
  finish(flow->create_room(true));
  EXPECT_TRUE(finish(flow->email_verify("Ace@Example.com ", mailed_code(" ace@example.com") + " ")).ok);
  EXPECT_EQ(flow->player_id(), guest);

  Device other;
  flow = arrive(other);
  EXPECT_NE(flow->player_id(), guest);
  finish(flow->create_room(true));
  EXPECT_EQ(finish(flow->email_verify("ace@example.com", "0")).status, 400);
  EXPECT_TRUE(finish(flow->email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  EXPECT_EQ(flow->player_id(), guest);
  EXPECT_EQ(flow->profile->player_id, guest);
  EXPECT_FALSE(flow->room) << "it was the other guest's";
  EXPECT_EQ(flow->session_store.load_session(flow->api.base_url())["player_id"], guest);
}

TEST_F(Account, ASignInWaitsForNoReadOfTheLastPlayer) {
  EXPECT_TRUE(finish(flow->email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  const std::string ace = flow->player_id();
  Device other;
  flow = arrive(other);
  const std::string code = mailed_code("ace@example.com");
  spoiled.push_back({"/v1/profile", {503, "{}"}});
  Task<bool> retrying = flow->load_profile();
  EXPECT_TRUE(run_until([&] { return spoiled.empty(); }));
  EXPECT_TRUE(finish(flow->email_verify("ace@example.com", code)).ok);
  ASSERT_TRUE(flow->profile);
  EXPECT_EQ(flow->profile->player_id, ace);
  EXPECT_FALSE(finish(std::move(retrying)));
}

TEST_F(Account, SavesLookAndLoadout) {
  const Avatar look{.base = "Male_Adult_04",
                    .skin = "#102030",
                    .hair = "#000000",
                    .hair_style = "fade",
                    .facial_hair = "none",
                    .top = "#ffffff",
                    .bottom = "#000000",
                    .accessory = "cap"};
  EXPECT_TRUE(finish(flow->save_avatar(look)).ok);
  EXPECT_TRUE(finish(flow->save_loadout({})).ok) << "nothing chosen";
  EXPECT_EQ(flow->profile->loadout.rifle, Model::r_ak);
  EXPECT_EQ(finish(flow->save_loadout({.armor = Armor::armor_light})).code, "not_owned");
}

TEST_F(Account, AnAnswerThatShowsSomethingElseIsNotBelieved) {
  const Json before = profile_of(*flow);
  spoiled.push_back({"/v1/profile/cosmetics/unlock", {200, to_text(before)}});
  EXPECT_FALSE(finish(flow->cosmetic("city_legend", false)));
  EXPECT_EQ(flow->error_code, "invalid_response");
  const std::string key = key_of_last("/v1/profile/cosmetics/unlock");
  EXPECT_TRUE(finish(flow->cosmetic("city_legend", false)));
  EXPECT_EQ(key_of_last("/v1/profile/cosmetics/unlock"), key);
  EXPECT_TRUE(finish(flow->cosmetic("city_legend", true)));
  EXPECT_EQ(flow->profile->equipped_cosmetic_id, "city_legend");
  EXPECT_EQ(flow->profile->cosmetic_credits, 200) << "paid once";
}

TEST_F(Account, OneHeroIsSettledBeforeTheNext) {
  const ApiResponse heroes = finish(flow->load_heroes());
  const std::vector<HeroOffer> offers = read_hero_offers(heroes.body);
  ASSERT_FALSE(offers.empty());
  const std::string hero = offers[0].id;
  EXPECT_EQ(finish(flow->choose_hero(hero)).code, "not_owned");
  deaf = true;
  finish(flow->unlock_hero(hero));
  EXPECT_EQ(flow->pending_operation("hero_unlock")["hero_id"], hero);
  EXPECT_EQ(finish(flow->unlock_hero("another")).code, "reward_pending");
  deaf = false;
  EXPECT_TRUE(finish(flow->unlock_hero(hero)).ok);
  EXPECT_EQ(flow->profile->heroes.selected, hero);
  EXPECT_TRUE(finish(flow->choose_hero(hero)).ok);
}

TEST_F(Account, TheStoreIsReadAgainAfterAPurchase) {
  Task<ApiResponse> reading = flow->load_store();
  Task<ApiResponse> buying = flow->buy("r_m4", "cash");
  EXPECT_TRUE(finish(std::move(buying)).ok);
  EXPECT_TRUE(finish(std::move(reading)).ok);
  EXPECT_GE(count("/v1/store"), 2);
  const auto owned = [&](const char* id) {
    return std::ranges::any_of(flow->store->items,
                               [&](const StoreItem& item) { return item.id == id && item.owned; });
  };
  EXPECT_TRUE(owned("r_m4"));
  EXPECT_FALSE(owned("r_scar"));
}

TEST_F(Account, OnlyAPlayerWhoAgreesIsMeasured) {
  const auto allowed = [&] {
    ApiRequest call{.path = "/v1/measurement/context", .response_record = "MeasurementContextDto"};
    return finish(flow->api.send_optional_request(std::move(call), [] { return true; }))
        .body["analytics_allowed"];
  };
  EXPECT_EQ(allowed(), false);
  flow->api.optional_measurement_permission = [](const std::string&) { return true; };
  EXPECT_EQ(allowed(), true);
}

// The client refuses every profile that shows something bought, so each answer here has to be the demo's.
TEST_F(Account, TheDemoKnowsOnlyWhatIsEarned) {
  features.brox_demo = backend.options.demo = true;
  Device demo;
  flow = arrive(demo);
  EXPECT_EQ(flow->screen, OnlineScreen::Home);
  EXPECT_TRUE(finish(flow->load_store()).ok);
  EXPECT_TRUE(flow->store->packs.empty());
  EXPECT_TRUE(finish(flow->buy("medkit", "brox_points")).ok);
  EXPECT_TRUE(finish(flow->buy("armor_light", "brox_points")).ok);
  EXPECT_TRUE(finish(flow->save_loadout({.armor = Armor::armor_light})).ok);
  EXPECT_TRUE(finish(flow->unlock_hero(read_hero_offers(finish(flow->load_heroes()).body)[0].id)).ok);
  EXPECT_EQ(finish(flow->buy("medkit", "cash")).code, "demo_restricted");

  EXPECT_TRUE(finish(flow->queue("beta", "Touch")));
  clock.advance_ms(5000);
  register_server("one");
  EXPECT_TRUE(finish(flow->poll_allocation()));
  play("one");
  EXPECT_TRUE(finish(flow->refresh_result()));
  EXPECT_TRUE(run_until([&] { return !flow->profile_refreshing(); }));
  EXPECT_EQ(flow->profile->xp, 500);
}

TEST_F(Account, OnlySecurePagesAreOpened) {
  EXPECT_TRUE(finish(flow->gold_checkout("gold_100")).ok);
  EXPECT_EQ(device.pages.size(), 1u);
  finish(flow->gold_checkout("gold_100", [] { return false; }));
  spoiled.push_back({"/v1/store/whop/checkout", {200, R"({"checkout_url":"http://pay.example"})"}});
  finish(flow->gold_checkout("gold_100"));
  EXPECT_FALSE(flow->open_crypto_checkout({{"checkout_url", "https://pay.example"}}));
  EXPECT_EQ(device.pages.size(), 1u);
  EXPECT_EQ(finish(flow->zinq_options())["enabled"], true);
}

}  // namespace
}  // namespace zrv
