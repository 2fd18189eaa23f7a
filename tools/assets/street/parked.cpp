// Cars and vans that stand in the street.
#include <array>
#include <cmath>

#include "assets/street/murals.h"
#include "assets/street/prop.h"

namespace zrv::assets {
namespace {

constexpr glm::vec4 PANE{0.02f, 0.03f, 0.04f, 1};  // nobody sees in at night
constexpr glm::vec4 GAP{0.005f, 0.006f, 0.007f, 1}, LIT(1);
const glm::vec4 TRIM = tint(0x1d2024), STEEL = tint(0xb4bac2);

// Flat, around its middle, and seen from +z; half of it is an arch.
Mesh disc(float radius, int sides, bool half = false) {
  // Vertex 0 lies on the edge, not in the middle, and the triangles fan out from it: `sides`
  // points give `sides` - 2 triangles, and fewer than three give none.
  Mesh mesh;
  for (int i = 0; i < sides; ++i) {
    // An arch has to end on pi itself, so it is split into `sides` - 1 steps: 7 points stand 30
    // degrees apart from 0 to 180. A full disc stops one step short, since its last point would
    // fall on the first.
    const float a =
        (half ? 3.14159265f / static_cast<float>(sides - 1) : 6.2831853f / static_cast<float>(sides)) *
        static_cast<float>(i);
    Vertex v;
    v.at = {radius * std::cos(a), radius * std::sin(a), 0};
    mesh.vertices.push_back(v);
  }
  for (int i = 1; i + 1 < sides; ++i)
    for (const int corner : {0, i, i + 1}) mesh.triangles.push_back(static_cast<std::uint32_t>(corner));
  return mesh;
}

void wheels(const Prop& p, float radius, float from_end) {
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f}) {
      // glm reads the matrix by columns: x stays, y goes to z and z to -y, which lays the
      // cylinder's axis across the car. Wheels on the -z side are also turned by pi, so that the
      // flat parts below face outwards there too.
      const glm::mat4 axle = p.at *
                             moved_to({x * (p.size.x / 2 - from_end), radius, z * (p.size.z / 2 - 0.105f)},
                                      z > 0 ? 0 : 3.14159265f) *
                             glm::mat4(1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1);
      p.scene.add("Things", Look::plain, coloured(cylinder(radius, 0.12f, 16), tint(0x0d0e10)), axle);
      // A rim with five gaps, and a dark arch over the wheel.
      const glm::mat4 outside =
          p.at * moved_to({x * (p.size.x / 2 - from_end), radius, z * (p.size.z / 2 + 0.024f)},
                          z > 0 ? 0 : 3.14159265f);
      p.scene.add("Things", Look::metal, coloured(disc(radius * 0.64f, 12), STEEL), outside);
      for (int i = 0; i < 5; ++i) {
        // 1.2566 is a fifth of a full turn. A gap reaches out to 0.38 + 0.17 = 0.55 of the radius
        // at most, inside the rim's 0.64, and lies 0.008 before the rim so that the two surfaces
        // don't fight.
        const float a = 1.2566f * static_cast<float>(i) + 0.3f, c = std::cos(a), n = std::sin(a);
        p.scene.add("Things", Look::plain, coloured(disc(radius * 0.17f, 4), GAP),
                    outside * moved_to({0.38f * radius * c, 0.38f * radius * n, 0.008f}));
      }
      // This comes out 0.024 - 0.019 = 0.005 beyond the flank: in front of the bodywork but behind
      // the rim.
      p.scene.add("Things", Look::plain, coloured(disc(radius * 1.22f, 7, true), TRIM),
                  outside * moved_to({0, 0.02f, -0.019f}));
    }
}

// A plate with its number.
void number_plate(const Flank& side, float y, float off) {
  side.sheet(Look::plain, {0.5f, 0.13f}, {0, y}, tint(0xe8e4d0), off);
  // Four dark bars stand for the characters. Their widths go round 0.045, 0.055 and 0.065 from a
  // start that the place decides; at 0.095 from middle to middle even the widest keep apart.
  for (int i = 0; i < 4; ++i)
    side.sheet(Look::plain, {0.045f + 0.01f * static_cast<float>((place_number(side.of) + i) % 3), 0.07f},
               {0.095f * (static_cast<float>(i) - 1.5f), y}, tint(0x1d2228), off + 0.003f);
}

// The gap around a door. From across the street thin black lines would come and go.
void seam(const Flank& side, glm::vec2 size, glm::vec2 middle) {
  // A size of 0 is raised to WIDE, so callers give 0 for the direction in which the seam is a mere
  // line. The offset is less than the 0.01 and 0.016 of the handles, which therefore stay on top.
  constexpr float WIDE = 0.032f, BELOW_TRIMS = 0.003f;
  side.sheet(Look::plain, glm::max(size, WIDE), middle, side.of.colour * glm::vec4(glm::vec3(0.8f), 1),
             BELOW_TRIMS);
}

