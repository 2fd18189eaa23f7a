#include "engine/ui/polygons.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace zrv {

namespace {

constexpr float LONGEST_MITRE = 3.0f;  // times the offset; sharper corners are cut off

float cross(const Vec2f& a, const Vec2f& b) {
  return a.x * b.y - a.y * b.x;
}

float doubled_area(std::span<const Vec2f> polygon) {
  float area = 0.0f;
  for (std::size_t i = 0; i < polygon.size(); ++i)
    area += cross(polygon[i], polygon[(i + 1) % polygon.size()]);
  return area;
}

Vec2f right_of(const Vec2f& from, const Vec2f& to) {
  const Vec2f way = to - from;
  const float length = glm::length(way);
  return length > 0.0f ? Vec2f{-way.y, way.x} / length : Vec2f{0.0f};
}

bool inside(const Vec2f& p, const Vec2f& a, const Vec2f& b, const Vec2f& c) {
  return cross(b - a, p - a) >= 0.0f && cross(c - b, p - b) >= 0.0f && cross(a - c, p - c) >= 0.0f;
}

}  // namespace

std::vector<Vec2f> offset_line(std::span<const Vec2f> line, float by, bool closed) {
  std::vector<Vec2f> moved;
  const std::size_t count = line.size();
  for (std::size_t i = 0; i < count; ++i) {
    const bool first = !closed && i == 0, last = !closed && i + 1 == count;
    const Vec2f before = first ? Vec2f{0.0f} : right_of(line[(i + count - 1) % count], line[i]);
    const Vec2f after = last ? Vec2f{0.0f} : right_of(line[i], line[(i + 1) % count]);
    const Vec2f sum = before + after;
    const float length = glm::length(sum);
    // Half the sum's length is the cosine that a mitre has to make up for.
    const float stretch = first || last ? 1.0f : std::min(LONGEST_MITRE, 2.0f / std::max(length, 0.01f));
    moved.push_back(line[i] + (length > 0.0f ? sum / length : before) * (by * stretch));
  }
  return moved;
}

std::vector<Vec2f> offset_outline(std::span<const Vec2f> outline, float by) {
  return offset_line(outline, doubled_area(outline) > 0.0f ? -by : by, true);
}

std::vector<std::array<std::size_t, 3>> cut_into_triangles(std::span<const Vec2f> polygon) {
  std::vector<std::array<std::size_t, 3>> triangles;
  std::vector<std::size_t> left(polygon.size());
  std::iota(left.begin(), left.end(), std::size_t{0});
  if (doubled_area(polygon) < 0.0f) std::reverse(left.begin(), left.end());
  // Corners that hold no other point are cut off one after the other.
  while (left.size() > 2) {
    const std::size_t count = left.size();
    std::size_t ear = count;
    for (std::size_t i = 0; i < count && ear == count; ++i) {
      const std::size_t a = left[(i + count - 1) % count], b = left[i], c = left[(i + 1) % count];
      if (cross(polygon[b] - polygon[a], polygon[c] - polygon[b]) <= 0.0f) continue;
      const bool free = std::none_of(left.begin(), left.end(), [&](std::size_t p) {
        return p != a && p != b && p != c && inside(polygon[p], polygon[a], polygon[b], polygon[c]);
      });
      if (free) ear = i;
    }
    if (ear == count) ear = 0;  // only flat corners are left
    triangles.push_back({left[(ear + count - 1) % count], left[ear], left[(ear + 1) % count]});
    left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
  }
  return triangles;
}

std::vector<Vec2f> cut_to(std::span<const Vec2f> polygon, std::span<const Vec2f> convex) {
  std::vector<Vec2f> left(polygon.begin(), polygon.end());
  const float turn = doubled_area(convex) < 0.0f ? -1.0f : 1.0f;
  for (std::size_t i = 0; i < convex.size(); ++i) {
    const Vec2f from = convex[i], side = convex[(i + 1) % convex.size()] - from;
    const auto depth = [&](const Vec2f& point) { return turn * cross(side, point - from); };
    const std::vector<Vec2f> before = std::exchange(left, {});
    for (std::size_t k = 0; k < before.size(); ++k) {
      const Vec2f &here = before[k], &next = before[(k + 1) % before.size()];
      const float a = depth(here), b = depth(next);
      if (a >= 0.0f) left.push_back(here);
      if ((a >= 0.0f) != (b >= 0.0f)) left.push_back(here + (next - here) * (a / (a - b)));
    }
  }
  return left;
}

}  // namespace zrv
