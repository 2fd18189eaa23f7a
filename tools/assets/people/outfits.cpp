/*
 * Dresses a Build by cutting fields of trunk, sleeves and legs into pieces and giving each a tone.
 * A Region is a field too, negative inside, so cuts and painted bands are combined from the same
 * few shapes. Each outfit makes a loosened shape, sews it within a region, paints bands on the
 * shell and then hands the piece over; patches reuse the shape so that they follow the same cloth.
 * Neighbouring pieces overlap by some centimetres, which hides their open ends. Paint is laid in
 * order, so later bands cover earlier ones.
 */
#include "assets/people/outfits.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

namespace zrv::assets {
namespace {

using Pieces = std::vector<Piece>;

void add(Pieces& to, Pieces more) {
  for (Piece& p : more) to.push_back(std::move(p));
}

void add_hands(Pieces& to, const Build& b) {
  // The box holds just the outstretched arms' height, so a much finer cell, 3.2 mm, can be spent
  // on the fingers.
  const Weave weave{{{-0.92f, 1.36f, -0.07f}, {0.92f, 1.48f, 0.11f}}, 0.0032f};
  to.push_back(sewn(hands(b), sleeve_from(0.672f), skin, 820, 0, weave));
}

// Fills the corner that opens in a sleeve when its arm bends sharply. `loose` is the sleeve's at the elbow.
void add_elbows(Pieces& to, const Build& b, float loose, int tone) {
  // A negative `loose` sinks the ball into a bare arm. For cloth it should stay just under the
  // sleeve: the hoodie passes 0.025 where its sleeves have 0.026, a ball of 6.1 cm at a girth of
  // 1.
  const float radius = 0.036f * b.girth * (b.woman ? 0.86f : 1.0f) + loose;
  const Field balls = mirrored(ellipsoid({0.465f, 1.43f, 0}, glm::vec3(radius)));
  const Weave weave{{{-0.56f, 1.34f, -0.09f}, {0.56f, 1.52f, 0.09f}}, 0.012f};
  Piece piece = sewn(balls, sleeve_from(0.3f), tone, 60, 0, weave);
  piece.carried = "LowerArm";
  piece.within = true;
  to.push_back(std::move(piece));
}

// Adds bare arms from where the sleeves end.
void add_arms(Pieces& to, const Build& b, float from) {
  // No looseness means the arm itself. It stops at 0.675 while the hands begin at 0.672, leaving 3
  // mm of overlap. `from` must be less than the sleeve's reach, as 0.36 is under the tee's 0.395,
  // or a gap would show.
  to.push_back(sewn(sleeves(b, {0, 0, 0}), within({sleeve_from(from), outside(sleeve_from(0.675f))}), skin,
                    from < 0.4f ? 360 : 200, 0));
  add_hands(to, b);
}

// Tops end and trousers begin at 0.84 m: there the recolouring changes from one colour to the other.
// More cloth under the top would come through it in long strides.
constexpr float HEM = 0.84f, UNDER_HEM = 0.88f;

// `fit` loosens the trunk and `loose` the sleeves. Blending over 4.5 cm makes one surface of them
// across the shoulder.
Field whole_top(const Build& b, const Fit& fit, glm::vec3 loose) {
  return joined({trunk(b, fit), sleeves(b, loose)}, 0.045f);
}

// The whole of a top from the hem to the neck; sleeves end at `reach`.
Region worn(float reach, const Region& neck) {
  return within({above(HEM), outside(neck), outside(sleeve_from(reach))});
}

// Marks where a chest or a back may carry a picture.
void add_print(Shell& shell, bool on_back) {
  // The window is 24 cm tall and lies on one side only; `ahead` picks the front half.
  const Region side = on_back ? outside(ahead()) : ahead();
  paint(shell, within({rows(1.085f, 1.325f), columns(0, 0.122f), side}), printed);
}

// Ribbed bands look darker than the cloth they close.
void add_ribs(Shell& shell, float hem, float cuff) {
  // The cuff band runs from `cuff` to where the sleeve was cut: with 0.655 and a reach of 0.702 it
  // is 4.7 cm wide.
  paint(shell, within({below(hem), outside(sleeve_from(0.3f))}), top_dark);
  paint(shell, sleeve_from(cuff), top_dark);
}

// A jacket that stands open: two edges that lean apart towards the neck.
Region opening(float half, float lean) {
  // Up to 1.10 m the edges are `half` from the middle, above that they part by `lean` for each
  // metre: with 0.030 and 0.08 it is 6.2 cm at a height of 1.50. The -p.z term limits the cut to
  // the front.
  return
      [=](glm::vec3 p) { return std::max(std::abs(p.x) - half - std::max(0.0f, p.y - 1.10f) * lean, -p.z); };
}

// The front of what is worn under an open jacket.
Piece shirt_front(const Build& b, float low) {
  // Only a strip 10 cm to either side is made. It has to stay wider than the jacket's opening, or
  // its edges would come into view.
  return sewn(trunk(b, {0.010f, 0.014f, 0.004f}),
              within({above(low), outside(neckline(1.480f, 0.5f)), columns(0, 0.100f), ahead()}), inner, 200,
              0.005f);
}

}  // namespace

Pieces hoodie_and_shorts(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.020f, 0.032f, 0.020f}, {0.014f, 0.026f, 0.012f});
  Piece hoodie = sewn(shape, worn(0.702f, neckline(1.515f, 0.30f)), top, 1250);
  add_ribs(hoodie.shell, 0.885f, 0.655f);
  add_print(hoodie.shell, false);
  out.push_back(std::move(hoodie));
  // The hood lies on the back, its edge around the neck.
  const Field bag = [](glm::vec3 p) {
    // The point is turned instead of the shape, so the bag leans the opposite way: its top tips
    // backwards, away from the neck, by 0.35 radians.
    const glm::vec3 q = p - glm::vec3(0, 1.452f, -0.128f);
    const float c = std::cos(0.35f), s = std::sin(0.35f);
    return ellipsoid({0, 0, 0}, {0.108f, 0.078f, 0.036f})({q.x, q.y * c - q.z * s, q.y * s + q.z * c});
  };
  const Field edge = ring_around_neck({0, 1.512f, -0.016f}, 0.080f, 0.074f, 0.021f, 0.42f);
  // Both shapes lie well above 1.2 m, so the region takes nothing away.
  out.push_back(sewn(joined({edge, bag}, 0.03f), above(1.2f), top, 420, 0));
  const Field pouch = [](glm::vec3 p) {
    // Half as wide as 8.5 cm at a height of 1.06, growing downwards until it reaches 11.5 cm at
    // about 0.993 and runs straight from there.
    return std::abs(p.x) - std::min(0.115f, 0.085f + (1.06f - p.y) * 0.45f);
  };
  out.push_back(patch(shape, within({pouch, rows(0.925f, 1.055f), ahead()}), top, 90, 0.007f));
  out.push_back(cord(shape, 0.030f, 1.315f, 1.450f, lace));
  add_elbows(out, b, 0.025f, top);
  add_hands(out, b);
  Piece shorts = sewn(legs(b, {0.016f, 0.030f, 0.0f}), rows(0.480f, UNDER_HEM), bottom, 560, 0.008f);
  paint(shorts.shell, below(0.505f), bottom_dark);
  out.push_back(std::move(shorts));
  // The calves reach up to 0.53 inside shorts that end at 0.480, so no gap opens at the hem when
  // the leg moves.
  Piece calves = sewn(legs(b, {0, 0, 0}), rows(0.09f, 0.53f), skin, 420, 0);
  paint(calves.shell, below(0.185f), lace);
  out.push_back(std::move(calves));
  add(out, sneakers(0.125f));
  return out;
}

