// Soft shapes as fields: a field is below zero inside, above zero outside, in metres as far as it can.
// `surface_of` (shell.h) makes triangles of them.
#pragma once

#include <functional>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <vector>

namespace zrv::assets {

using Field = std::function<float(glm::vec3)>;

Field ellipsoid(glm::vec3 middle, glm::vec3 radii);
Field capsule(glm::vec3 a, glm::vec3 b, float radius_a, float radius_b);
Field rounded_box(glm::vec3 middle, glm::vec3 half, float round);
Field half_space(glm::vec3 normal, float offset);  // inside where dot(p, normal) < offset
Field moved(Field field, const glm::mat4& by);     // rotations and translations only
Field mirrored(Field field);                       // the half x > 0 on both sides

// Shapes joined or cut with a fillet of about `soft` metres; 0 keeps the crease.
Field joined(std::vector<Field> fields, float soft = 0);
Field cut(Field field, Field tool, float soft = 0);
Field common(Field a, Field b, float soft = 0);
Field grown(Field field, float by);

// One cross-section of a limb: an outline around its middle line.
struct Ring {
  float at;           // place along the axis
  float side;         // half width
  float front, back;  // reach to the front and to the back of the axis, both positive
  float shift = 0;    // sideways offset of the middle
};

struct Axis {
  glm::vec3 origin{0}, along{0, 1, 0}, front{0, 0, 1};
};

// Rings joined by a smooth curve, flat at both ends. `square` 2 is round, higher is boxier.
Field limb(const Axis& axis, std::vector<Ring> rings, float square = 2);

glm::vec3 slope(const Field& field, glm::vec3 at, float step = 0.001f);  // unit, points outwards

}  // namespace zrv::assets
