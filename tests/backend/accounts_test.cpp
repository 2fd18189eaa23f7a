#include <algorithm>

#include "base/log.h"
#include "tests/backend/backend_fixture.h"

namespace zrv {
namespace {

TEST_F(BackendTest, ARepeatedSignUpMakesNoSecondAccount) {
  const Json body{{"installation_nonce", make_uuid()}};
  const std::string key = make_uuid();
  const Answer first = nobody.ask("POST", "/v1/auth/guest", body, key);
  const Answer again = nobody.ask("POST", "/v1/auth/guest", body, key);
  EXPECT_EQ(first["player_id"], again["player_id"]);
  EXPECT_NE(first["player_id"], player().id);
}

TEST_F(BackendTest, ARefreshTokenBuysOneSessionHoweverOftenItIsAsked) {
  const Answer session = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  Caller caller{backend, session["access_token"], ""};
  EXPECT_EQ(caller.get("/v1/profile").status, 200);
  clock.advance_ms(3600 * 1000);
  EXPECT_EQ(caller.get("/v1/profile").status, 401);

  const Json body{{"refresh_token", session["refresh_token"]}};
  const std::string key = make_uuid();
  const Answer renewed = caller.ask("POST", "/v1/auth/refresh", body, key);
  EXPECT_EQ(caller.ask("POST", "/v1/auth/refresh", body, key).body, renewed.body)
      << "the first answer may be lost";
  EXPECT_EQ(caller.ask("POST", "/v1/auth/refresh", body).status, 401);
  EXPECT_EQ(caller.ask("POST", "/v1/auth/refresh", {{"refresh_token", "other"}}, key).status, 409);
  caller.token = renewed["access_token"];
  EXPECT_EQ(caller.get("/v1/profile").status, 200);
}

TEST_F(BackendTest, AMailAddressBringsTheAccountBack) {
  const LogCapture log;
  const auto verify = [&](const Json& guest_token, const char* email = "ace@example.com") {
    nobody.post("/v1/auth/email/start", {{"email", email}});
    const std::string code = parse_json(log.diagnostics().back()).value()["code"];
    Json body{{"email", email}, {"code", code}};
    if (!guest_token.is_null()) body["guest_refresh_token"] = guest_token;
    return nobody.post("/v1/auth/email/verify", body);
  };
  const auto refreshed_guest = [&] {  // in another window of his
    const Answer guest = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
    nobody.post("/v1/auth/refresh", {{"refresh_token", guest["refresh_token"]}});
    return guest;
  };
  const Answer guest = refreshed_guest(), old = refreshed_guest();
  EXPECT_EQ(verify(guest["refresh_token"])["player_id"], guest["player_id"]) << "his progress stays his";
  EXPECT_EQ(verify(nullptr)["player_id"], guest["player_id"]);
  EXPECT_EQ(nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"}, {"code", "0"}}).status, 400);

  nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
  const std::string code = parse_json(log.diagnostics().back()).value()["code"];
  clock.advance_ms(600 * 1000);
  EXPECT_EQ(nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"}, {"code", code}}).status, 400);
  EXPECT_NE(verify(old["refresh_token"], "bea@example.com")["player_id"], old["player_id"])
      << "a token that was used long ago opens nothing";
}

TEST_F(BackendTest, AGuestBringsWhatHeHasToHisOldAccountOnce) {
  const LogCapture log;
  const auto sign_in = [&](const Json& guest_token) {
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    const Answer session =
        nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"},
                                              {"code", parse_json(log.diagnostics().back()).value()["code"]},
                                              {"guest_refresh_token", guest_token}});
    return Caller{backend, session["access_token"], session["player_id"]};
  };
  const auto guest = [&] { return nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}}); };
  const Caller account = sign_in(guest()["refresh_token"]);
  const Answer visitor = guest();
  const Caller there{backend, visitor["access_token"], visitor["player_id"]};
  there.post("/v1/store/buy", {{"item_id", "r_m4"}, {"currency", "cash"}, {"quantity", 1}});
  const Answer pest = guest();
  there.post("/v1/blocks", {{"target_player_id", pest["player_id"]}});
  there.post("/v1/rooms", {{"bot_fill", true}});
  Json earned = records.find("player", there.id);
  earned["profile"]["brox_points"] = 5700;
  earned["profile"]["inventory"]["medkit"] = 4;
  records.save("player", there.id, earned);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(sign_in(visitor["refresh_token"]).id, account.id);
    const Answer profile = account.get("/v1/profile");
    EXPECT_EQ(profile["brox_points"], 5700) << "what every guest begins with stays behind";
    EXPECT_EQ(profile["inventory"]["medkit"], 4);
  }
  EXPECT_EQ(account.post("/v1/profile/loadout", {{"rifle", "r_m4"}}).status, 200);
  EXPECT_TRUE(records.all("room").empty()) << "nobody waits for the guest";
  const Answer room = account.post("/v1/rooms", {{"bot_fill", true}});
  const Caller blocked{backend, pest["access_token"], pest["player_id"]};
  EXPECT_EQ(blocked.post("/v1/rooms/join", {{"join_code", room["join_code"]}}).status, 403);

  const Answer other = guest();
  Json signed_in = records.find("player", other["player_id"].get<std::string>());
  signed_in["email"] = "other@example.com";
  signed_in["profile"]["gold"] = 900;
  records.save("player", other["player_id"].get<std::string>(), signed_in);
  sign_in(other["refresh_token"]);
  EXPECT_EQ(records.find("player", other["player_id"].get<std::string>())["profile"]["gold"], 900)
      << "an account with an address of its own keeps what it has";
}

