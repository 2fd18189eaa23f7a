// Solid bodies of a match, and the ways to make them so that every build gets the same bits.
#pragma once

#include <cstdint>

#include "base/math.h"

namespace zrv {

// Layers are bits: a body lies on some, a query looks at some. A body on none is never found.
using Layers = std::uint32_t;
inline constexpr Layers WORLD_LAYER = 1;
inline constexpr Layers FIGHTER_LAYER = 2;
inline constexpr Layers PLATE_LAYER = 8;
inline constexpr Layers ENVIRONMENT_LAYER = 16;
inline constexpr Layers WALK_MASK = WORLD_LAYER | ENVIRONMENT_LAYER;
inline constexpr Layers SHOT_MASK = WORLD_LAYER | PLATE_LAYER | ENVIRONMENT_LAYER;

enum class ShapeKind : std::uint8_t { box, capsule, cylinder };

struct Shape {
  ShapeKind kind = ShapeKind::box;
  Vec3 half{0.5};  // box: half sizes; else x is the radius and y half of the straight part
};

Shape box_shape(const Vec3& size);
// The height of a capsule includes both round ends.
Shape capsule_shape(double radius, double height);
Shape cylinder_shape(double radius, double height);

// Directions of a body's own axes in the world: unit vectors at right angles.
struct Axes {
  Vec3 x{1, 0, 0};
  Vec3 y{0, 1, 0};
  Vec3 z{0, 0, 1};
};

// The turn that takes -z to forward(yaw). Rounded, since sin and cos differ between C libraries.
Axes yaw_axes(double yaw);

enum class EnvironmentKind : std::uint8_t { none, barrel, truck, firefighter };

// Given by the world, valid until the body is removed; then a later body may get the same one.
enum class BodyId : int { none = -1 };

struct Body {
  Shape shape;
  Vec3 centre{0.0};
  Axes axes;  // boxes only: capsules and cylinders stand upright
  Layers layers = WORLD_LAYER;
  bool fixed = true;  // never moved. Fixed boxes are found faster, but each change to them costs a new tree
  EnvironmentKind environment_kind = EnvironmentKind::none;
  int environment_id = 0;
  BodyId id = BodyId::none;  // set by the world
};

// A slab whose middle line runs from a to b; its width is level.
Body slab(const Vec3& a, const Vec3& b, double width, double thickness);
// The same, lowered so that the top passes through a and b.
Body ramp(const Vec3& a, const Vec3& b, double width, double thickness);

}  // namespace zrv
