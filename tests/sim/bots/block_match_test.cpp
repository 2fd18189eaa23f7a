// Whole matches of eight bots on the shipped map.
#include <gtest/gtest.h>

#include <map>

#include "tests/sim/shipped_content.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

constexpr int STUCK_TICKS = 150;

// Finds bots that have somewhere to go and don't get away from where they are.
class StuckWatch {
 public:
  void look(const ZrvMatch& match) {
    for (const auto& actor : match.actors) {
      const BotMemory* memory = match.bots.memory(actor->actor_id);
      Place& place = places_[actor->actor_id];
      const bool stays = actor->alive() && memory && !memory->path.empty() && actor->cover_id < 0 &&
                         glm::distance(actor->position(), place.at) < 1.0;
      if (!stays) place = {actor->position(), match.tick};
      longest_ = std::max(longest_, match.tick - place.since);
    }
  }
  int longest() const { return longest_; }

 private:
  struct Place {
    Vec3 at{0.0};
    int since = 0;
  };
  std::map<int, Place> places_;
  int longest_ = 0;
};

TEST(BotMatch, IsPlayedToAResultAndNobodyGetsStuck) {
  for (const Mode mode : ZrvModes::IDS)
    for (const Difficulty tier : {Difficulty::easy, Difficulty::normal, Difficulty::hard}) {
      ZrvMatch match(shipped_content(), {.mode = mode});
      match.bots.set_difficulty(tier);
      match.spawn("", Team::red, true);
      match.fill_bots();
      match.phase = Phase::active;
      StuckWatch watch;
      while (!match.result) {
        match.step();
        watch.look(match);
      }
      SCOPED_TRACE(std::string(text(mode)) + " " + std::string(text(tier)));
      EXPECT_LE(watch.longest(), STUCK_TICKS);
      int deaths = 0, captures = 0;
      for (const auto& actor : match.actors) {
        deaths += actor->deaths;
        captures += actor->captures;
      }
      EXPECT_GE(deaths, 15);
      EXPECT_GE(captures, ZrvModes::has_zones(mode) ? 3 : 0);
    }
}

}  // namespace
}  // namespace zrv