Pieces tee_and_jeans(const Build& b) {
  Pieces out;
  const Field shape = whole_top(b, {0.011f, 0.022f, 0.018f}, {0.012f, 0.020f, 0.02f});
  Piece shirt = sewn(shape, worn(0.395f, neckline(1.515f, 0.45f)), top, 1150);
  // The shirt was cut at 1.515; the same neckline set 1.5 cm lower leaves a band of that height
  // around the neck.
  paint(shirt.shell, neckline(1.500f, 0.45f), top_dark);
  paint(shirt.shell, within({rows(1.215f, 1.275f), outside(sleeve_from(0.22f)), ahead()}), top_light);
  // On the back, because the stripe from 1.215 to 1.275 crosses the window a print would take on
  // the chest.
  add_print(shirt.shell, true);
  out.push_back(std::move(shirt));
  add_elbows(out, b, -0.006f, skin);
  add_arms(out, b, 0.36f);
  const Field cloth = legs(b, {0.008f, 0.008f, 0.014f});
  out.push_back(sewn(cloth, rows(0.105f, UNDER_HEM), bottom, 820));
  out.push_back(patch(cloth, rows(0.100f, 0.150f), bottom_light, 100, 0.006f));
  add(out, sneakers(0.112f));
  return out;
}

Pieces bomber(const Build& b) {
  Pieces out;
  const Field shape =
      joined({whole_top(b, {0.024f, 0.036f, 0.016f}, {0.015f, 0.032f, 0.012f}), collar_tube(0.012f)}, 0.02f);
  // The opening is taken out of the finished shape, collar included, so the two front edges run up
  // through the collar in one line.
  Piece jacket = sewn(shape, within({worn(0.705f, neckline(1.530f, 0.45f)), outside(opening(0.030f, 0.08f))}),
                      top, 1350, 0.012f);
  add_ribs(jacket.shell, 0.895f, 0.655f);
  add_print(jacket.shell, true);
  paint(jacket.shell, neckline(1.492f, 0.45f), top_dark);
  out.push_back(std::move(jacket));
  out.push_back(shirt_front(b, HEM));
  add_elbows(out, b, 0.031f, top);
  add_hands(out, b);
  out.push_back(sewn(legs(b, {0.006f, 0.006f, 0.010f}), rows(0.115f, UNDER_HEM), bottom, 800));
  add(out, boots());
  return out;
}

