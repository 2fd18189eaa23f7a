#include <gtest/gtest.h>

#include "client/hud/practice_flow.h"
#include "client/hud/practice_guide.h"
#include "engine/text/text_catalog.h"
#include "tests/client/input/player.h"

namespace zrv {
namespace {

TEST(PracticeFlow, TeachesOneThingAfterTheOther) {
  ZrvPracticeFlow flow;
  EXPECT_FALSE(flow.record(Checkpoint::move)) << "not begun";
  flow.begin(Mode::tdm);
  EXPECT_FALSE(flow.record(Checkpoint::look)) << "too early";
  for (const Checkpoint next : {Checkpoint::move, Checkpoint::look, Checkpoint::fire, Checkpoint::reload}) {
    EXPECT_TRUE(flow.record(next));
    EXPECT_FALSE(flow.record(next)) << "done already";
  }
  EXPECT_FALSE(flow.finish());
  EXPECT_TRUE(flow.record(Checkpoint::objective));
  EXPECT_TRUE(flow.state().complete());
  EXPECT_FALSE(flow.record(Checkpoint::objective));
  EXPECT_TRUE(flow.finish());
  EXPECT_FALSE(flow.state().active);
  flow.begin(Mode::turf);
  EXPECT_EQ(flow.state().done, 0);
}

TEST(PracticeGuide, SpeaksOfWhatThePlayerHasInHisHands) {
  struct Row {
    PracticeState state;
    const char *progress, *instruction;
  };
  const Row rows[] = {
      {{true, Mode::turf, 0}, "0 of 5 · Move", "Practice · Move: WASD"},
      {{true, Mode::turf, 3}, "3 of 5 · Reload", "Practice · Reload: R"},
      {{true, Mode::turf, 4}, "4 of 5 · Objective", "Practice · Enter a marked zone and hold it."},
      {{true, Mode::ffa, 4}, "4 of 5 · Objective", "Practice · Defeat an opponent."},
      {{true, Mode::tdm, 4}, "4 of 5 · Objective", "Practice · Defeat an opponent for your crew."},
      {{true, Mode::turf, 5}, "5 of 5 · Complete", "Practice complete · Hide tips and keep playing."},
  };
  TestPlayer player;
  const ZrvTextCatalog texts{};
  for (const Row& row : rows) {
    const PracticeTexts told = practice_texts(row.state, player.router, texts);
    EXPECT_EQ(told.progress, row.progress);
    EXPECT_EQ(told.instruction, row.instruction);
  }
  const auto fire = [&] {
    const PracticeTexts told = practice_texts({true, Mode::turf, 2}, player.router, texts);
    return told.instruction + ", " + told.help;
  };
  EXPECT_EQ(fire(), "Practice · Fire: Left mouse, Help · Escape");
  player.router.mark_touch();
  EXPECT_EQ(fire(), "Practice · Fire: Tap fire, Controls help");
  player.tap(PadButton::a);
  EXPECT_EQ(fire(), "Practice · Fire: Right trigger, Help · Menu button");
}

}  // namespace
}  // namespace zrv
