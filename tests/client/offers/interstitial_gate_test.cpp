/*
 * Counts finished matches and checks when the gate loads and shows an advertisement between two of
 * them. match_finished() raises a count that is kept on disk, between_matches() shows the
 * advertisement if one is due and permitted, and CountedAds records what was asked of the network.
 */
#include "client/offers/interstitial_gate.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "client/offers/ads.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

struct CountedAds : ZrvAds {
  bool has_native_method(std::string_view) const override { return true; }
  void preload_interstitial() override { ++loads; }
  void show_interstitial() override { ++shows; }
  int loads = 0;
  int shows = 0;
};

struct InterstitialGate : testing::Test {
  ZrvInterstitialGate start() {
    // The gate asks through the lambda each time, so a test can change allowed later.
    return {files, clock, &ads, [this] { return allowed; }};
  }
  void play(ZrvInterstitialGate& gate, int matches) {
    for (int i = 0; i < matches; ++i) gate.match_finished(std::to_string(++played));
  }

  TemporaryFolder folder;
  Files files{folder.path()};
  ManualClock clock;
  CountedAds ads;
  bool allowed = true;
  int played = 0;
};

TEST_F(InterstitialGate, ShowsOneAfterEveryThirdMatch) {
  ZrvInterstitialGate gate = start();
  play(gate, 2);
  // A match id that was already counted doesn't count again, so only the next new match makes it
  // three.
  gate.match_finished("2");  // the results are drawn again
  EXPECT_FALSE(gate.between_matches(false));
  EXPECT_EQ(ads.loads, 0);
  play(gate, 2);
  EXPECT_EQ(ads.loads, 1);
  EXPECT_FALSE(gate.between_matches(true));
  EXPECT_TRUE(gate.between_matches(false));
  EXPECT_EQ(ads.shows, 1);

  play(gate, 3);
  EXPECT_FALSE(gate.between_matches(false)) << "the last one is still shown";
  ads.interstitial.emit("Closed");
  EXPECT_TRUE(gate.between_matches(false));
  play(gate, 3);
  // Just over two minutes after showing, the gate no longer waits for "Closed"; otherwise a lost
  // signal would block all later ones.
  clock.advance_ms(120001);  // the network never said that it was over
  EXPECT_TRUE(gate.between_matches(false));
}

TEST_F(InterstitialGate, WaitsForPermissionAndThroughRestarts) {
  allowed = false;
  {
    ZrvInterstitialGate gate = start();
    play(gate, 3);
    EXPECT_FALSE(gate.between_matches(false));
  }
  allowed = true;
  ZrvInterstitialGate gate = start();
  EXPECT_TRUE(gate.due());
  // A new gate finds the count on disk but doesn't load at once; the next finished match does
  // that.
  EXPECT_EQ(ads.loads, 0);
  play(gate, 1);
  EXPECT_EQ(ads.loads, 1);
  EXPECT_TRUE(gate.between_matches(false));
  EXPECT_FALSE(start().due());
}

TEST_F(InterstitialGate, ReadsAnyCount) {
  // With a count of 7 one is due at once. A negative count or a text is no head start: after two
  // more matches the three aren't reached.
  for (const auto& [stored, due] : {std::pair{"7", true}, {"-2", false}, {"\"x\"", false}}) {
    files.write("zrv-interstitial.cfg", std::string("[interstitial]\nmatches_since=") + stored + "\n");
    ZrvInterstitialGate gate = start();
    EXPECT_EQ(gate.due(), due) << stored;
    play(gate, 2);
    EXPECT_EQ(gate.due(), due) << stored;
  }
}

}  // namespace
}  // namespace zrv
