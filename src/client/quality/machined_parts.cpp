#include "client/quality/machined_parts.h"

#include <algorithm>
#include <array>
#include <string>

namespace zrv {
namespace {

constexpr std::size_t CORNERS = 8;
using Outline = std::array<Vec3f, CORNERS>;

std::vector<Station> grooved(float begin, float step, float width) {
  constexpr int GROOVES = 4;
  constexpr float DEEP = 0.46f;
  std::vector<Station> stations{{-0.5f, 0.5f, -0.5f, 0.5f}};
  for (int i = 0; i < GROOVES; ++i) {
    const float z = begin + step * static_cast<float>(i);
    stations.push_back({z, 0.5f, -0.5f, 0.5f});
    stations.push_back({z + width, DEEP, -0.5f, 0.5f});
    stations.push_back({z + 2.0f * width, DEEP, -0.5f, 0.5f});
    stations.push_back({z + 3.0f * width, 0.5f, -0.5f, 0.5f});
  }
  stations.push_back({0.5f, 0.5f, -0.5f, 0.5f});
  return stations;
}

Outline outline(const Station& at, float chamfer, const Box3& box) {
  const float right = at.half_width, left = -right;
  const float x = (right - left) * chamfer, y = (at.top - at.bottom) * chamfer;
  const std::array<Vec2f, CORNERS> corners{{{left + x, at.bottom},
                                            {right - x, at.bottom},
                                            {right, at.bottom + y},
                                            {right, at.top - y},
                                            {right - x, at.top},
                                            {left + x, at.top},
                                            {left, at.top - y},
                                            {left, at.bottom + y}}};
  Outline placed;
  std::ranges::transform(corners, placed.begin(), [&](const Vec2f& corner) {
    const Vec3f part = Vec3f(corner, at.z) + 0.5f;
    return glm::clamp(box.low + part * box.size(), box.low, box.high);
  });
  return placed;
}

// Flat, and counter-clockwise seen from outside.
void add(Surface& surface, const Vec3f& a, const Vec3f& b, const Vec3f& c, float shade) {
  const Vec3f across = glm::cross(b - a, c - a);
  const float length = glm::length(across);
  const Vec3f normal = length > 0.0f ? across / length : Vec3f(0.0f, 1.0f, 0.0f);
  const auto vertex = [&](const Vec3f& position) {
    return Vertex{.position = position, .normal = normal, .color = {shade, shade, shade}};
  };
  surface.add_triangle(vertex(a), vertex(b), vertex(c));
}

void add_sides(Surface& surface, const Outline& from, const Outline& to) {
  for (std::size_t side = 0; side < CORNERS; ++side) {
    const std::size_t next = (side + 1) % CORNERS;
    const float shade = side % 2 == 0 ? 0.97f : 0.92f;
    add(surface, from[side], from[next], to[next], shade);
    add(surface, from[side], to[next], to[side], shade);
  }
}

}  // namespace

const MachinedPart* machined_part(std::string_view name) {
  static const std::array<MachinedPart, 5> PARTS{{{"ShoulderStock",
                                                   0.045f,
                                                   {{-0.5f, 0.5f, -0.5f, 0.5f},
                                                    {-0.46f, 0.5f, -0.5f, 0.5f},
                                                    {-0.43f, 0.475f, -0.475f, 0.475f},
                                                    {-0.39f, 0.5f, -0.5f, 0.5f},
                                                    {0.18f, 0.44f, -0.36f, 0.5f},
                                                    {0.36f, 0.3f, 0.02f, 0.5f},
                                                    {0.5f, 0.3f, 0.02f, 0.5f}}},
                                                  {"StockPlate",
                                                   0.055f,
                                                   {{-0.5f, 0.5f, -0.5f, 0.5f},
                                                    {-0.35f, 0.5f, -0.5f, 0.5f},
                                                    {-0.26f, 0.465f, -0.46f, 0.46f},
                                                    {-0.17f, 0.465f, -0.46f, 0.46f},
                                                    {-0.1f, 0.5f, -0.5f, 0.5f},
                                                    {0.25f, 0.48f, -0.48f, 0.48f},
                                                    {0.5f, 0.46f, -0.46f, 0.46f}}},
                                                  {"Stock",
                                                   0.045f,
                                                   {{-0.5f, 0.5f, -0.5f, 0.5f},
                                                    {-0.3f, 0.5f, -0.5f, 0.5f},
                                                    {-0.23f, 0.47f, -0.47f, 0.47f},
                                                    {0.1f, 0.43f, -0.35f, 0.5f},
                                                    {0.5f, 0.32f, -0.1f, 0.45f}}},
                                                  {"Slide", 0.055f, grooved(-0.38f, 0.09f, 0.012f)},
                                                  {"Handguard", 0.09f, grooved(-0.36f, 0.2f, 0.025f)}}};
  const auto* found = std::ranges::find(PARTS, name, &MachinedPart::name);
  return found != PARTS.end() ? found : nullptr;
}

MeshPtr machine(const Mesh& source, const MachinedPart& part) {
  std::vector<Outline> outlines;
  for (const Station& station : part.stations)
    outlines.push_back(outline(station, part.chamfer, source.bounds()));
  Surface surface{.material = source.surfaces.front().material};
  for (std::size_t i = 1; i < outlines.size(); ++i) add_sides(surface, outlines[i - 1], outlines[i]);
  const Outline &first = outlines.front(), &last = outlines.back();
  for (std::size_t i = 1; i + 1 < CORNERS; ++i) {
    add(surface, first[0], first[i + 1], first[i], 0.9f);
    add(surface, last[0], last[i], last[i + 1], 0.94f);
  }
  auto mesh = std::make_shared<Mesh>(std::move(surface));
  mesh->name = std::string(MACHINED) + std::string(part.name);
  return mesh;
}

}  // namespace zrv
