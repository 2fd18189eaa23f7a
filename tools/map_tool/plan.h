// A map drawn from above, for people who judge what is on it. North is up.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "assets/lib/image.h"
#include "sim/map/arena.h"

namespace zrv::map_tool {

class Plan {
 public:
  // Draws the level; darker pieces are lower.
  explicit Plan(const ZrvArena& arena, double pixels_per_metre = 16.0);

  // Colours are 0xrrggbb; sizes are metres, and what is drawn later covers what was before.
  void dot(const Vec3& at, double radius, std::uint32_t colour, double opacity = 1.0);
  void ring(const Vec3& at, double radius, std::uint32_t colour);
  void line(const Vec3& from, const Vec3& to, double width, std::uint32_t colour, double opacity = 1.0);
  // Fills any convex outline.
  void area(std::span<const Vec3> corners, std::uint32_t colour, double opacity = 1.0);

  // Draws the map's own contents: zones, spawns, pickups, lanes, routes.
  void add_contents();
  void add_routes();
  void add_cover();

  // The bytes of the file.
  std::string png() const;

 private:
  void add_piece(const ArenaPiece& piece);
  // Blends the colour into all pixels within the bounds for which inside(x, z) holds.
  template <class Inside>
  void fill(const Vec3& low, const Vec3& high, std::uint32_t colour, double opacity, Inside&& inside);

  const ZrvMapData& map_;
  const double scale_;
  assets::Image image_;
};

}  // namespace zrv::map_tool