// What tells a van from a box: doors, glass, and whose it is. `ahead` is 1 where its front is to the right.
void van_flank(const Flank& side, float ahead) {
  // Places along the flank are shares of the whole length times `ahead`, so one set of numbers
  // serves both sides; heights count from the ground.
  const float l = side.of.size.x, h = side.of.size.y;
  // Height and middle are chosen together so that the seam runs from 0.55 to h - 0.07 however tall
  // the van is. Change one and both ends move.
  for (const float x : {0.10f, -0.14f}) seam(side, {0, h - 0.62f}, {ahead * l * x, (h + 0.48f) / 2});
  seam(side, {0, 0.62f}, {ahead * l * 0.385f, 0.83f});
  // It spans -0.14 to 0.10 of the length and so joins the two upright seams above; the three have
  // to move together.
  seam(side, {l * 0.24f, 0}, {-ahead * l * 0.02f, h - 0.13f});
  side.sheet(Look::metal, {l * 0.5f, 0.045f}, {-ahead * l * 0.2f, 1.03f}, TRIM);  // the sliding door's
  side.sheet(Look::plain, {l - 0.1f, 0.14f}, {0, 0.42f}, TRIM);
  for (const float x : {0.15f, -0.10f})
    side.sheet(Look::metal, {0.17f, 0.035f}, {ahead * l * x, 1.12f}, STEEL, 0.016f);
  for (const float x : {-0.42f, -0.1f}) side.sheet(Look::amber, {0.07f, 0.035f}, {ahead * l * x, 0.62f}, LIT);
  side.block(Look::plain, {0.1f, 0.26f, 0.15f}, {ahead * l * 0.43f, 1.36f, 0.12f}, TRIM);  // a mirror
  // It covers -0.44 to 0.24 of the length, which keeps it over the level roof, behind the
  // windscreen's top at 0.39.
  side.block(Look::metal, {l * 0.68f, 0.035f, 0.035f}, {-ahead * l * 0.1f, h + 0.05f, -0.16f}, STEEL);
  // The place picks the shop, so both flanks of one van bear the same name. The picture is eight
  // times as wide as it is high.
  side.of.scene.add("Things", Look::murals,
                    decal({l * 0.5f, l * 0.0625f}, label(one_of(Label::shop, place_number(side.of)))),
                    side.frame * moved_to({-ahead * l * 0.2f, 1.42f, 0.012f}), true);
}

// Two doors with panes, handles and hinges, and a bumper to stand on.
void van_rear(const Flank& side) {
  const float h = side.of.size.y, w = side.of.size.z;
  seam(side, {0, h - 0.62f}, {0, (h + 0.5f) / 2});
  seam(side, {w - 0.2f, 0}, {0, h - 0.13f});
  side.block(Look::plain, {w + 0.04f, 0.18f, 0.14f}, {0, 0.40f, 0.04f}, TRIM);
  side.sheet(Look::red, {0.5f, 0.045f}, {0, h - 0.07f}, LIT);
  number_plate(side, 0.68f, 0.01f);
  for (const float z : {-1.0f, 1.0f}) {
    // Each pane lies 0.01 before a larger dark sheet, which shows around it as a frame. The frame
    // begins 0.05 of the width from the middle and leaves the seam between the doors free.
    side.sheet(Look::metal, {w * 0.34f, 0.5f}, {z * w * 0.22f, h - 0.5f}, TRIM);
    side.sheet(Look::metal, {w * 0.30f, 0.44f}, {z * w * 0.22f, h - 0.5f}, PANE, 0.01f);
    side.sheet(Look::metal, {0.16f, 0.045f}, {z * 0.14f, 1.04f}, STEEL, 0.016f);
    side.sheet(Look::amber, {0.16f, 0.09f}, {z * (w / 2 - 0.2f), 1.13f}, LIT, 0.03f);
    for (const float y : {0.72f, 1.2f, h - 0.3f})
      side.sheet(Look::plain, {0.05f, 0.11f}, {z * (w / 2 - 0.05f), y}, TRIM);
  }
}

