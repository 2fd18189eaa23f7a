#include "client/hud/layout/free_space.h"

#include <algorithm>
#include <limits>

namespace zrv {
namespace {

constexpr float USELESS = 12.0f;  // lower than any text

bool inside(const Rect& rect, const Rect& area) {
  return rect.left() >= area.left() && rect.top() >= area.top() && rect.right() <= area.right() &&
         rect.bottom() <= area.bottom();
}

Rect between(const Vec2f& from, const Vec2f& to) {
  return {from, to - from};
}

}  // namespace

FreeSpace::FreeSpace(const Rect& area, float gap) : free_{area.grown(gap * 0.5f)}, half_gap_(gap * 0.5f) {}

void FreeSpace::take(const Rect& rect) {
  const Rect taken = rect.grown(half_gap_);
  const auto met = std::stable_partition(free_.begin(), free_.end(),
                                         [&](const Rect& free) { return !free.overlaps(taken); });
  std::vector<Rect> parts;
  for (auto free = met; free != free_.end(); ++free) {
    const Vec2f from = free->at, to = free->at + free->size;
    for (const Rect& part : {between(from, {taken.left(), to.y}), between({taken.right(), from.y}, to),
                             between(from, {to.x, taken.top()}), between({from.x, taken.bottom()}, to)})
      if (std::min(part.size.x, part.size.y) >= USELESS + 2.0f * half_gap_) parts.push_back(part);
  }
  free_.erase(met, free_.end());
  // The largest first, so that none comes before one that it lies in.
  std::ranges::stable_sort(parts, std::greater(), [](const Rect& part) { return part.size.x * part.size.y; });
  for (const Rect& part : parts)
    if (std::ranges::none_of(free_, [&](const Rect& free) { return inside(part, free); }))
      free_.push_back(part);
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
