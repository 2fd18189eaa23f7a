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

constexpr Bounds AROUND_HEAD{{-0.18f, 1.40f, -0.24f}, {0.18f, 1.96f, 0.20f}};

Piece lock(Field shape, const Region& area, std::size_t triangles, float rim_depth = 0.01f,
           int paint = hair_area, float cell = 0.006f, bool whole = false) {
  Piece piece = sewn(std::move(shape), area, paint, triangles, rim_depth, {AROUND_HEAD, cell, whole});
  piece.layer = Layer::hair;
  return piece;
}

std::vector<Piece> one(Piece piece) {
  std::vector<Piece> out;
  out.push_back(std::move(piece));
  return out;
}

Field skull(float more) {
  return ellipsoid({0, 1.7215f, -0.010f}, glm::vec3(0.0775f, 0.0985f, 0.099f) + more);
}

}  // namespace

std::vector<Piece> buzz_cut(const Field& head) {
  return one(lock(grown(head, 0.0045f), hairline(1.754f, 1.612f), 380, 0.004f));
}

// Hair that is close at the sides and level on top.
std::vector<Piece> flat_top(const Field& head) {
  const Field block = rounded_box({0, 1.800f, -0.006f}, {0.071f, 0.062f, 0.088f}, 0.030f);
  return one(lock(joined({grown(head, 0.005f), block}, 0.012f), hairline(1.759f, 1.606f), 520));
}

std::vector<Piece> curls(const Field& head) {
  const Field volume =
      joined({grown(head, 0.008f), ellipsoid({0, 1.768f, 0.006f}, {0.078f, 0.076f, 0.096f})}, 0.02f);
  const Field curly = [volume](glm::vec3 p) {
    return volume(p) - 0.0055f * std::sin(p.x * 125) * std::sin(p.y * 125) * std::sin(p.z * 125 + 0.8f);
  };
  return one(lock(curly, hairline(1.752f, 1.604f), 900));
}

// Hair that is combed up from the forehead and back.
std::vector<Piece> quiff(const Field& head) {
  const Field wave = limb(Axis{{0, 1.77f, 0}, {0, 0, 1}, {0, 1, 0}},
                          {{-0.105f, 0.040f, 0.010f, 0.05f},
                           {-0.06f, 0.062f, 0.054f, 0.05f},
                           {0.0f, 0.067f, 0.073f, 0.04f},
                           {0.055f, 0.062f, 0.084f, 0.02f},
                           {0.090f, 0.050f, 0.072f, 0.01f},
                           {0.108f, 0.030f, 0.046f, -0.01f}},
                          2.3f);
  return one(lock(joined({grown(head, 0.005f), wave}, 0.015f), hairline(1.760f, 1.606f), 620));
}

std::vector<Piece> afro(const Field& head) {
  (void)head;
  const Field ball = ellipsoid({0, 1.757f, -0.016f}, {0.119f, 0.113f, 0.119f});
  const Field face = [](glm::vec3 p) {
    return std::max({std::abs(p.x) - 0.068f, p.y - 1.750f + p.x * p.x * 4, 0.03f - p.z});
  };
  return one(lock(ball,
                  within({outside(face), outside(within({below(1.69f), depths(-0.03f, 1)})), above(1.655f)}),
                  480, 0.03f));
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
  out.push_back(lock(fin, outside(grown(head, -0.006f)), 300));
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
                brow = p.y - 1.751f + p.x * 0.25f;
    return std::max({side, brow, 0.028f - p.z});
  };
  std::vector<Piece> out;
  out.push_back(lock(volume, within({outside(face), above(1.585f)}), 620, 0.014f, hair_area, 0.006f, true));
  (void)head;
  return out;
}

std::vector<Piece> ponytail(const Field& head) {
  std::vector<Piece> out;
  out.push_back(lock(grown(head, 0.008f), hairline(1.762f, 1.615f), 420));
  const Field tail = joined({capsule({0, 1.785f, -0.095f}, {0, 1.775f, -0.135f}, 0.020f, 0.030f),
                             capsule({0, 1.775f, -0.135f}, {0, 1.68f, -0.165f}, 0.030f, 0.028f),
                             capsule({0, 1.68f, -0.165f}, {0, 1.56f, -0.150f}, 0.028f, 0.010f)},
                            0.02f);
  out.push_back(lock(tail, below(3), 260));
  return out;
}

std::vector<Piece> cap(const Field& head) {
  std::vector<Piece> out;
  out.push_back(lock(grown(head, 0.005f), within({hairline(1.734f, 1.60f), below(1.752f)}), 200));
  const Field crown = joined({skull(0.012f), ellipsoid({0, 1.775f, 0.0f}, {0.080f, 0.065f, 0.096f})}, 0.01f);
  out.push_back(lock(crown, [](glm::vec3 p) { return 1.745f + 0.06f * p.z - p.y; }, 260, 0.010f, cap_area));
  const Field brim = common(limb(Axis{{0, 1.748f, 0}, {0, 0, 1}, {0, 1, 0}},
                                 {{0.05f, 0.076f, 0.004f, 0.003f},
                                  {0.10f, 0.074f, 0.006f, 0.001f},
                                  {0.14f, 0.062f, 0.001f, 0.006f},
                                  {0.165f, 0.030f, -0.006f, 0.011f}},
                                 2.2f),
                            [](glm::vec3 p) { return 0.05f - p.z; });
  out.push_back(lock(brim, below(3), 160, 0, cap_area, 0.0032f));
  return out;
}

}  // namespace zrv::assets
