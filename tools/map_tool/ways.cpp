#include "tools/map_tool/ways.h"

#include <algorithm>
#include <array>
#include <functional>
#include <limits>

#include "tools/map_tool/floor_path.h"
#include "tools/map_tool/passage.h"
#include "tools/map_tool/way_edges.h"

namespace zrv::map_tool {

namespace {

constexpr double SPACING = 4.6;  // between nodes that see each other
constexpr double LEAST_SPACING = 2.0;
constexpr double LATTICE = 5.0;  // nodes of open places stand in rows
constexpr double REACH = 5.0;    // how far the next node may be

class Finder {
 public:
  Finder(const ZrvArena& arena, const Floor& floor)
      : arena_(arena), floor_(floor), floor_ways_(arena, floor), symmetric_(is_symmetric(arena)) {}

  Ways find() {
    place_rows();
    serve_all();
    do {
      std::ranges::sort(ways_.nodes, {}, [](const Vec3& v) { return std::tuple(v.z, v.x, v.y); });
      ways_.edges = find_edges(arena_, ways_.nodes);
    } while (join_next_part() || add_shortcuts());
    return std::move(ways_);
  }

 private:
  struct Candidate {
    Vec3 at{0.0};
    double room = 0.0;
    bool in_row = false;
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

  // Distance and index of the nodes that somebody tries who stands here, the nearest first.
  using Tried = std::array<std::pair<double, std::size_t>, RouteGraph::TRIED>;
  Tried nearest(const Vec3& feet) const {
    Tried nearest;
    nearest.fill({std::numeric_limits<double>::infinity(), 0});
    for (std::size_t i = 0; i < ways_.nodes.size(); ++i) {
      const std::pair entry{glm::distance(ways_.nodes[i], feet), i};
      if (entry >= nearest.back()) continue;
      nearest.back() = entry;
      std::ranges::sort(nearest);
    }
    return nearest;
  }

  // Somebody who finds no clear way to any of them, and how near another one must be for him to try it.
  struct Lost {
    Floor::Spot spot;
    double reach = 0.0;
  };
  std::vector<Lost> unserved() const {
    std::vector<Lost> places;
    for (const Floor::Spot& spot : floor_.spots()) {
      if (spot.access == Floor::Access::leap) continue;
      const Tried tried = nearest(spot.feet);
      const bool served = std::ranges::any_of(tried, [&](const auto& entry) {
        return std::isfinite(entry.first) && joins(arena_, spot, ways_.nodes[entry.second]);
      });
      if (!served) places.push_back({spot, std::min(REACH, tried.back().first)});
    }
    return places;
  }

  bool helps(const Vec3& node, const Lost& lost) const {
    return glm::distance(node, lost.spot.feet) < lost.reach && joins(arena_, lost.spot, node);
  }

  // The node that helps most, of those that help this one; null when none does.
  const Candidate* best_for(const Lost& one, const std::vector<Lost>& all) const {
    const Candidate* best = nullptr;
    std::ptrdiff_t most = 0;
    for (const Candidate& candidate : candidates_) {
      if (!helps(candidate.at, one)) continue;
      const auto helped =
          std::ranges::count_if(all, [&](const Lost& lost) { return helps(candidate.at, lost); });
      if (helped <= most) continue;
      most = helped;
      best = &candidate;
    }
    return best;
  }

  // Adds nodes until nobody is left without one, but those whom none helps: the check tells about them.
  void serve_all() {
    while (ways_.nodes.size() < RouteGraph::MAX_NODES) {
      const std::vector<Lost> places = unserved();
      const Candidate* best = nullptr;
      for (std::size_t i = 0; i < places.size() && !best; ++i) best = best_for(places[i], places);
      if (!best) return;
      place(best->at);
    }
  }

