#include "assets/heroes/costumes.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/fabric.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

using Pieces = std::vector<Piece>;

constexpr float HEM = 0.84f, UNDER_HEM = 0.90f, WRIST = 0.69f;

void add(Pieces& to, Pieces more) {
  for (Piece& p : more) to.push_back(std::move(p));
}

Weave around(const glm::vec3& low, const glm::vec3& high, float cell = 0.008f) {
  return {{low, high}, cell};
}
const Weave HEAD = around({-0.22f, 1.48f, -0.24f}, {0.22f, 2.02f, 0.26f}, 0.007f);
const Weave SHOULDERS = around({-0.42f, 1.20f, -0.22f}, {0.42f, 1.80f, 0.22f});
const Weave BACK = around({-0.30f, 0.95f, -0.42f}, {0.30f, 1.62f, 0.05f});
const Weave COAT = around({-0.40f, 0.12f, -0.44f}, {0.40f, 1.66f, 0.34f}, 0.012f);

// Broad where a hero should be.
Field torso(const Build& b, float loose) {
  const Field chest =
                  mirrored(ellipsoid({0.078f, 1.325f, 0.062f}, glm::vec3(0.086f, 0.062f, 0.056f) + loose)),
              shoulder =
                  mirrored(ellipsoid({0.205f, 1.445f, 0.0f}, glm::vec3(0.078f, 0.066f, 0.070f) + loose));
  return joined({trunk(b, {loose, loose, loose}), sleeves(b, glm::vec3(loose)),
                 b.woman ? trunk(b, {loose, loose, loose}) : chest, shoulder},
                0.035f);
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

// From neck to toes; what the costumes hang on.
Pieces suit(const Build& b, Tone jacket = top, Tone flanks = top_dark) {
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
  Piece knees = patch(leg, within({rows(0.455f, 0.60f), columns(0.09f, 0.048f), ahead()}), metal, 90, 0.016f);
  out.push_back(std::move(knees));
  const Field belt = grown(trunk(b, {0.014f, 0.014f, 0.018f}), 0.012f);
  out.push_back(sewn(belt, rows(0.925f, 0.985f), accent, 150, 0.02f));
  const Field sleeve = sleeves(b, glm::vec3(0.010f));
  out.push_back(
      patch(sleeve, within({sleeve_from(0.54f), outside(sleeve_from(0.725f))}), inner, 240, 0.014f));
  out.push_back(sewn(fists(b), sleeve_from(0.705f), inner, 420, 0,
                     around({-0.92f, 1.32f, -0.10f}, {0.92f, 1.52f, 0.11f}, 0.006f)));
  add(out, boots());
  return out;
}

// Half a shell over each shoulder.
Piece pauldrons(float size, int triangles) {
  const Field plate = ellipsoid({0.215f, 1.435f, 0.0f}, glm::vec3(0.112f, 0.108f, 0.112f) * size);
  const Region upper = [size](glm::vec3 p) { return 1.425f - 0.25f * (std::abs(p.x) - 0.215f) * size - p.y; };
  return sewn(mirrored(plate), within({upper, sleeve_from(0.125f)}), top_light,
              static_cast<std::size_t>(triangles), 0.022f, SHOULDERS);
}

Piece stiff(Piece piece, const char* carrier) {
  piece.carried = carrier;
  return piece;
}

// Hoods and masks end at the neck and bend with it.
Piece over_head(Field shape, const Region& area, int tone, std::size_t triangles, float rim = 0.014f) {
  return sewn(std::move(shape), area, tone, triangles, rim, HEAD);
}
Piece on_head(Field shape, const Region& area, int tone, std::size_t triangles, float rim = 0.014f) {
  return stiff(over_head(std::move(shape), area, tone, triangles, rim), "Head");
}

const Region EVERYWHERE = below(3.0f);

// A skull that leaves nothing of the face.
Field casque(float more) {
  return joined({ellipsoid({0, 1.725f, -0.008f}, glm::vec3(0.092f, 0.112f, 0.112f) + more),
                 ellipsoid({0, 1.640f, 0.022f}, glm::vec3(0.070f, 0.085f, 0.088f) + more),
                 capsule({0, 1.50f, -0.012f}, {0, 1.62f, -0.012f}, 0.066f + more, 0.062f + more)},
                0.03f);
}

// Open to the front.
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

Field ashline_mask() {
  return joined({grown(casque(0.0f), 0.009f), ellipsoid({0, 1.665f, 0.106f}, {0.012f, 0.030f, 0.016f})},
                0.02f);
}

// Flat, as welders have it.
Field brickline_mask() {
  return limb(Axis{{0, 0, 0.045f}},
              {{1.565f, 0.060f, 0.084f, 0.03f},
               {1.62f, 0.092f, 0.096f, 0.03f},
               {1.72f, 0.106f, 0.094f, 0.03f},
               {1.81f, 0.096f, 0.070f, 0.03f}},
              5.0f);
}

// The place on a shape that one sees at `at` from the front.
glm::vec3 on_front(const Field& shape, glm::vec2 at) {
  glm::vec3 p(at, 0.25f);
  for (int i = 0; i < 40; ++i) p.z -= shape(p) * 0.8f;
  return p;
}

// Hangs from the shoulders, `wide` at its lower end; open in front unless it is a coat.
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

// What one sees of a cape or coat from within.
Piece lining(const Field& cloth, const Region& area, int tone, std::size_t triangles, const Weave& weave) {
  Piece piece = sewn([cloth](glm::vec3 p) { return -0.007f - cloth(p); }, area, tone, triangles, 0, weave);
  piece.within = true;
  return piece;
}

}  // namespace