Pieces worker(const Build& b) {
  Pieces out;
  const glm::vec3 loose(0.010f, 0.014f, 0.010f);
  const Field shirt = joined({whole_top(b, {0.010f, 0.020f, 0.012f}, loose), collar_tube(0.006f)}, 0.02f);
  Piece under = sewn(shirt, worn(0.702f, neckline(1.535f, 0.45f)), inner, 680);
  keep(under.shell, outside(within({rows(HEM, 1.36f), columns(0.073f, 0.058f)})));  // nobody sees it
  out.push_back(std::move(under));
  // Growing the shirt by 11 mm first keeps the vest outside it all over; the looser trunk then
  // adds width where the body would draw it in.
  const Field vest = joined({grown(shirt, 0.011f), trunk(b, {0.022f, 0.036f, 0.026f})}, 0.02f);
  const Field neck = [](glm::vec3 p) {
    // A V that is 7.4 cm to either side at 1.46 and above, loses half a centimetre for each
    // centimetre down and closes at about 1.312.
    return std::max(std::abs(p.x) - 0.074f - 0.5f * std::min(0.0f, p.y - 1.46f), 1.30f - p.y);
  };
  const Field armhole = [](glm::vec3 p) {
    // Negative on the outer side. The edge is 17.8 cm from the middle up to 1.30 and moves inwards
    // above, to 14.8 cm at 1.50.
    return 0.178f - 0.15f * std::max(0.0f, p.y - 1.30f) - std::abs(p.x);
  };
  Piece over = sewn(
      vest,
      within({above(HEM), below(1.515f), outside(within({neck, ahead()})), outside(neckline(1.500f, 0.1f)),
              outside(armhole), outside(within({columns(0, 0.004f), ahead()}))}),
      top, 900, 0.010f);
  for (const float y : {0.93f, 1.06f}) paint(over.shell, rows(y, y + 0.045f), top_light);
  // Starts at 1.105, exactly where the upper band ends (1.06 + 0.045), so the bright strips join
  // without a gap.
  paint(over.shell, within({above(1.105f), columns(0.108f, 0.018f)}), top_light);
  out.push_back(std::move(over));
  // In the tone of `inner`, since the sleeves belong to the shirt and not to the vest.
  add_elbows(out, b, 0.013f, inner);
  add_hands(out, b);
  const Field cloth = legs(b, {0.014f, 0.018f, 0.022f});
  out.push_back(sewn(cloth, rows(0.105f, UNDER_HEM), bottom, 760));
  out.push_back(
      patch(cloth, within({rows(0.41f, 0.585f), columns(0.09f, 0.052f), ahead()}), bottom_dark, 110, 0.007f));
  add(out, boots());
  return out;
}

