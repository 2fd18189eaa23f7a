#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <string>

#include "assets/lib/noise.h"
#include "assets/paint/pictures.h"
#include "assets/paint/relief.h"

namespace zrv::assets {
namespace {

Spot brick(float u, float v) {
  constexpr int ROWS = 16, COLUMNS = 6;
  const float row_at = v * ROWS;
  const int row = int(row_at) % ROWS;
  const float column_at = u * COLUMNS + (row % 2 ? 0.5f : 0.0f);
  const int column = int(column_at) % COLUMNS;
  // Distance to the joint in parts of a row; bricks are not laid quite straight.
  const float waver = 0.05f * (value_noise(u * 24, v * 24, 24, 3) - 0.5f);
  const float fy = row_at - std::floor(row_at), fx = (column_at - std::floor(column_at)) * 2.7f;
  const float edge = std::min(std::min(fy, 1 - fy), std::min(fx, 2.7f - fx)) + waver;
  const float face = step_between(0.055f, 0.13f, edge);
  const float grain = layered_noise(u * 64, v * 64, 64, 3, 5), wide = layered_noise(u * 4, v * 4, 4, 4, 9);

  const float own = hash01(column, row, 11), tone = hash01(column, row, 17);
  glm::vec3 clay = glm::mix(glm::vec3(0.95f, 0.85f, 0.79f), glm::vec3(0.84f, 0.72f, 0.65f), own);
  if (tone > 0.9f) clay = glm::mix(clay, glm::vec3(0.62f, 0.55f, 0.53f), 0.7f);  // burnt ones
  if (tone < 0.1f) clay = glm::mix(clay, glm::vec3(0.98f, 0.92f, 0.84f), 0.6f);
  clay *= 0.90f + 0.16f * grain;
  const glm::vec3 mortar = glm::vec3(0.72f, 0.70f, 0.67f) * (0.86f + 0.2f * grain);
  Spot spot;
  spot.height = face * (0.92f + 0.1f * own) + 0.12f * (grain - 0.5f) * face;
  spot.colour = glm::mix(mortar, clay, face) * (0.80f + 0.30f * wide) * (0.86f + 0.14f * face);
  spot.rough = 0.94f - 0.12f * face * grain;
  return spot;
}

// Small round holes, in about every third of cells x cells places.
float pits(float u, float v, int cells, std::uint32_t seed) {
  const int x = int(u * float(cells)), y = int(v * float(cells));
  if (hash01(x, y, seed) > 0.35f) return 0;
  const float radius = 0.06f + 0.2f * std::pow(hash01(x, y, seed + 1), 3.0f);
  const glm::vec2 middle{0.3f + 0.4f * hash01(x, y, seed + 2), 0.3f + 0.4f * hash01(x, y, seed + 3)};
  const glm::vec2 at{u * float(cells) - float(x), v * float(cells) - float(y)};
  return 1 - step_between(radius * 0.6f, radius, glm::distance(at, middle));
}

Spot concrete(float u, float v) {
  const float wide = layered_noise(u * 3, v * 3, 3, 5, 21), grain = layered_noise(u * 96, v * 96, 96, 2, 23);
  // Panels of the form work, their seams, and the holes of its ties. None lies at the picture's edge, where
  // files blur them.
  const float panel_u = u * 2 + 0.5f - std::floor(u * 2 + 0.5f),
              panel_v = v * 2 + 0.5f - std::floor(v * 2 + 0.5f);
  const float seam = std::min(std::min(panel_u, 1 - panel_u), std::min(panel_v, 1 - panel_v));
  const float joint = 1 - step_between(0.004f, 0.012f, seam);
  const glm::vec2 tie{std::abs(panel_u - 0.5f) - 0.3f, std::abs(panel_v - 0.5f) - 0.25f};
  const float hole = 1 - step_between(0.012f, 0.02f, glm::length(tie));
  // Air bubbles, and streaks that the rain has drawn.
  const float bubble = pits(u, v, 34, 27);
  const float down = std::abs(2 * v - 1);  // there and back, so that it repeats
  const float streak = layered_noise(u * 40, down * 2, 40, 2, 29) *
                       step_between(0.45f, 0.8f, layered_noise(u * 7, down, 7, 2, 31));
  Spot spot;
  spot.height =
      1 - 0.55f * joint - 0.9f * hole - 0.35f * bubble + 0.10f * (grain - 0.5f) + 0.15f * (wide - 0.5f);
  const float light = 0.80f + 0.22f * (wide - 0.5f) + 0.08f * (grain - 0.5f) - 0.16f * streak;
  spot.colour = glm::vec3(0.98f, 0.985f, 1.0f) * light * (1 - 0.3f * joint - 0.55f * hole - 0.14f * bubble);
  spot.rough = 0.82f + 0.14f * grain - 0.2f * streak;
  return spot;
}

void write_wall(Output& out, const std::string& name, const Relief& wall) {
  const std::string path = "Art/Block01/Textures/" + name;
  out.write(path + "_Diffuse.webp", webp(wall.colour));
  out.write(path + "_nor_gl.webp", webp(wall.slope));
  out.write(path + "_Rough.webp", webp(wall.rough));
}

}  // namespace

float step_between(float low, float high, float x) {
  const float t = std::clamp((x - low) / (high - low), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

Relief relief(int size, float depth, const std::function<Spot(float u, float v)>& spot) {
  std::vector<Spot> spots;
  const float step = 1 / float(size);
  for (int i = 0; i < size * size; i++)
    spots.push_back(spot((float(i % size) + 0.5f) * step, (float(i / size) + 0.5f) * step));
  const auto at = [&](int x, int y) -> const Spot& {
    return spots[std::size_t((y + size) % size * size + (x + size) % size)];
  };
  Relief out{Image(size, size), Image(size, size), Image(size, size)};
  out.colour.quality = 88;
  out.slope.quality = 88;
  out.rough.quality = 80;
  for (int y = 0; y < size; y++)
    for (int x = 0; x < size; x++) {
      // Up in the picture is up on the wall.
      const glm::vec2 slope{at(x - 1, y).height - at(x + 1, y).height,
                            at(x, y + 1).height - at(x, y - 1).height};
      out.colour.set(x, y, {at(x, y).colour, 1});
      out.slope.set(x, y, {glm::normalize(glm::vec3(slope * depth, 2)) * 0.5f + 0.5f, 1});
      out.rough.set(x, y, {glm::vec3(at(x, y).rough), 1});
    }
  return out;
}

Relief brick_wall() {
  return relief(512, 7, brick);
}
Relief concrete_wall() {
  return relief(512, 6, concrete);
}

void paint_walls(Output& out) {
  write_wall(out, "red_brick_03", brick_wall());
  write_wall(out, "concrete_wall_006", concrete_wall());
}

}  // namespace zrv::assets
