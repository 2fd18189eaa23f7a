#include "base/log.h"
#include "client/player/account_deletion.h"
#include "sim/rules/avatar.h"
#include "sim/rules/weapons.h"
#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

struct Account : OnlineTest {
  Device device;
  std::unique_ptr<Online> player = arrive(device);

  std::string mailed_code(const std::string& email) {
    const LogCapture log;
    EXPECT_TRUE(finish(player->account.email_start(email)).ok);
    return parse_json(log.diagnostics().back()).value()["code"];
  }
};

TEST_F(Account, AGuestTakesHisProgressToHisMailAddress) {
  const std::string guest = player->flow.session_player_id();
  finish(player->flow.create_room(true));
  EXPECT_TRUE(
      finish(player->account.email_verify("Ace@Example.com ", mailed_code(" ace@example.com") + " ")).ok);
  EXPECT_EQ(player->flow.session_player_id(), guest);

  Device other;
  player = arrive(other);
  EXPECT_NE(player->flow.session_player_id(), guest);
  finish(player->flow.create_room(true));
  EXPECT_EQ(finish(player->account.email_verify("ace@example.com", "0")).status, 400);
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  EXPECT_EQ(player->flow.session_player_id(), guest);
  EXPECT_EQ(player->flow.profile->player_id, guest);
  EXPECT_FALSE(player->flow.room) << "it was the other guest's";
  EXPECT_EQ(player->session_store.load_session(player->api.base_url())["player_id"], guest);
}

TEST_F(Account, TwoWindowsKeepTheOneAccount) {
  const std::string guest = player->flow.session_player_id();
  const std::unique_ptr<Online> other = arrive(device);
  const auto an_hour_later = [&] { clock.advance_ms(3601 * 1000); };
  an_hour_later();
  EXPECT_TRUE(finish(player->flow.load_profile()));
  EXPECT_TRUE(finish(other->flow.load_profile()));
  EXPECT_EQ(arrive(device)->flow.session_player_id(), guest);
  an_hour_later();
  Task<bool> at_once = player->flow.load_profile();
  EXPECT_TRUE(finish(other->flow.load_profile()));
  EXPECT_TRUE(finish(std::move(at_once)));
  EXPECT_EQ(arrive(device)->flow.session_player_id(), guest);
}

TEST_F(Account, AWindowThatClosesWhileItRefreshesLeavesTheOtherItsAccount) {
  const std::string guest = player->flow.session_player_id();
  const std::unique_ptr<Online> other = arrive(device);
  clock.advance_ms(3601 * 1000);
  spoiled.push_back({"/v1/auth/refresh", {0, ""}});
  const Task<bool> running = player->flow.load_profile();
  EXPECT_TRUE(run_until([&] { return spoiled.empty(); }));
  player.reset();
  EXPECT_TRUE(finish(other->flow.load_profile()));
  EXPECT_EQ(arrive(device)->flow.session_player_id(), guest);
}

