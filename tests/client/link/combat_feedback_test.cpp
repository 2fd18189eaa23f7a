#include "client/link/combat_feedback.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

ConfirmedEvent shot(std::string id) {
  return {.event_id = std::move(id), .match_id = "m", .details = ShotEvent{}};
}

TEST(CombatFeedback, LetsEverythingOfAMatchThroughOnce) {
  ZrvCombatFeedback feedback;
  feedback.reset("m");
  const ConfirmedEvent kill{.event_id = "k", .match_id = "m", .details = KillEvent{}};
  EXPECT_TRUE(feedback.present(kill));
  EXPECT_TRUE(feedback.present(shot("1")));
  EXPECT_FALSE(feedback.present(kill));
  EXPECT_FALSE(feedback.present(shot("1")));
  feedback.reset("m");
  EXPECT_FALSE(feedback.present(kill)) << "he has only come back to his seat";

  for (std::size_t i = 1; i < ZrvCombatFeedback::MAX_SHOTS; ++i)
    feedback.present(shot("n" + std::to_string(i)));
  EXPECT_FALSE(feedback.present(shot("one too many")));
  EXPECT_TRUE(feedback.present({.event_id = "late", .match_id = "m", .details = KillEvent{}}));
  feedback.reset("other");
  EXPECT_TRUE(feedback.present(kill));
  EXPECT_TRUE(feedback.present(shot("1")));
}

}  // namespace
}  // namespace zrv
