#include "assets/lib/details.h"

#include <meshoptimizer.h>

#include <algorithm>

namespace zrv::assets {

std::vector<Detail> simpler(const Mesh& mesh) {
  constexpr std::size_t SMALL = 300;  // triangles: not worth a second version
  // The library measures surfaces at rest. In bent limbs the same triangles stand out further.
  constexpr float BENT = 3;
  std::vector<Detail> details;
  constexpr float WIDE = 8;  // metres: near and far at once, so no simpler version fits
  const glm::vec3 size = bounds(mesh).size();
  if (mesh.triangle_count() < SMALL || std::max({size.x, size.y, size.z}) > WIDE) return details;
  const float* places = &mesh.vertices[0].at.x;
  const float scale = meshopt_simplifyScale(places, mesh.vertices.size(), sizeof(Vertex));
  std::size_t last = mesh.triangles.size();
  for (const float share : {0.5f, 0.25f, 0.1f}) {
    const auto wanted = static_cast<std::size_t>(static_cast<float>(mesh.triangle_count()) * share) * 3;
    Detail detail;
    detail.triangles.resize(mesh.triangles.size());
    float error = 0;
    detail.triangles.resize(meshopt_simplify(detail.triangles.data(), mesh.triangles.data(),
                                             mesh.triangles.size(), places, mesh.vertices.size(),
                                             sizeof(Vertex), wanted, 0.1f, 0u, &error));
    if (detail.triangles.empty() || detail.triangles.size() > last * 3 / 4) break;
    last = detail.triangles.size();
    detail.error = error * scale * BENT;
    details.push_back(std::move(detail));
  }
  return details;
}

std::vector<Detail> simpler(const Mesh& mesh, std::size_t core) {
  constexpr float SMALL = 0.004f;  // metres that they stand out
  if (core == 0 || core >= mesh.triangle_count()) return simpler(mesh);
  Mesh bare = mesh;
  bare.triangles.resize(core * 3);
  std::vector<Detail> details{{.triangles = bare.triangles, .error = SMALL}};
  for (Detail& next : simpler(bare)) {
    next.error = std::max(next.error, 1.5f * SMALL);
    details.push_back(std::move(next));
  }
  return details;
}

}  // namespace zrv::assets