void van_front(const Flank& side) {
  const float w = side.of.size.z;
  side.block(Look::plain, {w + 0.04f, 0.22f, 0.12f}, {0, 0.43f, 0.02f}, TRIM);
  side.sheet(Look::plain, {w * 0.52f, 0.22f}, {0, 0.78f}, GAP);
  for (const float y : {0.70f, 0.77f, 0.84f})
    side.sheet(Look::metal, {w * 0.5f, 0.02f}, {0, y}, STEEL, 0.01f);
  for (const float z : {-1.0f, 1.0f})
    side.sheet(Look::amber, {0.14f, 0.06f}, {z * (w / 2 - 0.2f), 0.64f}, LIT);
  // The bumper is 0.12 deep around 0.02 and so comes out to 0.08; at 0.084 the plate just clears
  // it.
  number_plate(side, 0.44f, 0.084f);
}

// Doors with their handles, a sill and a mirror.
void car_flank(const Flank& side, float ahead) {
  // Here `l` is half the length, unlike in van_flank(), so the shares below run from -1 to 1.
  const float l = side.of.size.x / 2;
  for (const float x : {0.36f, -0.16f, -0.58f}) seam(side, {0, 0.5f}, {ahead * l * x, 0.6f});
  // It runs from -0.58 to 0.36 and closes the doors' outer seams at the bottom.
  seam(side, {l * 0.94f, 0}, {-ahead * l * 0.11f, 0.36f});
  for (const float x : {-0.06f, -0.49f})
    side.sheet(Look::metal, {0.15f, 0.03f}, {ahead * l * x, 0.74f}, STEEL, 0.01f);
  side.sheet(Look::plain, {l * 1.1f, 0.09f}, {0, 0.28f}, TRIM);
  side.sheet(Look::amber, {0.09f, 0.035f}, {ahead * l * 0.82f, 0.62f}, LIT);
  side.block(Look::metal, {0.12f, 0.11f, 0.17f}, {ahead * l * 0.27f, 0.94f, 0.06f}, side.of.colour);
}

}  // namespace

void van(const Prop& p) {
  // The windscreen from its foot to the roof: steep, for bullets stop before it.
  constexpr float FOOT = 1.14f, FIRST = 0.47f, LAST = 0.39f;
  const float l = p.size.x, h = p.size.y, w = p.size.z, back = l * (FIRST - LAST);
  // The outline starts low at the rear and goes anticlockwise, with the front at +x. The
  // windscreen is the edge from FIRST to LAST, and the glass below is worked out from the same
  // constants.
  const std::array side{glm::vec2(-l / 2, 0.32f),   glm::vec2(l / 2, 0.32f), glm::vec2(l / 2, 1.0f),
                        glm::vec2(l * FIRST, FOOT), glm::vec2(l * LAST, h),  glm::vec2(-l / 2 + 0.06f, h),
                        glm::vec2(-l / 2, h - 0.1f)};
  // seam() darkens the plain colour, not this brighter one, so a van's seams have 0.8 / 1.6, half
  // the body's brightness.
  p.put(Look::metal, extruded(side, w, 0.07f), {0, 0, 0}, p.colour * 1.6f);  // seen by lamps, from above
  p.block(Look::plain, {l - 0.2f, 0.2f, w - 0.24f}, {0, 0.26f, 0}, tint(0x0e1013));
  for (const float z : {-1.0f, 1.0f}) {
    // The slanted front edge keeps behind the windscreen. The top is at h - 0.24, so a van must be
    // higher than 1.42 or the window turns over.
    const std::array door{glm::vec2(l * 0.12f, 1.18f), glm::vec2(l * 0.43f, 1.18f),
                          glm::vec2(l * 0.365f, h - 0.24f), glm::vec2(l * 0.12f, h - 0.24f)};
    p.put(Look::metal, extruded(door, 0.02f), {0, 0, z * (w / 2 + 0.004f)}, PANE);
    p.block(Look::plain, {l * 0.9f, 0.09f, 0.02f}, {0, 0.8f, z * (w / 2 + 0.004f)}, tint(0x1b1d21));
    p.block(Look::red, {0.05f, 0.3f, 0.16f}, {-l / 2 - 0.005f, 0.9f, z * (w / 2 - 0.2f)}, glm::vec4(1));
    p.block(Look::plain, {0.05f, 0.18f, 0.3f}, {l / 2 - 0.005f, 0.78f, z * (w / 2 - 0.3f)}, tint(0xe9edf0));
  }
  const glm::mat4 pane = p.at * moved_to({l * ((FIRST + LAST) / 2 + 0.003f), (FOOT + h) / 2, 0});
  // The screen's angle from level. With l = 5 and h = 2.14 it rises 1.0 and goes back 0.4: about
  // 68 degrees, and the glass is 0.82 * 1.077 = 0.88 long.
  const float lean = std::atan2(h - FOOT, back);
  Mesh glass = box({std::hypot(h - FOOT, back) * 0.82f, 0.02f, w - 0.34f});
  const float c = std::cos(lean), s = std::sin(lean);
  // The box's x runs up and back along the screen and its y points out of it, forwards and up. z
  // is negated to keep this a turn; with +1 it would be a mirroring and the faces would be inside
  // out.
  p.scene.add("Things", Look::metal, coloured(glass, PANE),
              pane * glm::mat4(-c, s, 0, 0, s, c, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1));
  // Seen from +z the front at +x is on the right, seen from -z on the left, so the side's sign
  // also serves as `ahead`.
  for (const float z : {-1.0f, 1.0f}) van_flank(long_side(p, z), z);
  van_front(short_side(p, 1));
  van_rear(short_side(p, -1));
  wheels(p, 0.36f, 0.85f);
}

