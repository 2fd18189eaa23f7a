#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <numbers>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr Fabric BRICK{0xa04a30, 0.66f}, MORTAR{0x8f8879, 0.7f}, TOOTH{0xdccba2, 0.57f},
    IRON{0x7b7f84, STEEL}, RUST{0x8a5238, 0.4f}, PAINT{0xffffff, ENAMEL, 1}, YELLOW{0xf2b632, ENAMEL},
    BLACK{0x1d1d1f, 0.57f};

// Flat, as welders have it.
Field mask() {
  return limb(Axis{{0, 0, 0.045f}},
              {{1.565f, 0.060f, 0.084f, 0.03f},
               {1.62f, 0.092f, 0.096f, 0.03f},
               {1.72f, 0.106f, 0.094f, 0.03f},
               {1.81f, 0.096f, 0.070f, 0.03f}},
              5.0f);
}

// Half a shell over each shoulder.
Piece pauldrons(float size, int triangles) {
  const Field plate = ellipsoid({0.215f, 1.435f, 0.0f}, glm::vec3(0.112f, 0.108f, 0.112f) * size);
  const Region upper = [size](glm::vec3 p) { return 1.425f - 0.25f * (std::abs(p.x) - 0.215f) * size - p.y; };
  return sewn(mirrored(plate), within({upper, sleeve_from(0.125f)}), top_light,
              static_cast<std::size_t>(triangles), 0.022f, SHOULDERS);
}

// Of bricks, laid in bond.
void grin(const Forge& head) {
  const Field face = mask();
  for (int row = 0; row < 2; ++row)
    for (int i = 0; i < 5 - row; ++i) {
      const float x = 0.0315f * (static_cast<float>(i) - 2 + 0.5f * static_cast<float>(row));
      const glm::vec3 at = on_front(face, {x, 1.652f - 0.0245f * static_cast<float>(row) + 3.5f * x * x});
      const glm::mat4 turned = glm::rotate(glm::translate(glm::mat4(1), at), 5.0f * x, {0, 0, 1});
      head.put(bevelled_box({0.0285f, 0.0215f, 0.014f}, 0.003f), TOOTH,
               glm::rotate(turned, 6.0f * x, {0, 1, 0}));
    }
}

// Of what holds concrete together.
void hair(const Forge& head) {
  for (int i = 0; i < 6; ++i) {
    const float t = static_cast<float>(i) / 5, a = std::lerp(0.75f, -1.0f, t);
    const glm::vec3 way = glm::normalize(glm::vec3(i % 2 ? 0.28f : -0.28f, std::cos(a), std::sin(a))),
                    foot = glm::vec3(0, 1.72f, -0.01f) + way * 0.10f;
    const Path rod{foot, foot + way * (0.085f + 0.04f * std::sin(3.1f * t)) + glm::vec3(0, 0, -0.02f)};
    head.put(pipe(rod, 0.0095f, 5), RUST);
  }
}

// He carries it home.
void girder(const Forge& back) {
  for (const float y : {-0.062f, 0.062f}) back.put(box({0.98f, 0.016f, 0.115f}), PAINT, {0, y, 0});
  back.put(box({0.98f, 0.115f, 0.016f}), PAINT);
  for (const float side : {-1.0f, 1.0f}) {
    for (int i = 0; i < 3; ++i)
      back.put(box({0.045f, 0.145f, 0.120f}), i % 2 ? BLACK : YELLOW,
               {side * (0.470f - 0.045f * static_cast<float>(i)), 0, 0});
    back.put(bevelled_box({0.05f, 0.17f, 0.15f}, 0.01f), IRON, {side * 0.13f, 0, 0.02f});
  }
}

// A piece of it, on a lamp post.
void wall(const Forge& block) {
  block.put(box({0.322f, 0.190f, 0.165f}), MORTAR);
  for (int row = 0; row < 3; ++row)
    for (int i = 0; i < 3; ++i) {
      const float wide = row == 1 && i != 1 ? 0.098f : 0.104f,
                  x = 0.112f * static_cast<float>(i - 1) + (row == 1 ? 0.014f : -0.008f);
      block.put(bevelled_box({wide, 0.060f, 0.180f}, 0.007f), BRICK,
                {x, 0.070f * static_cast<float>(row - 1), 0});
    }
  for (const glm::vec2 p : {glm::vec2(-0.09f, 0.03f), {0.02f, -0.04f}, {0.10f, 0.02f}})
    block.put(pipe(Path{{p.x, 0.09f, p.y}, {p.x * 1.2f, 0.19f, p.y * 1.6f}}, 0.008f, 4), RUST);
}

}  // namespace

const Drape& brickline_apron() {
  static const Drape LAP{.cloth = grown(skirt(0.45f, 0.0f, 0.14f), 0.020f),
                         .from = "Hips",
                         .top = 0.95f,
                         .low = 0.64f,
                         .middle = std::numbers::pi_v<float>,
                         .around = {-0.6f, 0, 0.6f},
                         .links = 2};
  return LAP;
}

Pieces brickline_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(over_head(casque(0.006f), above(1.50f), inner, 420));
  Piece worn = on_head(mask(), depths(0.03f, 1.0f), top_light, 300, 0.02f);
  paint(worn.shell, within({rows(1.688f, 1.728f), columns(0, 0.072f)}), inner);
  paint(worn.shell, within({rows(1.701f, 1.715f), columns(0, 0.064f)}), lamp);
  out.push_back(std::move(worn));
  out.push_back(stiff(pauldrons(1.22f, 360), "Shoulder"));
  out.push_back(sewn(ring_around_neck({0, 1.535f, 0.0f}, 0.098f, 0.105f, 0.034f, 0.15f), EVERYWHERE, bottom,
                     220, 0, HEAD));
  // An apron against sparks, tied behind.
  const Field chest = torso(b, 0.010f);
  const Region straps = [](glm::vec3 p) {
    return std::max(std::abs(std::abs(p.x) - 0.42f * (p.y - 1.10f)) - 0.018f, p.z);
  };
  out.push_back(patch(chest, within({straps, rows(0.98f, 1.47f)}), accent, 200, 0.014f));
  out.push_back(
      patch(chest, within({rows(0.98f, 1.385f), columns(0, 0.125f), ahead()}), accent, 260, 0.020f));
  const Region lap =
      within({rows(0.64f, 0.965f), columns(0, 0.150f), [](glm::vec3 p) { return 0.035f - p.z; }});
  out.push_back(draped(sewn(brickline_apron().cloth, lap, accent, 200, 0.012f, COAT), brickline_apron()));
  out.push_back(
      patch(chest, within({rows(1.03f, 1.165f), columns(0, 0.085f), ahead()}), shoe_light, 120, 0.030f));
  return out;
}

Mesh brickline_gear(const glm::mat4& bar) {
  Mesh out;
  const Forge head{out, "Head"};
  grin(head);
  hair(head);
  const glm::mat4 shoulders = glm::translate(glm::mat4(1), {0, 1.46f, -0.235f});
  girder({out, "UpperChest", glm::rotate(shoulders, 0.06f, {0, 0, 1})});
  wall({out, "RightHand", glm::translate(bar, {0, 0.33f, 0})});
  return out;
}

}  // namespace zrv::assets
