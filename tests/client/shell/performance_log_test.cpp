#include "client/shell/performance_log.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "base/json.h"
#include "base/log.h"
#include "client/shell/performance_override.h"
#include "engine/scene/scene_tree.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {
namespace {

constexpr const char* FILE_NAME = "zrv-perf-override.cfg";

struct Turned {
  Turned() {
    world.environment->glow.on = true;
    world.environment->fog.on = true;
  }
  void apply(const std::string& text) {
    files.write(FILE_NAME, text);
    PerformanceOverride::apply(files, world, {rate, governor});
  }

  const TemporaryFolder folder;
  Files files{folder.path()};
  ManualClock clock;
  const Features features;
  FrameRate rate{clock};
  ZrvQualityProfiles quality;
  ZrvPerformanceGovernor governor{clock, features, {rate, quality}};
  SceneTree tree;
  Node& hud = tree.root().add<Node>("MatchHud");
  Stage& world = tree.root().add<Stage>("World");
  Light& sun = world.add<Light>("Sun", Light::Kind::sun);
  Light& lamp = world.add<Light>("Lamp");
  Node& first = world.add<Node>("CharacterPresentation");
  Node& second = world.add<Node>("CharacterPresentation");
};

TEST(PerformanceOverride, TurnsOnlyWhatTheFileNames) {
  struct Case {
    const char* line;
    std::function<bool(const Turned&)> turned;
  };
  const std::vector<Case> cases{
      {"scale=0.5", [](const Turned& t) { return t.world.quality.scale == 0.5f; }},
      {"max_fps=24", [](const Turned& t) { return t.rate.most == 24; }},
      {"auto=false", [](const Turned& t) { return !t.governor.auto_enabled; }},
      {"glow=false", [](const Turned& t) { return !t.world.environment->glow.on; }},
      {"fog=false", [](const Turned& t) { return !t.world.environment->fog.on; }},
      {"light_fade=7", [](const Turned& t) { return t.lamp.fade_begin == 7.0f; }},
      {"lights_off=true", [](const Turned& t) { return !t.lamp.shown() && t.sun.shown(); }},
      {"off=\" hud,,\"", [](const Turned& t) { return !t.hud.running(); }},
      {"off=\"L?mp, presentations\"",
       [](const Turned& t) { return !t.lamp.running() && !t.first.running() && !t.second.running(); }}};
  for (const Case& c : cases) {
    Turned turned;
    turned.apply(std::string("[perf]\n") + c.line + "\n");
    for (const Case& other : cases)
      EXPECT_EQ(other.turned(turned), &other == &c) << c.line << ": " << other.line;
  }
}

TEST(PerformanceOverride, ADamagedFileChangesNothing) {
  const LogCapture log;
  Turned turned;
  turned.apply("[perf]\nmax_fps=24\nscale=");
  EXPECT_EQ(turned.rate.most, 0);
  EXPECT_FALSE(PerformanceOverride::thermal(turned.files));
  EXPECT_TRUE(log.diagnostics().empty());
}

// The lines of one kind, as they were printed.
std::vector<Json> lines_of(const LogCapture& log, std::string_view stage) {
  std::vector<Json> found;
  for (const std::string& line : log.diagnostics())
    if (Json record = *parse_json(line); field(record, "zrv_stage") == stage)
      found.push_back(std::move(record));
  return found;
}

TEST(PerformanceLog, TellsDevelopersHowAMatchFares) {
  const TemporaryFolder folder;
  Files(folder.path()).write(FILE_NAME, "[perf]\nmax_fps=50\nthermal=2\n");
  const LogCapture log;
  PlayedGame game(folder.path(), Window::Kind::headless, {.debug = true});
  game.start_alone();
  game.run(16.0);
  const auto overrides = lines_of(log, "perf_override");
  ASSERT_EQ(overrides.size(), 1u) << "once in a match";
  EXPECT_EQ(overrides[0]["values"], Json::array({"max_fps", "thermal"}));

  const auto lines = lines_of(log, "perf");
  ASSERT_GE(lines.size(), 7u);
  const Json& last = lines.back();
  EXPECT_EQ(last["map"], "block");
  EXPECT_EQ(last["max_fps"], 50);
  EXPECT_EQ(last["heat"], 2);
  EXPECT_EQ(last["level"], 1) << "the heat of the file is obeyed";
  EXPECT_NEAR(last["frames"].get<int>(), 120, 2);
  std::vector<std::string> keys;
  for (const auto& item : last.items()) keys.push_back(item.key());
  EXPECT_TRUE(std::ranges::is_sorted(keys));
  const Json detail = lines_of(log, "perf_detail").back();
  for (const char* system : {"app_physics", "characters", "command", "hud_bind", "local_view", "zones"})
    EXPECT_TRUE(detail["sys"].contains(system)) << system;
  EXPECT_EQ(lines_of(log, "practice_view_ready").size(), 1u);
  EXPECT_EQ(detail["net"]["shots_predicted"], 0);
  EXPECT_FALSE(lines_of(log, "perf_intervals").empty());
}

TEST(PerformanceLog, PlayersHearNothingOfIt) {
  const TemporaryFolder folder;
  Files(folder.path()).write(FILE_NAME, "[perf]\nmax_fps=50\n");
  const LogCapture log;
  PlayedGame game(folder.path());
  game.start_alone();
  game.run(4.0);
  EXPECT_EQ(game.app.care().frames.most, 0);
  EXPECT_TRUE(lines_of(log, "perf").empty());
}

}  // namespace
}  // namespace zrv