Pieces ashline_costume(const Build& b) {
  Pieces out = suit(b, bottom_dark, bottom);
  out.push_back(over_head(casque(0.0f), above(1.50f), inner, 300));
  Piece mask = on_head(ashline_mask(), within({rows(1.585f, 1.80f), columns(0, 0.080f), ahead()}), top_light,
                       300, 0.012f);
  const auto eyes = [](float wide, float high) {
    return Region([=](glm::vec3 p) {
      const float x = (std::abs(p.x) - 0.036f) / wide,
                  y = (p.y - 1.698f - 0.35f * (std::abs(p.x) - 0.036f)) / high;
      return (std::sqrt(x * x + y * y) - 1) * 0.01f;
    });
  };
  paint(mask.shell, eyes(0.030f, 0.020f), shoe_light);  // sooty around them
  paint(mask.shell, eyes(0.020f, 0.008f), lamp);
  out.push_back(std::move(mask));
  out.push_back(over_head(hood(1.0f), within({outside(hood_opening()), above(1.50f)}), top, 620, 0.02f));
  const Region mantle = [](glm::vec3 p) { return 1.395f - 0.16f * std::abs(p.x) - p.y; };
  out.push_back(sewn(grown(torso(b, 0.010f), 0.026f),
                     within({mantle, below(1.60f), outside(sleeve_from(0.285f))}), top, 420, 0.016f));
  // Burnt off below, and still burning.
  const auto burnt = [](float above_it) {
    return Region([above_it](glm::vec3 p) {
      const float a = std::atan2(std::abs(p.x), -p.z) * 7.0f,
                  teeth = std::abs(std::fmod(a, 2.0f) - 1) + 0.4f * std::sin(a * 2.7f);
      return p.y - 0.34f - 0.075f * teeth - above_it;
    });
  };
  const Region cape_cut =
      within({outside([](glm::vec3 p) { return std::max(-0.045f - p.z, std::abs(p.x) - 0.40f); }),
              outside(burnt(0)), below(1.56f)});
  const Field cloth = folds(skirt(0.24f, 0.13f, 0.20f), 0.016f);
  Piece cape = sewn(cloth, cape_cut, top, 1250, 0.012f, COAT);
  Piece inside = lining(cloth, within({cape_cut, below(1.40f)}), top_dark, 420, COAT);
  for (Piece* side : {&cape, &inside}) {
    paint(side->shell, burnt(0.10f), shoe_light);
    paint(side->shell, burnt(0.020f), lamp);
  }
  out.push_back(std::move(cape));
  out.push_back(std::move(inside));
  return out;
}

