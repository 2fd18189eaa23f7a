#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

using enum OnlineScreen;

struct Boot : OnlineTest {
  Device device;
};

TEST_F(Boot, AGuestComesBackAsTheSamePlayer) {
  auto first = arrive(device);
  EXPECT_EQ(first->flow.screen, Home);
  EXPECT_TRUE(first->flow.identity_persisted);
  EXPECT_FALSE(first->flow.signed_in());
  const std::string player = first->flow.session_player_id();
  first.reset();
  auto second = arrive(device);
  EXPECT_EQ(second->flow.session_player_id(), player);
  EXPECT_EQ(second->flow.profile->player_id, player);
  EXPECT_EQ(count("/v1/auth/guest"), 1);
}

TEST_F(Boot, AnInterruptedSignUpMakesOneAccount) {
  for (int i = 0; i < 3; ++i) spoiled.push_back({"/v1/auth/guest", {503, "{}"}});
  auto player = start(device);
  EXPECT_FALSE(finish(player->flow.boot(make_uuid())));
  EXPECT_EQ(player->flow.recovery_reason, "unavailable");
  EXPECT_TRUE(player->flow.boot_failed);
  player = arrive(device);
  EXPECT_EQ(records.all("player").size(), 1u);
}

TEST_F(Boot, StopsWithItsReason) {
  auto player = start(device);
  backend.options.maintenance = true;
  EXPECT_FALSE(finish(player->flow.boot(make_uuid())));
  EXPECT_EQ(player->flow.recovery_reason, "unavailable");
  backend.options.maintenance = false;

  const Json config{{"schema_version", 1},
                    {"maintenance", false},
                    {"minimum_protocol", 2},
                    {"maximum_protocol", 3},
                    {"disabled_features", Json::array()},
                    {"allowed_placements", Json::array()},
                    {"content_hash", std::string(64, 'a')}};
  spoiled.push_back({"/v1/config", {200, to_text(config)}});
  EXPECT_FALSE(finish(player->flow.boot(make_uuid())));
  EXPECT_EQ(player->flow.recovery_reason, "version_mismatch");

  Online homeless({loop, contracts(), content(), device.files, nullptr, {.debug = true}, {}});
  homeless.api.configure(player->api.base_url());
  EXPECT_FALSE(finish(homeless.flow.boot(make_uuid())));
  EXPECT_EQ(homeless.flow.recovery_reason, "secure_storage_unavailable");
  EXPECT_EQ(count("/v1/auth/guest"), 0);
}

TEST_F(Boot, TimesOutAndIgnoresWhatComesLate) {
  auto player = start(device);
  Task<bool> first = player->flow.boot(make_uuid());
  Task<bool> second = player->flow.boot(make_uuid());
  EXPECT_FALSE(second.done()) << "it shares the running one";
  clock.advance_ms(20000);
  loop.turn();
  EXPECT_EQ(player->flow.recovery_reason, "boot_timeout");
  EXPECT_FALSE(finish(std::move(first)) || finish(std::move(second)));
  for (int i = 0; i < 20; ++i) turn();
  EXPECT_EQ(player->flow.screen, Recovery);
  EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
  EXPECT_EQ(player->flow.screen, Home);
}

TEST_F(Boot, ReturnsToWhereThePlayerWas) {
  auto player = arrive(device);
  EXPECT_TRUE(finish(player->flow.create_room(true)));
  player = arrive(device);
  EXPECT_EQ(player->flow.screen, OnlineScreen::Room);
  EXPECT_TRUE(finish(player->flow.leave_room()));

  EXPECT_TRUE(finish(player->flow.queue("beta", "Touch")));
  player = arrive(device);
  EXPECT_EQ(player->flow.recovery_reason, "resume_search_available");
  EXPECT_FALSE(finish(player->flow.queue("beta", "Touch")));
  EXPECT_TRUE(finish(player->flow.resume_pending()));
  EXPECT_EQ(player->flow.screen, Queue);

  clock.advance_ms(SEARCH_MS);
  register_server("one");
  EXPECT_TRUE(finish(player->flow.poll_allocation()));
  EXPECT_EQ(player->flow.screen, Connecting);
  player = arrive(device);
  EXPECT_EQ(player->flow.recovery_reason, "resume_match_available");
  play("one");
  player = arrive(device);
  EXPECT_EQ(player->flow.screen, Results);
  EXPECT_TRUE(player->flow.result_confirmed());
}

