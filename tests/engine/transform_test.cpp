#include "engine/transform.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

void expect_near(const Vec3f& got, const Vec3f& want) {
  EXPECT_LT(glm::distance(got, want), 1e-5f) << got.x << " " << got.y << " " << got.z;
}

TEST(Transform, InverseUndoesAlsoMirroredAndStretched) {
  Transform t(Vec3f(1, 2, 3), glm::angleAxis(0.7f, glm::normalize(Vec3f(1, 2, 0.5f))), Vec3f(-2, 0.5f, 3));
  expect_near(t.inverse().point(t.point({0.3f, -4, 5})), {0.3f, -4, 5});
  expect_near(t.scale(), {-2, 0.5f, 3});
}

TEST(Transform, InverseOfAFlattenedBasisStaysFinite) {
  const Transform flat(Vec3f(1, 0, 0), NO_ROTATION, Vec3f(2, 0, 2));
  expect_near(flat.inverse().point({3, 9, 2}), {1, 0, 1});
}

TEST(Transform, LookingPointsMinusZAtTheTarget) {
  const Vec3f eye(1, 2, 3);
  for (const Vec3f& target : {Vec3f(5, 2, 3), Vec3f(1, 9, 3), Vec3f(1, -9, 3), Vec3f(0, 0, 0)}) {
    const Transform t = Transform::looking(eye, target);
    expect_near(-t.basis[2], glm::normalize(target - eye));
    EXPECT_NEAR(glm::determinant(t.basis), 1.0f, 1e-5f);
    EXPECT_NEAR(t.basis[0].y, 0.0f, 1e-5f) << "the horizon stays level";
  }
}

TEST(Transform, BetweenSpansTheWay) {
  const Vec3f from(1, 2, 3);
  for (const Vec3f& to : {Vec3f(5, 2, 3), Vec3f(1, 9, 3), Vec3f(-1, 0, 0)}) {
    const Transform rod = Transform::between(from, to, 0.1f);
    expect_near(rod.point({0, -0.5f, 0}), from);
    expect_near(rod.point({0, 0.5f, 0}), to);
    EXPECT_NEAR(glm::length(rod.direction({1, 0, 0})), 0.1f, 1e-5f);
    EXPECT_GT(glm::determinant(rod.basis), 0.0f) << "not mirrored";
  }
}

TEST(Transform, BoxHoldsAllTurnedCorners) {
  const Transform t(Vec3f(10, 0, 0), glm::angleAxis(0.785398f, Vec3f(0, 1, 0)));
  const Box3 b = t.box({Vec3f(-1), Vec3f(1)});
  expect_near(b.high, {10 + std::sqrt(2.0f), 1, std::sqrt(2.0f)});
}

}  // namespace
}  // namespace zrv