Pieces tracksuit(const Build& b) {
  Pieces out;
  const Field shape =
      joined({whole_top(b, {0.016f, 0.026f, 0.016f}, {0.013f, 0.022f, 0.010f}), collar_tube(0.006f)}, 0.02f);
  Piece jacket = sewn(shape, worn(0.704f, neckline(1.552f, 0.40f)), top, 1300);
  // Two lines along the sleeves and down the legs.
  for (const float z : {-0.013f, 0.007f})
    paint(jacket.shell, within({depths(z - 0.0055f, z + 0.0055f), above(1.44f), sleeve_from(0.135f)}),
          top_light);
  paint(jacket.shell, within({columns(0, 0.005f), ahead()}), lace);
  // Comes after the lines, so that the ribbed cuffs and hem cover their ends.
  add_ribs(jacket.shell, 0.875f, 0.665f);
  add_print(jacket.shell, true);
  out.push_back(std::move(jacket));
  add_elbows(out, b, 0.021f, top);
  add_hands(out, b);
  Piece joggers = sewn(legs(b, {0.016f, 0.018f, 0.012f}), rows(0.120f, UNDER_HEM), bottom, 860);
  for (const float z : {-0.012f, 0.010f})
    paint(joggers.shell, within({depths(z - 0.0055f, z + 0.0055f), sleeve_from(0.10f)}), bottom_light);
  // Painted last for the same reason: the ankle band goes over the lines on the legs.
  paint(joggers.shell, below(0.155f), bottom_dark);
  out.push_back(std::move(joggers));
  add(out, sneakers(0.120f));
  return out;
}

Pieces sleeveless(const Build& b) {
  Pieces out;
  const Field body = whole_top(b, {0, 0, 0}, {0, 0, 0});
  // Only what the vest leaves bare is made, from 1.26 up, without the part around the neck and
  // without the hands.
  out.push_back(sewn(body,
                     within({rows(1.26f, 1.50f), outside(sleeve_from(0.700f)),
                             outside(within({above(1.445f), columns(0, 0.112f)}))}),
                     skin, 800, 0));
  add_elbows(out, b, -0.006f, skin);
  add_hands(out, b);
  // Grown by 7 mm from the bare body, so the skin can't come through the cloth.
  const Field shape = joined({grown(body, 0.007f), trunk(b, {0.008f, 0.022f, 0.020f})}, 0.01f);
  const Field armhole = [](glm::vec3 p) {
    // An ellipse around a point 20.5 cm aside at a height of 1.445. Its inner edge is 10.7 cm from
    // the middle and its lowest point at 1.28; the factor 0.1 brings the result back to roughly
    // metres.
    const float x = (std::abs(p.x) - 0.205f) / 0.098f, y = (p.y - 1.445f) / 0.165f;
    return (std::sqrt(x * x + y * y) - 1) * 0.1f;
  };
  // Above 1.455 the middle 7 cm to either side are cut away too. What remains between that and the
  // armhole are the shoulder straps, near 3.7 cm wide at their foot.
  Piece vest = sewn(shape,
                    within({above(HEM), below(1.525f), outside(scoop(1.375f, 0.070f)),
                            outside(within({above(1.455f), columns(0, 0.070f)})), outside(armhole),
                            outside(sleeve_from(0.20f))}),
                    top, 900);
  add_print(vest.shell, false);
  out.push_back(std::move(vest));
  const Field cloth = legs(b, {0.018f, 0.020f, 0.022f});
  out.push_back(sewn(cloth, rows(0.110f, UNDER_HEM), bottom, 820));
  out.push_back(patch(cloth, within({rows(0.58f, 0.72f), depths(-0.055f, 0.055f), sleeve_from(0.11f)}),
                      bottom_dark, 70, 0.012f));
  add(out, boots());
  return out;
}

