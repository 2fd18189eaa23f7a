// The ways of a map as a graph of points, and the shortest way over it.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/json_fwd.h"
#include "base/math.h"
#include "base/result.h"

namespace zrv {

class RouteGraph {
 public:
  static constexpr int MAX_NODES = 512;
  static constexpr int MAX_EDGES = 1536;
  static constexpr double NAV_CELL = 8.0;

  struct Near {
    double distance_squared;
    int node;
  };

  // Refused with the sentence that goes to the log. `half` is the map's half extent.
  static Result<RouteGraph> parse(const Json& file, const Vec2& half);

  bool empty() const { return ids_.empty(); }
  // In ascending order.
  const std::vector<int>& ids() const { return ids_; }
  bool has(int node) const;
  const Vec3& position(int node) const;
  const std::vector<int>& neighbours(int node) const;

  // Nearest first; looks around `at` and only then further, so far nodes may be left out.
  std::vector<Near> nearest_nodes(const Vec3& at, int avoid_node = -1) const;
  // The nearest of all, the lowest id among equals; -1 when the graph is empty.
  int closest(const Vec3& at) const;
  // Both ends included; empty when there is no way.
  std::vector<Vec3> path(int from, int to) const;

 private:
  struct Node {
    Vec3 position{0.0};
    std::vector<int> edges;
    bool used = false;
  };
  std::vector<int> ids_;
  std::vector<Node> nodes_;
  std::unordered_map<std::int64_t, std::vector<int>> cells_;
};

}  // namespace zrv
