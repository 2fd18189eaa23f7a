#include "client/effects/combat_feedback.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

ConfirmedEvent shot(std::string id, std::string match = "m") {
  return {.event_id = std::move(id), .match_id = std::move(match), .details = ShotEvent{}};
}

TEST(CombatFeedback, TellsEveryShotOfItsMatchOnce) {
  ZrvCombatFeedback feedback;
  int cues = 0;
  const Connection heard = feedback.cue.connect([&](const ConfirmedEvent&) { ++cues; });
  feedback.reset("");
  EXPECT_FALSE(feedback.present({.event_id = "k", .match_id = "m", .details = KillEvent{}}));
  EXPECT_TRUE(feedback.present(shot("1")));
  EXPECT_FALSE(feedback.present(shot("1"))) << "again";
  EXPECT_FALSE(feedback.present(shot("2", "other"))) << "the first shot has said which match this is";
  EXPECT_TRUE(feedback.present(shot(std::string(128, 'x'))));
  EXPECT_FALSE(feedback.present(shot(std::string(129, 'x'))));
  EXPECT_EQ(cues, 2);

  for (std::size_t i = 0; i < ZrvCombatFeedback::MAX_SHOTS - 2; ++i)
    feedback.present(shot("n" + std::to_string(i)));
  EXPECT_FALSE(feedback.present(shot("one too many")));
  feedback.reset("other");
  EXPECT_TRUE(feedback.present(shot("1", "other")));
}

}  // namespace
}  // namespace zrv
