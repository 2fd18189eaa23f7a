// The fixed boxes of a map, sorted by place, so that a query looks at few of them.
#pragma once

#include <algorithm>
#include <utility>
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

  // The part of the way after which it may come into the bounds; NEVER if not within this part.
  double enters(const Bounds& b, double part) const {
    const Vec3 one = (b.low - from) * inverse, other = (b.high - from) * inverse;
    const Vec3 first = glm::min(one, other), last = glm::max(one, other);
    const double in = std::max(std::max(first.x, first.y), std::max(first.z, 0.0));
    const double out = std::min(std::min(last.x, last.y), std::min(last.z, part));
    return in <= out ? in : NEVER;
  }

  static constexpr double NEVER = 2.0;
  Vec3 from, way, inverse;
};

class BoxTree {
 public:
  void build(std::vector<Body> boxes);

  // Calls see(box) for all that may meet the bounds.
  template <typename See>
  void within(const Bounds& bounds, See&& see) const;

  // Calls see(box) for all that the line may meet, the nearer first. It returns the part of the way that
  // still matters; below 0 ends the search.
  template <typename See>
  void along(const Line& line, See&& see) const;

 private:
  struct Node {
    Bounds bounds;
    int box = -1;   // below 0: a branch
    int child = 0;  // the first of two
  };
  static constexpr int MAX_DEPTH = 64;

  void build_node(int node, int first, int count, int depth);

  std::vector<Body> boxes_;
  std::vector<Node> nodes_;
};

template <typename See>
void BoxTree::within(const Bounds& bounds, See&& see) const {
  int waiting[MAX_DEPTH];
  int count = 0;
  if (!nodes_.empty()) waiting[count++] = 0;
  while (count > 0) {
    const Node& node = nodes_[waiting[--count]];
    if (!node.bounds.meets(bounds)) continue;
    if (node.box >= 0) {
      see(boxes_[node.box]);
    } else {
      waiting[count++] = node.child + 1;
      waiting[count++] = node.child;
    }
  }
}

template <typename See>
void BoxTree::along(const Line& line, See&& see) const {
  struct Waiting {
    int node;
    double enters;
  } waiting[MAX_DEPTH];
  int count = 0;
  double part = 1.0;
  if (!nodes_.empty()) waiting[count++] = {0, 0.0};
  while (count > 0) {
    Waiting next = waiting[--count];
    while (next.enters <= part && nodes_[next.node].box < 0) {
      const int child = nodes_[next.node].child;
      Waiting other{child + 1, line.enters(nodes_[child + 1].bounds, part)};
      next = {child, line.enters(nodes_[child].bounds, part)};
      if (other.enters < next.enters) std::swap(next, other);
      if (other.enters <= part) waiting[count++] = other;
    }
    if (next.enters <= part) part = see(boxes_[nodes_[next.node].box]);
  }
}

}  // namespace zrv
