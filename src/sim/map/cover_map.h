// Where a map offers cover, and questions about it by place.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "base/math.h"

namespace zrv {

class ZrvCoverMap {
 public:
  static constexpr int MAX_POINTS = 256;
  static constexpr double CELL = 4.0;
  static constexpr std::uint8_t PEEK_OVER = 1;
  static constexpr std::uint8_t PEEK_LEFT = 2;
  static constexpr std::uint8_t PEEK_RIGHT = 4;

  struct Point {
    Vec3 position{0.0};  // where the fighter's feet stand
    Vec3 facing{0.0};    // level, out over the cover towards what it protects from
    bool low = false;
    std::uint8_t peeks = 0;
    int entry = -1;  // the route node through which bots come, -1 for none
  };

  // Nothing for a refused file; `error` then names the first fault ("schema", "count", "point 3" ...).
  static std::optional<ZrvCoverMap> parse(const Json& file, std::string& error);

  int size() const { return static_cast<int>(points_.size()); }
  const Point& point(int i) const { return points_[static_cast<std::size_t>(i)]; }

  // All points of the cells that the radius touches: callers look at the distance themselves.
  std::vector<int> near(const Vec3& at, double radius) const;
  // Level distance below the radius and height within the band; -1 for none.
  int nearest(const Vec3& at, double radius, double band = 0.8) const;
  Vec3 left_of(int i) const;
  // Whether the point protects from something at `from`.
  bool shields(int i, const Vec3& from) const;

 private:
  struct Cell {
    int x;
    int z;
  };

  static Cell cell_of(const Vec3& at);
  int rows() const { return high_.z - low_.z + 1; }
  void sort_into_cells();
  // Calls see(point) for all in the cells from `low` to `high`.
  template <class See>
  void visit(const Cell& low, const Cell& high, See&& see) const;

  std::vector<Point> points_;
  // The cells that hold points lie between these two.
  Cell low_{0, 0};
  Cell high_{-1, -1};
  std::vector<int> sorted_;  // points by cell, column after column
  std::vector<int> starts_;  // by cell, where its points begin in `sorted_`, and one more for the end
};

}  // namespace zrv
