/*
 * Reads a graph of waypoints, works out the next step between all pairs of them once, and answers
 * questions about ways from that table. Callers and edge lists speak of nodes by id, while nodes_,
 * by_cell_ and steps_ go by row, the place in nodes_; rows_ translates from one to the other.
 * parse adds all nodes, then all edges, then calls find_ways, which sorts the nodes and so changes
 * their rows. After that, path and length merely follow the table.
 */
#include "sim/map/routes.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "base/json.h"

namespace zrv {

namespace {

constexpr double FARTHEST = 10000.0;
constexpr std::size_t ENOUGH = 6;

// Rounds down, not towards zero: with cells of 8 metres, 3 lies in cell 0 and -3 in cell -1. A
// plain cast would put both in cell 0 and make that one twice as wide.
int cell(double v) {
  return static_cast<int>(std::floor(v / RouteGraph::NAV_CELL));
}

double squared(const Vec3& v) {
  return glm::dot(v, v);
}

}  // namespace

// Any id out of range gives -1, and so does every id while rows_ is still empty.
int RouteGraph::row(int node) const {
  return node < 0 || node >= static_cast<int>(rows_.size()) ? -1 : rows_[static_cast<std::size_t>(node)];
}

const Vec3& RouteGraph::position(int node) const {
  return nodes_[static_cast<std::size_t>(row(node))].position;
}

const std::vector<int>& RouteGraph::neighbours(int node) const {
  return nodes_[static_cast<std::size_t>(row(node))].edges;
}

Result<> RouteGraph::add_node(const Json& entry, const Vec2& half) {
  const auto id = read_whole(field(entry, "id"), 0, MAX_NODES - 1);
  const auto at = read_vec3(field(entry, "position"), FARTHEST);
  // has() refuses an id that was added before.
  if (!id || !at || has(static_cast<int>(*id))) return Failure{"Invalid authored bot waypoint"};
  // Nodes keep a metre from the edge: with a half extent of 40, x may go from -39 to 39.
  if (std::abs(at->x) > half.x - 1.0 || std::abs(at->z) > half.y - 1.0 || at->y < -0.5 || at->y > 40.0)
    return Failure{"Authored bot waypoint outside arena bounds"};
  // Must come before the push_back below, while the size is still the new node's row.
  rows_[static_cast<std::size_t>(*id)] = static_cast<std::int16_t>(nodes_.size());
  ids_.push_back(static_cast<int>(*id));
  nodes_.push_back({*at, cell(at->x), cell(at->z), {}});
  return {};
}

bool RouteGraph::add_edge(const Json& entry) {
  if (!entry.is_array() || entry.size() != 2) return false;
  const auto a = read_whole(entry[0], 0, MAX_NODES - 1), b = read_whole(entry[1], 0, MAX_NODES - 1);
  if (!a || !b || a == b) return false;
  const int from = static_cast<int>(*a), to = static_cast<int>(*b);
  if (!has(from) || !has(to)) return false;
  nodes_[static_cast<std::size_t>(row(from))].edges.push_back(to);
  // Edges count in both directions, so the way from a goal outwards is also the way back to it.
  // Repeated edges are removed later in find_ways.
  nodes_[static_cast<std::size_t>(row(to))].edges.push_back(from);
  return true;
}

Result<RouteGraph> RouteGraph::parse(const Json& file, const Vec2& half) {
  const Json &nodes = field(file, "nodes"), &edges = field(file, "edges");
  if (read_real(field(file, "schema_version"), 1.0, 1.0) != 1.0 || !nodes.is_array() || !edges.is_array() ||
      nodes.size() > MAX_NODES || edges.size() > MAX_EDGES)
    return Failure{"Invalid authored bot route graph"};
  RouteGraph graph;
  // add_node asks has() for duplicates, so the table must be filled with -1 before the first node.
  graph.rows_.assign(MAX_NODES, -1);
  for (const Json& entry : nodes)
    if (const auto added = graph.add_node(entry, half); !added) return Failure{added.code()};
  for (const Json& entry : edges)
    if (!graph.add_edge(entry)) return Failure{"Invalid authored bot route edge"};
  if (nodes.size() < 3) return Failure{"Empty authored bot graph"};
  graph.find_ways();
  // A -1 left in the table is a start that cannot reach some goal. Refusing it here is what lets
  // path and length follow steps without testing them.
  if (std::ranges::find(graph.steps_, -1) != graph.steps_.end())
    return Failure{"Disconnected authored bot waypoint"};
  return graph;
}

// Bots and heroes ask for ways all the time, and the graph never changes: so all ways are found once.
void RouteGraph::find_ways() {
  std::ranges::sort(ids_);
  std::vector<Node> sorted;
  // Still looks up the old rows, so rows_ may be rewritten only after all nodes have moved. Ids 7,
  // 2, 5 in the file have rows 0, 1, 2 and end up in rows 2, 0, 1.
  for (const int id : ids_) sorted.push_back(std::move(nodes_[static_cast<std::size_t>(row(id))]));
  nodes_ = std::move(sorted);
  for (std::size_t i = 0; i < ids_.size(); ++i) {
    rows_[static_cast<std::size_t>(ids_[i])] = static_cast<std::int16_t>(i);
    std::vector<int>& edges = nodes_[i].edges;
    // Sorted first, because std::unique removes only equal neighbours.
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
  }
  for (std::size_t i = 0; i < nodes_.size(); ++i) by_cell_.push_back(static_cast<std::int16_t>(i));
  std::ranges::sort(by_cell_, {}, cell_of());
  steps_.assign(nodes_.size() * nodes_.size(), -1);
  for (int goal = 0; goal < static_cast<int>(nodes_.size()); ++goal) find_ways_to(goal);
}

// Goes out from the goal; each node remembers from where it was reached first. Equals: the lower id.
void RouteGraph::find_ways_to(int goal) {
  using Reached = std::pair<double, int>;
  std::array<double, MAX_NODES> costs;
  costs.fill(std::numeric_limits<double>::infinity());
  // The part of the table that belongs to this goal, with one entry for each starting row.
  std::int16_t* steps = &steps_[static_cast<std::size_t>(goal) * nodes_.size()];
  std::vector<Reached> open{{0.0, goal}};
  costs[static_cast<std::size_t>(goal)] = 0.0;
  steps[goal] = static_cast<std::int16_t>(goal);
  while (!open.empty()) {
    std::pop_heap(open.begin(), open.end(), std::greater<>());
    const auto [cost, at] = open.back();
    open.pop_back();
    // A node is pushed again whenever a cheaper way to it turns up. The dearer entries stay in the
    // heap and are passed over here.
    if (cost > costs[static_cast<std::size_t>(at)]) continue;
    const Node& node = nodes_[static_cast<std::size_t>(at)];
    for (const int id : node.edges) {
      const auto next = static_cast<std::size_t>(row(id));
      const double total = cost + glm::length(nodes_[next].position - node.position);
      if (total >= costs[next]) continue;
      costs[next] = total;
      // The search runs outwards from the goal, so the node it came from is the next one on the
      // way in.
      steps[next] = static_cast<std::int16_t>(at);
      open.emplace_back(total, static_cast<int>(next));
      std::push_heap(open.begin(), open.end(), std::greater<>());
    }
  }
}

std::vector<RouteGraph::Near> RouteGraph::nearest_nodes(const Vec3& at, int avoid_node,
                                                        std::size_t most) const {
  std::vector<Near> found;
  const auto add = [&](std::int16_t row) {
    const auto i = static_cast<std::size_t>(row);
    if (ids_[i] != avoid_node) found.push_back({squared(nodes_[i].position - at), ids_[i]});
  };
  const int x = cell(at.x), z = cell(at.z);
  // Looks at 3 by 3 cells, then 5 by 5, then 9 by 9, until ENOUGH nodes are found. Each square
  // contains the one before, hence the clear(). If the largest still holds too few, all nodes are
  // taken.
  for (const int reach : {1, 2, 4}) {
    found.clear();
    // by_cell_ is sorted by column and then row, so the wanted part of a column is one unbroken
    // stretch. Around cell (2, 5) with reach 1, column 1 is read from (1, 4) to (1, 6).
    for (int column = x - reach; column <= x + reach; ++column)
      for (auto row = std::ranges::lower_bound(by_cell_, std::pair(column, z - reach), {}, cell_of());
           row != by_cell_.end() && cell_of()(*row) <= std::pair(column, z + reach); ++row)
        add(*row);
    if (found.size() >= ENOUGH) break;
  }
  if (found.size() < ENOUGH) {
    found.clear();
    for (const std::int16_t row : by_cell_) add(row);
  }
  // Must come before the partial sort, whose middle may not lie past the end.
  most = std::min(most, found.size());
  std::ranges::partial_sort(found, found.begin() + static_cast<std::ptrdiff_t>(most), {},
                            [](const Near& near) { return std::pair(near.distance_squared, near.node); });
  found.resize(most);
  return found;
}

int RouteGraph::closest(const Vec3& at) const {
  int found = -1;
  double least = std::numeric_limits<double>::infinity();
  for (std::size_t i = 0; i < nodes_.size(); ++i) {
    const double distance = squared(nodes_[i].position - at);
    // Ids ascend with i, so passing over equals keeps the lowest.
    if (distance >= least) continue;
    least = distance;
    found = ids_[i];
  }
  return found;
}

std::vector<Vec3> RouteGraph::path(int from, int to) const {
  const int goal = row(to);
  int at = row(from);
  if (at < 0 || goal < 0) return {};
  const std::int16_t* steps = &steps_[static_cast<std::size_t>(goal) * nodes_.size()];
  std::vector<Vec3> way{nodes_[static_cast<std::size_t>(at)].position};
  // Each step leads to a node that is nearer the goal along the graph, so the loop ends. When both
  // ids are the same the way is that one point.
  while (at != goal) {
    at = steps[at];
    way.push_back(nodes_[static_cast<std::size_t>(at)].position);
  }
  return way;
}

// Walks the same steps as path without building a list. An unknown id gives infinity, equal ids
// give 0.
double RouteGraph::length(int from, int to) const {
  const int goal = row(to);
  int at = row(from);
  if (at < 0 || goal < 0) return std::numeric_limits<double>::infinity();
  const std::int16_t* steps = &steps_[static_cast<std::size_t>(goal) * nodes_.size()];
  double length = 0.0;
  for (int next; at != goal; at = next) {
    next = steps[at];
    length += glm::distance(nodes_[static_cast<std::size_t>(at)].position,
                            nodes_[static_cast<std::size_t>(next)].position);
  }
  return length;
}

}  // namespace zrv
