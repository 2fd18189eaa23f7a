#include "client/player/player_activity.h"

#include "tests/client/player/online_fixture.h"

namespace zrv {
namespace {

struct Label : ActivityLabel {
  bool visible() const override { return on_screen; }
  void show(const std::optional<ActivityDisplay>& display) override { text = display ? display->label : ""; }
  bool on_screen = true;
  std::string text;
};

struct PlayerActivity : OnlineTest {
  PlayerActivity() {
    activity.state_provider = [this] { return state; };
    activity.mode_provider = [] { return "tdm"; };
  }
  void wait(int seconds) {
    for (int i = 0; i < 10 * seconds; ++i) turn(100);
  }
  std::vector<std::string> beats() const {
    std::vector<std::string> bodies;
    for (const HttpCall& call : calls) {
      if (call.path == "/v1/presence/heartbeat") bodies.push_back(call.body);
    }
    return bodies;
  }

  Device device;
  std::unique_ptr<Online> player = arrive(device);
  std::string state;
  ZrvPlayerActivity activity{loop, player->api, 1};
};

TEST_F(PlayerActivity, TellsChangesWithADistance) {
  wait(2);
  EXPECT_TRUE(beats().empty());
  state = "menu";
  wait(2);
  state = "queue";
  wait(1);
  EXPECT_EQ(beats().size(), 1u);
  wait(2);
  EXPECT_EQ(beats(), (std::vector<std::string>{R"({"state":"menu"})", R"({"state":"queue","mode":"tdm"})"}));
  wait(32);
  EXPECT_EQ(beats().size(), 3u) << "the backend wants one every 30 seconds";
  state = "asleep";
  wait(5);
  EXPECT_EQ(count("/v1/presence/leave"), 1);
  EXPECT_EQ(beats().size(), 3u);
}

TEST_F(PlayerActivity, ShowsHowManyPlayWhileSomebodyLooks) {
  Label label;
  activity.bind_label(label);
  wait(1);
  EXPECT_EQ(label.text, "1 player online") << "himself, before he has said so";
  state = "menu";
  label.on_screen = false;
  wait(35);
  EXPECT_EQ(count("/v1/public/stats"), 1);
  label.on_screen = true;
  spoiled.push_back({"/v1/public/stats", {200, R"({"display":{"label":" ","headline_metric":"x"}})"}});
  wait(2);
  EXPECT_EQ(count("/v1/public/stats"), 2);
  EXPECT_EQ(label.text, "1 player online");

  {
    Label closed;
    activity.bind_label(closed);
  }
  wait(35);
  EXPECT_EQ(count("/v1/public/stats"), 3);
}

TEST_F(PlayerActivity, AnUnreasonableWishIsReplaced) {
  const auto interval = [&](Json seconds) {
    return activity.next_interval({.ok = true, .body = {{"next_heartbeat_s", std::move(seconds)}}});
  };
  EXPECT_EQ(interval(1), 1.0);
  EXPECT_EQ(interval(600), 600.0);
  for (const Json& wish : {Json(0.5), Json(601), Json("5"), Json()}) {
    EXPECT_GE(interval(wish), 30.0);
    EXPECT_LE(interval(wish), 60.0);
  }
}

}  // namespace
}  // namespace zrv
