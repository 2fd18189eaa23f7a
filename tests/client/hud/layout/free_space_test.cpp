#include "client/hud/layout/free_space.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "base/random.h"

namespace zrv {
namespace {

constexpr Rect AREA{{10.0f, 20.0f}, {600.0f, 300.0f}};
constexpr float GAP = 8.0f;

bool is_free(const Rect& rect, const std::vector<Rect>& taken) {
  return rect.meet(AREA) == rect &&
         std::ranges::none_of(taken, [&](const Rect& other) { return other.grown(GAP).overlaps(rect); });
}

// Looks everywhere, step by step.
float nearest_by_hand(const Vec2f& size, const Vec2f& wish, const std::vector<Rect>& taken) {
  float best = 1e9f;
  for (float x = AREA.left(); x + size.x <= AREA.right(); x += 2.0f)
    for (float y = AREA.top(); y + size.y <= AREA.bottom(); y += 2.0f)
      if (is_free({{x, y}, size}, taken)) best = std::min(best, glm::distance(Vec2f(x, y), wish));
  return best;
}

TEST(FreeSpace, FindsTheNearestPlaceThatThereIs) {
  Random random(7);
  const auto even = [&](int least, int most) {
    return 2.0f * static_cast<float>(random.whole(least / 2, most / 2));
  };
  for (int round = 0; round < 40; ++round) {
    const Vec2f size{even(20, 160), even(20, 100)}, wish{even(10, 600), even(20, 320)};
    FreeSpace space(AREA, GAP, round % 2 == 0 ? size : Vec2f(12.0f));
    std::vector<Rect> taken;
    for (int i = 0; i < 12; ++i) {
      taken.push_back({{even(0, 600), even(0, 320)}, {even(20, 120), even(20, 90)}});
      space.take(taken.back());
    }
    const std::optional<Rect> found = space.nearest(size, wish);
    const float expected = nearest_by_hand(size, wish, taken);
    ASSERT_EQ(found.has_value(), expected < 1e9f) << round;
    if (!found) continue;
    EXPECT_TRUE(is_free(*found, taken)) << round;
    EXPECT_TRUE(space.holds(*found)) << round;
    EXPECT_NEAR(glm::distance(found->at, wish), expected, 0.01f) << round;
  }
}

}  // namespace
}  // namespace zrv
