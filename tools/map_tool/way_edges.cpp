#include "tools/map_tool/way_edges.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <tuple>

#include "tools/map_tool/passage.h"

namespace zrv::map_tool {

namespace {

constexpr double DETOUR = 1.12;  // an edge that saves less is left out

struct Edge {
  double length = 0.0;
  int a = 0;
  int b = 0;
};

std::vector<Edge> possible_edges(const ZrvArena& arena, const std::vector<Vec3>& nodes) {
  std::vector<Edge> edges;
  const int count = static_cast<int>(nodes.size());
  for (int a = 0; a < count; ++a)
    for (int b = a + 1; b < count; ++b) {
      const Vec3 &from = nodes[static_cast<std::size_t>(a)], &to = nodes[static_cast<std::size_t>(b)];
      const double length = glm::length(to - from);
      if (length < LONGEST_EDGE && is_way(arena, from, to)) edges.push_back({length, a, b});
    }
  std::ranges::sort(edges, {}, [](const Edge& e) { return std::tuple(e.length, e.a, e.b); });
  return edges;
}

// The edges so far.
class Net {
 public:
  explicit Net(std::size_t nodes) : joined_(nodes) {}

  void add(const Edge& edge) {
    joined_[static_cast<std::size_t>(edge.a)].emplace_back(edge.b, edge.length);
    joined_[static_cast<std::size_t>(edge.b)].emplace_back(edge.a, edge.length);
  }

  // Whether one gets there on a way that is no longer than the limit.
  bool has_way(int from, int to, double limit) const {
    std::vector<double> costs(joined_.size(), std::numeric_limits<double>::infinity());
    std::vector<std::pair<double, int>> open{{0.0, from}};
    while (!open.empty()) {
      std::ranges::pop_heap(open, std::greater<>());
      const auto [cost, at] = open.back();
      open.pop_back();
      if (at == to) return true;
      for (const auto& [next, length] : joined_[static_cast<std::size_t>(at)]) {
        const double total = cost + length;
        if (total > limit || total >= costs[static_cast<std::size_t>(next)]) continue;
        costs[static_cast<std::size_t>(next)] = total;
        open.emplace_back(total, next);
        std::ranges::push_heap(open, std::greater<>());
      }
    }
    return false;
  }

 private:
  std::vector<std::vector<std::pair<int, double>>> joined_;
};

}  // namespace

// Shortest edges first; edges of one length are judged together, so that twins share their fate.
std::vector<std::pair<int, int>> find_edges(const ZrvArena& arena, const std::vector<Vec3>& nodes) {
  std::vector<std::pair<int, int>> found;
  Net net(nodes.size());
  const std::vector<Edge> edges = possible_edges(arena, nodes);
  for (std::size_t first = 0; first < edges.size();) {
    std::vector<Edge> needed;
    std::size_t i = first;
    for (; i < edges.size() && edges[i].length < edges[first].length + 1e-9; ++i)
      if (!net.has_way(edges[i].a, edges[i].b, edges[i].length * DETOUR)) needed.push_back(edges[i]);
    for (const Edge& edge : needed) {
      net.add(edge);
      found.emplace_back(edge.a, edge.b);
    }
    first = i;
  }
  std::ranges::sort(found);
  return found;
}

std::vector<double> way_lengths(const Ways& ways, std::size_t node) {
  std::vector<double> lengths(ways.nodes.size(), std::numeric_limits<double>::infinity());
  lengths[node] = 0.0;
  for (bool shorter = true; shorter;) {
    shorter = false;
    for (const auto& [one, other] : ways.edges) {
      const auto a = static_cast<std::size_t>(one), b = static_cast<std::size_t>(other);
      const double edge = glm::distance(ways.nodes[a], ways.nodes[b]);
      const double to_a = std::min(lengths[a], lengths[b] + edge);
      const double to_b = std::min(lengths[b], lengths[a] + edge);
      shorter = shorter || to_a < lengths[a] || to_b < lengths[b];
      lengths[a] = to_a;
      lengths[b] = to_b;
    }
  }
  return lengths;
}

std::vector<bool> part_of(const Ways& ways, std::size_t node) {
  std::vector<bool> part(ways.nodes.size());
  part[node] = true;
  for (bool grows = true; grows;) {
    grows = false;
    for (const auto& [one, other] : ways.edges) {
      const auto a = static_cast<std::size_t>(one), b = static_cast<std::size_t>(other);
      if (part[a] == part[b]) continue;
      part[a] = part[b] = grows = true;
    }
  }
  return part;
}

std::vector<bool> largest_part(const Ways& ways) {
  std::vector<bool> largest, seen(ways.nodes.size());
  for (std::size_t node = 0; node < seen.size(); ++node) {
    if (seen[node]) continue;
    std::vector<bool> part = part_of(ways, node);
    for (std::size_t i = 0; i < part.size(); ++i) seen[i] = seen[i] || part[i];
    if (std::ranges::count(part, true) > std::ranges::count(largest, true)) largest = std::move(part);
  }
  return largest;
}

}  // namespace zrv::map_tool
