#include "assets/heroes/drape.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <numbers>

namespace zrv::assets {
namespace {

constexpr float HALF_TURN = std::numbers::pi_v<float>;

glm::vec3 place(const Drape& drape, float around, float y) {
  const float angle = drape.middle + around;
  const glm::vec3 out(std::sin(angle), 0, -std::cos(angle));
  glm::vec3 at = glm::vec3(0, y, 0) + out * 0.6f;
  for (int i = 0; i < 60; ++i) at -= out * (drape.cloth(at) * 0.7f);
  return at;
}

float eased(float from, float to, float v) {
  return glm::smoothstep(from, to, v);
}

// Each strand takes what is near it, each link what lies between its joint and the next.
void follow(Vertex& v, const Drape& drape) {
  constexpr float BEND = 0.4f;  // of a link's length, to both sides of a joint
  const auto& around = drape.around;
  const float angle = std::remainder(std::atan2(v.at.x, -v.at.z) - drape.middle, 2 * HALF_TURN),
              down = (drape.top - v.at.y) / (drape.top - drape.low) * static_cast<float>(drape.links);
  const auto next = std::ranges::lower_bound(around, angle);
  const auto right =
      static_cast<int>(std::clamp<std::ptrdiff_t>(next - around.begin(), 1, std::ssize(around) - 1));
  const float a = around[static_cast<std::size_t>(right) - 1], b = around[static_cast<std::size_t>(right)],
              share = std::clamp((angle - a) / (b - a), 0.0f, 1.0f);
  const int joint = std::clamp(static_cast<int>(std::lround(down)), 0, drape.links - 1);
  const float below = eased(-BEND, BEND, down - static_cast<float>(joint));
  const auto bone_of = [&](int strand, int link) {
    return static_cast<std::uint8_t>(link < 0 ? bone(drape.from)
                                              : std::ssize(bones()) + strand * drape.links + link);
  };
  v.joints = {bone_of(right - 1, joint - 1), bone_of(right, joint - 1), bone_of(right - 1, joint),
              bone_of(right, joint)};
  v.weights = glm::vec4(glm::vec2(1 - share, share) * (1 - below), glm::vec2(1 - share, share) * below);
}

}  // namespace

std::vector<Bone> strands(const Drape& drape) {
  std::vector<Bone> list;
  for (std::size_t s = 0; s < drape.around.size(); ++s)
    for (int link = 0; link < drape.links; ++link) {
      const float y =
          std::lerp(drape.top, drape.low, static_cast<float>(link) / static_cast<float>(drape.links));
      const auto last = static_cast<int>(std::ssize(bones()) + std::ssize(list)) - 1;
      list.push_back({.name = "cloth_" + std::to_string(s) + "_" + std::to_string(link),
                      .parent = link ? last : bone(drape.from),
                      .at = place(drape, drape.around[s], y)});
    }
  return list;
}

Piece draped(Piece piece, const Drape& drape) {
  piece.follows = [drape](Vertex& v) { follow(v, drape); };
  return piece;
}

}  // namespace zrv::assets