TEST_F(Boot, AShopSignsInAndLeavesThePlaceToOnlinePlay) {
  auto player = arrive(device);
  EXPECT_TRUE(finish(player->flow.create_room(true)));
  const std::string room = player->flow.room->room_id;
  player = start(device);
  EXPECT_TRUE(finish(player->player->ensure_connected()));
  EXPECT_TRUE(player->flow.profile && !player->flow.room) << "nobody has asked for the room yet";
  EXPECT_TRUE(finish(player->store.load_store()).ok);
  player->flow.suspend();
  EXPECT_TRUE(finish(player->flow.resume()));
  EXPECT_EQ(player->flow.screen, OnlineScreen::Room);
  EXPECT_TRUE(player->flow.room && player->flow.room->room_id == room);

  // Online play opens while the shop still signs in.
  player = start(device);
  Task<bool> shop = player->player->ensure_connected();
  EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
  EXPECT_TRUE(finish(std::move(shop)));
  EXPECT_EQ(player->flow.screen, OnlineScreen::Room);
}

TEST_F(Boot, ARoomThatIsGoneIsNoFailure) {
  auto player = arrive(device);
  EXPECT_TRUE(finish(player->flow.create_room(true)));
  records.remove("room", player->flow.room->room_id);
  player = arrive(device);
  EXPECT_EQ(player->flow.screen, Home);
}

// The program didn't end in between, so it still knows the search itself.
TEST_F(Boot, ASearchThatIsGoneIsForgotten) {
  auto player = arrive(device);
  finish(player->flow.queue("beta", "Touch"));
  deaf = true;
  finish(player->flow.cancel_queue());
  deaf = false;
  player->flow.retire_match_view();
  spoiled.push_back({"/v1/allocations/" + player->flow.allocation->allocation_id, {404, "{}"}});
  EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
  EXPECT_EQ(player->flow.screen, Home);
  EXPECT_TRUE(finish(player->flow.queue("beta", "Touch")));
}

TEST_F(Boot, ACancellationGoesOnAfterARestart) {
  auto player = arrive(device);
  finish(player->flow.queue("beta", "Touch"));
  deaf = true;
  finish(player->flow.cancel_queue());
  deaf = false;
  player = arrive(device);
  EXPECT_EQ(player->flow.recovery_reason, "cancellation_pending");
  EXPECT_GE(player->flow.cancel_started_ms, 0) << "the shell tries again for a while";
  EXPECT_TRUE(finish(player->flow.cancel_queue()));
  EXPECT_EQ(player->flow.screen, Home);
}

TEST_F(Boot, ARevokedSessionEndsHereToo) {
  auto player = arrive(device);
  records.remove("access", player->api.access_token());
  records.remove("refresh", player->api.refresh_token());
  EXPECT_FALSE(finish(player->flow.load_profile()));
  EXPECT_EQ(player->flow.recovery_reason, "unauthenticated");
  EXPECT_FALSE(player->flow.session);
  EXPECT_EQ(device.storage.text, "");
  EXPECT_TRUE(finish(player->flow.boot(make_uuid()))) << "as a new guest";
}

TEST_F(Boot, ASessionStaysWithItsBackend) {
  auto player = arrive(device);
  const std::string guest = player->flow.session_player_id();
  finish(player->flow.create_room(true));
  EXPECT_TRUE(player->api.configure("http://localhost:" + address().substr(address().rfind(':') + 1)));
  EXPECT_FALSE(player->flow.session);
  EXPECT_TRUE(finish(player->flow.boot(make_uuid())));
  EXPECT_NE(player->flow.session_player_id(), guest);
  EXPECT_EQ(player->flow.screen, Home) << "the room is the other player's";
}

TEST_F(Boot, ARefreshKeyIsStoredBeforeItIsUsed) {
  auto player = arrive(device);
  clock.advance_ms(3600 * 1000);
  spoiled.push_back({"/v1/auth/refresh", {503, "{}"}});
  EXPECT_FALSE(finish(player->flow.load_profile()));
  const std::string key = key_of_last("/v1/auth/refresh");
  player = arrive(device);
  EXPECT_EQ(key_of_last("/v1/auth/refresh"), key) << "the lost answer comes again";
  EXPECT_EQ(player->flow.screen, Home);
}

}  // namespace
}  // namespace zrv
