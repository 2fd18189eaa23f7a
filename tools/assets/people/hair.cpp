#include "assets/people/hair.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

namespace zrv::assets {
namespace {

// Where hair grows: above a line over the forehead, down before the ear, around it and to the nape.
Field hairline(float forehead, float nape) {
  struct Point {
    float z, y;
  };
  return [=](glm::vec3 p) {
    const std::array<Point, 9> line{{{-0.11f, nape},
                                     {-0.060f, nape + 0.004f},
                                     {-0.040f, 1.665f},
                                     {-0.030f, 1.700f},
                                     {-0.005f, 1.712f},
                                     {0.012f, 1.690f},
                                     {0.030f, 1.690f},
                                     {0.042f, forehead - 0.028f},
                                     {0.075f, forehead}}};
    std::size_t i = 0;
    while (i + 2 < line.size() && p.z > line[i + 1].z) ++i;
    const float t = std::clamp((p.z - line[i].z) / (line[i + 1].z - line[i].z), 0.0f, 1.0f);
    return std::lerp(line[i].y, line[i + 1].y, t) - p.y;
  };
}

Piece lock(Field shape, const Field& keep, std::size_t triangles, float rim_depth = 0.01f) {
  Piece piece{.layer = Layer::hair, .shape = std::move(shape), .triangles = triangles, .rim = rim_depth};
  piece.shell = surface_of(piece.shape, {{-0.18f, 1.40f, -0.24f}, {0.18f, 1.96f, 0.20f}}, 0.006f);
  remove(piece.shell, inverse(keep));
  piece.solid = common(piece.shape, keep);
  return piece;
}

Field skull(float more) {
  return ellipsoid({0, 1.7215f, -0.010f}, glm::vec3(0.0775f, 0.0985f, 0.099f) + more);
}

}  // namespace

std::vector<Piece> short_crop(const Field& head) {
  const Field volume =
      joined({grown(head, 0.006f), ellipsoid({0, 1.765f, 0.012f}, {0.070f, 0.074f, 0.088f})}, 0.02f);
  std::vector<Piece> out;
  out.push_back(lock(volume, hairline(1.762f, 1.600f), 520));
  return out;
}

std::vector<Piece> mohawk(const Field& head) {
  const Field fin = limb(Axis{{0, 1.70f, -0.01f}, {0, 0, 1}, {0, 1, 0}},
                         {{-0.125f, 0.010f, 0.020f, 0.10f},
                          {-0.10f, 0.018f, 0.105f, 0.10f},
                          {-0.05f, 0.021f, 0.155f, 0.02f},
                          {0.02f, 0.022f, 0.172f, 0},
                          {0.07f, 0.020f, 0.160f, 0},
                          {0.10f, 0.012f, 0.120f, 0}},
                         2.6f);
  std::vector<Piece> out;
  out.push_back(lock(fin, inverse(grown(head, -0.006f)), 300));
  return out;
}

std::vector<Piece> bob(const Field& head) {
  const Field volume = joined({skull(0.013f), limb(Axis{{0, 0, -0.022f}}, {{1.575f, 0.078f, 0.045f, 0.070f},
                                                                           {1.63f, 0.088f, 0.055f, 0.082f},
                                                                           {1.70f, 0.090f, 0.060f, 0.094f},
                                                                           {1.76f, 0.080f, 0.055f, 0.088f}})},
                              0.02f);
  const Field face = [](glm::vec3 p) {
    const float side = std::abs(p.x) - 0.060f - std::max(0.0f, 1.66f - p.y) * 0.12f,
                brow = p.y - 1.757f + p.x * 0.25f;
    return std::max({side, brow, 0.028f - p.z});
  };
  std::vector<Piece> out;
  out.push_back(lock(volume, common(inverse(face), above(1.585f)), 620, 0.014f));
  (void)head;
  return out;
}

std::vector<Piece> ponytail(const Field& head) {
  std::vector<Piece> out;
  out.push_back(lock(grown(head, 0.008f), hairline(1.768f, 1.615f), 420));
  const Field tail = joined({capsule({0, 1.785f, -0.095f}, {0, 1.775f, -0.135f}, 0.020f, 0.030f),
                             capsule({0, 1.775f, -0.135f}, {0, 1.68f, -0.165f}, 0.030f, 0.028f),
                             capsule({0, 1.68f, -0.165f}, {0, 1.56f, -0.150f}, 0.028f, 0.010f)},
                            0.02f);
  out.push_back(lock(tail, below(3), 260));
  return out;
}

std::vector<Piece> cap(const Field& head) {
  std::vector<Piece> out;
  out.push_back(lock(grown(head, 0.005f), common(hairline(1.74f, 1.60f), below(1.752f)), 200));
  const Field crown = joined({skull(0.012f), ellipsoid({0, 1.775f, 0.0f}, {0.080f, 0.065f, 0.096f})}, 0.01f);
  out.push_back(lock(
      crown, [](glm::vec3 p) { return 1.745f + 0.06f * p.z - p.y; }, 260, 0.010f));
  const Field brim = common(limb(Axis{{0, 1.748f, 0}, {0, 0, 1}, {0, 1, 0}},
                                 {{0.05f, 0.076f, 0.004f, 0.003f},
                                  {0.10f, 0.074f, 0.006f, 0.001f},
                                  {0.14f, 0.062f, 0.001f, 0.006f},
                                  {0.165f, 0.030f, -0.006f, 0.011f}},
                                 2.2f),
                            [](glm::vec3 p) { return 0.05f - p.z; });
  out.push_back(lock(brim, below(3), 140));
  return out;
}

}  // namespace zrv::assets
