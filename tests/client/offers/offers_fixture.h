// A player with all that the game offers between two matches, the real backend, and an ad network and a phone
// that do what the test says.
#pragma once

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "client/device/platform.h"
#include "client/offers/debug_ads.h"
#include "client/offers/optional_flows.h"
#include "net/client_config.h"
#include "tests/client/player/online_fixture.h"
#include "tests/client/services.h"

namespace zrv {

// A phone's system that says what the test wants, also during the call.
struct SharingPhone : ZrvPlatform {
  bool has_native_method(std::string_view name) const override { return name != missing; }
  void share_png(const std::string& base64, const std::string& text) override {
    picture = base64;
    take(text);
  }
  void share_invite(const std::string& code) override { take(code); }
  void take(const std::string& text) {
    texts.push_back(text);
    for (const char* word : says) word ? share_outcome.emit(word) : platform_resumed.emit();
  }

  std::string missing;
  std::vector<const char*> says;  // null: the game is back
  std::string picture;
  std::vector<std::string> texts;
};

struct OffersTest : OnlineTest {
  // The program, from its start to its end, which may come at any moment.
  struct Game {
    Game(OffersTest& test, Device& device)
        : online(test.arrive(device)),
          ads(device.files, test.clock),
          flows(test.around(device, &phone),
                {.player = online->flow, .ads = &ads, .measurement_choice = [this] { return measured; }}) {
      hears.push_back(test.loop.frame.connect([this, &test](double) {
        for (const std::string& custom_data : ads.waiting())
          if (!test.network_down && test.tell_watched(custom_data) == 200) ads.forget(custom_data);
        flows.tick();
      }));
      hears.push_back(flows.interaction_lock_changed.connect([this](bool held) { locked = held; }));
      flows.configure({.test_only = true, .test_ads_eligible_audience = true});
      ads.answer(true);
    }
    RewardView view() const { return flows.rewards().view(); }

    std::unique_ptr<Online> online;
    DebugAds ads;
    SharingPhone phone;
    bool measured = false;
    ZrvOptionalFlows flows;
    bool locked = false;
    std::vector<Connection> hears;
    Tasks tasks;
  };

  // The program on one device.
  Services around(Device& device, ZrvPlatform* platform) {
    program.features = features;
    Services services = program.with(loop, device.files);
    services.platform = platform;
    return services;
  }
  std::unique_ptr<Game> begin(Device& device) { return std::make_unique<Game>(*this, device); }

  // He plays a match to its end.
  OnlineResult play_match(const Game& game) { return play_match(*game.online); }
  OnlineResult play_match(const Online& online) {
    const Caller human{backend, online.api.access_token(), online.flow.session_player_id()};
    human.post("/v1/queue",
               {{"region", "local"}, {"input_type", "Touch"}, {"mode", "turf"}, {"map", "block"}});
    clock.advance_ms(SEARCH_MS);
    const std::string server = make_uuid();
    register_server(server);
    const Answer assignment = caller(SERVER_TOKEN).get("/internal/servers/" + server + "/assignment");
    LocalBackend::play(server);
    const std::string match = assignment["match_id"];
    return read_result(human.get("/v1/matches/" + match + "/result").body);
  }
  std::int64_t credits(const Game& game) { return profile_of(*game.online)["cosmetic_credits"]; }

  TestServices program;
  bool network_down = false;  // that of the advertisements
};

}  // namespace zrv
