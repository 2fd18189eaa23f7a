#include "assets/heroes/suit.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

namespace zrv::assets {
namespace {

constexpr float HEM = 0.84f, UNDER_HEM = 0.90f, WRIST = 0.69f;

void add(Pieces& to, Pieces more) {
  for (Piece& p : more) to.push_back(std::move(p));
}

// Fists that close around whatever is in them.
Field fists(const Build& b) {
  const float g = b.woman ? 0.9f : 1.08f;
  const Field knuckles = rounded_box({0.790f, 1.418f, 0.0f}, glm::vec3(0.040f, 0.034f, 0.046f) * g, 0.020f),
              thumb = capsule({0.765f, 1.395f, 0.040f}, {0.800f, 1.380f, 0.030f}, 0.017f * g, 0.015f * g);
  const Field back = [](glm::vec3 p) {
    return 0.0022f * std::cos(p.z * 290.0f) * (p.x > 0.79f ? 1.0f : 0.0f);
  };
  const Field hand =
      joined({knuckles, thumb, capsule({0.70f, 1.43f, 0}, {0.77f, 1.42f, 0}, 0.030f, 0.034f)}, 0.012f);
  return mirrored([hand, back](glm::vec3 p) { return hand(p) - back(p); });
}

}  // namespace

Field torso(const Build& b, float loose) {
  const Field chest =
                  mirrored(ellipsoid({0.078f, 1.325f, 0.062f}, glm::vec3(0.086f, 0.062f, 0.056f) + loose)),
              shoulder =
                  mirrored(ellipsoid({0.205f, 1.445f, 0.0f}, glm::vec3(0.078f, 0.066f, 0.070f) + loose));
  return joined({trunk(b, {loose, loose, loose}), sleeves(b, glm::vec3(loose)),
                 b.woman ? trunk(b, {loose, loose, loose}) : chest, shoulder},
                0.035f);
}

Pieces suit(const Build& b, Tone jacket, Tone flanks) {
  Pieces out;
  Piece body = sewn(torso(b, 0.010f),
                    within({above(HEM), outside(neckline(1.54f, 0.2f)), outside(sleeve_from(WRIST))}), jacket,
                    1150, 0);
  paint(body.shell, within({rows(0.95f, 1.16f), columns(0.16f, 0.055f), outside(sleeve_from(0.24f))}),
        flanks);
  out.push_back(std::move(body));
  const Field leg = legs(b, {0.010f, 0.012f, 0.014f});
  out.push_back(sewn(leg, rows(0.10f, UNDER_HEM), bottom, 640, 0));
  // Thick boots would grow together between the calves.
  const Field gap = [](glm::vec3 p) { return 0.010f - std::abs(p.x); };
  out.push_back(sewn(common(grown(leg, 0.014f), gap, 0.008f), rows(0.10f, 0.40f), shoe, 260, 0.017f));
  const Region knees = [](glm::vec3 p) {
    return std::max((std::hypot((std::abs(p.x) - 0.09f) / 0.052f, (p.y - 0.525f) / 0.085f) - 1) * 0.06f,
                    -p.z);
  };
  out.push_back(patch(leg, knees, metal, 110, 0.018f));
  const Field belt = grown(trunk(b, {0.014f, 0.014f, 0.018f}), 0.012f);
  out.push_back(sewn(belt, rows(0.925f, 0.985f), accent, 150, 0.02f));
  const Field sleeve = sleeves(b, glm::vec3(0.010f));
  out.push_back(
      patch(sleeve, within({sleeve_from(0.54f), outside(sleeve_from(0.725f))}), inner, 240, 0.014f));
  out.push_back(sewn(fists(b), sleeve_from(0.705f), inner, 420, 0,
                     {{{-0.92f, 1.32f, -0.10f}, {0.92f, 1.52f, 0.11f}}, 0.006f}));
  add(out, boots());
  return out;
}

Piece stiff(Piece piece, const char* carrier) {
  piece.carried = carrier;
  return piece;
}

Piece over_head(Field shape, const Region& area, int tone, std::size_t triangles, float rim) {
  return sewn(std::move(shape), area, tone, triangles, rim, HEAD);
}
Piece on_head(Field shape, const Region& area, int tone, std::size_t triangles, float rim) {
  return stiff(over_head(std::move(shape), area, tone, triangles, rim), "Head");
}

Field casque(float more) {
  return joined({ellipsoid({0, 1.725f, -0.008f}, glm::vec3(0.092f, 0.112f, 0.112f) + more),
                 ellipsoid({0, 1.640f, 0.022f}, glm::vec3(0.070f, 0.085f, 0.088f) + more),
                 capsule({0, 1.50f, -0.012f}, {0, 1.62f, -0.012f}, 0.066f + more, 0.062f + more)},
                0.03f);
}

Field hood(float size) {
  const Field outer = joined({ellipsoid({0, 1.730f, -0.030f}, glm::vec3(0.122f, 0.138f, 0.140f) * size),
                              ellipsoid({0, 1.60f, -0.02f}, glm::vec3(0.125f, 0.10f, 0.12f) * size),
                              capsule({0, 1.80f, -0.09f}, {0, 1.80f, -0.16f}, 0.055f, 0.02f)},
                             0.04f);
  return outer;
}
Region hood_opening() {
  return [](glm::vec3 p) {
    const float x = p.x / 0.084f, y = (p.y - 1.695f) / 0.118f;
    return std::max((std::sqrt(x * x + y * y) - 1) * 0.08f, 0.02f - p.z);
  };
}

glm::vec3 on_front(const Field& shape, glm::vec2 at) {
  glm::vec3 p(at, 0.25f);
  for (int i = 0; i < 40; ++i) p.z -= shape(p) * 0.8f;
  return p;
}

Field skirt(float low, float wide, float back) {
  return limb(Axis{},
              {{low, 0.19f + wide, 0.13f + wide * 0.6f, back + wide},
               {low + 0.25f, 0.185f + wide * 0.7f, 0.13f + wide * 0.4f, back + wide * 0.7f},
               {0.95f, 0.178f, 0.122f, 0.13f},
               {1.10f, 0.168f, 0.118f, 0.112f},
               {1.30f, 0.200f, 0.135f, 0.135f},
               {1.44f, 0.190f, 0.100f, 0.128f},
               {1.52f, 0.120f, 0.080f, 0.110f}},
              2.2f);
}

Field folds(const Field& cloth, float deep) {
  return [cloth, deep](glm::vec3 p) {
    const float angle = std::atan2(p.x, -p.z), low = std::clamp((1.2f - p.y) / 0.8f, 0.0f, 1.0f);
    return cloth(p) + deep * low * std::cos(angle * 11.0f);
  };
}

Piece lining(const Field& cloth, const Region& area, int tone, std::size_t triangles, const Weave& weave) {
  Piece piece = sewn([cloth](glm::vec3 p) { return -0.007f - cloth(p); }, area, tone, triangles, 0, weave);
  piece.within = true;
  return piece;
}

}  // namespace zrv::assets
