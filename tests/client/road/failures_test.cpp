// A backend that is away, broken or forgetful, at each step of the way into a match.
#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

using enum OnlineScreen;

struct Failures : OnlineTest {
  // How far the player gets before it happens.
  enum Step { boots, searches, waits, connects };

  std::unique_ptr<Online> bring_to(Step step) {
    auto player = step == boots ? start(device) : arrive(device);
    if (step > searches) finish(player->flow.queue("beta", "Touch"));
    if (step > waits) {
      clock.advance_ms(SEARCH_MS);
      register_server(make_uuid());
    }
    return player;
  }
  bool go_on(Online& player, Step step) {
    if (step == boots) return finish(player.flow.boot(make_uuid()));
    return finish(step == searches ? player.flow.queue("beta", "Touch") : player.flow.poll_allocation());
  }
  // As the menu does it.
  bool retry(Online& player) {
    const bool boot = !player.flow.session || player.flow.boot_failed;
    return finish(boot ? player.flow.boot(make_uuid()) : player.flow.resume());
  }

  Device device;
};

TEST_F(Failures, AreToldAndLeaveAWayOn) {
  const struct {
    const char* name;
    HttpAnswer answer;
    bool gone, old_version;
  } failures[] = {{"away", {0, ""}, false, false},
                  {"page of a proxy", {502, "<html>"}, false, false},
                  {"nonsense", {200, "[]"}, false, true},
                  {"forgotten", {404, R"({"code":"not_found"})"}, true, false}};
  const struct {
    const char* path;
    Step step;
    OnlineScreen shown, after_retry, after_retry_when_gone;
  } steps[] = {{"/v1/config", boots, Recovery, Home, Home},
               {"/v1/auth/guest", boots, Recovery, Home, Home},
               {"/v1/profile", boots, Recovery, Home, Home},
               {"/v1/queue", searches, Home, Home, Home},
               {"/v1/allocations", waits, Recovery, Queue, Home},
               {"/v1/matches", connects, Recovery, Connecting, Home}};
  for (const auto& failure : failures) {
    for (const auto& step : steps) {
      SCOPED_TRACE(std::string(failure.name) + " at " + step.path);
      device.storage.clear_session();
      const auto player = bring_to(step.step);
      const ZrvAppCoordinator& flow = player->flow;
      broken = step.path;
      answer_of_broken = failure.answer;
      EXPECT_FALSE(go_on(*player, step.step));
      EXPECT_EQ(flow.screen, step.shown);
      EXPECT_NE(flow.error_code, "");
      EXPECT_EQ(flow.error_code == "invalid_response", failure.old_version) << "he is told to update";
      EXPECT_FALSE(flow.busy);
      broken.clear();
      EXPECT_TRUE(retry(*player));
      EXPECT_EQ(flow.screen, failure.gone ? step.after_retry_when_gone : step.after_retry);
      EXPECT_EQ(flow.error_code, "");
    }
  }
}

TEST_F(Failures, OfTheLineAreOverWithTheNextSuccess) {
  const auto player = bring_to(searches);
  finish(player->flow.create_room(true));
  const std::function<Task<bool>()> attempts[] = {[&] { return player->flow.refresh_room(); },
                                                  [&] { return player->flow.ready(Team::red, true); }};
  for (const auto& attempt : attempts) {
    deaf = true;
    EXPECT_FALSE(finish(attempt()));
    EXPECT_EQ(player->flow.error_code, "unavailable");
    deaf = false;
    int drawn = 0;
    const Connection changed = player->flow.changed.connect([&] { ++drawn; });
    EXPECT_TRUE(finish(player->flow.refresh_room()));
    EXPECT_EQ(player->flow.error_code, "");
    EXPECT_EQ(drawn, 1);
  }
  player->flow.error_code = "conflict";
  EXPECT_TRUE(finish(player->flow.refresh_room()));
  EXPECT_EQ(player->flow.error_code, "conflict") << "a refusal stays to be read";
}

}  // namespace
}  // namespace zrv
