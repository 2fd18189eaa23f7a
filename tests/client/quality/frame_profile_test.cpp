#include "client/quality/frame_profile.h"

#include <gtest/gtest.h>

#include "client/quality/frame_report.h"
#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

// A node that takes its time.
class Worker : public Node {
 public:
  explicit Worker(ManualClock& clock) : Node("Worker"), clock_(clock) {}

 private:
  void on_tick() override { clock_.advance_ms(2); }
  void on_frame(double) override { clock_.advance_ms(3); }
  ManualClock& clock_;
};

class FrameProfileTest : public testing::Test {
 protected:
  FrameProfileTest() {
    tree.follow(loop);
    frames = loop.frame.connect([this](double) { profile.frame(); });
  }
  // Each turn begins so long after the one before.
  void turns(int count, std::int64_t us = 10'000) {
    for (int i = 0; i < count; ++i) {
      next_us_ += us;
      clock.advance_us(next_us_ - clock.us());
      loop.turn();
    }
  }

  ManualClock clock;
  MainLoop loop{clock};
  ZrvFrameProfile profile{loop, {.debug = true}};
  SceneTree tree;
  Connection frames;

 private:
  std::int64_t next_us_ = 0;
};

TEST_F(FrameProfileTest, ReportsTheFramesOfAWindow) {
  turns(1);
  turns(97);
  turns(1, 100'000);
  turns(1, 100'010);
  turns(1, 0);
  {
    const auto measured = profile.measure("zones");
    clock.advance_ms(25);
  }
  FrameReport report = profile.take();
  const Json expected{{"frames", 100},
                      {"fps_med", 100},
                      {"low1", 10},
                      {"frame_med_ms", 10},
                      {"hitches", 1},
                      {"frame_max_ms", 100.01},
                      {"interval_samples", 99},
                      {"interval_invalid", 1},
                      {"interval_window", "1"},
                      {"interval_first_end_us", "20000"},
                      {"interval_last_end_us", "1180010"},
                      {"phys_steps", 35}};
  for (const auto& [key, value] : expected.items()) EXPECT_EQ(report.figures[key], value) << key;
  EXPECT_EQ(report.systems["zones"], 0.25);

  profile.add("zones", profile.now());
  report = profile.take();
  EXPECT_FALSE(report.figures.contains("frames"));
  EXPECT_TRUE(report.systems.empty()) << "without frames there is no average";
  EXPECT_EQ(report.figures["interval_window"], "2");
}

TEST_F(FrameProfileTest, ProbesMeasureWhatAllNodesTake) {
  profile.install_probes(tree.root());
  tree.root().add<Worker>(clock);
  turns(31, 100'000);
  Json figures = profile.take().figures;
  EXPECT_EQ(figures["process_callbacks_samples"], 31);
  EXPECT_EQ(figures["process_callbacks_max_ms"], 3);
  EXPECT_EQ(figures["engine_process_held_max_ms"], 3);
  EXPECT_EQ(figures["engine_physics_held_max_ms"], 2);
  EXPECT_EQ(figures["process_callbacks_unpaired"], 0);
  turns(2, 100'000);
  EXPECT_EQ(profile.take().systems["phys_callbacks"], 6);

  tree.root().children().back()->free_now();
  tree.root().find("FrameProbe2")->free_now();
  turns(3);
  EXPECT_EQ(profile.take().figures["process_callbacks_unpaired"], 2);
}

TEST_F(FrameProfileTest, IntervalsFitIntoShortLines) {
  for (int i = 200; i >= 0; --i) turns(1, 1'000'000'000 + i);
  turns(1, 1'000'000'001);
  FrameReport report = profile.take();
  const std::vector<std::string> lines = ZrvFrameProfile::interval_lines(report);
  EXPECT_EQ(report.figures["interval_chunks"], lines.size());
  std::vector<std::string> intervals;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    EXPECT_LE(lines[i].size(), 1022u);
    const Json line = *parse_json(lines[i]);
    EXPECT_LE(line["bins"].size(), 64u);
    EXPECT_EQ(line["chunk"], i);
    EXPECT_EQ(line["chunks"], lines.size());
    for (const Json& bin : line["bins"]) {
      intervals.push_back(bin[0]);
      EXPECT_EQ(bin[1], intervals.back() == "1000000001" ? 2 : 1);
    }
  }
  EXPECT_EQ(intervals.size(), 200u);
  EXPECT_TRUE(std::ranges::is_sorted(intervals));

  FrameReport empty = profile.take();
  const std::vector<std::string> one = ZrvFrameProfile::interval_lines(empty);
  ASSERT_EQ(one.size(), 1u);
  EXPECT_EQ((*parse_json(one[0]))["bins"], Json::array());
}

TEST_F(FrameProfileTest, KeepsABoundedNumberOfFrames) {
  turns(5001);
  const FrameReport report = profile.take();
  EXPECT_EQ(report.figures["frames"], 4096);
  EXPECT_EQ(report.figures["interval_samples"], 4096);
  EXPECT_EQ(report.figures["interval_overflow"], 5000 - 4096);
}

TEST(FrameProfile, DoesNothingInOtherBuilds) {
  ManualClock clock;
  clock.advance_ms(5);
  MainLoop loop(clock);
  ZrvFrameProfile profile(loop, {.debug = false});
  Node owner;
  profile.install_probes(owner);
  EXPECT_TRUE(owner.children().empty());
  EXPECT_EQ(profile.now(), 0);
  profile.add("zones", 0);
  profile.frame();
  FrameReport report = profile.take();
  EXPECT_TRUE(report.figures.empty());
  EXPECT_TRUE(ZrvFrameProfile::interval_lines(report).empty());
}

}  // namespace
}  // namespace zrv
