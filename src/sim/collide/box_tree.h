// The fixed boxes of a map, sorted by place, so that a query looks at few of them.
#pragma once

#include <algorithm>
#include <vector>

#include "sim/collide/shapes.h"

namespace zrv {

struct Bounds {
  Vec3 low{0.0};
  Vec3 high{0.0};

  bool meets(const Bounds& o) const {
    return low.x <= o.high.x && high.x >= o.low.x && low.y <= o.high.y && high.y >= o.low.y &&
           low.z <= o.high.z && high.z >= o.low.z;
  }
};

// A little larger than the body, so that rounding never hides it.
Bounds bounds_of(const Body& body);

struct Line {
  Line(const Vec3& start, const Vec3& whole_way);

  // Whether it may come into the bounds within this part of the way.
  bool meets(const Bounds& b, double part) const {
    const Vec3 a = (b.low - from) * inverse, c = (b.high - from) * inverse;
    const double in = std::max({std::min(a.x, c.x), std::min(a.y, c.y), std::min(a.z, c.z), 0.0});
    const double out = std::min({std::max(a.x, c.x), std::max(a.y, c.y), std::max(a.z, c.z), part});
    return in <= out;
  }

  Vec3 from, way, inverse;
};

class BoxTree {
 public:
  void build(std::vector<Body> boxes);

  // Calls see(box) for all that may meet the bounds, and maybe for some more.
  template <typename See>
  void within(const Bounds& bounds, See&& see) const;

  // Calls see(box) for all that the line may meet, nearer branches first. It returns the part of the way that
  // still matters; below 0 ends the search.
  template <typename See>
  void along(const Line& line, See&& see) const;

 private:
  // A branch is followed by its lower half; the upper half starts where that ends.
  struct Node {
    Bounds bounds;
    int after = 0;  // the first node that is not below this one
    int first = 0;
    int count = 0;  // 0: a branch
    int axis = 0;   // along which a branch was split
  };

  void build_node(int first, int count);

  std::vector<Body> boxes_;
  std::vector<Node> nodes_;
};

template <typename See>
void BoxTree::within(const Bounds& bounds, See&& see) const {
  for (int i = 0, end = int(nodes_.size()); i < end;) {
    const Node& node = nodes_[i];
    if (!node.bounds.meets(bounds)) {
      i = node.after;
      continue;
    }
    for (int k = 0; k < node.count; ++k) see(boxes_[node.first + k]);
    ++i;
  }
}

template <typename See>
void BoxTree::along(const Line& line, See&& see) const {
  int waiting[64];
  int count = 0;
  double part = 1.0;
  if (!nodes_.empty()) waiting[count++] = 0;
  while (count > 0) {
    const int at = waiting[--count];
    const Node& node = nodes_[at];
    if (!line.meets(node.bounds, part)) continue;
    if (node.count == 0) {
      const int low = at + 1, high = nodes_[low].after;
      const bool low_first = line.way[node.axis] >= 0.0;
      waiting[count++] = low_first ? high : low;
      waiting[count++] = low_first ? low : high;
    }
    for (int k = 0; k < node.count; ++k) {
      part = see(boxes_[node.first + k]);
      if (part < 0.0) return;
    }
  }
}

}  // namespace zrv
