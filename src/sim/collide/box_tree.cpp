#include "sim/collide/box_tree.h"

#include <limits>
#include <utility>

namespace zrv {
namespace {

constexpr double MARGIN = 1e-6;

Bounds joined(const Bounds& a, const Bounds& b) {
  return {glm::min(a.low, b.low), glm::max(a.high, b.high)};
}

double surface(const Bounds& b) {
  const Vec3 size = b.high - b.low;
  return size.x * size.y + size.y * size.z + size.z * size.x;
}

}  // namespace

Bounds bounds_of(const Body& body) {
  const Vec3& half = body.shape.half;
  Vec3 reach{half.x, half.y, half.x};
  if (body.shape.kind == ShapeKind::capsule) reach.y += half.x;
  if (body.shape.kind == ShapeKind::box)
    reach = glm::abs(body.axes.x) * half.x + glm::abs(body.axes.y) * half.y + glm::abs(body.axes.z) * half.z;
  return {body.centre - reach - MARGIN, body.centre + reach + MARGIN};
}

// A side it does not move along gets a huge number in place of infinity, which would give 0 * inf.
Line::Line(const Vec3& start, const Vec3& whole_way) : from(start), way(whole_way) {
  for (int i = 0; i < 3; ++i) inverse[i] = 1.0 / (std::abs(way[i]) < 1e-300 ? 1e-300 : way[i]);
}

void BoxTree::build(std::vector<Body> boxes) {
  boxes_ = std::move(boxes);
  nodes_.clear();
  if (boxes_.empty()) return;
  nodes_.emplace_back();
  build_node(0, 0, int(boxes_.size()), 0);
}

// Splits where the surfaces of both halves, weighed by what they hold, are smallest: that is how often lines
// meet them. It leaves the ground and long walls on their own near the root.
void BoxTree::build_node(int node, int first, int count, int depth) {
  const auto begin = boxes_.begin() + first;
  if (count == 1) {
    nodes_[node].bounds = bounds_of(*begin);
    nodes_[node].box = first;
    return;
  }
  const auto sort = [&](int axis) {
    std::stable_sort(begin, begin + count,
                     [axis](const Body& a, const Body& b) { return a.centre[axis] < b.centre[axis]; });
  };
  double least = std::numeric_limits<double>::infinity();
  int best_axis = 0, best_count = 0;
  std::vector<double> upper(count);
  for (int axis = 0; axis < 3; ++axis) {
    sort(axis);
    Bounds bounds = bounds_of(begin[count - 1]);
    for (int i = count - 1; i > 0; --i) {
      bounds = joined(bounds, bounds_of(begin[i]));
      upper[i] = surface(bounds) * (count - i);
    }
    bounds = bounds_of(begin[0]);
    for (int i = 1; i < count; ++i) {
      bounds = joined(bounds, bounds_of(begin[i - 1]));
      const double cost = surface(bounds) * i + upper[i];
      if (cost >= least) continue;
      least = cost;
      best_axis = axis;
      best_count = i;
    }
  }
  sort(best_axis);
  if (depth > MAX_DEPTH / 2) best_count = count / 2;  // boxes in boxes in boxes
  const int child = int(nodes_.size());
  nodes_.resize(child + 2);
  build_node(child, first, best_count, depth + 1);
  build_node(child + 1, first + best_count, count - best_count, depth + 1);
  nodes_[node].child = child;
  nodes_[node].bounds = joined(nodes_[child].bounds, nodes_[child + 1].bounds);
}

}  // namespace zrv