Mesh ashline_gear(const glm::mat4& hand) {
  constexpr Fabric EMBER{0xff5510, LIGHT}, RED{0xb8281c, ENAMEL}, BRASS{0xc9a25a, STEEL},
      IRON{0x6d7074, STEEL}, STRAP{0x4a3020, LEATHER};
  Mesh out;
  // The mask has cracked, and what is behind it shows.
  const Field mask = ashline_mask();
  const auto crack = [&](std::initializer_list<glm::vec2> way, float wide) {
    std::vector<glm::vec3> path;
    for (const glm::vec2 p : way) path.push_back(on_front(mask, p));
    forge(out, pipe(path, wide, 4), glm::mat4(1), EMBER, "Head");
  };
  crack({{-0.022f, 1.796f}, {-0.030f, 1.770f}, {-0.018f, 1.748f}, {-0.034f, 1.722f}, {-0.030f, 1.705f}},
        0.0036f);
  crack({{-0.036f, 1.690f}, {-0.044f, 1.668f}, {-0.030f, 1.648f}, {-0.040f, 1.622f}, {-0.026f, 1.596f}},
        0.0036f);
  crack({{-0.030f, 1.648f}, {-0.008f, 1.640f}, {0.004f, 1.622f}}, 0.0022f);
  // Flares in a belt across the chest; the last one is lit.
  for (int i = 0; i < 6; ++i) {
    const float t = static_cast<float>(i) / 5;
    const glm::vec3 at(std::lerp(-0.115f, 0.105f, t), std::lerp(1.12f, 1.37f, t),
                       0.142f + 0.018f * std::sin(3.1f * t));
    const glm::mat4 place = glm::rotate(glm::translate(glm::mat4(1), at), 0.75f, {0, 0, 1});
    forge(out, cylinder(0.0145f, 0.085f, 7), glm::translate(place, {0, -0.04f, 0}), RED, "UpperChest", 1.2f);
    forge(out, cylinder(0.0160f, 0.018f, 7), glm::translate(place, {0, 0.042f, 0}), i == 5 ? EMBER : BRASS,
          "UpperChest", 1.2f);
    forge(out, box({0.052f, 0.030f, 0.018f}), place, STRAP, "UpperChest");
  }
  // A beacon: fuel in the middle of the staff, a cage around the fire at its end.
  const glm::mat4 along =
      glm::rotate(hand, -glm::half_pi<float>(), {0, 0, 1});  // y leads out along the staff
  for (const float y : {-0.125f, 0.105f})
    forge(out, bevelled_box({0.300f, 0.022f, 0.158f}, 0.006f), glm::translate(along, {0, y + 0.01f, 0}), IRON,
          "RightHand");
  for (const float side : {-1.0f, 1.0f})
    for (const float x : {-0.08f, 0.0f, 0.08f})
      forge(out, box({0.030f, 0.120f, 0.010f}), glm::translate(along, {x, 0, side * 0.0725f}), IRON,
            "RightHand");
  forge(out, cone(0.058f, 0.085f, 0.06f, 8), glm::translate(along, {0, 0.27f, 0}), IRON, "RightHand");
  forge(out, ball({0.058f, 0.095f, 0.058f}, 8, 5), glm::translate(along, {0, 0.40f, 0}), EMBER, "RightHand",
        2);
  for (int i = 0; i < 5; ++i) {
    const float a = glm::two_pi<float>() * static_cast<float>(i) / 5, c = std::cos(a), d = std::sin(a);
    const std::array bar{glm::vec3(0.080f * c, 0.32f, 0.080f * d), glm::vec3(0.098f * c, 0.41f, 0.098f * d),
                         glm::vec3(0.030f * c, 0.53f, 0.030f * d)};
    forge(out, pipe(bar, 0.008f, 4), along, IRON, "RightHand");
  }
  return out;
}

Pieces brickline_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(over_head(casque(0.006f), above(1.50f), inner, 420));
  Piece mask = on_head(brickline_mask(), depths(0.03f, 1.0f), top_light, 300, 0.02f);
  paint(mask.shell, within({rows(1.688f, 1.728f), columns(0, 0.072f)}), inner);
  paint(mask.shell, within({rows(1.701f, 1.715f), columns(0, 0.064f)}), lamp);
  out.push_back(std::move(mask));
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
      within({rows(0.50f, 0.965f), columns(0, 0.150f), [](glm::vec3 p) { return 0.035f - p.z; }});
  out.push_back(sewn(grown(skirt(0.45f, 0.0f, 0.14f), 0.020f), lap, accent, 200, 0.012f, COAT));
  out.push_back(
      patch(chest, within({rows(1.03f, 1.165f), columns(0, 0.085f), ahead()}), shoe_light, 120, 0.030f));
  return out;
}

