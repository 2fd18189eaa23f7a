#include "assets/people/outfits.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "assets/people/hair.h"

namespace zrv::assets {
namespace {

using Pieces = std::vector<Piece>;

void add(Pieces& to, Pieces more) {
  for (Piece& p : more) to.push_back(std::move(p));
}

void add_hands(Pieces& to, const Build& b) {
  Piece hand{.shape = hands(b), .triangles = 1000};
  hand.solid = hand.shape;
  hand.shell = surface_of(hand.shape, {{-0.92f, 1.36f, -0.07f}, {0.92f, 1.48f, 0.11f}}, 0.0032f);
  remove(hand.shell, inverse(sleeve_from(0.700f)));
  to.push_back(std::move(hand));
}

// Skin from where the sleeves end.
void add_arms(Pieces& to, const Build& b, float from) {
  to.push_back(sewn(sleeves(b, {0, 0, 0}), common(sleeve_from(from), inverse(sleeve_from(0.700f))), skin,
                    from < 0.4f ? 360 : 200, 0));
  add_hands(to, b);
}

Field box_region(glm::vec2 x, glm::vec2 y, bool front) {
  return [=](glm::vec3 p) {
    return std::max({x.x - std::abs(p.x), std::abs(p.x) - x.y, y.x - p.y, p.y - y.y, front ? -p.z : p.z});
  };
}

// Everything of a top from its hem at the hips to the neck; sleeves end at `reach`.
Field worn(float reach, float neck, float slope) {
  return common(common(above(0.84f), inverse(neckline(neck, slope))), inverse(sleeve_from(reach)));
}

Field whole_top(const Build& b, const Fit& fit, glm::vec3 loose) {
  return joined({trunk(b, fit), sleeves(b, loose)}, 0.045f);
}

// A ribbed band looks darker than the cloth it closes.
void ribs(Shell& shell, float hem, float cuff, int tone) {
  paint(shell, common(below(hem), inverse(sleeve_from(0.3f))), tone);
  if (cuff > 0) paint(shell, sleeve_from(cuff), tone);
}

Pieces hoodie_and_shorts(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.020f, 0.030f, 0.014f}, {0.014f, 0.026f, 0.012f});
  Piece hoodie = sewn(shape, worn(0.702f, 1.515f, 0.30f), top, 1250);
  ribs(hoodie.shell, 0.885f, 0.655f, top_dark);
  out.push_back(std::move(hoodie));
  const Field bag = [](glm::vec3 p) {
    const glm::vec3 q = p - glm::vec3(0, 1.452f, -0.128f);
    const float turn = 0.35f, y = q.y * std::cos(turn) - q.z * std::sin(turn),
                z = q.y * std::sin(turn) + q.z * std::cos(turn);
    return ellipsoid({0, 0, 0}, {0.108f, 0.078f, 0.036f})({q.x, y, z});
  };
  out.push_back(
      sewn(joined({ring_around_neck({0, 1.512f, -0.016f}, 0.080f, 0.074f, 0.021f, 0.42f), bag}, 0.03f),
           inverse(below(1.2f)), top, 420, 0));
  out.push_back(patch(
      shape,
      [](glm::vec3 p) {
        const float x = std::abs(p.x);
        return std::max({x - 0.115f, x - 0.085f - (1.06f - p.y) * 0.45f, 0.925f - p.y, p.y - 1.055f, -p.z});
      },
      top, 90, 0.007f));
  out.push_back(patch(
      shape,
      [](glm::vec3 p) {
        return std::max({std::abs(std::abs(p.x) - 0.030f) - 0.0045f, 1.300f - p.y, p.y - 1.455f, -p.z});
      },
      lace, 24, 0.006f));
  add_hands(out, b);
  Piece shorts =
      sewn(legs(b, {0.016f, 0.030f, 0.0f}), common(above(0.480f), below(0.93f)), bottom, 560, 0.008f);
  paint(shorts.shell, below(0.505f), bottom_dark);
  out.push_back(std::move(shorts));
  Piece calves = sewn(legs(b, {0, 0, 0}), common(above(0.09f), below(0.53f)), skin, 420, 0);
  paint(calves.shell, below(0.185f), lace);
  out.push_back(std::move(calves));
  add(out, sneakers(0.125f));
  return out;
}