Pieces padded(const Build& b) {
  Pieces out;
  const Field plain = whole_top(b, {0.030f, 0.046f, 0.024f}, {0.015f, 0.036f, 0.022f});
  // Seams every hand's breadth, deep enough to read from afar.
  const Field shape = [plain](glm::vec3 p) {
    // Goes from 0 on the trunk to 1 on the sleeve between 17 and 23 cm aside, so seams that lie
    // level around the body turn into rings around the arm.
    const float arm = std::clamp((std::abs(p.x) - 0.17f) / 0.06f, 0.0f, 1.0f);
    const float body = std::abs(std::sin((p.y - HEM) * 41.0f)),
                sleeve = std::abs(std::sin((std::abs(p.x) - 0.30f) * 41.0f + 1.57f));
    // Adding to the field moves the surface inwards, by the full 13 mm where a sine is zero. That
    // happens every pi / 41 = 7.7 cm, counted from the hem. The square root makes the seams narrow
    // and the cloth between them round.
    return plain(p) + 0.013f * (1 - std::sqrt(std::lerp(body, sleeve, arm)));
  };
  // The 9 mm cell is there to carry the narrow seams; a coarse one would smooth them away.
  Piece jacket = sewn(shape, worn(0.706f, neckline(1.520f, 0.30f)), top, 2050, 0.018f, {.cell = 0.009f});
  paint(jacket.shell, within({columns(0, 0.006f), ahead()}), top_dark);
  out.push_back(std::move(jacket));
  out.push_back(
      sewn(ring_around_neck({0, 1.525f, -0.012f}, 0.083f, 0.080f, 0.024f, 0.25f), above(1.2f), top, 260, 0));
  add_elbows(out, b, 0.028f, top);
  add_hands(out, b);
  out.push_back(sewn(legs(b, {0.004f, 0.005f, 0.008f}), rows(0.110f, UNDER_HEM), bottom, 760));
  add(out, sneakers(0.125f));
  return out;
}

Pieces crop_jacket(const Build& b) {
  Pieces out;
  // Shows under the short jacket. It ends at 1.20 while the jacket begins at 1.115, so 8.5 cm are
  // hidden beneath.
  out.push_back(sewn(trunk(b, {0.005f, 0.010f, 0.020f}),
                     within({rows(HEM, 1.20f), outside(sleeve_from(0.20f))}), inner, 360));
  const Field shape =
      joined({whole_top(b, {0.020f, 0.030f, 0.030f}, {0.012f, 0.030f, 0.012f}), collar_tube(0.006f)}, 0.02f);
  Piece jacket = sewn(
      shape, within({worn(0.704f, neckline(1.525f, 0.45f)), above(1.115f), outside(opening(0.020f, 0.10f))}),
      top, 1150, 0.012f);
  add_ribs(jacket.shell, 1.150f, 0.660f);
  add_print(jacket.shell, true);
  paint(jacket.shell, neckline(1.488f, 0.45f), top_dark);
  out.push_back(std::move(jacket));
  out.push_back(shirt_front(b, 1.10f));
  add_elbows(out, b, 0.029f, top);
  add_hands(out, b);
  const Field cloth = legs(b, {0.017f, 0.020f, 0.022f});
  Piece trousers = sewn(cloth, rows(0.120f, UNDER_HEM), bottom, 740);
  paint(trousers.shell, below(0.150f), bottom_dark);
  out.push_back(std::move(trousers));
  const Field outer = sleeve_from(0.112f);
  out.push_back(
      patch(cloth, within({rows(0.56f, 0.71f), depths(-0.058f, 0.058f), outer}), bottom, 80, 0.014f));
  // The flap overlaps the pocket's upper edge, 0.685 against 0.71, and its larger offset, 0.019
  // against 0.014, puts it 5 mm in front.
  out.push_back(
      patch(cloth, within({rows(0.685f, 0.72f), depths(-0.062f, 0.062f), outer}), bottom_dark, 50, 0.019f));
  add(out, boots());
  return out;
}

