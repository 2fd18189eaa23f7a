#include "client/hud/layout/free_space.h"

#include <algorithm>
#include <limits>

namespace zrv {
namespace {

bool inside(const Rect& rect, const Rect& area) {
  return rect.left() >= area.left() && rect.top() >= area.top() && rect.right() <= area.right() &&
         rect.bottom() <= area.bottom();
}

}  // namespace

FreeSpace::FreeSpace(const Rect& area, float gap, const Vec2f& least)
    : free_{area.grown(gap * 0.5f)}, half_gap_(gap * 0.5f), least_(least + gap) {}

void FreeSpace::take(const Rect& rect) {
  const Rect taken = rect.grown(half_gap_);
  const std::size_t before = free_.size();
  // The parts gather behind the others, the largest first, so that none comes before one that it lies in.
  const auto add = [&](const Vec2f& from, const Vec2f& to) {
    const Rect part{from, to - from};
    if (part.size.x < least_.x || part.size.y < least_.y) return;
    const auto area = [](const Rect& one) { return one.size.x * one.size.y; };
    free_.insert(std::find_if(free_.begin() + before, free_.end(),
                              [&, mine = area(part)](const Rect& other) { return area(other) < mine; }),
                 part);
  };
  std::size_t kept = 0;
  for (std::size_t i = 0; i < before; ++i) {
    const Rect free = free_[i];
    if (!free.overlaps(taken)) {
      free_[kept++] = free;
      continue;
    }
    const Vec2f from = free.at, to = free.at + free.size;
    add(from, {taken.left(), to.y});
    add({taken.right(), from.y}, to);
    add(from, {to.x, taken.top()});
    add({from.x, taken.bottom()}, to);
  }
  for (std::size_t i = before; i < free_.size(); ++i) {
    const Rect part = free_[i];
    // Neighbours are mostly taken one after the other, so what holds it was likely found last.
    if (std::none_of(free_.rend() - kept, free_.rend(), [&](const Rect& free) { return inside(part, free); }))
      free_[kept++] = part;
  }
  free_.resize(kept);
}

bool FreeSpace::holds(const Rect& rect) const {
  constexpr float ROUNDING = 0.01f;
  return std::ranges::any_of(
      free_, [&](const Rect& free) { return inside(rect.grown(half_gap_ - ROUNDING), free); });
}

std::optional<Rect> FreeSpace::nearest(const Vec2f& size, const Vec2f& wish) const {
  std::optional<Rect> best;
  float shortest = std::numeric_limits<float>::max();
  for (const Rect& free : free_) {
    const Vec2f from = free.at + half_gap_, spare = free.size - 2.0f * half_gap_ - size;
    if (spare.x < 0.0f || spare.y < 0.0f) continue;
    const Vec2f at = glm::clamp(wish, from, from + spare);
    const float distance = glm::distance(at, wish);
    if (distance >= shortest) continue;
    shortest = distance;
    best = Rect{at, size};
  }
  return best;
}

std::optional<Rect> FreeSpace::roomiest(const Vec2f& least, const Vec2f& most, const Vec2f& wish) const {
  constexpr float FAR = 1000.0f;  // so far away, it has to be twice as large
  std::optional<Rect> best;
  float most_worth = 0.0f;
  for (const Rect& free : free_) {
    const Vec2f from = free.at + half_gap_, room = free.size - 2.0f * half_gap_, size = glm::min(room, most);
    if (size.x < least.x || size.y < least.y) continue;
    const Vec2f at = glm::clamp(wish, from, from + room - size);
    const float worth = size.x * size.y / (1.0f + glm::distance(at, wish) / FAR);
    if (worth <= most_worth) continue;
    most_worth = worth;
    best = Rect{at, size};
  }
  return best;
}

}  // namespace zrv
