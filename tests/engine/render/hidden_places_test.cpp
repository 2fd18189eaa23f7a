#include "engine/render/hidden_places.h"

#include <vector>

#include <gtest/gtest.h>

#include "engine/scene/camera.h"

namespace zrv {
namespace {

Transform wall(const Vec3f& middle, const Vec3f& size) {
  return {middle, NO_ROTATION, size};
}

// The eye stands in the middle, 1.7 m high, and looks along -z at a wall 10 m ahead that is 8 m wide and 4 m
// high.
TEST(HiddenPlaces, AreThoseBehindWallsAlone) {
  const Camera camera("Camera", Transform(Vec3f(0, 1.7f, 0)));
  const Mat4 to_screen = camera.projection() * camera.view();
  const Transform ahead = wall({0, 2, -10}, {8, 4, 0.3f});
  const Transform left = wall({-2.1f, 2, -10}, {4, 4, 0.3f}), right = wall({2.1f, 2, -10}, {4, 4, 0.3f});
  const Transform around = wall({0, 2, 0}, {3, 4, 3});
  const auto metre = [](const Vec3f& middle) { return Box3{middle - 0.5f, middle + 0.5f}; };
  const struct {
    const char* what;
    std::vector<Transform> walls;
    Box3 box;
    bool hidden;
  } CASES[] = {{"behind the wall", {ahead}, metre({0, 1, -15}), true},
               {"behind its end, half of it", {ahead}, metre({6, 1, -15}), false},
               {"beside what it hides", {ahead}, metre({9, 1, -15}), false},
               {"looking over it", {ahead}, {{-1, 0, -16}, {1, 6, -15}}, false},
               {"before it", {ahead}, metre({0, 1, -8}), false},
               {"a window in it", {ahead}, {{-1, 1, -10.1f}, {1, 2, -10}}, false},
               {"through a gap of 20 cm", {left, right}, metre({0, 1, -15}), false},
               {"beside that gap", {left, right}, metre({2.5f, 1, -15}), true},
               {"from within a wall", {around}, metre({0, 1, -15}), false},
               {"behind the eye", {ahead}, metre({0, 1, 5}), false},
               {"as large as the street", {ahead}, {{-40, 0, -40}, {40, 5, 40}}, false},
               {"no wall", {}, metre({0, 1, -15}), false}};
  for (const auto& [what, walls, box, hidden] : CASES)
    EXPECT_EQ(HiddenPlaces(to_screen, camera.eye().origin, walls).hides(box), hidden) << what;
}

// What is left of a wall that begins behind the eye hides as well.
TEST(HiddenPlaces, WallsBesideTheEyeReachFar) {
  const Camera camera("Camera", Transform(Vec3f(0, 1.7f, 0)));
  const HiddenPlaces places(camera.projection() * camera.view(), camera.eye().origin,
                            std::vector{wall({2, 2, 0}, {0.3f, 4, 60})});
  EXPECT_TRUE(places.hides({{6, 0, -12}, {7, 1, -11}}));
  EXPECT_FALSE(places.hides({{-7, 0, -12}, {-6, 1, -11}}));
}

}  // namespace
}  // namespace zrv
