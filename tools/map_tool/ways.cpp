#include "tools/map_tool/ways.h"

#include <algorithm>
#include <array>
#include <limits>

#include "tools/map_tool/floor_path.h"
#include "tools/map_tool/passage.h"

namespace zrv::map_tool {

namespace {

constexpr double SPACING = 4.6;  // between nodes that see each other
constexpr double LEAST_SPACING = 2.0;
constexpr double LATTICE = 5.0;  // nodes of open places stand in rows
constexpr double REACH = 5.0;    // how far the next node may be
constexpr double LONGEST_EDGE = 9.0;
constexpr double DETOUR = 1.12;    // an edge that saves less is left out
constexpr std::size_t TESTED = 5;  // nodes that a bot tries to get on the graph

class Finder {
 public:
  Finder(const ZrvArena& arena, const Floor& floor)
      : arena_(arena), floor_(floor), symmetric_(is_symmetric(arena)) {}

  Ways find() {
    place_rows();
    serve_all();
    do {
      std::ranges::sort(ways_.nodes, {}, [](const Vec3& v) { return std::tuple(v.z, v.x, v.y); });
      join();
    } while (bridge());
    return std::move(ways_);
  }

 private:
  struct Candidate {
    Vec3 at{0.0};
    double room = 0.0;
    bool in_row = false;
  };
  struct Edge {
    double length = 0.0;
    int a = 0;
    int b = 0;
  };

  void place(const Vec3& at) {
    ways_.nodes.push_back(at);
    if (symmetric_ && flat_distance(at, mirrored(at)) > 0.1) ways_.nodes.push_back(mirrored(at));
  }

  bool too_close(const Vec3& at) const {
    const auto close = [&](const Vec3& other) {
      const double distance = glm::length(other - at);
      return distance < LEAST_SPACING || (distance < SPACING && arena_.segment_clear(at, other));
    };
    const double to_twin = flat_distance(at, mirrored(at));
    if (symmetric_ && to_twin > 0.1 && to_twin < LEAST_SPACING) return true;
    return std::ranges::any_of(ways_.nodes, close);
  }

  void place_rows() {
    const auto in_row = [](double v) { return std::abs(std::remainder(v, LATTICE)) < 0.01; };
    for (const Floor::Spot& spot : floor_.spots())
      if (const double free = spot.access == Floor::Access::walk ? room(arena_, spot.feet) : 0.0; free > 0.0)
        candidates_.push_back({spot.feet, free, in_row(spot.feet.x) && in_row(spot.feet.z)});
    std::ranges::sort(candidates_, {}, [](const Candidate& c) {
      return std::tuple(!c.in_row || c.room < 0.8, -c.room, std::hypot(c.at.x, c.at.z), c.at.x, c.at.z,
                        c.at.y);
    });
    for (const Candidate& candidate : candidates_)
      if (!too_close(candidate.at)) place(candidate.at);
  }

  // Whether somebody who stands here finds a clear way to one of the nodes that he tries.
  bool is_served(const Vec3& feet) const {
    std::array<std::pair<double, std::size_t>, TESTED> nearest;
    nearest.fill({std::numeric_limits<double>::infinity(), 0});
    for (std::size_t i = 0; i < ways_.nodes.size(); ++i) {
      const Vec3 way = ways_.nodes[i] - feet;
      const std::pair entry{glm::dot(way, way), i};
      if (entry >= nearest.back()) continue;
      nearest.back() = entry;
      std::ranges::sort(nearest);
    }
    return std::ranges::any_of(nearest, [&](const auto& entry) {
      return std::isfinite(entry.first) && arena_.segment_clear(feet, ways_.nodes[entry.second]);
    });
  }

  std::vector<Vec3> unserved() const {
    std::vector<Vec3> places;
    for (const Floor::Spot& spot : floor_.spots())
      if (spot.access != Floor::Access::leap && !is_served(spot.feet)) places.push_back(spot.feet);
    return places;
  }

  // Adds nodes where they help most until nobody is left without one.
  void serve_all() {
    for (int round = 0; round < 200; ++round) {
      const std::vector<Vec3> places = unserved();
      if (places.empty()) return;
      const Vec3& first = places.front();
      const Candidate* best = nullptr;
      std::ptrdiff_t most = 0;
      for (const Candidate& candidate : candidates_) {
        if (glm::length(candidate.at - first) > REACH || !arena_.segment_clear(first, candidate.at)) continue;
        const auto helped = std::ranges::count_if(places, [&](const Vec3& feet) {
          return glm::length(feet - candidate.at) < REACH && arena_.segment_clear(feet, candidate.at);
        });
        if (helped <= most) continue;
        most = helped;
        best = &candidate;
      }
      if (!best) return;  // the check tells about it
      place(best->at);
    }
  }

