#include "tests/sim/collide/block_scene.h"

namespace zrv {
namespace {

using Bodies = std::vector<Body>;

constexpr double WALL = 0.35;
constexpr double HOUSE_HEIGHT = 6.0;

Body box(const Vec3& centre, const Vec3& size, double yaw = 0.0) {
  Body body;
  body.shape = box_shape(size);
  body.centre = centre;
  body.axes = yaw_axes(yaw);
  return body;
}

// A wall along x or z with two doors and a window.
void add_wall(Bodies& bodies, const Vec3& start, const Vec3& along, double length) {
  const Vec3 across{std::abs(along.z) * WALL, 0.0, std::abs(along.x) * WALL};
  const auto piece = [&](double from, double to, double low, double high) {
    bodies.push_back(box(start + along * ((from + to) * 0.5) + UP * ((low + high) * 0.5),
                         glm::abs(along) * (to - from) + across + UP * (high - low)));
  };
  const double doors[3][3] = {{1.15, 2.85, 2.6}, {4.2, 5.8, 2.6}, {length - 2.9, length - 1.2, 2.6}};
  double cursor = 0.0;
  for (const auto& [from, to, height] : doors) {
    piece(cursor, from, 0.0, HOUSE_HEIGHT);
    piece(from, to, height, HOUSE_HEIGHT);
    cursor = to;
  }
  piece(cursor, length, 0.0, HOUSE_HEIGHT);
}

// Corners at (x, z) and (x + 12, z + 10). The fire escape climbs towards -z on the east or +z on the west
// side.
void add_house(Bodies& bodies, double x, double z, bool stairs_east) {
  const double width = 12.0, depth = 10.0, inset = WALL / 2.0;
  add_wall(bodies, {x, 0, z + depth - inset}, {1, 0, 0}, width);
  add_wall(bodies, {x + width, 0, z + inset}, {-1, 0, 0}, width);
  add_wall(bodies, {x + width - inset, 0, z + depth}, {0, 0, -1}, depth);
  add_wall(bodies, {x + inset, 0, z}, {0, 0, 1}, depth);
  const Vec3 middle{x + width / 2.0, 0.0, z + depth / 2.0};
  bodies.push_back(box(middle + UP * 3.15, {width, 0.3, depth}));
  bodies.push_back(box(middle + UP * (HOUSE_HEIGHT + 0.15), {width, 0.3, depth}));

  const double side = stairs_east ? 1.0 : -1.0, top = HOUSE_HEIGHT + 0.3;
  const double stair_x = middle.x + side * (width / 2.0 + 0.85);
  const Vec3 foot{stair_x, 0.0, middle.z + side * (depth / 2.0 - 0.3)};
  const Vec3 head{stair_x, top, middle.z - side * (depth / 2.0 - 0.3)};
  bodies.push_back(slab(foot, head, 1.6, 0.2));
  bodies.push_back(box({stair_x - side * 0.525, top - 0.05, head.z - side * 0.75}, {2.65, 0.2, 1.5}));
}

void add_street(Bodies& bodies, double side) {
  const auto put = [&](const Vec3& centre, const Vec3& size, double yaw = 0.0) {
    bodies.push_back(box({centre.x * side, centre.y, centre.z * side}, size, yaw));
  };
  put({32, 1.5, 5}, {2, 3, 6});
  put({32, 1.5, -5}, {2, 3, 6});
  put({8, 0.6, 0}, {2, 1.2, 4});
  for (int i = 0; i < 12; ++i) put({-44.0 + 8.0 * i, 0.05, 32.4}, {7.9, 0.1, 1.2});          // kerb
  for (int i = 0; i < 8; ++i) put({-42.0 + 12.0 * i, 2.0, 31.5}, {0.2, 4.0, 0.2}, 0.3 * i);  // poles
  for (int i = 0; i < 14; ++i) {                                                             // crates
    const double size = 0.5 + 0.11 * i;
    put({-40.0 + 5.9 * i, size / 2.0, 23.5 + 0.4 * (i % 5)}, {size, size, size * 1.3}, 0.37 * i);
  }
  for (int i = 0; i < 6; ++i)
    put({3.0 + 0.4 * i, 0.11 * (i + 1) / 2, 8.0}, {0.4, 0.11 * (i + 1), 3.0});  // steps
  const Vec3 low{20.0 * side, 0.0, 1.5 * side};
  bodies.push_back(ramp(low, low + Vec3{4.0 * side, 2.0, 0.0}, 2.0, 0.2));
  bodies.push_back(
      ramp(low + Vec3{6.0 * side, 0.0, 0.0}, low + Vec3{4.0 * side, 2.0, 0.0}, 2.0, 0.2));  // 45 degrees
  put({38, 1, 18}, {3, 2, 0.3}, 0.6);  // two walls that meet in a wedge
  put({38, 1, 19}, {3, 2, 0.3}, -0.2);
  for (const Vec3& at : {Vec3{15, 0.5, -5.5}, Vec3{28, 0.5, 20}}) {
    Body barrel;
    barrel.shape = cylinder_shape(0.38, 1.0);
    barrel.centre = {at.x * side, at.y, at.z * side};
    barrel.layers = ENVIRONMENT_LAYER;
    barrel.environment_kind = EnvironmentKind::barrel;
    bodies.push_back(barrel);
  }
}

}  // namespace

std::vector<Body> block_bodies() {
  Bodies bodies;
  const double x = BLOCK_HALF_X, z = BLOCK_HALF_Z;
  bodies.push_back(box({0, -0.5, 0}, {2 * x, 1, 2 * z}));
  for (const double side : {-1.0, 1.0}) {
    bodies.push_back(box({0, 2, side * z}, {2 * x, 4, 2}));
    bodies.push_back(box({side * x, 2, 0}, {2, 4, 2 * z}));
    add_street(bodies, side);
  }
  add_house(bodies, -24, 7, true);
  add_house(bodies, 12, 7, false);
  add_house(bodies, -24, -17, true);
  add_house(bodies, 12, -17, false);
  return bodies;
}

CollisionWorld block_world() {
  CollisionWorld world;
  for (const Body& body : block_bodies()) world.add(body);
  return world;
}

}  // namespace zrv