Pieces tee_and_jeans(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.011f, 0.022f, 0.014f}, {0.012f, 0.020f, 0.02f});
  Piece shirt = sewn(shape, worn(0.395f, 1.515f, 0.45f), top, 1150);
  paint(shirt.shell, neckline(1.500f, 0.45f), top_dark);
  paint(shirt.shell, common(common(above(1.215f), below(1.275f)), inverse(sleeve_from(0.22f))), top_light);
  out.push_back(std::move(shirt));
  add_arms(out, b, 0.36f);
  Piece jeans = sewn(legs(b, {0.008f, 0.008f, 0.014f}), common(above(0.105f), below(0.93f)), bottom, 820);
  out.push_back(std::move(jeans));
  out.push_back(patch(legs(b, {0.008f, 0.008f, 0.014f}), common(above(0.100f), below(0.150f)), bottom_light,
                      100, 0.006f));
  add(out, sneakers(0.112f));
  return out;
}

Pieces bomber(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.024f, 0.036f, 0.012f}, {0.015f, 0.032f, 0.012f});
  // Open in front: the shirt shows between the edges.
  const Field opening = [](glm::vec3 p) {
    return std::max(std::abs(p.x) - 0.030f - std::max(0.0f, p.y - 1.10f) * 0.10f, -p.z);
  };
  Piece jacket = sewn(shape, common(worn(0.705f, 1.515f, 0.35f), inverse(opening)), top, 1250, 0.012f);
  ribs(jacket.shell, 0.895f, 0.655f, top_dark);
  out.push_back(std::move(jacket));
  out.push_back(
      sewn(trunk(b, {0.010f, 0.014f, 0.004f}),
           common(common(worn(0.2f, 1.505f, 0.45f), [](glm::vec3 p) { return std::abs(p.x) - 0.095f; }),
                  [](glm::vec3 p) { return -p.z; }),
           inner, 220, 0.005f));
  out.push_back(standing_collar(1.475f, 1.530f, 0.012f, top_dark));
  add_hands(out, b);
  out.push_back(sewn(legs(b, {0.006f, 0.006f, 0.010f}), common(above(0.115f), below(0.93f)), bottom, 800));
  add(out, boots());
  return out;
}

Pieces worker(const Build& b) {
  Pieces out;
  const Field shirt = whole_top(b, {0.010f, 0.020f, 0.012f}, {0.010f, 0.014f, 0.010f});
  Piece under = sewn(shirt, worn(0.702f, 1.515f, 0.35f), inner, 900);
  remove(under.shell, common(common(above(0.87f), below(1.36f)), inverse(sleeve_from(0.13f))));
  out.push_back(std::move(under));
  const Field vest = trunk(b, {0.026f, 0.038f, 0.026f});
  Piece over =
      sewn(vest,
           common(common(common(above(0.84f), inverse(neckline(1.500f, 0.9f))), inverse(sleeve_from(0.172f))),
                  inverse(front_strip(0.006f))),
           top, 700, 0.012f);
  for (const float y : {0.93f, 1.06f}) paint(over.shell, common(above(y), below(y + 0.045f)), top_light);
  paint(over.shell, common(above(1.105f), between_x(0.075f, 0.112f)), top_light);
  out.push_back(std::move(over));
  out.push_back(standing_collar(1.480f, 1.520f, 0.006f, inner));
  add_hands(out, b);
  const Field cloth = legs(b, {0.014f, 0.018f, 0.022f});
  Piece trousers = sewn(cloth, common(above(0.105f), below(0.93f)), bottom, 760);
  out.push_back(std::move(trousers));
  out.push_back(patch(
      cloth,
      [](glm::vec3 p) {
        return std::max({0.41f - p.y, p.y - 0.585f, 0.006f - p.z, std::abs(std::abs(p.x) - 0.09f) - 0.052f});
      },
      bottom_dark, 110, 0.007f));
  add(out, boots());
  return out;
}

Pieces tracksuit(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.016f, 0.026f, 0.010f}, {0.013f, 0.022f, 0.010f});
  Piece jacket = sewn(shape, worn(0.704f, 1.515f, 0.35f), top, 1250);
  // Two lines along the top of the sleeves.
  for (const float z : {-0.013f, 0.007f})
    paint(
        jacket.shell,
        [z](glm::vec3 p) {
          return std::max({std::abs(p.z - z) - 0.0055f, 1.44f - p.y, 0.115f - std::abs(p.x)});
        },
        top_light);
  paint(jacket.shell, front_strip(0.005f), lace);
  ribs(jacket.shell, 0.875f, 0.665f, top_dark);
  out.push_back(std::move(jacket));
  out.push_back(standing_collar(1.475f, 1.545f, 0.006f, top));
  add_hands(out, b);
  Piece joggers = sewn(legs(b, {0.016f, 0.018f, 0.012f}), common(above(0.120f), below(0.93f)), bottom, 860);
  for (const float z : {-0.012f, 0.010f})
    paint(
        joggers.shell,
        [z](glm::vec3 p) { return std::max(std::abs(p.z - z) - 0.0055f, 0.10f - std::abs(p.x)); },
        bottom_light);
  paint(joggers.shell, below(0.155f), bottom_dark);
  out.push_back(std::move(joggers));
  add(out, sneakers(0.120f));
  return out;
}