  std::vector<Edge> possible_edges() const {
    std::vector<Edge> edges;
    const int count = static_cast<int>(ways_.nodes.size());
    for (int a = 0; a < count; ++a)
      for (int b = a + 1; b < count; ++b) {
        const Vec3 &from = ways_.nodes[static_cast<std::size_t>(a)],
                   &to = ways_.nodes[static_cast<std::size_t>(b)];
        const double length = glm::length(to - from);
        if (length < LONGEST_EDGE && is_way(arena_, from, to)) edges.push_back({length, a, b});
      }
    std::ranges::sort(edges, {}, [](const Edge& e) { return std::tuple(e.length, e.a, e.b); });
    return edges;
  }

  // The length of the way over the edges so far, as long as it is below the limit.
  bool has_way(int from, int to, double limit) {
    std::vector<double> costs(ways_.nodes.size(), std::numeric_limits<double>::infinity());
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

  // Shortest edges first; edges of one length are judged together, so that twins share their fate.
  void join() {
    joined_.assign(ways_.nodes.size(), {});
    ways_.edges.clear();
    const std::vector<Edge> edges = possible_edges();
    for (std::size_t first = 0; first < edges.size();) {
      std::vector<Edge> needed;
      std::size_t i = first;
      for (; i < edges.size() && edges[i].length < edges[first].length + 1e-9; ++i)
        if (!has_way(edges[i].a, edges[i].b, edges[i].length * DETOUR)) needed.push_back(edges[i]);
      for (const Edge& edge : needed) {
        joined_[static_cast<std::size_t>(edge.a)].emplace_back(edge.b, edge.length);
        joined_[static_cast<std::size_t>(edge.b)].emplace_back(edge.a, edge.length);
        ways_.edges.emplace_back(edge.a, edge.b);
      }
      first = i;
    }
    std::ranges::sort(ways_.edges);
  }

  // The nodes that can be reached from the first.
  std::vector<bool> reached() const {
    std::vector<bool> seen(ways_.nodes.size());
    std::vector<int> open{0};
    seen[0] = true;
    while (!open.empty()) {
      const int at = open.back();
      open.pop_back();
      for (const auto& [next, length] : joined_[static_cast<std::size_t>(at)])
        if (!seen[static_cast<std::size_t>(next)]) {
          seen[static_cast<std::size_t>(next)] = true;
          open.push_back(next);
        }
    }
    return seen;
  }

  // Adds nodes on the way to the nearest part that hangs together with the rest by no edge; false when there
  // is none. Stairs and landings need this: whoever stands there sees other nodes, but can't go straight.
  bool bridge() {
    const std::vector<bool> seen = reached();
    std::vector<Vec3> starts, goals;
    for (std::size_t i = 0; i < seen.size(); ++i) (seen[i] ? starts : goals).push_back(ways_.nodes[i]);
    if (goals.empty()) return false;
    const std::vector<Vec3> path = floor_path(arena_, floor_, starts, goals);
    bool placed = false;
    for (std::size_t at = 0; at + 1 < path.size();) {
      const auto fits = [&](std::size_t i) {
        return glm::length(path[i] - path[at]) < LONGEST_EDGE && is_way(arena_, path[at], path[i]) &&
               (i + 1 == path.size() || room(arena_, path[i]) > 0.0);
      };
      std::size_t next = path.size() - 1;
      while (next > at && !fits(next)) --next;
      if (next == at) return false;
      if (next + 1 < path.size()) {
        place(path[next]);
        placed = true;
      }
      at = next;
    }
    return placed;
  }

  const ZrvArena& arena_;
  const Floor& floor_;
  const bool symmetric_;
  std::vector<Candidate> candidates_;
  std::vector<std::vector<std::pair<int, double>>> joined_;
  Ways ways_;
};

}  // namespace

Ways find_ways(const ZrvArena& arena, const Floor& floor) {
  return Finder(arena, floor).find();
}

bool is_symmetric(const ZrvArena& arena) {
  const auto same = [](const Vec3& a, const Vec3& b) { return glm::length(a - b) < 1e-6; };
  return std::ranges::all_of(arena.pieces(), [&](const ArenaPiece& piece) {
    return std::ranges::any_of(arena.pieces(), [&](const ArenaPiece& other) {
      return same(other.centre, mirrored(piece.centre)) && same(other.size, piece.size);
    });
  });
}

}  // namespace zrv::map_tool
