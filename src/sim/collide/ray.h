// Where a line enters one body.
#pragma once

#include "sim/collide/shapes.h"

namespace zrv {

struct RayEntry {
  double at = 2.0;  // part of the way; above 1: the body is not hit
  int face = 0;     // box: its axis; cylinder: 0 side, 1 ends
};

// A line that starts inside does not enter.
RayEntry ray_entry(const Body& body, const Vec3& from, const Vec3& way);
Vec3 ray_normal(const Body& body, const Vec3& from, const Vec3& way, const RayEntry& entry);

}  // namespace zrv
