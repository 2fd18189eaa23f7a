/*
 * Describes bodies, clothes and shoes as signed fields, negative inside, and cuts them into pieces
 * of surface. The body functions give shapes, the region functions give areas that can be
 * combined, and sewn brings the two together: it samples the shape into a shell, gives it a tone
 * and trims it to the area. Patches, cords and shoes all end in sewn, so its rules hold for them
 * as well. The pieces leave here still dense; model_of simplifies them, mirrors the half ones and
 * adds the rims.
 */
#include "assets/people/tailor.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "assets/people/skeleton.h"

namespace zrv::assets {
namespace {

// Ring positions count from the first point along the second vector: on the arm they equal x, so
// the elbow is at 0.465, and on the leg they equal the height.
const Axis LEFT_ARM{{0, 1.43f, 0}, {1, 0, 0}, {0, 0, 1}};
const Axis LEFT_LEG{{0.09f, 0, 0}, {0, 1, 0}, {0, 0, 1}};

// Half-widths of the bare trunk at height y, before girth. Front and back are separate, so that
// the outline may differ before and behind the middle.
struct TrunkRow {
  float y, side, front, back;
};

// clang-format off
constexpr TrunkRow MAN[] = {
    {0.80f, 0.164f, 0.101f, 0.100f},
    {0.86f, 0.164f, 0.101f, 0.104f},
    {0.94f, 0.158f, 0.097f, 0.103f},
    {1.02f, 0.146f, 0.093f, 0.092f},
    {1.10f, 0.138f, 0.091f, 0.083f},
    {1.20f, 0.148f, 0.098f, 0.090f},
    {1.30f, 0.165f, 0.106f, 0.104f},
    {1.37f, 0.170f, 0.098f, 0.111f},
    {1.42f, 0.158f, 0.080f, 0.106f},
    {1.46f, 0.128f, 0.062f, 0.097f},
    {1.50f, 0.088f, 0.048f, 0.084f},
    {1.54f, 0.064f, 0.043f, 0.072f},
    {1.58f, 0.054f, 0.038f, 0.064f},
};
constexpr TrunkRow WOMAN[] = {
    {0.80f, 0.160f, 0.094f, 0.098f},
    {0.86f, 0.164f, 0.096f, 0.105f},
    {0.94f, 0.158f, 0.094f, 0.104f},
    {1.02f, 0.138f, 0.086f, 0.088f},
    {1.10f, 0.118f, 0.080f, 0.074f},
    {1.20f, 0.130f, 0.086f, 0.080f},
    {1.30f, 0.148f, 0.094f, 0.094f},
    {1.37f, 0.152f, 0.084f, 0.098f},
    {1.42f, 0.142f, 0.068f, 0.092f},
    {1.46f, 0.112f, 0.054f, 0.084f},
    {1.50f, 0.073f, 0.043f, 0.072f},
    {1.54f, 0.053f, 0.037f, 0.062f},
    {1.58f, 0.046f, 0.032f, 0.056f},
};
// clang-format on

float hill(float middle, float width, float v) {
  // 1 at the middle, about 0.37 one width away, and soon next to nothing.
  return std::exp(-std::pow((v - middle) / width, 2.0f));
}

// How far the cloth hangs off between its three measured heights.
float off(const Fit& fit, float y) {
  // Full looseness up to 1.44, then less towards the neck, but not below 55 percent.
  if (y > 1.30f) return fit.chest * std::clamp((1.56f - y) / 0.12f, 0.55f, 1.0f);
  // The pieces meet at 1.06 and 1.30, so the cloth has no step there. With the default fit, y =
  // 1.18 is halfway and gives 0.011.
  if (y > 1.06f) return std::lerp(fit.waist, fit.chest, (y - 1.06f) / 0.24f);
  return std::lerp(fit.hem, fit.waist, std::clamp((y - 0.84f) / 0.22f, 0.0f, 1.0f));
}

}  // namespace

Field trunk(const Build& build, const Fit& fit) {
  std::vector<Ring> rings;
  for (const TrunkRow& r : build.woman ? WOMAN : MAN) {
    // The shoulder factor starts at 1.10 and is complete at 1.30, which leaves waist and hips
    // alone. With shoulders = 1.1, the row at 1.20 is scaled by 1.05.
    const float wide =
        build.girth * std::lerp(1.0f, build.shoulders, std::clamp((r.y - 1.1f) / 0.2f, 0.0f, 1.0f));
    // The belly is added in front only and peaks at 1.04; at 1.10 about 78 percent of it is left.
    const float more = off(fit, r.y), belly = build.belly * hill(1.04f, 0.12f, r.y);
    rings.push_back({r.y, r.side * wide + more, r.front * build.girth + more + belly,
                     r.back * build.girth + more * 0.8f});
  }
  Field shape = limb(Axis{}, std::move(rings), 2.35f);
  if (build.woman)
    shape = joined({shape, mirrored(ellipsoid({0.062f, 1.275f, 0.062f},
                                              glm::vec3(0.058f, 0.060f, 0.052f) + fit.chest * 0.8f))},
                   0.045f);
  return shape;
}

Field sleeves(const Build& build, glm::vec3 loose) {
  // Girth scales the limb, while looseness is added afterwards in metres, so cloth stands off
  // equally on thin and thick arms. With no looseness this is the bare arm, which hands() relies
  // on.
  const float g = build.girth * (build.woman ? 0.86f : 1.0f), a = loose.x, e = loose.y, w = loose.z;
  return mirrored(limb(LEFT_ARM, {{0.08f, 0.046f * g + a, 0.052f * g + a, 0.060f * g + a, 0.020f},
                                  {0.14f, 0.056f * g + a, 0.054f * g + a, 0.060f * g + a, 0.018f},
                                  {0.19f, 0.057f * g + a, 0.054f * g + a, 0.057f * g + a, 0.012f},
                                  {0.24f, 0.052f * g + a, 0.050f * g + a, 0.051f * g + a, 0.005f},
                                  {0.30f, 0.046f * g + a, 0.045f * g + a, 0.045f * g + a, 0},
                                  {0.38f, 0.042f * g + std::lerp(a, e, 0.5f),
                                   0.041f * g + std::lerp(a, e, 0.5f), 0.042f * g + std::lerp(a, e, 0.5f), 0},
                                  {0.455f, 0.038f * g + e, 0.036f * g + e, 0.038f * g + e, 0},
                                  {0.53f, 0.039f * g + e, 0.038f * g + e, 0.040f * g + e, 0},
                                  {0.62f, 0.033f * g + std::lerp(e, w, 0.6f),
                                   0.034f * g + std::lerp(e, w, 0.6f), 0.034f * g + std::lerp(e, w, 0.6f), 0},
                                  {0.70f, 0.0225f * g + w, 0.028f * g + w, 0.028f * g + w, 0},
                                  {0.74f, 0.0205f * g + w, 0.030f * g + w, 0.030f * g + w, 0}}));
}

Field legs(const Build& build, glm::vec3 loose) {
  const float g = build.girth, t = loose.x, k = loose.y, a = loose.z;
  const auto mid = [](float from, float to, float share) { return std::lerp(from, to, share); };
  // Rings between two measured places blend their looseness, while the two around the knee joint
  // at 0.50 take the knee's in full. Above the thigh it fades to a fifth, where the trousers meet
  // the trunk.
  const Field leg = limb(
      LEFT_LEG,
      {{0.04f, 0.034f * g + a, 0.030f * g + a, 0.052f * g + a, -0.004f},
       {0.12f, 0.036f * g + a, 0.034f * g + a, 0.048f * g + a, -0.004f},
       {0.22f, 0.046f * g + mid(a, k, 0.4f), 0.042f * g + mid(a, k, 0.4f), 0.062f * g + mid(a, k, 0.4f),
        -0.004f},
       {0.34f, 0.051f * g + mid(a, k, 0.7f), 0.048f * g + mid(a, k, 0.7f), 0.064f * g + mid(a, k, 0.7f),
        -0.003f},
       {0.46f, 0.051f * g + k, 0.057f * g + k, 0.050f * g + k, 0},
       {0.53f, 0.054f * g + k, 0.061f * g + k, 0.050f * g + k, 0},
       {0.64f, 0.065f * g + mid(k, t, 0.5f), 0.071f * g + mid(k, t, 0.5f), 0.062f * g + mid(k, t, 0.5f), 0},
       {0.77f, 0.072f * g + t, 0.080f * g + t, 0.078f * g + t, 0.002f},
       {0.86f, 0.070f * g + t * 0.6f, 0.082f * g + t * 0.6f, 0.087f * g + t * 0.6f, 0.002f},
       {0.95f, 0.060f * g + t * 0.2f, 0.076f * g + t * 0.2f, 0.080f * g + t * 0.2f, 0.0f}});
  // The seat fills the gap between the two legs. It is centred, so it is joined after the leg has
  // been mirrored.
  const Field seat = ellipsoid({0, 0.925f, -0.004f}, glm::vec3(0.140f * g, 0.095f, 0.088f * g) + t * 0.3f);
  return joined({mirrored(leg), seat}, 0.025f);
}

Field hands(const Build& build) {
  const float g = build.woman ? 0.88f : 1.0f;
  // Fingers are placed by the skeleton's own joints, so a change in its table moves them along.
  // The build alters thickness only, not the finger joints.
  const auto at = [](const std::string& name) {
    return bones()[static_cast<std::size_t>(bone("Left" + name))].at;
  };
  std::vector<Field> palm{
      capsule({0.725f, 1.429f, 0.002f}, {0.800f, 1.430f, 0.022f}, 0.0185f * g, 0.0125f * g),
      capsule({0.725f, 1.429f, -0.004f}, {0.795f, 1.429f, -0.020f}, 0.0185f * g, 0.0115f * g),
      capsule({0.728f, 1.429f, 0.0f}, {0.800f, 1.431f, 0.001f}, 0.0175f * g, 0.0120f * g),
      ellipsoid({0.750f, 1.421f, 0.022f}, {0.026f, 0.013f * g, 0.017f})};
  std::vector<Field> parts{joined(std::move(palm), 0.014f)};
  const std::array<std::pair<const char*, float>, 4> fingers{
      {{"Index", 0.0093f}, {"Middle", 0.0096f}, {"Ring", 0.0090f}, {"Little", 0.0080f}}};
  for (const auto& [finger, radius] : fingers) {
    const std::string name = finger;
    const glm::vec3 a = at(name + "Proximal"), b = at(name + "Intermediate"), c = at(name + "Distal"),
                    tip = c + glm::vec3(0.0165f, -0.0015f, 0);
    // The first link starts 12 mm before the knuckle, inside the palm, and neighbouring links have
    // the same radius where they meet, so a finger tapers without steps.
    parts.push_back(joined({capsule(a - glm::vec3(0.012f, 0, 0), b, radius * g * 1.04f, radius * g),
                            capsule(b, c, radius * g, radius * g * 0.93f),
                            capsule(c, tip, radius * g * 0.93f, radius * g * 0.80f)},
                           0.002f));
  }
  const glm::vec3 m = at("ThumbMetacarpal"), p = at("ThumbProximal"), d = at("ThumbDistal");
  parts.push_back(joined({capsule(m, p, 0.0155f * g, 0.0115f * g), capsule(p, d, 0.0112f * g, 0.0102f * g),
                          capsule(d, d + glm::normalize(d - p) * 0.017f, 0.0102f * g, 0.0086f * g)},
                         0.004f));
  // The arm runs on into the wrist, so that both meet where one ends.
  return joined({mirrored(joined(std::move(parts), 0.007f)), sleeves(build, {0, 0, 0})}, 0.014f);
}

Field collar_tube(float wide) {
  return limb(Axis{{0, 0, -0.014f}}, {{1.42f, 0.090f + wide, 0.070f + wide, 0.080f + wide},
                                      {1.47f, 0.078f + wide, 0.066f + wide, 0.074f + wide},
                                      {1.52f, 0.068f + wide, 0.064f + wide, 0.066f + wide},
                                      {1.60f, 0.066f + wide, 0.068f + wide, 0.064f + wide}});
}

Field ring_around_neck(glm::vec3 middle, float side, float depth, float thick, float fall) {
  return [=](glm::vec3 p) {
    const glm::vec3 q = p - middle;
    // r is 1 on the ellipse through the middle of the roll, so side and depth must not be 0.
    const float r = std::sqrt(q.x * q.x / (side * side) + q.z * q.z / (depth * depth));
    // Scaling by the shorter half-axis keeps the distance from coming out too large: with 0.10 and
    // 0.08, a point 10 mm outside on the long axis counts as 8 mm. With fall = 0.5 the roll lies
    // 40 mm lower at z = 0.08 and as much higher behind.
    const float away = (r - 1) * std::min(side, depth), up = q.y + fall * q.z;
    return std::sqrt(away * away + up * up) - thick;
  };
}

Region within(std::vector<Region> regions) {
  std::vector<Field> lines;
  // The lines of every part are collected before the regions are moved into the function below.
  for (const Region& r : regions) lines.insert(lines.end(), r.lines.begin(), r.lines.end());
  return {[regions = std::move(regions)](glm::vec3 p) {
            // The largest value is negative only where all parts are negative. There must be at
            // least one region, since the first is read unchecked.
            float d = regions.front()(p);
            for (std::size_t i = 1; i < regions.size(); ++i) d = std::max(d, regions[i](p));
            return d;
          },
          std::move(lines)};
}

Region outside(const Region& region) {
  // Flipping the sign swaps the sides but leaves the border where it was, so the lines stay the
  // same.
  return {[inside = region.inside](glm::vec3 p) { return -inside(p); }, region.lines};
}

Region above(float y) {
  return half_space({0, -1, 0}, -y);
}
Region below(float y) {
  return half_space({0, 1, 0}, y);
}
Region ahead() {
  return half_space({0, 0, -1}, 0);
}
Region rows(float low, float high) {
  return within({above(low), below(high)});
}

Region sleeve_from(float x) {
  return [x](glm::vec3 p) { return x - std::abs(p.x); };
}

Region columns(float middle, float half) {
  // If the bands would touch the middle they become one strip. Columns(0.09, 0.016) holds from
  // 0.074 to 0.106 on each side, columns(0, 0.02) from -0.02 to 0.02.
  return middle > half ? within({sleeve_from(middle - half), outside(sleeve_from(middle + half))})
                       : outside(sleeve_from(middle + half));
}

Region depths(float back, float front) {
  return within({half_space({0, 0, -1}, -back), half_space({0, 0, 1}, front)});
}

Region neckline(float y, float slope) {
  // With y = 1.48 and slope = 0.5 the plane is at 1.43 for z = 0.1 and at 1.53 for z = -0.1. The
  // limit at 0.13 keeps the tops of the sleeves out, which reach such heights too.
  return within({[=](glm::vec3 p) { return y - slope * p.z - p.y; }, outside(sleeve_from(0.13f))});
}

Region scoop(float deep, float half_width) {
  const auto bow = [=](glm::vec3 p) {
    // Half an ellipse hanging from y = 1.46; above that the sides run straight up. `deep` must lie
    // below 1.46, or the division fails.
    const float x = p.x / half_width, y = std::max(0.0f, 1.46f - p.y) / (1.46f - deep);
    return (std::sqrt(x * x + y * y) - 1) * 0.06f;
  };
  return within({bow, ahead()});
}

Piece sewn(Field shape, const Region& area, int tone, std::size_t triangles, float rim_depth,
           const Weave& weave) {
  Piece piece{.shape = std::move(shape), .triangles = triangles, .half = !weave.whole, .rim = rim_depth};
  Bounds box = weave.box;
  // The box reaches a cell and a half past the middle, so that the surface crosses x = 0 and can
  // be cut cleanly there, ready for mirroring.
  if (piece.half) box.low.x = -1.5f * weave.cell;
  piece.shell = surface_of(piece.shape, box, weave.cell);
  // One tone for everything; callers that want a second one paint over it afterwards.
  std::ranges::fill(piece.shell.paint, tone);
  if (piece.half) keep(piece.shell, half_space({-1, 0, 0}, 0));
  keep(piece.shell, area);
  // The shape stays uncut for the shading, but only the part within the area throws shade on other
  // pieces.
  piece.solid = common(piece.shape, area);
  return piece;
}

Piece cord(const Field& on, float aside, float low, float high, int tone) {
  std::vector<Field> links;
  glm::vec3 last(0);
  for (int i = 0; i <= 4; ++i) {
    glm::vec3 p(aside, std::lerp(high, low, static_cast<float>(i) / 4), 0.25f);
    // Walks back from z = 0.25 until it meets the surface, in steps a little shorter than the
    // field's value so as not to overshoot. The shape must therefore lie behind that start.
    for (int k = 0; k < 30; ++k) p.z -= on(p) * 0.8f;
    // The links are 4.2 mm thick in radius but only raised by 2 mm, so the cord sinks into the
    // cloth instead of floating over it.
    p.z += 0.002f;
    if (i > 0) links.push_back(capsule(last, p, 0.0042f, 0.0042f));
    last = p;
  }
  // The cord needs this small cell: it is thinner than the usual 12 mm one.
  return sewn(mirrored(joined(std::move(links))), above(0), tone, 90, 0,
              {{{-0.06f, low - 0.02f, 0.02f}, {0.06f, high + 0.02f, 0.2f}}, 0.003f});
}

Piece patch(const Field& under, const Region& area, int tone, std::size_t triangles, float stand) {
  // The rim is 3 mm deeper than the patch stands off, so its edge reaches into the cloth below and
  // no gap shows.
  return sewn(grown(under, stand), area, tone, triangles, stand + 0.003f);
}

std::vector<Piece> sneakers(float high) {
  const Axis along{{0.09f, 0, 0}, {0, 0, 1}, {0, 1, 0}};
  const Field upper = limb(along,
                           {{-0.091f, 0.004f, 0.040f, 0},
                            {-0.086f, 0.020f, 0.066f, 0},
                            {-0.075f, 0.031f, 0.090f, 0},
                            {-0.050f, 0.037f, 0.106f, 0},
                            {-0.015f, 0.039f, 0.110f, 0},
                            {0.025f, 0.040f, 0.103f, 0},
                            {0.065f, 0.043f, 0.080f, 0},
                            {0.110f, 0.047f, 0.062f, 0},
                            {0.150f, 0.044f, 0.053f, 0},
                            {0.174f, 0.035f, 0.045f, 0},
                            {0.189f, 0.022f, 0.036f, 0},
                            {0.197f, 0.005f, 0.026f, 0}},
                           2.6f);
  // The shaft ends in a round cap above `high`; cutting the cloth at `high` takes the cap off and
  // leaves an opening for the leg.
  const Field ankle = capsule({0.09f, 0.07f, -0.028f}, {0.09f, high, -0.020f}, 0.038f, 0.037f);
  const Field slab = limb(along,
                          {{-0.097f, 0.004f, 0.027f, 0.003f},
                           {-0.092f, 0.020f, 0.027f, 0.003f},
                           {-0.080f, 0.033f, 0.027f, 0.003f},
                           {-0.045f, 0.040f, 0.027f, 0.003f},
                           {0.020f, 0.0415f, 0.025f, 0.003f},
                           {0.110f, 0.0505f, 0.025f, 0.003f},
                           {0.152f, 0.0475f, 0.026f, 0.003f},
                           {0.178f, 0.0380f, 0.027f, 0.002f},
                           {0.194f, 0.0250f, 0.028f, 0.001f},
                           {0.203f, 0.0060f, 0.028f, -0.002f}},
                          5);
  // `high` has to stay well under the top of this box, 0.19, or the shaft would be cut off by the
  // box.
  const Weave weave{{{-0.16f, -0.012f, -0.11f}, {0.16f, 0.19f, 0.215f}}, FINE};
  const Field body = mirrored(joined({upper, ankle}, 0.03f));
  std::vector<Piece> out;
  Piece cloth = sewn(body, rows(0.016f, high), shoe, 440, 0.006f, weave);
  // Paints the heel: at y = 0.05 everything behind z = -0.05, a little further forward higher up,
  // and nothing from 0.086 upwards.
  paint(
      cloth.shell, [](glm::vec3 p) { return std::max(p.z + 0.050f - (p.y - 0.05f) * 0.3f, p.y - 0.086f); },
      shoe_light);
  out.push_back(std::move(cloth));
  // The region takes in the whole slab, so the sole is closed and needs no rim.
  out.push_back(sewn(mirrored(slab), below(1), sole, 240, 0, weave));
  // A strip over the instep of each shoe, 32 mm wide, which becomes the laces once the body is
  // grown by 4.5 mm.
  const Field instep = within({columns(0.09f, 0.016f), depths(0.022f, 0.105f), above(0.05f)});
  out.push_back(sewn(grown(body, 0.0045f), instep, lace, 60, 0.006f, weave));
  return out;
}

std::vector<Piece> boots() {
  return sneakers(0.135f);
}

}  // namespace zrv::assets