Pieces office_shirt(const Build& b) {
  Pieces out;
  const Field shape =
      joined({whole_top(b, {0.009f, 0.022f, 0.018f}, {0.010f, 0.017f, 0.02f}), collar_tube(0.001f)}, 0.015f);
  // The top button stays open; the collar falls to two points beside it.
  const auto gap = [](float low, float lean) {
    // A V with its point at `low`, `lean` wide to either side for each metre above it; below the
    // point nothing is inside.
    return Field([=](glm::vec3 p) { return std::max(std::abs(p.x) - (p.y - low) * lean, -p.z); });
  };
  Piece shirt =
      sewn(shape, within({worn(0.402f, neckline(1.530f, 0.50f)), outside(gap(1.435f, 0.42f))}), top, 1000);
  paint(shirt.shell, within({columns(0, 0.014f), ahead()}), top_light);
  out.push_back(std::move(shirt));
  const Field fold = [](glm::vec3 p) {
    // Each collar point is centred 4.5 cm from the middle and fades out about 3.9 cm to either
    // side of that. At its tip it hangs 0.75 * 0.062 * 0.7 = 3.3 cm lower; the back half has none.
    const float point =
        p.z > 0 ? 0.75f * std::max(0.0f, 0.062f - std::abs(std::abs(p.x) - 0.045f) * 1.6f) : 0.0f;
    // The collar is what lies above this edge. The term in z lets it sink towards the front: 3 cm
    // lower at 6 cm ahead.
    return 1.497f - 0.50f * p.z - point * 0.7f - p.y;
  };
  // This gap starts lower and opens wider than the shirt's own, so at 1.50 the collar's edge is
  // 3.75 cm from the middle and the shirt's 2.7 cm.
  out.push_back(patch(shape,
                      within({fold, above(1.42f), outside(neckline(1.528f, 0.50f)), columns(0, 0.125f),
                              outside(gap(1.425f, 0.50f))}),
                      top_light, 190, 0.007f));
  const Field sleeve = sleeves(b, {0.010f, 0.017f, 0.02f});
  // The band runs from 0.368 to 0.410, past the shirt's end at 0.402, and so covers the cut edge.
  out.push_back(
      patch(sleeve, within({sleeve_from(0.368f), outside(sleeve_from(0.410f))}), top_light, 110, 0.006f));
  // Changes the piece just added, so nothing may be pushed in between.
  out.back().rim = 0.026f;
  out.push_back(
      patch(shape, within({columns(0.072f, 0.027f), rows(1.235f, 1.300f), ahead()}), top_light, 40, 0.006f));
  add_elbows(out, b, -0.006f, skin);
  add_arms(out, b, 0.37f);
  out.push_back(sewn(legs(b, {0.004f, 0.005f, 0.008f}), rows(0.105f, UNDER_HEM), bottom, 800));
  add(out, sneakers(0.114f));
  return out;
}

}  // namespace zrv::assets
