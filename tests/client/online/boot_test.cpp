#include "tests/client/online/online_fixture.h"

namespace zrv {
namespace {

using enum OnlineScreen;

struct Boot : OnlineTest {
  Device device;
};

TEST_F(Boot, AGuestComesBackAsTheSamePlayer) {
  auto first = arrive(device);
  EXPECT_EQ(first->screen, Home);
  EXPECT_TRUE(first->identity_persisted);
  EXPECT_FALSE(first->signed_in());
  const std::string player = first->player_id();
  first.reset();
  auto second = arrive(device);
  EXPECT_EQ(second->player_id(), player);
  EXPECT_EQ(second->profile->player_id, player);
  EXPECT_EQ(count("/v1/auth/guest"), 1);
}

TEST_F(Boot, AnInterruptedSignUpMakesOneAccount) {
  for (int i = 0; i < 3; ++i) spoiled.push_back({"/v1/auth/guest", {503, "{}"}});
  auto flow = start(device);
  EXPECT_FALSE(finish(flow->boot(make_uuid())));
  EXPECT_EQ(flow->recovery_reason, "unavailable");
  EXPECT_TRUE(flow->boot_failed);
  flow = arrive(device);
  EXPECT_EQ(records.all("player").size(), 1u);
}

TEST_F(Boot, StopsWithItsReason) {
  auto flow = start(device);
  backend.options.maintenance = true;
  EXPECT_FALSE(finish(flow->boot(make_uuid())));
  EXPECT_EQ(flow->recovery_reason, "unavailable");
  backend.options.maintenance = false;

  const Json config{{"schema_version", 1},
                    {"maintenance", false},
                    {"minimum_protocol", 2},
                    {"maximum_protocol", 3},
                    {"disabled_features", Json::array()},
                    {"allowed_placements", Json::array()},
                    {"content_hash", std::string(64, 'a')}};
  spoiled.push_back({"/v1/config", {200, to_text(config)}});
  EXPECT_FALSE(finish(flow->boot(make_uuid())));
  EXPECT_EQ(flow->recovery_reason, "version_mismatch");

  ZrvAppCoordinator homeless({loop, contracts(), content(), device.files, nullptr, {.debug = true}, {}});
  homeless.api.configure(flow->api.base_url());
  EXPECT_FALSE(finish(homeless.boot(make_uuid())));
  EXPECT_EQ(homeless.recovery_reason, "secure_storage_unavailable");
  EXPECT_EQ(count("/v1/auth/guest"), 0);
}

TEST_F(Boot, TimesOutAndIgnoresWhatComesLate) {
  auto flow = start(device);
  Task<bool> first = flow->boot(make_uuid());
  Task<bool> second = flow->boot(make_uuid());
  EXPECT_FALSE(second.done()) << "it shares the running one";
  clock.advance_ms(20000);
  loop.turn();
  EXPECT_EQ(flow->recovery_reason, "boot_timeout");
  EXPECT_FALSE(finish(std::move(first)) || finish(std::move(second)));
  for (int i = 0; i < 20; ++i) turn();
  EXPECT_EQ(flow->screen, Recovery);
  EXPECT_TRUE(finish(flow->boot(make_uuid())));
  EXPECT_EQ(flow->screen, Home);
}

TEST_F(Boot, ReturnsToWhereThePlayerWas) {
  auto flow = arrive(device);
  EXPECT_TRUE(finish(flow->create_room(true)));
  flow = arrive(device);
  EXPECT_EQ(flow->screen, OnlineScreen::Room);
  EXPECT_TRUE(finish(flow->leave_room()));

  EXPECT_TRUE(finish(flow->queue("beta", "Touch")));
  flow = arrive(device);
  EXPECT_EQ(flow->recovery_reason, "resume_search_available");
  EXPECT_FALSE(finish(flow->queue("beta", "Touch")));
  EXPECT_TRUE(finish(flow->resume_pending()));
  EXPECT_EQ(flow->screen, Queue);

  clock.advance_ms(5000);
  register_server("one");
  EXPECT_TRUE(finish(flow->poll_allocation()));
  EXPECT_EQ(flow->screen, Connecting);
  flow = arrive(device);
  EXPECT_EQ(flow->recovery_reason, "resume_match_available");
  play("one");
  flow = arrive(device);
  EXPECT_EQ(flow->screen, Results);
  EXPECT_EQ(flow->result["confirmed"], true);
}

TEST_F(Boot, ARoomThatIsGoneIsNoFailure) {
  auto flow = arrive(device);
  EXPECT_TRUE(finish(flow->create_room(true)));
  records.remove("room", flow->room->room_id);
  flow = arrive(device);
  EXPECT_EQ(flow->screen, Home);
}

// The program didn't end in between, so it still knows the search itself.
TEST_F(Boot, ASearchThatIsGoneIsForgotten) {
  auto flow = arrive(device);
  finish(flow->queue("beta", "Touch"));
  deaf = true;
  finish(flow->cancel_queue());
  deaf = false;
  flow->retire_match_view();
  spoiled.push_back({"/v1/allocations/" + flow->allocation->allocation_id, {404, "{}"}});
  EXPECT_TRUE(finish(flow->boot(make_uuid())));
  EXPECT_EQ(flow->screen, Home);
  EXPECT_TRUE(finish(flow->queue("beta", "Touch")));
}

TEST_F(Boot, ARevokedSessionEndsHereToo) {
  auto flow = arrive(device);
  records.remove("access", flow->api.access_token());
  records.remove("refresh", flow->api.refresh_token());
  EXPECT_FALSE(finish(flow->load_profile()));
  EXPECT_EQ(flow->recovery_reason, "unauthenticated");
  EXPECT_TRUE(flow->session.is_null());
  EXPECT_EQ(device.storage.text, "");
  EXPECT_TRUE(finish(flow->boot(make_uuid()))) << "as a new guest";
}

TEST_F(Boot, ASessionStaysWithItsBackend) {
  auto flow = arrive(device);
  const std::string player = flow->player_id();
  finish(flow->create_room(true));
  EXPECT_TRUE(flow->api.configure("http://localhost:" + address().substr(address().rfind(':') + 1)));
  EXPECT_TRUE(flow->session.is_null());
  EXPECT_TRUE(finish(flow->boot(make_uuid())));
  EXPECT_NE(flow->player_id(), player);
  EXPECT_EQ(flow->screen, Home) << "the room is the other player's";
}

TEST_F(Boot, ARefreshKeyIsStoredBeforeItIsUsed) {
  auto flow = arrive(device);
  clock.advance_ms(3600 * 1000);
  spoiled.push_back({"/v1/auth/refresh", {503, "{}"}});
  EXPECT_FALSE(finish(flow->load_profile()));
  const std::string key = key_of_last("/v1/auth/refresh");
  flow = arrive(device);
  EXPECT_EQ(key_of_last("/v1/auth/refresh"), key) << "the lost answer comes again";
  EXPECT_EQ(flow->screen, Home);
}

}  // namespace
}  // namespace zrv
