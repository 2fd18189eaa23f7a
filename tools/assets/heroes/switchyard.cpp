#include <algorithm>
#include <array>
#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr Fabric SPARK{0xc9ff9a, LIGHT, 0.8f}, COPPER{0xd08a55, STEEL}, IRON{0x8d9196, STEEL},
    RED{0xc93227, ENAMEL}, BLACK{0x17181a, LEATHER};

// A wall socket looks frightened enough by itself.
Piece socket() {
  const Field plate = limb(Axis{{0, 0, 0.030f}},
                           {{1.575f, 0.070f, 0.086f, 0.03f},
                            {1.592f, 0.086f, 0.096f, 0.03f},
                            {1.735f, 0.090f, 0.096f, 0.03f},
                            {1.750f, 0.080f, 0.086f, 0.03f}},
                           6.0f);
  Piece made = on_head(plate, depths(0.035f, 1.0f), bottom_light, 260, 0.02f);
  const auto slots = [](float more) {
    return within({rows(1.676f - more, 1.734f + more), columns(0.036f, 0.0115f + more), ahead()});
  };
  const auto earth = [](float more) {
    return Region([more](glm::vec3 p) {
      return std::max({std::hypot(p.x, p.y - 1.632f) - 0.024f - more, 1.624f - more - p.y, -p.z});
    });
  };
  for (const Region& hole : {slots(0.004f), earth(0.004f)}) paint(made.shell, hole, inner);
  for (const Region& hole : {slots(0), earth(0)}) paint(made.shell, hole, lamp);
  return made;
}

// Plates on a post, smaller towards the top.
Field insulators() {
  std::vector<Field> parts;
  const glm::vec3 foot(0.10f, 1.42f, -0.165f), way = glm::normalize(glm::vec3(0.28f, 1, -0.10f));
  parts.push_back(capsule(foot, foot + way * 0.27f, 0.030f, 0.022f));
  const glm::mat4 lean = glm::rotate(glm::mat4(1), -0.27f, glm::vec3(0, 0, 1));
  for (int i = 0; i < 3; ++i) {
    const glm::vec3 at = foot + way * (0.090f + 0.064f * static_cast<float>(i));
    const float r = 0.086f - 0.007f * static_cast<float>(i);
    parts.push_back(moved(ellipsoid({0, 0, 0}, {r, 0.018f, r}), glm::translate(glm::mat4(1), at) * lean));
  }
  return mirrored(joined(std::move(parts), 0.006f));
}

// From one place to another, `wild` metres off the straight way.
void spark(const Forge& forge, glm::vec3 from, glm::vec3 to, float wild, float wide) {
  constexpr std::array KINKS{0.0f, 0.7f, -0.5f, 1.0f, -0.9f, 0.4f, -0.6f, 0.0f};
  Path path;
  for (std::size_t i = 0; i < KINKS.size(); ++i)
    path.push_back(glm::mix(from, to, static_cast<float>(i) / (KINKS.size() - 1)) +
                   glm::vec3(0, wild * KINKS[i], 0));
  forge.put(pipe(path, wide, 4), SPARK);
}

// Between them a spark climbs.
void horns(const Forge& back) {
  const auto at = [](float side, float t) {
    return glm::vec3(side * (0.165f + 0.36f * t * t), 1.64f + 0.60f * t - 0.10f * t * t * t, -0.195f);
  };
  for (const float side : {-1.0f, 1.0f}) {
    Path rod;
    for (const float t : {0.0f, 0.35f, 0.55f, 0.75f, 0.9f, 1.0f}) rod.push_back(at(side, t));
    back.put(pipe(rod, 0.024f, 7), COPPER);
    back.put(ball(glm::vec3(0.042f), 8, 5), IRON, rod.back(), 2);
  }
  spark(back, at(-1, 0.62f), at(1, 0.62f), 0.060f, 0.011f);
  spark(back, at(-1, 0.45f), at(1, 0.45f), -0.025f, 0.005f);
}

// For something larger than a car.
void clamp(const Forge& hand) {
  const Outline half{{0.012f, 0.0f},   {0.062f, 0.0f},   {0.082f, 0.10f},  {0.070f, 0.235f},
                     {0.012f, 0.285f}, {0.020f, 0.240f}, {0.034f, 0.225f}, {0.016f, 0.195f},
                     {0.036f, 0.180f}, {0.020f, 0.150f}, {0.038f, 0.135f}, {0.024f, 0.105f}};
  hand.put(cylinder(0.064f, 0.04f, 10), IRON, {0, 0.275f, 0});
  for (const float side : {-1.0f, 1.0f}) {
    const glm::mat4 hinge = glm::translate(glm::mat4(1), {side * 0.012f, 0.31f, 0}),
                    jaw = glm::scale(glm::rotate(hinge, -side * 0.30f, {0, 0, 1}), {side, 1, 1});
    hand.put(extruded(half, 0.062f), COPPER, jaw);
    hand.put(box({0.030f, 0.150f, 0.074f}), side < 0 ? RED : BLACK, glm::translate(jaw, {0.078f, 0.085f, 0}));
  }
  spark(hand, {-0.085f, 0.575f, 0}, {0.085f, 0.575f, 0}, 0.030f, 0.008f);
}

}  // namespace

Pieces switchyard_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(over_head(casque(0.0f), above(1.50f), inner, 280));
  out.push_back(socket());
  // A helmet with a brim all round and a ridge.
  const Field shell = joined({ellipsoid({0, 1.765f, -0.012f}, {0.112f, 0.092f, 0.132f}),
                              rounded_box({0, 1.80f, -0.02f}, {0.016f, 0.062f, 0.120f}, 0.014f)},
                             0.012f);
  out.push_back(on_head(shell, above(1.752f), top, 420, 0.02f));
  const Field brim = ellipsoid({0, 1.752f, 0.006f}, {0.135f, 0.012f, 0.168f});
  out.push_back(on_head(brim, EVERYWHERE, top, 200, 0));
  out.push_back(stiff(sewn(insulators(), EVERYWHERE, top_light, 620, 0,
                           {{{-0.34f, 1.36f, -0.32f}, {0.34f, 1.76f, -0.04f}}, 0.0065f}),
                      "UpperChest"));
  // A harness over the chest.
  const Field chest = torso(b, 0.010f);
  const Region cross = [](glm::vec3 p) { return std::abs(std::abs(p.x) - 0.62f * (p.y - 1.10f)) - 0.020f; };
  out.push_back(patch(chest, within({cross, rows(0.97f, 1.46f)}), inner, 330, 0.014f));
  return out;
}

Mesh switchyard_gear(const glm::mat4& bar) {
  Mesh out;
  horns({out, "UpperChest"});
  clamp({out, "RightHand", bar});
  return out;
}

}  // namespace zrv::assets
