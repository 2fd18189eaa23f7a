#include "sim/map/arena.h"

namespace zrv {

namespace {

constexpr double DEGREE = PI / 180.0;
constexpr double BOUNDARY = 2.0;  // thickness: half of it lies inside the map
constexpr double RAMP_THICKNESS = 0.2;
constexpr double ELBOW = 0.36;  // half the width that a fighter needs

ArenaPiece solid_piece(const MapSolid& solid) {
  if (!solid.ramp) return {solid.name, solid.color, solid.a, solid.b, yaw_axes(solid.yaw * DEGREE)};
  const Body body = ramp(solid.a, solid.b, solid.width, RAMP_THICKNESS);
  return {solid.name, solid.color, body.centre, body.shape.half * 2.0, body.axes};
}

}  // namespace

void ZrvArena::build(const ZrvMapData& map) {
  map_ = &map;
  world_.clear();
  pieces_.clear();
  add_boundary();
  for (std::size_t i = 0; i < map.buildings.size(); ++i) add_building(static_cast<int>(i), map.buildings[i]);
  for (const MapSolid& solid : map.solids) add(solid_piece(solid));
}

void ZrvArena::add(ArenaPiece piece) {
  Body body;
  body.shape = box_shape(piece.size);
  body.centre = piece.centre;
  body.axes = piece.axes;
  world_.add(body);
  pieces_.push_back(std::move(piece));
}

void ZrvArena::add_boundary() {
  const Vec2 half = map_->half;
  const double height = map_->wall_height;
  const auto wall = [&](const char* name, double x, double z, const Vec3& size) {
    add({name, map_->wall_color, {x, height / 2.0, z}, size, {}});
  };
  add({"Ground", map_->ground_color, {0.0, -0.5, 0.0}, {2.0 * half.x, 1.0, 2.0 * half.y}, {}});
  wall("North", 0.0, -half.y, {2.0 * half.x, height, BOUNDARY});
  wall("South", 0.0, half.y, {2.0 * half.x, height, BOUNDARY});
  wall("West", -half.x, 0.0, {BOUNDARY, height, 2.0 * half.y});
  wall("East", half.x, 0.0, {BOUNDARY, height, 2.0 * half.y});
}

bool ZrvArena::segment_clear(const Vec3& from, const Vec3& to, Layers solid) const {
  const Vec3 way = to - from;
  if (glm::length(way) < 0.05) return true;
  const double flat = std::hypot(way.x, way.z);
  const Vec3 a = from + UP * CHEST, b = to + UP * CHEST;
  if (world_.blocked(a, b, solid)) return false;
  if (flat < 1e-6) return true;
  const Vec3 side{way.z / flat * ELBOW, 0.0, -way.x / flat * ELBOW};
  return !world_.blocked(a + side, b + side, solid) && !world_.blocked(a - side, b - side, solid);
}

}  // namespace zrv
