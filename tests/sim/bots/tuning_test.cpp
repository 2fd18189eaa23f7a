#include "sim/bots/tuning.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "base/log.h"
#include "tests/sim/resource_folder.h"

#include "project_paths.h"

namespace zrv {
namespace {

Json agreed() {
  return *parse_json(R"({"version":1,"navigation_interval_ticks":6,"perception_interval_ticks":3,
    "minimum_reaction_ticks":8,"memory_ticks":60,"stuck_ticks":90,"vision_metres":45,"fire_metres":40.0})");
}

std::optional<BotTuning> load(const Json& file) {
  ResourceFolder content;
  content.write("Content/bots.json", to_text(file));
  return BotTuning::load(content.resources());
}

const BotSkill& skill(const BotTuning& tuning, Difficulty tier) {
  return tuning.skills[static_cast<std::size_t>(tier)];
}

TEST(BotTuning, TiersOverrideTheFallback) {
  Json file = agreed();
  file["difficulty"]["easy"] = {{"reaction_ticks", 3}, {"aim_error", 0.08}, {"burst_ticks", {30, 60}}};
  const auto tuning = load(file);
  ASSERT_TRUE(tuning);
  EXPECT_EQ(tuning->tactic_interval_ticks, 15);
  EXPECT_EQ(skill(*tuning, Difficulty::easy).reaction_ticks, 8);  // nobody is faster
  EXPECT_EQ(skill(*tuning, Difficulty::easy).aim_error, 0.08);
  EXPECT_EQ(skill(*tuning, Difficulty::easy).burst_ticks[1], 60);
  EXPECT_EQ(skill(*tuning, Difficulty::hard).aim_error, BotSkill{}.aim_error);
}

TEST(BotTuning, RefusesWhatItCannotTrust) {
  const struct {
    const char* name;
    const char* patch;
    const char* log;
  } cases[] = {
      {"another rule", R"({"fire_metres":41})", "Incompatible bot tuning: fire_metres"},
      {"a rule as text", R"({"version":"1"})", "Incompatible bot tuning: version"},
      {"no time to think", R"({"tactic_interval_ticks":0})",
       "Incompatible bot tuning: tactic_interval_ticks"},
      {"a skill as text", R"({"difficulty":{"hard":{"strafe":"much"}}})",
       "Incompatible bot tuning: difficulty hard"},
      {"half a range", R"({"difficulty":{"easy":{"hide_ticks":[20]}}})",
       "Incompatible bot tuning: difficulty easy"},
  };
  for (const auto& test : cases) {
    const LogCapture log;
    Json file = agreed();
    file.merge_patch(*parse_json(test.patch));
    EXPECT_FALSE(load(file)) << test.name;
    EXPECT_EQ(log.errors(), std::vector<std::string>{test.log}) << test.name;
  }
  const LogCapture log;
  EXPECT_FALSE(load(Json::array()));
  EXPECT_EQ(log.errors(), std::vector<std::string>{"Missing versioned bot tuning"});
}

TEST(BotTuning, ShippedTiersGetHarder) {
  const auto tuning = BotTuning::load(Resources({ZRV_SOURCE_DIR "/assets"}));
  ASSERT_TRUE(tuning);
  const BotSkill &easy = skill(*tuning, Difficulty::easy), &normal = skill(*tuning, Difficulty::normal),
                 &hard = skill(*tuning, Difficulty::hard);
  EXPECT_TRUE(easy.reaction_ticks > normal.reaction_ticks && normal.reaction_ticks > hard.reaction_ticks);
  EXPECT_TRUE(easy.aim_error > normal.aim_error && normal.aim_error > hard.aim_error);
}

TEST(BotDifficulty, IsNormalUnlessNamed) {
  EXPECT_EQ(normalize_difficulty("hard"), Difficulty::hard);
  EXPECT_EQ(normalize_difficulty("Hard"), Difficulty::normal);
  EXPECT_EQ(normalize_difficulty(""), Difficulty::normal);
}

}  // namespace
}  // namespace zrv