void add_car(Scene& scene, const glm::mat4& at, glm::vec3 size, glm::vec4 colour) {
  const Prop p{scene, at, size, colour};
  const float l = size.x / 2, h = size.y, w = size.z;
  const std::array body{
      glm::vec2(-l + 0.05f, 0.26f), glm::vec2(l - 0.08f, 0.26f),  glm::vec2(l, 0.42f),
      glm::vec2(l - 0.03f, 0.66f),  glm::vec2(l * 0.42f, 0.84f),  glm::vec2(l * 0.30f, 0.88f),
      glm::vec2(-l * 0.62f, 0.90f), glm::vec2(-l + 0.04f, 0.82f), glm::vec2(-l, 0.60f)};
  p.put(Look::metal, extruded(body, w, 0.07f), {0, 0, 0}, colour);
  const std::array cabin{glm::vec2(l * 0.36f, 0.84f), glm::vec2(l * 0.08f, h), glm::vec2(-l * 0.42f, h),
                         glm::vec2(-l * 0.70f, 0.86f)};
  // All the windows are this one dark block; the roof and pillars are laid over it in the body's
  // colour.
  p.put(Look::metal, extruded(cabin, w - 0.16f, 0.06f), {0, 0, 0}, PANE);
  const std::array roof{glm::vec2(l * 0.06f, h - 0.05f), glm::vec2(l * 0.06f, h), glm::vec2(-l * 0.41f, h),
                        glm::vec2(-l * 0.41f, h - 0.05f)};
  p.put(Look::metal, extruded(roof, w - 0.2f, 0.015f), {0, 0.012f, 0}, colour);
  for (const float z : {-1.0f, 1.0f}) {
    // They go from 0.87, just inside the body, to h - 0.01, under the roof, and stand 0.02 out
    // from the glass.
    for (const float x : {0.2f, -0.16f, -0.53f})  // pillars
      p.block(Look::metal, {0.06f, h - 0.88f, 0.03f}, {l * x, (h + 0.86f) / 2, z * (w / 2 - 0.075f)}, colour);
    p.block(Look::plain, {0.04f, 0.14f, 0.34f}, {l - 0.012f, 0.56f, z * (w / 2 - 0.3f)}, tint(0xe9edf0));
    p.block(Look::plain, {0.04f, 0.12f, 0.36f}, {-l + 0.015f, 0.66f, z * (w / 2 - 0.3f)}, tint(0x8a1414));
    p.block(Look::metal, {size.x * 0.7f, 0.03f, 0.02f}, {0, 0.55f, z * (w / 2 + 0.004f)}, tint(0xb7bec6));
  }
  p.block(Look::metal, {0.06f, 0.1f, w * 0.92f}, {l - 0.01f, 0.36f, 0}, tint(0xaab1b9), 0.02f);
  p.block(Look::metal, {0.06f, 0.1f, w * 0.92f}, {-l + 0.01f, 0.38f, 0}, tint(0xaab1b9), 0.02f);
  for (const float z : {-1.0f, 1.0f}) car_flank(long_side(p, z), z);
  const Flank front = short_side(p, 1), rear = short_side(p, -1);
  front.sheet(Look::plain, {w * 0.46f, 0.13f}, {0, 0.56f}, GAP);
  for (const float y : {0.52f, 0.56f, 0.60f})
    front.sheet(Look::metal, {w * 0.45f, 0.014f}, {0, y}, STEEL, 0.01f);
  // The front plate hangs before the bumper, which comes out 0.02, hence 0.024. The rear one is
  // above its bumper and needs less.
  number_plate(front, 0.36f, 0.024f);
  number_plate(rear, 0.55f, 0.01f);
  // The dark red lamps come out 0.005 beyond the rear, so the lit strips need 0.01 to show on
  // them.
  for (const float z : {-1.0f, 1.0f})
    rear.sheet(Look::red, {0.22f, 0.05f}, {z * (w / 2 - 0.24f), 0.69f}, LIT, 0.01f);
  wheels(p, 0.31f, 0.78f);
}

}  // namespace zrv::assets