TEST_F(BackendTest, AGuestsBetterSkinsAndOpenOrdersComeToHisAccount) {
  const LogCapture log;
  const auto sign_in = [&](const Json& guest_token) {
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    Json body{{"email", "ace@example.com"}, {"code", parse_json(log.diagnostics().back()).value()["code"]}};
    if (!guest_token.is_null()) body["guest_refresh_token"] = guest_token;
    const Answer session = nobody.post("/v1/auth/email/verify", body);
    return Caller{backend, session["access_token"], session["player_id"]};
  };
  sign_in(nullptr);
  const Answer visitor = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  const Caller guest{backend, visitor["access_token"], visitor["player_id"]};
  const auto skins = content().cosmetics.of_kind("weapon_skin");
  const std::string skin = (*std::ranges::min_element(skins, {}, &CatalogItem::price_gold))->id;
  guest.post("/v1/store/buy", {{"item_id", skin}, {"currency", "gold"}, {"quantity", 1}});
  guest.post("/v1/profile/cosmetics/upgrade", {{"item_id", skin}, {"currency", "cash"}});
  const auto& items = content().cosmetics.items();
  const auto for_money =
      std::ranges::find_if(items, [](const CatalogItem& item) { return item.price_cents > 0; });
  const std::string page =
      guest.post("/v1/store/whop/checkout", {{"item_id", for_money->id}})["checkout_url"];

  const Caller account = sign_in(visitor["refresh_token"]);
  EXPECT_EQ(pay(page.substr(page.rfind('/') + 1), "paid"), 200);
  const Json cosmetics = account.get("/v1/profile")["cosmetics"];
  EXPECT_EQ(cosmetics["skins"], Json::array({{{"item_id", skin}, {"tier", 2}}}));
  EXPECT_EQ(cosmetics["owned"], Json::array({skin, for_money->id}));
}

TEST_F(BackendTest, AMailedCodeCannotBeGuessed) {
  const LogCapture log;
  for (const int wrong_tries : {4, 5}) {
    SCOPED_TRACE(wrong_tries);
    nobody.post("/v1/auth/email/start", {{"email", "ace@example.com"}});
    const std::string right = parse_json(log.diagnostics().back()).value()["code"];
    const auto status = [&](const std::string& code) {
      return nobody.post("/v1/auth/email/verify", {{"email", "ace@example.com"}, {"code", code}}).status;
    };
    for (int i = 0; i < wrong_tries; ++i) EXPECT_EQ(status("0"), 400);
    EXPECT_EQ(status(right), wrong_tries < 5 ? 200 : 400);
  }
  const auto ask = [&](const char* email) { return nobody.post("/v1/auth/email/start", {{"email", email}}); };
  for (int i = 0; i < 3; ++i) EXPECT_EQ(ask("ace@example.com").status, 200);
  EXPECT_EQ(ask("Ace@example.com")["code"], "too_many_codes") << "each brings five more tries";
  EXPECT_EQ(ask("ben@example.com").status, 200);
  clock.advance_ms(3600 * 1000);
  EXPECT_EQ(ask("ace@example.com").status, 200);
}

TEST_F(BackendTest, AnAccountEndsOnlyWhenConfirmed) {
  const Answer session = nobody.post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
  const Caller caller{backend, session["access_token"], session["player_id"]};
  EXPECT_EQ(caller.ask("DELETE", "/v1/account", {{"confirm", true}, {"confirmation_token", "x"}}).status,
            403);
  const Answer confirmation = caller.post("/v1/account/confirmation",
                                          {{"confirm", true}, {"refresh_token", session["refresh_token"]}});
  const Json body{{"confirm", true}, {"confirmation_token", confirmation["confirmation_token"]}};
  give_address(caller);
  const std::string order = caller.post("/v1/store/zinq/checkout", {{"pack_id", "gold_100"}})["order_id"];
  EXPECT_EQ(caller.ask("DELETE", "/v1/account", body).status, 200);
  EXPECT_EQ(caller.get("/v1/profile").status, 401);
  EXPECT_EQ(pay(order, "credited"), 404) << "nobody is there to get it";
}

}  // namespace
}  // namespace zrv