Pieces sleeveless(const Build& b) {
  Pieces out;
  const Field skin_shape = whole_top(b, {0, 0, 0}, {0, 0, 0});
  out.push_back(sewn(skin_shape,
                     common(common(above(1.25f), inverse(neckline(1.53f, 0.2f))),
                            common(inverse(sleeve_from(0.700f)), sleeve_from(0.06f))),
                     skin, 760, 0));
  add_hands(out, b);
  const Field shape = trunk(b, {0.009f, 0.020f, 0.014f});
  const Field armhole = [](glm::vec3 p) {
    return std::max(0.108f + 0.50f * std::max(0.0f, 1.38f - p.y) - std::abs(p.x), 1.27f - p.y);
  };
  Piece shirt = sewn(joined({shape, skin_shape}, 0.0f),
                     common(common(common(above(0.84f), inverse(neckline(1.492f, 1.05f))), inverse(armhole)),
                            inverse(sleeve_from(0.21f))),
                     top, 800, 0.006f);
  shirt.shape = shape;
  out.push_back(std::move(shirt));
  const Field cloth = legs(b, {0.020f, 0.026f, 0.024f});
  out.push_back(sewn(cloth, common(above(0.110f), below(0.93f)), bottom, 820));
  out.push_back(patch(
      cloth,
      [](glm::vec3 p) {
        return std::max({0.58f - p.y, p.y - 0.72f, std::abs(p.z) - 0.055f, 0.11f - std::abs(p.x)});
      },
      bottom_dark, 70, 0.012f));
  add(out, boots());
  return out;
}

Pieces padded(const Build& b) {
  Pieces out;
  const Field plain = whole_top(b, {0.030f, 0.046f, 0.020f}, {0.015f, 0.036f, 0.022f});
  // Seams every hand's breadth, deep enough to read from afar.
  const Field shape = [plain](glm::vec3 p) {
    const float arm = std::clamp((std::abs(p.x) - 0.17f) / 0.06f, 0.0f, 1.0f);
    const float body = std::abs(std::sin((p.y - 0.84f) * 41.0f)),
                sleeve = std::abs(std::sin((std::abs(p.x) - 0.30f) * 41.0f + 1.57f));
    const float seam = 1 - std::sqrt(std::lerp(body, sleeve, arm));
    return plain(p) + 0.013f * seam;
  };
  Piece jacket = sewn(shape, worn(0.706f, 1.520f, 0.30f), top, 1900, 0.014f);
  paint(jacket.shell, front_strip(0.006f), top_dark);
  out.push_back(std::move(jacket));
  out.push_back(
      sewn(ring_around_neck({0, 1.525f, -0.012f}, 0.083f, 0.080f, 0.024f, 0.25f), below(3), top, 260, 0));
  add_hands(out, b);
  out.push_back(sewn(legs(b, {0.004f, 0.005f, 0.008f}), common(above(0.110f), below(0.93f)), bottom, 760));
  add(out, sneakers(0.125f));
  return out;
}

