#include "assets/heroes/costumes.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/matrix_transform.hpp>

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
Pieces suit(const Build& b) {
  Pieces out;
  Piece body =
      sewn(torso(b, 0.010f),
           within({above(HEM), outside(neckline(1.54f, 0.2f)), outside(sleeve_from(WRIST))}), top, 1150, 0);
  paint(body.shell, within({rows(0.95f, 1.16f), columns(0.16f, 0.055f), outside(sleeve_from(0.24f))}),
        top_dark);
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

}  // namespace

Pieces ashline_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(over_head(casque(0.0f), above(1.50f), inner, 300));
  out.push_back(on_head(grown(casque(0.0f), 0.006f),
                        within({rows(1.672f, 1.716f), ahead(), columns(0, 0.074f)}), top_light, 90,
                        0.008f));  // a visor
  out.push_back(over_head(hood(1.0f), within({outside(hood_opening()), above(1.53f)}), top, 620, 0.02f));
  const Region cape_cut =
      within({outside([](glm::vec3 p) { return std::max(-0.045f - p.z, std::abs(p.x) - 0.40f); }),
              rows(0.36f, 1.56f)});
  out.push_back(sewn(folds(skirt(0.30f, 0.10f, 0.20f), 0.014f), cape_cut, top, 900, 0.016f, COAT));
  // Flares in a belt across the chest.
  std::vector<Field> flares;
  for (int i = 0; i < 5; ++i) {
    const float t = static_cast<float>(i) / 4;
    const glm::vec3 at(std::lerp(-0.10f, 0.10f, t), std::lerp(1.16f, 1.36f, t), 0.145f);
    flares.push_back(
        capsule(at - glm::vec3(0.012f, -0.03f, 0), at + glm::vec3(0.012f, -0.03f, 0), 0.013f, 0.013f));
  }
  Weave chest = around({-0.2f, 1.05f, 0.05f}, {0.2f, 1.45f, 0.2f}, 0.006f);
  chest.whole = true;
  out.push_back(sewn(joined(std::move(flares)), EVERYWHERE, top_light, 240, 0, chest));
  return out;
}

Pieces brickline_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(over_head(casque(0.006f), above(1.50f), top, 420));
  // A flat plate before the face with a slit to see through.
  const Field plate = limb(Axis{{0, 0, 0.045f}},
                           {{1.565f, 0.052f, 0.080f, 0.03f},
                            {1.62f, 0.086f, 0.092f, 0.03f},
                            {1.72f, 0.100f, 0.092f, 0.03f},
                            {1.80f, 0.092f, 0.070f, 0.03f}},
                           5.0f);
  Piece mask = on_head(plate, depths(0.03f, 1.0f), top_light, 300, 0.02f);
  paint(mask.shell, within({rows(1.685f, 1.725f), columns(0, 0.068f)}), inner);
  out.push_back(std::move(mask));
  const Field crest = rounded_box({0, 1.79f, -0.02f}, {0.014f, 0.058f, 0.125f}, 0.012f);
  out.push_back(on_head(crest, outside(casque(0.0f)), inner, 120, 0));
  out.push_back(stiff(pauldrons(1.22f, 360), "Shoulder"));
  const Field chest = torso(b, 0.010f);
  out.push_back(
      patch(chest, within({rows(1.20f, 1.44f), columns(0.088f, 0.078f), ahead()}), top_light, 260, 0.022f));
  for (const float y : {1.01f, 1.10f})
    out.push_back(
        patch(chest, within({rows(y, y + 0.07f), columns(0.058f, 0.050f), ahead()}), top_light, 90, 0.016f));
  return out;
}

Pieces mural_costume(const Build& b) {
  Pieces out = suit(b);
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
  out.push_back(on_head(filter, EVERYWHERE, top_dark, 260, 0));
  // A jacket with drips down its front, and cans on the back.
  const Field jacket = torso(b, 0.028f);
  const Region drips = [](glm::vec3 p) {
    const float edge = 1.10f - 0.10f * std::abs(std::sin(p.x * 34.0f)) - 0.05f * std::sin(p.x * 15.0f + 1.0f);
    return edge - p.y;
  };
  out.push_back(sewn(jacket, within({drips, outside(neckline(1.53f, 0.3f)), outside(sleeve_from(0.52f))}),
                     top_light, 640, 0.014f));
  const Field cans = mirrored(capsule({0.062f, 1.13f, -0.185f}, {0.062f, 1.38f, -0.195f}, 0.055f, 0.055f));
  Piece tanks = sewn(cans, EVERYWHERE, metal, 260, 0, BACK);
  paint(tanks.shell, rows(1.19f, 1.32f), top_light);
  out.push_back(std::move(tanks));
  return out;
}

Pieces nightshift_costume(const Build& b) {
  Pieces out = suit(b);
  Piece face = over_head(casque(-0.006f), above(1.50f), inner, 340);
  paint(face.shell, within({rows(1.680f, 1.706f), columns(0.034f, 0.020f), ahead()}), top_light);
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
      on_head(grown(casque(0.0f), 0.012f), within({rows(1.655f, 1.735f), ahead()}), top_light, 160, 0.012f));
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
    const float r = 0.082f - 0.012f * static_cast<float>(i);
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
  Piece helmet = on_head(joined({globe, ports}, 0.012f), above(1.575f), top, 900, 0.01f);
  paint(
      helmet.shell,
      [](glm::vec3 p) {
        const float front = std::max(std::hypot(p.x, p.y - 1.712f) - 0.058f, 0.15f - p.z),
                    side = std::max(std::hypot(p.z - 0.012f, p.y - 1.72f) - 0.034f, 0.150f - std::abs(p.x));
        return std::min(front, side);
      },
      inner);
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
