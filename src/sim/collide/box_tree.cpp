#include "sim/collide/box_tree.h"

#include <utility>

namespace zrv {
namespace {

constexpr int LEAF_SIZE = 4;
constexpr double MARGIN = 1e-6;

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
  if (!boxes_.empty()) build_node(0, int(boxes_.size()));
}

void BoxTree::build_node(int first, int count) {
  const int self = int(nodes_.size());
  nodes_.emplace_back();
  const auto begin = boxes_.begin() + first, end = begin + count;
  Bounds all = bounds_of(*begin);
  for (auto it = begin; it != end; ++it) {
    const Bounds b = bounds_of(*it);
    all = {glm::min(all.low, b.low), glm::max(all.high, b.high)};
  }
  nodes_[self].bounds = all;
  if (count <= LEAF_SIZE) {
    nodes_[self].first = first;
    nodes_[self].count = count;
  } else {
    const Vec3 size = all.high - all.low;
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    std::stable_sort(begin, end,
                     [axis](const Body& a, const Body& b) { return a.centre[axis] < b.centre[axis]; });
    nodes_[self].axis = axis;
    build_node(first, count / 2);
    build_node(first + count / 2, count - count / 2);
  }
  nodes_[self].after = int(nodes_.size());
}

}  // namespace zrv