Mesh brickline_gear(const glm::mat4& hand) {
  constexpr Fabric BRICK{0xa04a30, 0.66f}, MORTAR{0x8f8879, 0.7f}, TOOTH{0xdccba2, 0.57f},
      IRON{0x7b7f84, STEEL}, RUST{0x8a5238, 0.4f}, PAINT{0xffffff, ENAMEL, 1}, YELLOW{0xf2b632, ENAMEL},
      BLACK{0x1d1d1f, 0.57f};
  Mesh out;
  const Field mask = brickline_mask();
  // He grins with bricks, laid in bond.
  for (int row = 0; row < 2; ++row)
    for (int i = 0; i < 5 - row; ++i) {
      const float x = 0.0315f * (static_cast<float>(i) - 2 + 0.5f * static_cast<float>(row));
      const glm::vec3 at = on_front(mask, {x, 1.652f - 0.0245f * static_cast<float>(row) + 3.5f * x * x});
      const glm::mat4 place = glm::rotate(glm::rotate(glm::translate(glm::mat4(1), at), 5.0f * x, {0, 0, 1}),
                                          6.0f * x, {0, 1, 0});
      forge(out, bevelled_box({0.0285f, 0.0215f, 0.014f}, 0.003f), place, TOOTH, "Head");
    }
  // Reinforcement for hair.
  for (int i = 0; i < 6; ++i) {
    const float t = static_cast<float>(i) / 5, a = std::lerp(0.75f, -1.0f, t);
    const glm::vec3 way = glm::normalize(glm::vec3(i % 2 ? 0.28f : -0.28f, std::cos(a), std::sin(a))),
                    foot = glm::vec3(0, 1.72f, -0.01f) + way * 0.10f;
    const std::array rod{foot, foot + way * (0.085f + 0.04f * std::sin(3.1f * t)) + glm::vec3(0, 0, -0.02f)};
    forge(out, pipe(rod, 0.0095f, 5), glm::mat4(1), RUST, "Head");
  }
  // The girder that he carries home.
  const glm::mat4 beam = glm::rotate(glm::translate(glm::mat4(1), {0, 1.46f, -0.235f}), 0.06f, {0, 0, 1});
  for (const float y : {-0.062f, 0.062f})
    forge(out, box({0.98f, 0.016f, 0.115f}), glm::translate(beam, {0, y, 0}), PAINT, "UpperChest");
  forge(out, box({0.98f, 0.115f, 0.016f}), beam, PAINT, "UpperChest");
  for (const float side : {-1.0f, 1.0f}) {
    for (int i = 0; i < 3; ++i)
      forge(out, box({0.045f, 0.145f, 0.120f}),
            glm::translate(beam, {side * (0.470f - 0.045f * static_cast<float>(i)), 0, 0}),
            i % 2 ? BLACK : YELLOW, "UpperChest");
    forge(out, bevelled_box({0.05f, 0.17f, 0.15f}, 0.01f), glm::translate(beam, {side * 0.13f, 0, 0.02f}),
          IRON, "UpperChest");
  }
  // A piece of wall on a lamp post.
  const glm::mat4 along = glm::rotate(hand, -glm::half_pi<float>(), {0, 0, 1});
  const glm::mat4 block = glm::translate(along, {0, 0.33f, 0});
  forge(out, box({0.322f, 0.190f, 0.165f}), block, MORTAR, "RightHand");
  for (int row = 0; row < 3; ++row)
    for (int i = 0; i < 3; ++i) {
      const float wide = row == 1 && i != 1 ? 0.098f : 0.104f,
                  x = 0.112f * static_cast<float>(i - 1) + (row == 1 ? 0.014f : -0.008f);
      forge(out, bevelled_box({wide, 0.060f, 0.180f}, 0.007f),
            glm::translate(block, {x, 0.070f * static_cast<float>(row - 1), 0}), BRICK, "RightHand");
    }
  for (const glm::vec2 p : {glm::vec2(-0.09f, 0.03f), {0.02f, -0.04f}, {0.10f, 0.02f}}) {
    const std::array rod{glm::vec3(p.x, 0.09f, p.y), glm::vec3(p.x * 1.2f, 0.19f, p.y * 1.6f)};
    forge(out, pipe(rod, 0.008f, 4), block, RUST, "RightHand");
  }
  return out;
}

