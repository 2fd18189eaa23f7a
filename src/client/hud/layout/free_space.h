// What is left of a screen: every largest rectangle in which nothing stands yet.
#pragma once

#include <optional>
#include <vector>

#include "engine/rect.h"

namespace zrv {

class FreeSpace {
 public:
  // Things keep that gap between each other, and may touch the edge of the area. Smaller places than `least`
  // are forgotten, which saves time.
  FreeSpace(const Rect& area, float gap, const Vec2f& least);

  void take(const Rect& rect);
  bool holds(const Rect& rect) const;
  // Where something of that size comes nearest to its wish.
  std::optional<Rect> nearest(const Vec2f& size, const Vec2f& wish) const;
  // A large place, but at least of one and at most of the other size, that is not far from the wish.
  std::optional<Rect> roomiest(const Vec2f& least, const Vec2f& most, const Vec2f& wish) const;

 private:
  // All of them are grown by half a gap, as is all that is taken: so gaps take care of themselves.
  std::vector<Rect> free_;
  float half_gap_;
  Vec2f least_;  // size of any of them
};

}  // namespace zrv
