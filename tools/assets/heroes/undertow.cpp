#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr Fabric WATER{0x49b6c4, LIGHT}, TOOTH{0xe9e2cc, 0.57f}, BRONZE{0xc9944e, STEEL},
    RED{0xc8352a, ENAMEL}, YELLOW{0xf0c030, ENAMEL}, BLACK{0x101418, LEATHER};

constexpr glm::vec2 MOUTH{0, 1.668f}, WIDE{0.086f, 0.056f};

// A diver's helmet that the deep has given a face.
Piece helmet() {
  const Field globe = joined({ellipsoid({0, 1.715f, 0.0f}, {0.150f, 0.155f, 0.155f}),
                              capsule({0, 1.52f, -0.005f}, {0, 1.62f, 0}, 0.115f, 0.118f)},
                             0.03f);
  const Field eyes = mirrored(capsule({0.072f, 1.785f, 0.08f}, {0.083f, 1.800f, 0.142f}, 0.040f, 0.038f)),
              mouth = moved(ellipsoid({0, 0, 0}, {WIDE.x + 0.020f, WIDE.y + 0.020f, 0.05f}),
                            glm::translate(glm::mat4(1), {0, MOUTH.y, 0.125f}));
  Piece made = on_head(joined({globe, eyes, mouth}, 0.010f), above(1.535f), top_light, 900, 0.01f);
  paint(
      made.shell,
      [](glm::vec3 p) {
        const float eye = std::max(std::hypot(std::abs(p.x) - 0.084f, p.y - 1.801f) - 0.028f, 0.14f - p.z),
                    throat = std::max((std::hypot(p.x / WIDE.x, (p.y - MOUTH.y) / WIDE.y) - 1) * 0.06f,
                                      0.10f - p.z);
        return std::min(eye, throat);
      },
      lamp);
  return made;
}

void face(const Forge& head) {
  for (int i = 0; i < 14; ++i) {
    const float a = glm::two_pi<float>() * (static_cast<float>(i) + 0.5f) / 14, c = std::cos(a),
                d = std::sin(a);
    const glm::vec3 root(MOUTH + (WIDE + 0.006f) * glm::vec2(c, d), 0.166f - 0.02f * c * c);
    head.put(cone(0.016f, 0, 0.022f + 0.018f * std::abs(d), 4), TOOTH,
             glm::rotate(glm::translate(glm::mat4(1), root), a + glm::half_pi<float>(), {0, 0, 1}));
  }
  for (const float side : {-1.0f, 1.0f})
    head.put(ball({0.008f, 0.021f, 0.004f}, 6, 4), BLACK, {side * 0.0835f, 1.801f, 0.180f});
  const Outline fin{{-0.07f, 0}, {0.15f, 0}, {0.185f, 0.165f}, {0.11f, 0.145f}, {0.02f, 0.080f}};
  const glm::mat4 crown = glm::translate(glm::mat4(1), {0, 1.830f, 0});
  head.put(extruded(fin, 0.030f, 0.010f), BRONZE, glm::rotate(crown, glm::half_pi<float>(), {0, 1, 0}));
}

void bolts(const Forge& collar) {
  for (int i = 0; i < 10; ++i) {
    const float a = glm::two_pi<float>() * (static_cast<float>(i) + 0.5f) / 10;
    collar.put(ball(glm::vec3(0.0125f), 6, 4), BRONZE, {0.166f * std::sin(a), 1.548f, 0.166f * std::cos(a)},
               2);
  }
}

// Torn off with the pipe that it stood on; it still runs.
void hydrant(const Forge& hand) {
  const Outline barrel{{0, 0.225f},      {0.098f, 0.225f}, {0.098f, 0.250f}, {0.076f, 0.255f},
                       {0.076f, 0.455f}, {0.094f, 0.460f}, {0.094f, 0.485f}, {0.076f, 0.515f},
                       {0.040f, 0.545f}, {0, 0.550f}};
  hand.put(lathe(barrel, 12), RED);
  hand.put(cylinder(0.022f, 0.035f, 5), YELLOW, {0, 0.545f, 0});
  const glm::mat4 middle = glm::translate(glm::mat4(1), {0, 0.375f, 0});
  for (const float side : {-1.0f, 1.0f}) {
    const glm::mat4 closed = glm::rotate(middle, side * glm::half_pi<float>(), {1, 0, 0});
    hand.put(cylinder(0.036f, 0.105f, 8), RED, closed);
    hand.put(cylinder(0.044f, 0.028f, 6), YELLOW, glm::translate(closed, {0, 0.098f, 0}));
  }
  const glm::mat4 open = glm::rotate(middle, glm::half_pi<float>(), {0, 0, 1});
  hand.put(cylinder(0.048f, 0.110f, 8), RED, open);
  hand.put(lathe(Outline{{0.040f, 0.110f}, {0.050f, 0.180f}, {0.075f, 0.230f}, {0, 0.260f}}, 8), WATER, open);
}

}  // namespace

Pieces undertow_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(helmet());
  const Field ring = ring_around_neck({0, 1.548f, 0.0f}, 0.135f, 0.135f, 0.026f, 0.0f);
  out.push_back(sewn(ring, EVERYWHERE, top_light, 300, 0, HEAD));
  // A breastplate, and two bottles behind.
  const Field plate = grown(torso(b, 0.010f), 0.020f);
  out.push_back(sewn(plate, within({above(1.235f), below(1.545f), outside(sleeve_from(0.20f))}), top_light,
                     520, 0.02f));
  const Field bottles =
      joined({mirrored(capsule({0.072f, 1.08f, -0.20f}, {0.072f, 1.42f, -0.21f}, 0.064f, 0.064f)),
              capsule({-0.05f, 1.50f, -0.20f}, {0.05f, 1.50f, -0.20f}, 0.022f, 0.022f)},
             0.01f);
  out.push_back(sewn(bottles, EVERYWHERE, metal, 380, 0, BACK));
  return out;
}

Mesh undertow_gear(const glm::mat4& bar) {
  Mesh out;
  face({out, "Head"});
  bolts({out, "UpperChest"});
  hydrant({out, "RightHand", bar});
  return out;
}

}  // namespace zrv::assets
