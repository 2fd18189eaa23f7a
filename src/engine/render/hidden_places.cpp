#include "engine/render/hidden_places.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include <glm/gtx/matrix_operation.hpp>

namespace zrv {
namespace {

constexpr float NEAR = 0.05f;  // metres before the eye

// A corner in the picture: x and y in its points, and 1 / depth, which changes evenly over a flat side.
Vec3f placed(const Vec4f& corner, const Vec2f& size) {
  const float nearness = 1.0f / corner.w;
  return {(corner.x * nearness + 1.0f) * 0.5f * size.x, (corner.y * nearness + 1.0f) * 0.5f * size.y,
          nearness};
}

using Corners = std::array<Vec4f, 8>;

// Each bit of a corner's number is for one axis.
Corners corners_of(const Mat4& to_screen, const Vec3f& first, const Mat3& axes) {
  Corners corners;
  corners[0] = to_screen * Vec4f(first, 1.0f);
  for (std::size_t axis = 0; axis < 3; ++axis) {
    const Vec4f along = to_screen * Vec4f(axes[static_cast<int>(axis)], 0.0f);
    for (std::size_t i = 0; i < 1u << axis; ++i) corners[i + (1u << axis)] = corners[i] + along;
  }
  return corners;
}

bool out_of_sight(const Corners& corners) {
  const auto all = [&](const auto& beyond) { return std::ranges::all_of(corners, beyond); };
  return all([](const Vec4f& c) { return c.w < NEAR; }) || all([](const Vec4f& c) { return c.x < -c.w; }) ||
         all([](const Vec4f& c) { return c.x > c.w; }) || all([](const Vec4f& c) { return c.y < -c.w; }) ||
         all([](const Vec4f& c) { return c.y > c.w; });
}

// The part of a side that lies before the eye.
struct Outline {
  std::array<Vec3f, 8> corners;
  std::size_t count = 0;

  // From where to where the outline reaches at a height; nowhere when the first is the greater.
  Vec2f across(float y) const {
    Vec2f reach(std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest());
    for (std::size_t i = 0; i < count; ++i) {
      const Vec3f &a = corners[i], &b = corners[(i + 1) % count];
      if ((a.y <= y) == (b.y <= y)) continue;
      const float x = a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y);
      reach = {std::min(reach.x, x), std::max(reach.y, x)};
    }
    return reach;
  }

  // The nearness of the side's plane: how much it grows by x and y from point to point, and z at 0, 0.
  Vec3f slope() const {
    Vec3f normal(0.0f);
    for (std::size_t i = 2; i < count; ++i)
      normal += glm::cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
    if (std::abs(normal.z) < 1e-6f) return Vec3f(0.0f);
    const Vec2f by(-normal.x / normal.z, -normal.y / normal.z);
    return {by, corners[0].z - glm::dot(by, Vec2f(corners[0]))};
  }
};

}  // namespace

HiddenPlaces::HiddenPlaces(const Mat4& to_screen, const Vec3f& eye, std::span<const Transform> walls)
    : to_screen_(to_screen) {
  if (walls.empty()) return;
  nearness_.resize(std::size_t{WIDTH} * HEIGHT);
  for (const Transform& wall : walls) {
    const Vec3f from = wall.inverse().point(eye);
    if (glm::all(glm::lessThan(glm::abs(from), Vec3f(0.5f)))) continue;  // the eye is in it
    const Corners corners = corners_of(to_screen, wall.point(Vec3f(-0.5f)), wall.basis);
    if (out_of_sight(corners)) continue;
    // The sides that look away cover as much as the others, and windows in the wall stay in sight.
    for (int axis = 0; axis < 3; ++axis)
      for (const std::size_t side : {0u, 1u}) {
        if ((side ? from[axis] : -from[axis]) >= 0.5f) continue;
        const std::size_t start = side << axis, u = 1u << (axis + 1) % 3, v = 1u << (axis + 2) % 3;
        add_side({corners[start], corners[start + u], corners[start + u + v], corners[start + v]});
      }
  }
  for (std::size_t i = 0; i < least_.size(); ++i) {
    const std::size_t x = i % (WIDTH / TILE) * TILE, y = i / (WIDTH / TILE) * TILE;
    least_[i] = std::numeric_limits<float>::max();
    for (std::size_t row = y; row < y + TILE; ++row) {
      const auto first = nearness_.begin() + static_cast<std::ptrdiff_t>(row * WIDTH + x);
      least_[i] = std::min(least_[i], *std::min_element(first, first + TILE));
    }
  }
}