Pieces mural_costume(const Build& b) {
  Pieces out = suit(b, top_light, top_light);
  out.push_back(over_head(casque(-0.004f), above(1.50f), inner, 300));
  out.push_back(over_head(hood(1.06f), within({outside(hood_opening()), above(1.52f)}), top, 640, 0.02f));
  const Field lenses = mirrored(capsule({0.037f, 1.697f, 0.080f}, {0.040f, 1.697f, 0.130f}, 0.036f, 0.036f));
  Piece goggles = on_head(lenses, EVERYWHERE, inner, 180, 0);
  paint(goggles.shell, depths(0.149f, 1.0f), top_light);
  out.push_back(std::move(goggles));
  const Field filter =
      joined({ellipsoid({0, 1.620f, 0.098f}, {0.044f, 0.040f, 0.040f}),
              mirrored(capsule({0.045f, 1.605f, 0.098f}, {0.082f, 1.595f, 0.112f}, 0.026f, 0.029f))},
             0.008f);
  out.push_back(on_head(filter, EVERYWHERE, metal, 260, 0));
  // A jacket with drips down its front, and cans on the back.
  const Field jacket = torso(b, 0.028f);
  const Region drips = [](glm::vec3 p) {
    const float edge = 1.10f - 0.10f * std::abs(std::sin(p.x * 34.0f)) - 0.05f * std::sin(p.x * 15.0f + 1.0f);
    return edge - p.y;
  };
  out.push_back(sewn(jacket, within({drips, outside(neckline(1.53f, 0.3f)), outside(sleeve_from(0.52f))}),
                     top, 640, 0.014f));
  const Field cans = mirrored(capsule({0.062f, 1.13f, -0.185f}, {0.062f, 1.38f, -0.195f}, 0.055f, 0.055f));
  Piece tanks = sewn(cans, EVERYWHERE, metal, 260, 0, BACK);
  paint(tanks.shell, rows(1.19f, 1.32f), top_light);
  out.push_back(std::move(tanks));
  return out;
}

Pieces nightshift_costume(const Build& b) {
  Pieces out = suit(b);
  Piece face = over_head(casque(-0.006f), above(1.50f), inner, 340);
  paint(face.shell, within({rows(1.686f, 1.700f), columns(0.034f, 0.020f), ahead()}), lamp);
  out.push_back(std::move(face));
  const Field crown = limb(Axis{{0, 0, -0.008f}}, {{1.74f, 0.104f, 0.122f, 0.122f},
                                                   {1.80f, 0.098f, 0.116f, 0.116f},
                                                   {1.875f, 0.086f, 0.108f, 0.104f},
                                                   {1.90f, 0.060f, 0.080f, 0.080f}});
  const Field pinched = cut(crown, ellipsoid({0, 1.925f, 0.01f}, {0.026f, 0.050f, 0.10f}), 0.02f);
  const Field brim = [](glm::vec3 p) {
    const float r = std::hypot(p.x / 0.200f, (p.z + 0.004f) / 0.215f);
    const float y = p.y - 1.752f - 0.05f * (p.x * p.x) / 0.04f + 0.12f * std::max(0.0f, p.z - 0.08f);
    return std::max(std::abs(y) - 0.007f, (r - 1) * 0.2f);
  };
  Piece hat = on_head(joined({pinched, brim}, 0.012f), EVERYWHERE, top, 620, 0);
  paint(hat.shell, within({rows(1.766f, 1.792f), outside(sleeve_from(0.125f)), depths(-0.135f, 0.125f)}),
        inner);
  out.push_back(std::move(hat));
  const Region open = [](glm::vec3 p) {
    const float half = 0.012f + 0.22f * std::max(0.0f, 0.95f - p.y) + 0.30f * std::max(0.0f, p.y - 1.18f);
    return std::max(std::abs(p.x) - half, -p.z);
  };
  const Field coat =
      joined({folds(skirt(0.34f, 0.08f, 0.15f), 0.008f), sleeves(b, {0.024f, 0.026f, 0.022f})}, 0.03f);
  Piece worn = sewn(coat, within({outside(open), rows(0.38f, 1.50f), outside(sleeve_from(0.60f))}), top, 1000,
                    0.016f, around({-0.78f, 0.30f, -0.34f}, {0.78f, 1.62f, 0.30f}, 0.012f));
  out.push_back(std::move(worn));
  out.push_back(lining(folds(skirt(0.34f, 0.08f, 0.15f), 0.008f), within({outside(open), rows(0.38f, 0.95f)}),
                       top_dark, 260, COAT));
  const Field collar = limb(
      Axis{{0, 0, -0.02f}},
      {{1.45f, 0.110f, 0.090f, 0.100f}, {1.56f, 0.118f, 0.095f, 0.105f}, {1.66f, 0.132f, 0.100f, 0.118f}});
  out.push_back(sewn(collar, within({rows(1.46f, 1.635f), outside([](glm::vec3 p) {
                                       return std::max(0.02f - p.z, std::abs(p.x) - 0.07f);
                                     })}),
                     top_light, 240, 0.012f, HEAD));
  return out;
}