Pieces crop_jacket(const Build& b) {
  Pieces out;
  const Field tank = trunk(b, {0.005f, 0.008f, 0.012f});
  out.push_back(
      sewn(tank, common(common(above(0.84f), below(1.34f)), inverse(sleeve_from(0.20f))), inner, 420));
  const Field shape = whole_top(b, {0.020f, 0.030f, 0.030f}, {0.012f, 0.030f, 0.012f});
  const Field opening = [](glm::vec3 p) {
    return std::max(std::abs(p.x) - 0.020f - std::max(0.0f, p.y - 1.12f) * 0.12f, -p.z);
  };
  Piece jacket = sewn(shape, common(common(worn(0.704f, 1.515f, 0.40f), above(1.115f)), inverse(opening)),
                      top, 1050, 0.012f);
  ribs(jacket.shell, 1.150f, 0.660f, top_dark);
  out.push_back(std::move(jacket));
  out.push_back(sewn(trunk(b, {0.008f, 0.010f, 0.010f}),
                     common(common(above(1.10f), inverse(neckline(1.455f, 0.5f))),
                            [](glm::vec3 p) { return std::max(std::abs(p.x) - 0.09f, -p.z); }),
                     inner, 150));
  out.push_back(standing_collar(1.478f, 1.520f, 0.008f, top_dark));
  add_hands(out, b);
  const Field cloth = legs(b, {0.018f, 0.030f, 0.026f});
  Piece trousers = sewn(cloth, common(above(0.120f), below(0.93f)), bottom, 820);
  paint(trousers.shell, below(0.150f), bottom_dark);
  out.push_back(std::move(trousers));
  out.push_back(patch(
      cloth,
      [](glm::vec3 p) {
        return std::max({0.56f - p.y, p.y - 0.71f, std::abs(p.z) - 0.058f, 0.115f - std::abs(p.x)});
      },
      bottom, 80, 0.014f));
  out.push_back(patch(
      cloth,
      [](glm::vec3 p) {
        return std::max({0.685f - p.y, p.y - 0.72f, std::abs(p.z) - 0.062f, 0.112f - std::abs(p.x)});
      },
      bottom_dark, 50, 0.019f));
  add(out, boots());
  return out;
}

Pieces office_shirt(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.009f, 0.022f, 0.014f}, {0.010f, 0.017f, 0.02f});
  Piece shirt = sewn(shape, worn(0.500f, 1.505f, 0.75f), top, 1150);
  paint(shirt.shell, front_strip(0.014f), top_light);
  out.push_back(std::move(shirt));
  out.push_back(patch(sleeves(b, {0.010f, 0.017f, 0.02f}),
                      common(sleeve_from(0.462f), inverse(sleeve_from(0.508f))), top_light, 110, 0.006f));
  out.push_back(patch(shape, box_region({0.045f, 0.100f}, {1.235f, 1.300f}, true), top_light, 40, 0.005f));
  // The collar folds down over its band and opens to two points.
  const Field fold = limb(Axis{{0, 0, -0.012f}}, {{1.44f, 0.112f, 0.102f, 0.100f},
                                                  {1.475f, 0.090f, 0.086f, 0.086f},
                                                  {1.515f, 0.066f, 0.066f, 0.066f},
                                                  {1.545f, 0.056f, 0.058f, 0.058f}});
  out.push_back(sewn(
      fold,
      [](glm::vec3 p) {
        const float fall = 0.45f * p.z, v = p.z > 0 ? 0.010f + (1.515f - p.y) * 0.45f - std::abs(p.x) : -1.0f;
        return std::max({1.480f - fall - p.y - (p.z > 0 ? std::abs(p.x) * -0.25f + 0.012f : 0.0f),
                         p.y - 1.530f + fall, v});
      },
      top_light, 170, 0.006f));
  add_arms(out, b, 0.47f);
  out.push_back(sewn(legs(b, {0.004f, 0.005f, 0.008f}), common(above(0.105f), below(0.93f)), bottom, 800));
  add(out, sneakers(0.100f));
  return out;
}

constexpr std::uint32_t FAIR = 0xdeb296, TAN = 0xcc9c7e, BROWN = 0xb28062;

}  // namespace

