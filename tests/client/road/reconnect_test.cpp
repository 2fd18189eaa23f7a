#include "client/link/reconnect_coordinator.h"

#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

struct Reconnect : OnlineTest {
  Reconnect() {
    EXPECT_TRUE(finish(player->flow.queue("beta", "Touch")));
    clock.advance_ms(SEARCH_MS);
    register_server("one");
    EXPECT_TRUE(finish(player->flow.poll_allocation()));
    window.begin(player->flow.allocation->match_id, clock.ms());
  }
  Task<bool> resume() { return window.resume(player->flow, clock.ms()); }

  Device device;
  std::unique_ptr<Online> player = arrive(device);
  ZrvReconnectCoordinator window{clock};
};

TEST_F(Reconnect, ThreeAttemptsInThirtySeconds) {
  const std::int64_t start = clock.ms();
  EXPECT_EQ(window.remaining_seconds(start + 999), 30);
  EXPECT_EQ(window.remaining_seconds(start + 30000), 0);
  EXPECT_FALSE(window.can_attempt(start + 30000));
  const std::string path = "/v1/matches/" + player->flow.allocation->match_id + "/admission";
  std::string last_key = key_of_last(path);
  for (int i = 0; i < 3; ++i) {
    window.begin(player->flow.allocation->match_id, clock.ms());  // the connection failed once more
    EXPECT_TRUE(finish(resume()));
    EXPECT_NE(std::exchange(last_key, key_of_last(path)), key_of_last(path)) << "each needs a new ticket";
  }
  EXPECT_FALSE(window.can_attempt(clock.ms()));
  EXPECT_FALSE(finish(resume()));
  window.confirmed();
  window.begin(player->flow.allocation->match_id, clock.ms());
  EXPECT_TRUE(window.can_attempt(clock.ms())) << "the player was back in between";
}

TEST_F(Reconnect, AnAttemptCountsOnlyInItsWindow) {
  Task<bool> given_up = resume();
  EXPECT_FALSE(window.can_attempt(clock.ms())) << "one at a time";
  window.cancel();
  EXPECT_FALSE(finish(std::move(given_up)));

  window.begin(player->flow.allocation->match_id, clock.ms());
  Task<bool> late = resume();
  clock.advance_ms(30000);
  EXPECT_FALSE(finish(std::move(late)));

  window.begin(make_uuid(), clock.ms());
  EXPECT_FALSE(finish(resume())) << "another match";
  EXPECT_TRUE(window.can_attempt(clock.ms()));
}

TEST_F(Reconnect, ASeatThatIsGoneClosesTheWindow) {
  spoiled.push_back({"/v1/matches/" + player->flow.allocation->match_id + "/admission", {403, "{}"}});
  EXPECT_FALSE(finish(resume()));
  EXPECT_FALSE(window.open());
  EXPECT_TRUE(finish(player->flow.resume()));
  EXPECT_EQ(player->flow.screen, OnlineScreen::Home);
}

TEST_F(Reconnect, WhoComesTooLateReadsThatHisSeatIsGone) {
  caller(SERVER_TOKEN)
      .post("/internal/matches/" + player->flow.allocation->match_id + "/seats/expire",
            {{"player_id", player->flow.session_player_id()}});
  EXPECT_FALSE(finish(player->flow.resume()));
  EXPECT_EQ(player->flow.recovery_reason, "reconnect_expired");
}

TEST_F(Reconnect, AnAttemptEndsWithTheScreenThatAsked) {
  {
    Task<bool> closed = resume();
  }
  EXPECT_TRUE(run_until([&] { return !player->flow.busy; }));
  EXPECT_TRUE(finish(resume()));
}

}  // namespace
}  // namespace zrv