Pieces switchyard_costume(const Build& b) {
  Pieces out = suit(b);
  Piece face = over_head(casque(0.0f), above(1.50f), inner, 320);
  out.push_back(std::move(face));
  out.push_back(
      on_head(grown(casque(0.0f), 0.012f), within({rows(1.655f, 1.735f), ahead()}), lamp, 160, 0.012f));
  // A helmet with a brim all round and a ridge.
  const Field shell = joined({ellipsoid({0, 1.765f, -0.012f}, {0.112f, 0.092f, 0.132f}),
                              rounded_box({0, 1.80f, -0.02f}, {0.016f, 0.062f, 0.120f}, 0.014f)},
                             0.012f);
  out.push_back(on_head(shell, above(1.752f), top, 420, 0.02f));
  const Field brim = ellipsoid({0, 1.752f, 0.006f}, {0.135f, 0.012f, 0.168f});
  out.push_back(on_head(brim, EVERYWHERE, top, 200, 0));
  // Insulators: plates on a post, smaller towards the top.
  std::vector<Field> parts;
  const glm::vec3 foot(0.185f, 1.47f, -0.03f), way = glm::normalize(glm::vec3(0.32f, 1, -0.06f));
  parts.push_back(capsule(foot, foot + way * 0.25f, 0.024f, 0.018f));
  const glm::mat4 lean = glm::rotate(glm::mat4(1), -0.31f, glm::vec3(0, 0, 1));
  for (int i = 0; i < 4; ++i) {
    const glm::vec3 at = foot + way * (0.065f + 0.052f * static_cast<float>(i));
    const float r = 0.068f - 0.003f * static_cast<float>(i);
    parts.push_back(moved(ellipsoid({0, 0, 0}, {r, 0.015f, r}), glm::translate(glm::mat4(1), at) * lean));
  }
  out.push_back(stiff(sewn(mirrored(joined(std::move(parts), 0.006f)), EVERYWHERE, top_light, 780, 0,
                           around({-0.42f, 1.38f, -0.16f}, {0.42f, 1.80f, 0.12f}, 0.0065f)),
                      "UpperChest"));
  // A harness over the chest.
  const Field chest = torso(b, 0.010f);
  const Region cross = [](glm::vec3 p) { return std::abs(std::abs(p.x) - 0.62f * (p.y - 1.10f)) - 0.020f; };
  out.push_back(patch(chest, within({cross, rows(0.97f, 1.46f)}), inner, 330, 0.014f));
  return out;
}

Pieces undertow_costume(const Build& b) {
  Pieces out = suit(b);
  const Field globe = ellipsoid({0, 1.715f, 0.0f}, {0.150f, 0.155f, 0.155f});
  const Field ports =
      joined({capsule({0, 1.712f, 0.10f}, {0, 1.712f, 0.162f}, 0.074f, 0.070f),
              mirrored(capsule({0.10f, 1.72f, 0.01f}, {0.160f, 1.72f, 0.015f}, 0.046f, 0.044f)),
              capsule({0, 1.80f, 0.02f}, {0, 1.872f, 0.045f}, 0.040f, 0.036f)},
             0.0f);
  Piece helmet = on_head(joined({globe, ports}, 0.012f), above(1.575f), top_light, 900, 0.01f);
  paint(
      helmet.shell,
      [](glm::vec3 p) {
        const float front = std::max(std::hypot(p.x, p.y - 1.712f) - 0.058f, 0.15f - p.z),
                    side = std::max(std::hypot(p.z - 0.012f, p.y - 1.72f) - 0.034f, 0.150f - std::abs(p.x));
        return std::min(front, side);
      },
      lamp);
  out.push_back(std::move(helmet));
  const Field ring = ring_around_neck({0, 1.560f, 0.0f}, 0.135f, 0.135f, 0.026f, 0.0f);
  out.push_back(sewn(ring, EVERYWHERE, top_light, 300, 0, HEAD));
  // A breastplate with its bolts, and two bottles behind.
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

}  // namespace zrv::assets