TEST_F(Account, AnOldWindowDoesNotBringTheLastPlayerBack) {
  const std::unique_ptr<Online> old = arrive(device);
  Device phone;
  const auto known = arrive(phone);
  EXPECT_TRUE(finish(known->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  clock.advance_ms(3601 * 1000);
  EXPECT_TRUE(finish(old->flow.load_profile()));
  EXPECT_EQ(arrive(device)->flow.session_player_id(), known->flow.session_player_id());
}

TEST_F(Account, AnOldWindowOfADeletedAccountLeavesTheNextOne) {
  const std::unique_ptr<Online> old = arrive(device);
  ZrvAccountDeletion deletion(player->api);
  EXPECT_TRUE(finish(deletion.confirm()));
  player->flow.end_session();
  EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
  EXPECT_FALSE(finish(old->flow.load_profile()));
  EXPECT_EQ(arrive(device)->flow.session_player_id(), player->flow.session_player_id());
}

TEST_F(Account, AFullDiskCostsNobodyHisAccount) {
  const std::string guest = player->flow.session_player_id();
  device.storage.full = true;
  clock.advance_ms(3601 * 1000);
  EXPECT_FALSE(finish(player->flow.load_profile()));
  EXPECT_EQ(player->flow.error_code, "secure_storage_unavailable") << "he has to free some space";
  device.storage.full = false;
  EXPECT_TRUE(finish(player->flow.load_profile())) << "it goes on once there is room";
  EXPECT_EQ(arrive(device)->flow.session_player_id(), guest);
}

TEST_F(Account, AFullDiskLeavesTheOtherWindowItsAccount) {
  const std::string guest = player->flow.session_player_id();
  const std::unique_ptr<Online> other = arrive(device);
  device.storage.full = true;
  clock.advance_ms(3601 * 1000);
  EXPECT_FALSE(finish(other->flow.load_profile()));
  device.storage.full = false;
  EXPECT_TRUE(finish(player->flow.load_profile()));
  EXPECT_TRUE(finish(other->flow.load_profile())) << "the session that the first one has stored";
  EXPECT_EQ(arrive(device)->flow.session_player_id(), guest);
}

TEST_F(Account, ASignInOnAFullDiskIsStoredOnceThereIsRoom) {
  Device phone;
  const auto known = arrive(phone);
  EXPECT_TRUE(finish(known->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  device.storage.full = true;
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  device.storage.full = false;
  EXPECT_TRUE(finish(player->flow.create_room(true))) << "nobody else has signed in";
  clock.advance_ms(3601 * 1000);
  EXPECT_TRUE(finish(player->flow.load_profile()));
  EXPECT_EQ(arrive(device)->flow.session_player_id(), known->flow.session_player_id());
}

// What he paid for or played there would be gone with the window.
TEST_F(Account, AnOldWindowGoesOnAsWhomAnotherHasSignedIn) {
  Device phone;
  const auto known = arrive(phone);
  EXPECT_TRUE(finish(known->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  const std::unique_ptr<Online> shopping = arrive(device), playing = arrive(device);
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  EXPECT_FALSE(finish(shopping->store.cosmetic_checkout("skin_all_corner_gold")).ok);
  EXPECT_TRUE(device.pages.empty());
  EXPECT_FALSE(finish(playing->flow.queue("beta", "Touch")));
  EXPECT_EQ(playing->flow.recovery_reason, "unauthenticated");
  for (Online* old : {shopping.get(), playing.get()}) {
    EXPECT_TRUE(finish(old->flow.boot(make_uuid())));
    EXPECT_EQ(old->flow.session_player_id(), known->flow.session_player_id());
  }
}

TEST_F(Account, ASignInWaitsForNoReadOfTheLastPlayer) {
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", mailed_code("ace@example.com"))).ok);
  const std::string ace = player->flow.session_player_id();
  Device other;
  player = arrive(other);
  const std::string code = mailed_code("ace@example.com");
  spoiled.push_back({"/v1/profile", {503, "{}"}});
  Task<bool> retrying = player->flow.load_profile();
  EXPECT_TRUE(run_until([&] { return spoiled.empty(); }));
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", code)).ok);
  ASSERT_TRUE(player->flow.profile);
  EXPECT_EQ(player->flow.profile->player_id, ace);
  EXPECT_FALSE(finish(std::move(retrying)));
}

// Or his skins would stay with a guest whom nobody can reach.
TEST_F(Account, ASignInBringsTheGuestWhoseNextSessionGotLost) {
  const std::string guest = player->flow.session_player_id();
  clock.advance_ms(3601 * 1000);
  const std::string code = mailed_code("ace@example.com");
  spoiled.push_back({"/v1/auth/refresh", {503, "{}"}});
  EXPECT_FALSE(finish(player->flow.refresh_profile()));
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", code)).ok);
  EXPECT_EQ(player->flow.session_player_id(), guest);
}

TEST_F(Account, ASignInBringsTheGuestWhomAnotherWindowHasRefreshed) {
  const std::string guest = player->flow.session_player_id();
  const std::unique_ptr<Online> other = arrive(device);
  clock.advance_ms(3601 * 1000);
  const std::string code = mailed_code("ace@example.com");
  EXPECT_TRUE(finish(other->flow.refresh_profile()));
  EXPECT_TRUE(finish(player->account.email_verify("ace@example.com", code)).ok);
  EXPECT_EQ(player->flow.session_player_id(), guest);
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
  EXPECT_TRUE(finish(player->account.save_avatar(look)).ok);
  EXPECT_TRUE(finish(player->account.save_loadout({})).ok) << "nothing chosen";
  EXPECT_EQ(player->flow.profile->loadout.rifle, Model::r_ak);
  EXPECT_EQ(finish(player->account.save_loadout({.armor = Armor::armor_light})).code, "not_owned");
}

TEST_F(Account, AnAnswerThatShowsSomethingElseIsNotBelieved) {
  const Json before = profile_of(*player);
  spoiled.push_back({"/v1/profile/cosmetics/unlock", {200, to_text(before)}});
  EXPECT_FALSE(finish(player->account.cosmetic("turf_runner", false)));
  EXPECT_EQ(player->flow.error_code, "invalid_response");
  const std::string key = key_of_last("/v1/profile/cosmetics/unlock");
  EXPECT_TRUE(finish(player->account.cosmetic("turf_runner", false)));
  EXPECT_EQ(key_of_last("/v1/profile/cosmetics/unlock"), key);
  EXPECT_TRUE(finish(player->account.cosmetic("turf_runner", true)));
  EXPECT_EQ(player->flow.profile->equipped_cosmetic_id, "turf_runner");
  EXPECT_EQ(player->flow.profile->cosmetic_credits, 0) << "paid once";
}

TEST_F(Account, OneHeroIsSettledBeforeTheNext) {
  const auto heroes = finish(player->account.load_heroes());
  ASSERT_FALSE(heroes.value.empty());
  const std::string hero = heroes.value[0].id;
  EXPECT_EQ(finish(player->account.choose_hero(hero)).code, "not_owned");
  deaf = true;
  finish(player->account.unlock_hero(hero));
  EXPECT_EQ(player->account.pending_hero(), hero);
  EXPECT_EQ(finish(player->account.unlock_hero("another")).code, "reward_pending");
  deaf = false;
  EXPECT_TRUE(finish(player->account.unlock_hero(hero)).ok);
  EXPECT_EQ(player->flow.profile->heroes.selected, hero);
  EXPECT_TRUE(finish(player->account.choose_hero(hero)).ok);

  const std::string second = heroes.value[1].id;
  for (int i = 0; i < 3; ++i) spoiled.push_back({"/v1/heroes/unlock", {503, "{}"}});  // done, but not heard
  finish(player->account.unlock_hero(second));
  EXPECT_EQ(player->account.pending_hero(), second);
  finish(player->flow.refresh_profile());
  EXPECT_EQ(player->account.pending_hero(), "") << "the profile shows him";
}

TEST_F(Account, OnlyAPlayerWhoAgreesIsMeasured) {
  const auto allowed = [&] {
    ApiRequest call{.path = "/v1/measurement/context", .response_record = "MeasurementContextDto"};
    return finish(player->api.send_optional_request(std::move(call), [] { return true; }))
        .body["analytics_allowed"];
  };
  EXPECT_EQ(allowed(), false);
  player->api.optional_measurement_permission = [](const std::string&) { return true; };
  EXPECT_EQ(allowed(), true);
}

// The client refuses every profile that shows something bought, so each answer here has to be the demo's.
TEST_F(Account, TheDemoKnowsOnlyWhatIsEarned) {
  features.brox_demo = backend.options.demo = true;
  Device demo;
  player = arrive(demo);
  EXPECT_EQ(player->flow.screen, OnlineScreen::Home);
  EXPECT_TRUE(finish(player->store.load_store()).ok);
  EXPECT_TRUE(player->store.stock->packs.empty());
  EXPECT_TRUE(finish(player->store.buy("medkit", Currency::brox_points)).ok);
  EXPECT_TRUE(finish(player->store.buy("armor_light", Currency::brox_points)).ok);
  EXPECT_TRUE(finish(player->account.save_loadout({.armor = Armor::armor_light})).ok);
  EXPECT_TRUE(finish(player->account.unlock_hero(finish(player->account.load_heroes()).value[0].id)).ok);
  EXPECT_EQ(finish(player->store.buy("medkit", Currency::cash)).code, "demo_restricted");

  EXPECT_TRUE(finish(player->flow.queue("beta", "Touch")));
  clock.advance_ms(SEARCH_MS);
  register_server("one");
  EXPECT_TRUE(finish(player->flow.poll_allocation()));
  play("one");
  EXPECT_TRUE(finish(player->flow.refresh_result()));
  EXPECT_TRUE(run_until([&] { return !player->flow.profile_refreshing(); }));
  EXPECT_EQ(player->flow.profile->xp, 500);
}

}  // namespace
}  // namespace zrv
