#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr Fabric PAINT{0xf8df61, LIGHT}, WHITE{0xece6da, ENAMEL}, PINK{0xffffff, ENAMEL, 1},
    YELLOW{0xf3c832, ENAMEL}, IRON{0x9a9ca2, STEEL}, RUBBER{0x1f1d20, LEATHER};

Field face_plate() {
  return joined({grown(casque(0.0f), 0.008f), ellipsoid({0, 1.62f, 0.075f}, {0.050f, 0.050f, 0.040f})},
                0.03f);
}

// He has sprayed a grin on his mask. It still runs.
void grin(Mesh& out) {
  const Field face = face_plate();
  const auto line = [&](std::initializer_list<glm::vec2> way, float wide) {
    draw(out, face, way, wide, PAINT);
  };
  line({{-0.062f, 1.662f},
        {-0.046f, 1.636f},
        {-0.020f, 1.622f},
        {0.012f, 1.620f},
        {0.042f, 1.634f},
        {0.062f, 1.666f}},
       0.0070f);
  line({{-0.036f, 1.628f}, {-0.036f, 1.590f}}, 0.0040f);
  line({{0.022f, 1.622f}, {0.022f, 1.602f}}, 0.0036f);
  line({{-0.056f, 1.738f}, {-0.020f, 1.698f}}, 0.0070f);
  line({{-0.020f, 1.738f}, {-0.056f, 1.698f}}, 0.0070f);
  Forge{out, "Head"}.put(ball({0.018f, 0.021f, 0.006f}, 8, 4), PAINT, on_front(face, {0.036f, 1.718f}));
  line({{0.036f, 1.705f}, {0.036f, 1.672f}}, 0.0040f);
}

// As long as his arm.
void can(const Forge& back) {
  const auto put = [&](const Outline& profile, const Fabric& fabric) {
    back.put(lathe(profile, 12), fabric);
  };
  put({{0, 0}, {0.098f, 0.008f}, {0.118f, 0}, {0.118f, 0.022f}, {0.112f, 0.030f}}, IRON);
  put({{0.112f, 0.030f}, {0.112f, 0.220f}}, WHITE);
  put({{0.112f, 0.220f}, {0.112f, 0.520f}}, PINK);
  put({{0.112f, 0.520f}, {0.112f, 0.600f}}, WHITE);
  put({{0.112f, 0.600f},
       {0.118f, 0.605f},
       {0.118f, 0.625f},
       {0.090f, 0.665f},
       {0.045f, 0.690f},
       {0.045f, 0.710f}},
      IRON);
  put({{0.066f, 0.700f}, {0.066f, 0.800f}, {0.056f, 0.815f}, {0, 0.815f}}, YELLOW);
}

// Wide enough to paint a house in passing.
void nozzle(const Forge& hand) {
  hand.put(lathe(Outline{{0, 0.270f}, {0.072f, 0.270f}, {0.072f, 0.305f}, {0.050f, 0.345f}}, 10), IRON);
  hand.put(lathe(Outline{{0.070f, 0.340f}, {0.062f, 0.445f}, {0, 0.450f}}, 10), PINK);
  for (const float side : {-1.0f, 1.0f}) {
    const glm::mat4 foot = glm::translate(glm::mat4(1), {side * 0.080f, 0.500f, 0});
    hand.put(bevelled_box({0.024f, 0.210f, 0.100f}, 0.008f), YELLOW,
             glm::rotate(foot, -side * 0.45f, {0, 0, 1}));
  }
  hand.put(ball({0.046f, 0.075f, 0.046f}, 8, 5), PAINT, {0, 0.490f, 0});
}

}  // namespace

Pieces mural_costume(const Build& b) {
  Pieces out = suit(b, top_light, top_light);
  // The jacket hides the rest.
  keep(out.front().shell, outside(within({above(1.14f), outside(sleeve_from(0.48f))})));
  out.push_back(over_head(casque(-0.004f), above(1.50f), inner, 240));
  out.push_back(
      on_head(face_plate(), within({rows(1.56f, 1.81f), columns(0, 0.085f), ahead()}), inner, 260, 0));
  out.push_back(over_head(hood(1.06f), within({outside(hood_opening()), above(1.52f)}), top, 600, 0.02f));
  // A jacket that has seen more paint than walls have.
  const Field jacket = torso(b, 0.028f);
  const Region drips = [](glm::vec3 p) {
    const float edge = 1.10f - 0.10f * std::abs(std::sin(p.x * 34.0f)) - 0.05f * std::sin(p.x * 15.0f + 1.0f);
    return edge - p.y;
  };
  out.push_back(sewn(jacket, within({drips, outside(neckline(1.53f, 0.3f)), outside(sleeve_from(0.52f))}),
                     top, 640, 0.014f));
  out.push_back(patch(jacket, within({columns(0.108f, 0.017f), rows(1.10f, 1.56f)}), inner, 200, 0.010f));
  return out;
}

Mesh mural_gear(const glm::mat4& bar) {
  Mesh out;
  grin(out);
  const glm::mat4 hip = glm::translate(glm::mat4(1), {-0.15f, 1.12f, -0.265f});
  can({out, "UpperChest", glm::rotate(hip, -0.62f, {0, 0, 1})});
  nozzle({out, "RightHand", bar});
  const Path hose{{-0.49f, 1.484f, 0},
                  {-0.57f, 1.486f, 0},
                  {-0.65f, 1.478f, 0},
                  {-0.72f, 1.468f, 0},
                  {-0.78f, 1.462f, 0.02f}};
  Forge{out, ""}.put(pipe(hose, 0.013f, 6), RUBBER);  // out of the sleeve
  return out;
}

}  // namespace zrv::assets