// Marks the points that lie wholly within the side.
void HiddenPlaces::add_side(const std::array<Vec4f, 4>& corners) {
  constexpr Vec2f SIZE(WIDTH, HEIGHT);
  Outline side;
  for (std::size_t i = 0; i < 4; ++i) {
    const Vec4f &a = corners[i], &b = corners[(i + 1) % 4];
    if (a.w >= NEAR) side.corners[side.count++] = placed(a, SIZE);
    if ((a.w >= NEAR) != (b.w >= NEAR))
      side.corners[side.count++] = placed(glm::mix(a, b, (NEAR - a.w) / (b.w - a.w)), SIZE);
  }
  float low = SIZE.y, high = 0.0f;
  for (std::size_t i = 0; i < side.count; ++i) {
    low = std::min(low, side.corners[i].y);
    high = std::max(high, side.corners[i].y);
  }
  const int first = static_cast<int>(std::ceil(std::max(low, 0.0f)));
  const int end = static_cast<int>(std::floor(std::min(high, SIZE.y)));
  if (first >= end) return;
  const Vec3f slope = side.slope();
  const float farthest = slope.z + std::min(slope.x, 0.0f) + std::min(slope.y, 0.0f);  // of a point's corners
  Vec2f below = side.across(static_cast<float>(first));
  for (int y = first; y < end; ++y) {
    const Vec2f above = side.across(static_cast<float>(y + 1));
    const int from = static_cast<int>(std::ceil(std::clamp(std::max(below.x, above.x), 0.0f, SIZE.x)));
    const int to = static_cast<int>(std::floor(std::clamp(std::min(below.y, above.y), 0.0f, SIZE.x)));
    float* const row = &nearness_[static_cast<std::size_t>(y) * WIDTH];
    for (int x = from; x < to; ++x)
      row[x] = std::max(row[x], farthest + slope.x * static_cast<float>(x) + slope.y * static_cast<float>(y));
    below = above;
  }
}

bool HiddenPlaces::is_covered(int x, int y, int x_end, int y_end, float nearness) const {
  for (; y < y_end; ++y) {
    const auto row = nearness_.begin() + y * WIDTH;
    if (std::any_of(row + x, row + x_end, [=](float wall) { return wall <= nearness; })) return false;
  }
  return true;
}

bool HiddenPlaces::hides(const Box3& box) const {
  if (nearness_.empty()) return false;
  constexpr Vec2f SIZE(WIDTH, HEIGHT);
  const Vec3f extent = box.high - box.low;
  Box3 place;
  for (const Vec4f& corner : corners_of(to_screen_, box.low, glm::diagonal3x3(extent))) {
    if (corner.w < NEAR) return false;
    place.add(placed(corner, SIZE));
  }
  const Vec2f low = glm::clamp(glm::floor(Vec2f(place.low)), Vec2f(0.0f), SIZE);
  const Vec2f high = glm::clamp(glm::ceil(Vec2f(place.high)), Vec2f(0.0f), SIZE);
  const int left = static_cast<int>(low.x), right = static_cast<int>(high.x);
  const int bottom = static_cast<int>(low.y), top = static_cast<int>(high.y);
  if (left >= right || bottom >= top) return false;
  for (int y = bottom / TILE; y * TILE < top; ++y)
    for (int x = left / TILE; x * TILE < right; ++x)
      if (least_[static_cast<std::size_t>(y * (WIDTH / TILE) + x)] <= place.high.z &&
          !is_covered(std::max(left, x * TILE), std::max(bottom, y * TILE), std::min(right, (x + 1) * TILE),
                      std::min(top, (y + 1) * TILE), place.high.z))
        return false;
  return true;
}

}  // namespace zrv
