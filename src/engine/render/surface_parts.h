// How much of a surface has to be drawn, and how finely.
#pragma once

#include <cstddef>
#include <optional>

#include "engine/math.h"
#include "engine/scene/mesh.h"

namespace zrv {

// How far an outline may be off, in metres: more for what is farther from the eye.
struct Tolerance {
  float everywhere = 0.0f;
  float each_metre = 0.0f;
  Vec3f eye{0.0f};

  float at(const Box3& box) const {
    return everywhere + each_metre * glm::distance(eye, glm::clamp(eye, box.low, box.high));
  }
};

// The simplest version that is good enough. Surfaces in chunks choose for each chunk.
inline std::size_t detail_for(const Surface& surface, float tolerance) {
  std::size_t level = surface.chunks.empty() ? surface.details.size() : 0;
  while (level > 0 && surface.details[level - 1].error > tolerance) --level;
  return level;
}

// The stretches of indices that are seen, of the surface's own followed by those of its only detail. Nothing
// when no chunk is; empty for surfaces that are not cut.
template <class Sees>
std::optional<Parts> seen_parts(const Surface& surface, const Transform& world, const Sees& sees,
                                const Tolerance& tolerance) {
  if (surface.chunks.empty()) return Parts();
  Parts parts, simple;
  const auto add = [](Parts& to, std::size_t first, std::size_t count) {
    if (!to.empty() && to.back().first + to.back().second == first)
      to.back().second += count;
    else if (count > 0)
      to.emplace_back(first, count);
  };
  for (const Chunk& chunk : surface.chunks) {
    const Box3 box = world.box(chunk.box);
    if (!sees(box)) continue;
    if (surface.details[0].error <= tolerance.at(box))
      add(simple, surface.indices.size() + chunk.simple_first, chunk.simple_count);
    else
      add(parts, chunk.first, chunk.count);
  }
  parts.insert(parts.end(), simple.begin(), simple.end());
  if (parts.empty()) return std::nullopt;
  return parts;
}

}  // namespace zrv
