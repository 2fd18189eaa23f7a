#include <glm/geometric.hpp>

#include "assets/street/prop.h"

namespace zrv::assets {

Flank long_side(const Prop& p, float z) {
  return {p, p.at * moved_to({0, 0, z * p.size.z / 2}, z > 0 ? 0 : 3.14159265f)};
}

Flank short_side(const Prop& p, float x) {
  return {p, p.at * moved_to({x * p.size.x / 2, 0, 0}, x * 1.5707963f)};
}

void Flank::sheet(Look look, glm::vec2 size, glm::vec2 middle, glm::vec4 paint, float off) const {
  of.scene.add("Things", look, coloured(decal(size, glm::vec4(0)), paint), frame * moved_to({middle, off}));
}

void Flank::strip(Look look, glm::vec2 from, glm::vec2 to, float wide, glm::vec4 paint, float off) const {
  const glm::vec2 way = to - from, along = glm::normalize(way);
  const glm::mat4 lean(along.x, along.y, 0, 0, -along.y, along.x, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
  of.scene.add("Things", look, coloured(decal({glm::length(way), wide}, glm::vec4(0)), paint),
               frame * moved_to({(from + to) * 0.5f, off}) * lean);
}

void Flank::block(Look look, glm::vec3 extent, glm::vec3 where, glm::vec4 paint) const {
  of.scene.add("Things", look, coloured(box(extent), paint), frame * moved_to(where));
}

}  // namespace zrv::assets
