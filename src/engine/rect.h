// A rectangle of the interface, in canvas units: origin at the top left, y downwards.
#pragma once

#include <algorithm>

#include "engine/math.h"

namespace zrv {

struct Rect {
  Vec2f at{0.0f};
  Vec2f size{0.0f};

  float left() const { return at.x; }
  float top() const { return at.y; }
  float right() const { return at.x + size.x; }
  float bottom() const { return at.y + size.y; }
  Vec2f centre() const { return at + size * 0.5f; }
  bool empty() const { return size.x <= 0.0f || size.y <= 0.0f; }

  bool holds(const Vec2f& point) const {
    return point.x >= left() && point.x < right() && point.y >= top() && point.y < bottom();
  }
  bool overlaps(const Rect& other) const { return !meet(other).empty(); }
  Rect meet(const Rect& other) const {
    const Vec2f from = glm::max(at, other.at);
    return {from, glm::min(at + size, other.at + other.size) - from};
  }
  Rect grown(float by) const { return {at - by, size + 2.0f * by}; }
  bool operator==(const Rect&) const = default;
};

}  // namespace zrv
