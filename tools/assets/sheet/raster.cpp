/*
 * Turns triangles into pixels, both for the camera's view and for a shadow map seen from the sun.
 * Corners are projected to pixel places, and a shared fill routine walks the pixels and hands each
 * fragment to a callback. The sun uses that routine to keep the nearest depth per texel, and later
 * compares places with it; everything that casts must be added before the first question.
 */
#include "assets/sheet/raster.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <limits>

namespace zrv::assets {
namespace {

constexpr int SIZE = 1024;        // of the map of nearest depths
// The map spans 4.4 m over 1024 texels, about 4 mm each.
constexpr float REACH = 2.2f;     // metres that it shows around the target
// In units of depth: 2 units cover 11.9 m, so this is about 15 mm.
constexpr float SLACK = 0.0025f;  // or surfaces shade themselves

glm::vec4 projected(const glm::mat4& view, glm::vec3 p, int width, int height) {
  // The y axis is flipped because rows run down.
  const glm::vec4 q = view * glm::vec4(p, 1);
  return {(q.x / q.w * 0.5f + 0.5f) * static_cast<float>(width),
          (0.5f - q.y / q.w * 0.5f) * static_cast<float>(height), q.z / q.w, 1 / q.w};
}

}  // namespace

const glm::vec3 Sunlight::DIRECTION = glm::normalize(glm::vec3(-0.45f, 0.85f, 0.6f));

Corners on_screen(const Mesh& mesh, std::size_t triangle, const glm::mat4& view, int width, int height) {
  Corners p;
  for (std::size_t k = 0; k < 3; ++k)
    p[k] = projected(view, mesh.vertices[mesh.triangles[triangle * 3 + k]].at, width, height);
  return p;
}

float winding(const Corners& p) {
  return (p[1].x - p[0].x) * (p[2].y - p[0].y) - (p[2].x - p[0].x) * (p[1].y - p[0].y);
}

void cover(const Corners& p, int width, int height, const std::function<void(const Fragment&)>& paint) {
  const float area = winding(p);
  // A triangle seen edge on covers nothing, and its area would be a divisor near zero.
  if (std::abs(area) < 1e-9f) return;
  const glm::vec4 low = glm::min(p[0], glm::min(p[1], p[2])), high = glm::max(p[0], glm::max(p[1], p[2]));
  const int right = std::min(width - 1, static_cast<int>(high.x)),
            bottom = std::min(height - 1, static_cast<int>(high.y));
  for (int y = std::max(0, static_cast<int>(low.y)); y <= bottom; ++y)
    for (int x = std::max(0, static_cast<int>(low.x)); x <= right; ++x) {
      const float px = static_cast<float>(x) + 0.5f, py = static_cast<float>(y) + 0.5f;
      const auto edge = [&](const glm::vec4& a, const glm::vec4& b) {
        return ((b.x - a.x) * (py - a.y) - (px - a.x) * (b.y - a.y)) / area;
      };
      // Dividing by the signed area makes the shares positive inside for either winding, so back
      // faces are filled too; callers drop them if they wish.
      const glm::vec3 share(edge(p[1], p[2]), edge(p[2], p[0]), edge(p[0], p[1]));
      if (share.x < 0 || share.y < 0 || share.z < 0) continue;
      // Shares on the screen are not shares on the surface. Halfway between corners at distances 1
      // and 3, the weights 0.5 and 0.167 become 0.75 and 0.25. Depth is already divided by w and
      // takes the plain shares.
      const glm::vec3 near = share * glm::vec3(p[0].w, p[1].w, p[2].w);
      paint({x, y, glm::dot(share, glm::vec3(p[0].z, p[1].z, p[2].z)), near / (near.x + near.y + near.z)});
    }
}

Sunlight::Sunlight(glm::vec3 target)
    : view_(glm::ortho(-REACH, REACH, -REACH, REACH, 0.1f, 12.0f) *
            glm::lookAt(target + DIRECTION * 6.0f, target, glm::vec3(0, 1, 0))),
      nearest_(SIZE * SIZE, std::numeric_limits<float>::max()) {}

void Sunlight::add(const Mesh& mesh) {
  for (std::size_t t = 0; t < mesh.triangle_count(); ++t)
    cover(on_screen(mesh, t, view_, SIZE, SIZE), SIZE, SIZE, [&](const Fragment& f) {
      // Both sides of a triangle cast, as winding isn't asked here.
      float& nearest = nearest_[static_cast<std::size_t>(f.y * SIZE + f.x)];
      nearest = std::min(nearest, f.depth);
    });
}

float Sunlight::at(glm::vec3 place) const {
  const glm::vec4 p = projected(view_, place, SIZE, SIZE);
  float sum = 0;
  for (int dy = -1; dy <= 1; ++dy)
    for (int dx = -1; dx <= 1; ++dx) {
      const int x = static_cast<int>(p.x) + dx, y = static_cast<int>(p.y) + dy;
      const bool known = x >= 0 && y >= 0 && x < SIZE && y < SIZE;
      // Places outside the map count as sunlit, as do texels that nothing covered, which still
      // hold the largest float.
      sum += !known || p.z < nearest_[static_cast<std::size_t>(y * SIZE + x)] + SLACK;
    }
  // The share of nine neighbouring texels that see the sun softens the shadow's edge: 3 of 9 give
  // 0.33.
  return sum / 9;
}

}  // namespace zrv::assets
