#include "engine/scene/timer.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

TEST(Timer, CallsOnTheBeatAndOnceAfterAStall) {
  SceneTree tree;
  auto& timer = tree.root().add<Timer>("Poll", 2.0);
  int calls = 0;
  timer.hear(timer.timeout, [&] { ++calls; });
  const auto after = [&](double seconds) {
    tree.frame(seconds);
    return std::exchange(calls, 0);
  };
  EXPECT_EQ(after(1.5), 0);
  EXPECT_EQ(after(1.0), 1);
  EXPECT_EQ(after(1.5), 1) << "what came too late is not lost";
  EXPECT_EQ(after(9.0), 1);
  EXPECT_EQ(after(0.9), 0);
  timer.restart();
  EXPECT_EQ(after(1.9), 0);
  timer.set_running(false);
  EXPECT_EQ(after(5.0), 0);
}

}  // namespace
}  // namespace zrv