  // Joins the nearest part of the graph that hangs together with the rest by no edge; false when there is
  // none. The game refuses a graph in two parts, so one to which no way leads is given up.
  bool join_next_part() {
    const std::vector<bool> joined = largest_part(ways_);
    std::vector<Vec3> starts, goals;
    for (std::size_t i = 0; i < joined.size(); ++i) (joined[i] ? starts : goals).push_back(ways_.nodes[i]);
    if (goals.empty()) return false;
    const std::vector<Vec3> path = floor_path(floor_ways_, starts, goals);
    if (!place_along(path)) remove_part(path.empty() ? goals.front() : path.back());
    return true;
  }

  struct Shortcut {
    double saves = 0.0;
    std::vector<Vec3> path;
  };
  // Walks from each node to those around it to which the ways lead far round; the longest detours first.
  std::vector<Shortcut> missing_shortcuts() {
    constexpr double AROUND = 12.0, DETOUR = 1.5, LONGER = 5.0;
    std::vector<Shortcut> shortcuts;
    for (std::size_t a = 0; a < ways_.nodes.size(); ++a) {
      const std::vector<double> lengths = way_lengths(ways_, a);
      floor_ways_.go_out({ways_.nodes[a]}, AROUND);
      for (std::size_t b = a + 1; b < ways_.nodes.size(); ++b)
        if (const double walk = floor_ways_.cost(ways_.nodes[b]); lengths[b] > DETOUR * walk + LONGER)
          shortcuts.push_back({lengths[b] - walk, floor_ways_.path(ways_.nodes[b])});
    }
    std::ranges::stable_sort(shortcuts, std::greater<>(), &Shortcut::saves);
    return shortcuts;
  }

  // Adds nodes where somebody goes around a corner at once who would be led around the house. False when
  // there is no such corner.
  bool add_shortcuts() {
    constexpr double APART = 12.0;  // shortcuts so near may be one
    std::vector<Vec3> placed;
    for (const Shortcut& shortcut : missing_shortcuts()) {
      const Vec3& middle = shortcut.path[shortcut.path.size() / 2];
      if (std::ranges::any_of(placed, [&](const Vec3& at) { return glm::distance(at, middle) < APART; }) ||
          ways_.nodes.size() + shortcut.path.size() > RouteGraph::MAX_NODES || !place_along(shortcut.path))
        continue;
      placed.push_back(middle);
      if (symmetric_) placed.push_back(mirrored(middle));
    }
    if (placed.empty()) return false;
    serve_all();  // the new nodes may be nearer to somebody than the one that he sees
    return true;
  }

  // Adds nodes along a path. Stairs and landings need them: whoever stands there sees other nodes, but can't
  // go straight. False when no node was missing or one can't be placed.
  bool place_along(const std::vector<Vec3>& path) {
    std::vector<Vec3> missing;
    for (std::size_t at = 0; at + 1 < path.size();) {
      const auto fits = [&](std::size_t i) {
        return glm::length(path[i] - path[at]) < LONGEST_EDGE && is_way(arena_, path[at], path[i]) &&
               (i + 1 == path.size() || room(arena_, path[i]) > 0.0);
      };
      std::size_t next = path.size() - 1;
      while (next > at && !fits(next)) --next;
      if (next == at) return false;
      if (next + 1 < path.size()) missing.push_back(path[next]);
      at = next;
    }
    for (const Vec3& at : missing) place(at);
    return !missing.empty();
  }

  // Takes out all nodes that hang together with the one at that place.
  void remove_part(const Vec3& at) {
    const std::vector<bool> part = part_of(ways_, nearest(at).front().second);
    std::vector<Vec3> kept;
    for (std::size_t i = 0; i < part.size(); ++i)
      if (!part[i]) kept.push_back(ways_.nodes[i]);
    ways_.nodes = std::move(kept);
  }

  const ZrvArena& arena_;
  const Floor& floor_;
  FloorWays floor_ways_;
  const bool symmetric_;
  std::vector<Candidate> candidates_;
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
