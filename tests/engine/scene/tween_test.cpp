#include "engine/scene/tween.h"

#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/scene_tree.h"

namespace zrv {
namespace {

using testing::ElementsAre;

class TweenTest : public testing::Test {
 protected:
  void frame(double seconds) {
    tree.frame(seconds);
    tree.free_marked();
  }

  SceneTree tree;
  Node& ring = tree.root().add<Node>("Ring");
  std::vector<float> parts;
  int ends = 0;
};

TEST_F(TweenTest, EndsWithTheWholeAndThenWithItsNode) {
  ring.add<Tween>(
      0.5, [&](float part) { parts.push_back(part); },
      [&] {
        ++ends;
        ring.free_later();
      });
  const NodeRef<> alive = ring;
  for (int i = -1; i < 3; ++i) frame(0.25 + 0.01 * i);
  EXPECT_THAT(parts, ElementsAre(0.0f, 0.0f, 0.5f, 1.0f));
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(alive);
}

// A tracer that a tick sends off flies for less than a frame.
TEST_F(TweenTest, TheShortestIsSeenInOneFrame) {
  ring.add<Tween>(0.01, nullptr, [&] { ring.free_later(); });
  const NodeRef<> alive = ring;
  frame(0.03);
  EXPECT_TRUE(alive);
  frame(0.03);
  EXPECT_FALSE(alive);
}

TEST_F(TweenTest, RestartingPutsTheEndOff) {
  auto& caption = ring.add<Tween>(1.0, nullptr, [&] { ++ends; });
  frame(0.0);
  frame(0.9);
  caption.restart();
  frame(0.0);
  frame(0.9);
  EXPECT_EQ(ends, 0);
  frame(0.2);
  EXPECT_EQ(ends, 1);
  EXPECT_TRUE(ring.children().empty());
}

}  // namespace
}  // namespace zrv