const std::vector<Person>& people() {
  static const std::vector<Person> list{
      // top, its dark and light cloth, inner; bottom, dark, light; shoe, its light, sole, laces; metal,
      // accent
      {"Male_Adult_04",
       {},
       {.jaw = 1.02f, .skin = BROWN, .iris = 0x3c2616, .hair = 0x17110d, .lip = 0x8c5548},
       {0x8f9296, 0x6f7277, 0xd9dcdf, 0xe8e6e0, 0x2b2f3a, 0x1f222b, 0xe9ebee, 0xe8e6e0, 0xb33a32, 0xf4f2ec,
        0xf2f2f0, 0x9a9a9a, 0xc8402f},
       hoodie_and_shorts,
       short_crop},
      {"Male_Adult_06",
       {.girth = 1.02f},
       {.jaw = 1.07f,
        .chin = 1.1f,
        .nose_width = 1.1f,
        .brow_weight = 1.2f,
        .stubble = 0.8f,
        .skin = TAN,
        .hair = 0x2a1c12},
       {0xa83a30, 0x6f2620, 0xe6e0d2, 0xe6e0d2, 0x3a5078, 0x2a3a58, 0x7f97bd, 0x2c2e33, 0xe8e6e0, 0xe9e6dc,
        0xf0f0f0},
       tee_and_jeans,
       short_crop},
      {"Male_Adult_09",
       {.shoulders = 1.03f},
       {.jaw = 0.98f, .cheeks = 0.97f, .nose = 1.1f, .skin = FAIR, .iris = 0x4b6a7c, .hair = 0x5b3c20},
       {0x4a5136, 0x353a27, 0x7a8458, 0xe7e3d8, 0x23252b, 0x191b20, 0x3b3e47, 0x3a2a1e, 0x4a3626, 0x1c1a18,
        0xd8c9a8},
       bomber,
       short_crop},
      {"Male_Adult_10",
       {.girth = 1.06f, .shoulders = 1.03f, .belly = 0.010f},
       {.jaw = 1.10f,
        .cheeks = 1.04f,
        .nose_width = 1.15f,
        .neck = 1.08f,
        .brow_weight = 1.3f,
        .stubble = 1,
        .skin = TAN,
        .hair = 0x3a2c20},
       {0xd9731f, 0xa85414, 0xdfe6dc, 0x2f3d57, 0x4d4f45, 0x33352e, 0x6b6d60, 0x5a3f25, 0x6d4d2e, 0x2a2622,
        0xc9b48a},
       worker,
       cap},
      {"Male_Adult_12",
       {.girth = 0.98f},
       {.jaw = 0.97f, .nose = 0.95f, .skin = BROWN, .hair = 0x120d0a, .lip = 0x8a5145},
       {0x1d4f8c, 0x15396a, 0xf0f2f4, 0xf0f2f4, 0x1d4f8c, 0x15396a, 0xf0f2f4, 0xf0f2f4, 0x1d4f8c, 0xdfe3e8,
        0xe9edf2},
       tracksuit,
       short_crop},
      {"Male_Adult_17",
       {.girth = 1.05f, .shoulders = 1.04f},
       {.jaw = 1.05f,
        .chin = 1.1f,
        .brow = 1.15f,
        .neck = 1.08f,
        .brow_tilt = 0.25f,
        .stubble = 0.5f,
        .skin = TAN,
        .hair = 0x7a1f16},
       {0xe9e7e1, 0xb8b5ad, 0x2a2a2a, 0x2a2a2a, 0x5a5c42, 0x42442f, 0x7c7e5c, 0x1f1f22, 0x2c2c30, 0x141416,
        0x8f8f92},
       sleeveless,
       mohawk},
      {"Male_Adult_18",
       {},
       {.jaw = 1.0f,
        .cheeks = 1.03f,
        .nose_width = 1.12f,
        .lips = 1.2f,
        .skin = BROWN,
        .hair = 0x14100d,
        .lip = 0x8c5446},
       {0xd6a52b, 0x97711a, 0xefd27a, 0x2a2a2a, 0x2c3038, 0x20242b, 0x454b57, 0xece9e2, 0xd6a52b, 0xf2f0ea,
        0x2a2a2a},
       padded,
       short_crop},
      {"Female_Adult_01",
       {.woman = true},
       {.jaw = 0.90f,
        .chin = 0.85f,
        .nose = 0.85f,
        .nose_width = 0.88f,
        .lips = 1.25f,
        .brow = 0.7f,
        .neck = 0.86f,
        .ears = 0.9f,
        .eyes = 1.12f,
        .brow_weight = 0.8f,
        .lashes = 1,
        .skin = TAN,
        .iris = 0x4a5a2e,
        .hair = 0x1d1410,
        .lip = 0xa84f4c},
       {0x7c3a6b, 0x572849, 0xb06a9c, 0xe9e6df, 0x77704f, 0x565138, 0x99916a, 0x26262a, 0x3a3a40, 0x18181a,
        0xb8b09a},
       crop_jacket,
       ponytail},
      {"Female_Adult_04",
       {.woman = true, .girth = 0.99f},
       {.jaw = 0.92f,
        .chin = 0.88f,
        .cheeks = 1.02f,
        .nose = 0.88f,
        .nose_width = 0.9f,
        .lips = 1.2f,
        .brow = 0.7f,
        .neck = 0.86f,
        .ears = 0.9f,
        .eyes = 1.1f,
        .brow_weight = 0.85f,
        .lashes = 1,
        .skin = FAIR,
        .iris = 0x4b6a7c,
        .hair = 0x6e3419,
        .lip = 0xb65a54},
       {0x9fc0d8, 0x7a9cb6, 0xcfe0ec, 0xffffff, 0x2a2c36, 0x1e2028, 0x41444f, 0x2b2320, 0x3d322d, 0x1a1614,
        0x2b2320},
       office_shirt,
       bob},
  };
  return list;
}

}  // namespace zrv::assets
