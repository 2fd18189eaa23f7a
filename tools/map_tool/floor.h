// Where fighters can stand on a map, found by sending them everywhere.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "sim/map/arena.h"

namespace zrv::map_tool {

class Floor {
 public:
  static constexpr double CELL = 0.5;

  // How one gets to a place: on foot, by a fall or a short jump, or only by a leap at full speed.
  enum class Access : std::uint8_t { walk, fall, leap };

  struct Spot {
    Vec3 feet{0.0};
    Access access = Access::walk;
  };

  // Starts at the spawn points of the map.
  explicit Floor(const ZrvArena& arena);

  const std::vector<Spot>& spots() const { return spots_; }
  // The spot of the place's cell and height, null where nobody can stand.
  const Spot* at(const Vec3& feet) const;
  // Where somebody got out of the map, or fell out of the world.
  const std::vector<Vec3>& escapes() const { return escapes_; }

 private:
  int find(const Vec3& feet) const;
  void arrive(const Vec3& feet, Access access);
  void walk_everywhere(Access falls);
  void walk_from(std::size_t spot);
  void jump_from(std::size_t spot, double speed, Access access);

  const ZrvArena& arena_;
  std::vector<Spot> spots_;
  std::vector<char> hemmed_;  // by spot: whether a wall or an edge is near
  std::size_t walked_ = 0;    // spots from which all steps were tried
  std::vector<Vec3> falls_;   // where those landed who walked over an edge
  std::unordered_map<std::int64_t, std::vector<int>> cells_;
  std::vector<Vec3> escapes_;
};

}  // namespace zrv::map_tool
