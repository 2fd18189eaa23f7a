// The ways of a map as a graph of points, and the shortest way over it.
#pragma once

#include <cstdint>
#include <utility>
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
  // How many of the nearest nodes somebody tries to get on the graph. Maps are made for that.
  static constexpr std::size_t TRIED = 5;

  struct Near {
    double distance_squared;
    int node;
  };

  // Refused with the sentence that goes to the log. `half` is the map's half extent.
  static Result<RouteGraph> parse(const Json& file, const Vec2& half);

  bool empty() const { return ids_.empty(); }
  // In ascending order.
  const std::vector<int>& ids() const { return ids_; }
  bool has(int node) const { return row(node) >= 0; }
  // Both only for nodes of the graph.
  const Vec3& position(int node) const;
  const std::vector<int>& neighbours(int node) const;

  // Nearest first and no more than `most`; looks around `at` and only then further, so far nodes may be left
  // out.
  std::vector<Near> nearest_nodes(const Vec3& at, int avoid_node = -1, std::size_t most = MAX_NODES) const;
  // The nearest of all, the lowest id among equals; -1 when the graph is empty.
  int closest(const Vec3& at) const;
  // Both ends included; empty when there is no way.
  std::vector<Vec3> path(int from, int to) const;
  // Metres along that path.
  double length(int from, int to) const;

 private:
  struct Node {
    Vec3 position{0.0};
    int cell_x = 0;
    int cell_z = 0;
    std::vector<int> edges;  // ids, ascending
  };

  Result<> add_node(const Json& entry, const Vec2& half);
  bool add_edge(const Json& entry);
  // The place of a node in `nodes_`, -1 for none.
  int row(int node) const;
  // Tells the cell, column and row, of a place in `nodes_`.
  auto cell_of() const {
    return [this](std::int16_t i) {
      const Node& node = nodes_[static_cast<std::size_t>(i)];
      return std::pair(node.cell_x, node.cell_z);
    };
  }
  void find_ways();
  void find_ways_to(int goal);

  std::vector<int> ids_;
  std::vector<Node> nodes_;            // as `ids_`
  std::vector<std::int16_t> by_cell_;  // places in `nodes_`, column after column of cells
  std::vector<std::int16_t> rows_;     // by id
  std::vector<std::int16_t> steps_;    // by goal, then by start: the next node of the shortest way
};

}  // namespace zrv
