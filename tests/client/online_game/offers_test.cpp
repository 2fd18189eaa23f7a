// What a player does between two matches, with the phone of debug builds.
#include <regex>

#include "tests/client/online_game/windows.h"

namespace zrv {
namespace {

struct BetweenMatches : Windows {
  BetweenMatches() {
    backend.options.ad_network_key = "key";
    write_file(folder / "ads.key", backend.options.ad_network_key);
    Json config = parse_json(*read_file(folder / "client.json")).value();
    config["test_only"] = config["test_ads_eligible_audience"] = true;
    config["test_ads_key_path"] = (folder / "ads.key").string();
    write_file(folder / "client.json", to_text(config));
    start(pooled());
  }

  void play_match(PlayedGame& game) {
    ASSERT_TRUE(until([&] { return game.app.match(); }));
    play_to_the_end();
    ASSERT_TRUE(shows(game, "RESULTS"));
  }
  int credits(PlayedGame& game) {
    std::smatch found;
    const std::string totals = text(game, "Totals");
    return std::regex_search(totals, found, std::regex("([0-9]+) cosmetic")) ? std::stoi(found[1]) : -1;
  }
  bool shown(PlayedGame& game, const char* control) {
    return game.app.display().ui().find<Control>(control) != nullptr;
  }
};

TEST_F(BetweenMatches, CreditsForAnAdvertisementAndAPictureForFriends) {
  PlayedGame& ada = open("ada");
  press(ada, "Action_Play online");
  press(ada, "Action_Allow ads");
  press(ada, "Action_Find public match");
  play_match(ada);
  ASSERT_TRUE(until([&] { return credits(ada) > 0; }));
  const int before = credits(ada);

  press(ada, "results_reward");
  ASSERT_TRUE(until([&] { return shown(ada, "TestAd"); }));
  run(6.0);
  press(ada, "Action_Close");
  EXPECT_TRUE(until([&] { return credits(ada) == before + 100; })) << credits(ada);

  press(ada, "results_share");
  ASSERT_TRUE(until([&] { return shown(ada, "TestShareSheet"); }));
  press(ada, "Action_Back to the game");
  EXPECT_FALSE(shown(ada, "TestShareSheet"));
  EXPECT_TRUE(ada.app.display().ui().find<Control>("results_share")->has_focus());
  press(ada, "Action_Next match");
  EXPECT_TRUE(shows(ada, "QUEUE"));
}

}  // namespace
}  // namespace zrv
