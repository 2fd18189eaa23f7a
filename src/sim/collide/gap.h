// Distances between an upright capsule and a body, and how far the capsule can go before they touch.
#pragma once

#include "sim/collide/shapes.h"

namespace zrv {

inline constexpr double TOUCH = 1e-9;  // bodies that are less deep in each other only touch

struct Capsule {
  double radius;
  double half;  // of the straight part
};

struct Gap {
  double distance;  // between the surfaces; negative: they overlap
  Vec3 normal;      // unit vector away from the body
};

Gap gap(const Body& body, const Vec3& centre, const Capsule& capsule);

struct Contact {
  double at = 1.0;  // part of the way
  Vec3 normal{0.0};
  const Body* body = nullptr;  // null: the way is free
};

// Shortens `first` to where a capsule on its way comes within `skin` of the body, if that is earlier.
void approach(Contact& first, const Body& body, const Vec3& centre, const Vec3& way, const Capsule& capsule,
              double skin);

}  // namespace zrv
