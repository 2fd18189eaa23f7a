/*
 * Shapes a head as a field from a Face's factors, splits its shell into paint areas and bakes the
 * picture those areas look up. On the shell, split_head comes first, on one half, and name_sides
 * follows once the mirrored half is there, because head_uv tells the two ends of the seam apart by
 * area. bake and head_uv are inverses of each other, so both must use the same angles, heights and
 * pixel margins. In the same way hair_uv relies on the colour ramps that head_picture paints at
 * the right edge.
 */
#include "assets/people/head.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/people/shade.h"

namespace zrv::assets {
namespace {

// The head is unrolled around this upright line.
constexpr float MIDDLE_Z = -0.012f;

// Makes the ear at +x only; head_shape mirrors it. The matrix reads from right to left: tilt about
// x, turn about y so that the hollowed outer side looks partly forward, then move out to the side
// of the skull.
Field ear(const Face& f) {
  const glm::mat4 at = glm::translate(glm::mat4(1), glm::vec3(0.0785f, 1.672f, -0.010f)) *
                       glm::rotate(glm::mat4(1), -0.45f, glm::vec3(0, 1, 0)) *
                       glm::rotate(glm::mat4(1), -0.15f, glm::vec3(1, 0, 0));
  const Field outer = ellipsoid({0, 0, 0}, {0.0075f, 0.030f * f.ears, 0.0185f * f.ears});
  const Field bowl = ellipsoid({0.008f, 0.003f, 0.003f}, {0.0065f, 0.019f, 0.011f});
  return moved(cut(outer, bowl, 0.004f), at);
}

}  // namespace

Field bare_head(const Face& f) {
  const Field skull = ellipsoid({0, 1.7215f, -0.010f}, {0.0775f, 0.0985f, 0.099f});
  const float j = f.jaw, c = f.cheeks;
  // The jaw factor scales the four lowest rows and the cheek factor the next two. From 1.700 up
  // the widths are fixed, so no factor changes the mask where hair lies.
  const Field mask = limb(Axis{},
                          {{1.570f, 0.016f * j, 0.070f, -0.030f},
                           {1.583f, 0.033f * j, 0.084f, -0.005f},
                           {1.603f, 0.048f * j, 0.0875f, 0.010f},
                           {1.625f, 0.0565f * j, 0.0870f, 0.020f},
                           {1.650f, 0.0630f * c, 0.0855f, 0.030f},
                           {1.675f, 0.0680f * c, 0.0840f, 0.040f},
                           {1.700f, 0.0705f, 0.0880f, 0.040f},
                           {1.725f, 0.0710f, 0.0885f, 0.040f},
                           {1.755f, 0.0660f, 0.0855f, 0.030f},
                           {1.785f, 0.0500f, 0.0660f, 0.020f}},
                          2.35f);
  const Field chin = ellipsoid({0, 1.588f, 0.0795f}, {0.019f * f.chin, 0.014f, 0.0115f * f.chin});
  const Field cheek = mirrored(
      ellipsoid({0.045f, 1.656f, 0.055f}, glm::vec3(0.018f, 0.016f, 0.020f) * (0.6f + 0.4f * f.brow)));
  const Field brow =
      mirrored(capsule({0.012f, 1.7090f, 0.0830f}, {0.050f, 1.7115f, 0.0640f}, 0.0075f * f.brow, 0.0065f));
  Field base = joined({joined({skull, mask}, 0.03f), chin, cheek, brow}, 0.014f);
  // The sockets are cut before the eyeballs are joined, or the cut would take the eyeballs away
  // too. A socket reaches back to z = 0.1070 - 0.0235 = 0.0835 and an eyeball forward to 0.0715 +
  // 0.0140 = 0.0855, so it bulges 2 mm out of the hollow.
  base = cut(base, mirrored(ellipsoid({0.0325f, 1.6915f, 0.1070f}, {0.0215f, 0.0135f, 0.0235f})), 0.016f);
  const Field eyeball = mirrored(ellipsoid({0.0315f, 1.6900f, 0.0715f}, {0.0165f, 0.0125f, 0.0140f}));
  const float n = f.nose, w = f.nose_width;
  const Field nose =
      joined({capsule({0, 1.700f, 0.0835f}, {0, 1.652f, 0.0875f + 0.0100f * n}, 0.0058f, 0.0088f * w),
              mirrored(ellipsoid({0.0105f * w, 1.6475f, 0.0905f}, {0.0078f * w, 0.0068f, 0.0105f}))},
             0.008f);
  const Field lips = joined({ellipsoid({0, 1.6280f, 0.0865f}, {0.0215f, 0.0050f * f.lips, 0.0070f}),
                             ellipsoid({0, 1.6185f, 0.0860f}, {0.0180f, 0.0060f * f.lips, 0.0072f})},
                            0.002f);
  // The small 0.003 keeps a visible crease around the eyeball; the 0.014 used for chin and cheeks
  // would fill the socket again.
  const Field front = joined({joined({base, eyeball}, 0.003f), nose}, 0.009f);
  const Field neck = limb(Axis{{0, 0, -0.012f}}, {{1.40f, 0.075f * f.neck, 0.055f, 0.065f},
                                                  {1.47f, 0.061f * f.neck, 0.050f, 0.058f},
                                                  {1.53f, 0.056f * f.neck, 0.050f, 0.056f},
                                                  {1.60f, 0.055f * f.neck, 0.046f, 0.058f},
                                                  {1.66f, 0.050f * f.neck, 0.040f, 0.058f}});
  return joined({joined({front, lips}, 0.005f), neck}, 0.014f);
}

Field head_shape(const Face& face) {
  return joined({bare_head(face), mirrored(ear(face))}, 0.005f);
}

namespace {

constexpr int SIZE = 512;
constexpr float WIDE = 224;       // pixels across; what lies to the right is skin for the recolouring
constexpr float FACE_ROWS = 300;  // the face above, the whole head below
constexpr float FACE_ANGLE = 1.15f;
// The face spreads 0.21 m over its 300 rows, about 0.7 mm a row; the whole head has 0.40 m on the
// remaining 212, about 1.9 mm a row.
constexpr float FACE_LOW = 1.565f, FACE_HIGH = 1.775f, HEAD_LOW = 1.43f, HEAD_HIGH = 1.83f;

// Zero is straight ahead, positive towards +x, and the sign jumps between plus and minus pi at the
// back.
float angle_of(glm::vec3 p) {
  return std::atan2(p.x, p.z - MIDDLE_Z);
}

// Places keep a pixel away from the border, so that neighbours don't bleed in.
glm::vec2 in_rows(float u, float v, float first, float rows) {
  return glm::vec2(std::lerp(1.5f, WIDE - 1.5f, u), first + std::lerp(1.5f, rows - 1.5f, v)) /
         static_cast<float>(SIZE);
}

// Rises from 0 to 1 across `width`, with 0.5 exactly at `edge`. Strokes and discs pass a negated
// distance: soft(-0.0033f, LINE, -r) is 1 well inside a radius of 3.3 mm and 0 well outside.
float soft(float edge, float width, float v) {
  const float t = std::clamp((v - edge) / width + 0.5f, 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

constexpr float LINE = 0.0009f;  // metres over which painted edges fade: about a pixel

struct Paint {
  glm::vec3 colour;  // linear
  // Clamped because callers add several shares together, and the sum may pass 1.
  void over(glm::vec3 with, float share) { colour = glm::mix(colour, with, std::clamp(share, 0.0f, 1.0f)); }
};

// Layers go from back to front: lower shade, white, iris, pupil, glint, shadow, upper lid. Each
// covers what came before, so the order matters. The caller folds x to its absolute value, so one
// eye serves both sides.
void paint_eye(Paint& paint, const Face& f, float x, float y) {
  const float size = f.eyes, u = (x - 0.0315f) / (0.0150f * size), v = (y - 1.6897f) / (0.0072f * size);
  // The eye is an almond: the upper lid is an arch, the lower one flatter, the outer corner a little higher.
  const float tilt = 0.12f * u, top = (1 - u * u) * 1.05f + tilt, bottom = -(1 - u * u) * 0.72f + tilt;
  // Turns v back into metres, so that edges fade over the same width whatever the size of the eye.
  const float lid = 0.0072f * size;
  // Past the corners the two lid curves cross, but both fades are still above zero there; the test
  // on u stops a smear.
  const float open =
      soft(0, LINE, (top - v) * lid) * soft(0, LINE, (v - bottom) * lid) * (std::abs(u) < 1 ? 1.0f : 0.0f);
  const glm::vec3 dark(0.012f, 0.008f, 0.007f);
  // Lid line above, a thinner shade below.
  const float reach = std::abs(u) < 1.12f ? 1.0f : 0.0f;
  // The line is centred 0.4 mm above the lid's edge and is 1.1 mm to either side, or 2 mm with
  // lashes at 1.
  const float upper =
      soft(-(0.0011f + 0.0009f * f.lashes), LINE, -std::abs((v - top) * lid - 0.0004f)) * reach;
  paint.over(paint.colour * 0.62f, 0.8f * soft(-0.0009f, LINE * 1.4f, -std::abs((v - bottom) * lid)) * reach);
  paint.over(glm::vec3(0.78f, 0.74f, 0.70f), open);
  // Dividing by size lets the 6.2 mm iris and 3.3 mm pupil grow with the eye. The glint below is
  // measured without it and keeps its 1.2 mm.
  const float r = std::hypot(x - 0.0312f, y - 1.6903f) / size;
  paint.over(to_linear(hex(f.iris)) * 0.8f, open * soft(-0.0062f, LINE, -r));
  paint.over(dark, open * soft(-0.0033f, LINE, -r));
  paint.over(glm::vec3(1), open * soft(-0.0012f, LINE, -std::hypot(x - 0.0290f, y - 1.6925f)));
  paint.over(paint.colour * 0.55f, open * soft(0.55f, 0.6f, v));  // the lid's shadow
  paint.over(dark, upper);
}

void paint_brow(Paint& paint, const Face& f, float x, float y) {
  const float t = (x - 0.0115f) / 0.0395f;
  // Without this a faint line would run on past both ends, since a half thickness of zero still
  // gives a share of one half at the middle.
  if (t < -0.05f || t > 1.05f) return;
  // A positive tilt lowers the inner end, t = 0, and lifts the outer one: 0.2 moves each by 0.2 *
  // 0.5 * 0.03 = 3 mm.
  const float middle = 1.7100f + 0.0060f * std::sin(t * 2.2f) - f.brow_tilt * (0.5f - t) * 0.03f;
  const float half =
      0.0036f * f.brow_weight * (1 - 0.65f * t) * soft(0.0f, 0.12f, t) * soft(-1.0f, 0.12f, -t);
  paint.over(to_linear(hex(f.hair)) * 0.7f, 0.95f * soft(-half, LINE * 1.3f, -std::abs(y - middle)));
}

void paint_mouth(Paint& paint, const Face& f, float x, float y) {
  const float u = x / 0.0235f;
  if (u > 1.05f) return;
  // The corners sit 1.2 mm above the middle of the line. `open` is clamped because u may run to
  // 1.05, where it would turn negative and swap the lips' edges.
  const float line = 1.6232f + 0.0012f * u * u, open = std::max(0.0f, 1 - u * u);
  // The exponential dents the upper lip at its centre: with lips at 1 it is 5.3 mm high there
  // instead of 6.8 mm.
  const float top = line + 0.0068f * f.lips * open * (1 - 0.22f * std::exp(-u * u * 40)),
              low = line - 0.0078f * f.lips * open;
  const glm::vec3 natural = to_linear(hex(f.skin)) * glm::vec3(0.80f, 0.68f, 0.68f);
  paint.over(f.lipstick ? to_linear(hex(f.lipstick)) : natural,
             0.75f * soft(0, LINE * 2, top - y) * soft(0, LINE * 2, y - low));
  paint.over(paint.colour * 0.25f, soft(-0.0008f, LINE * 1.2f, -std::abs(y - line)) * soft(-1.0f, 0.15f, -u));
}

// Shades keep the skin's hue: the recolouring goes by it.
glm::vec3 colour_at(const Face& f, glm::vec3 p) {
  const glm::vec3 skin = to_linear(hex(f.skin));
  Paint paint{skin};
  // Folding x paints both halves of the face alike from one description.
  const float x = std::abs(p.x), y = p.y;
  const auto blob = [&](float cx, float cy, float rx, float ry) {
    return std::exp(-std::pow((x - cx) / rx, 2.0f) - std::pow((y - cy) / ry, 2.0f));
  };
  // The features below are placed by x and y alone, so without the test on z they would show up on
  // the back of the head as well.
  if (p.z > 0.02f && y > 1.57f) {
    paint.over(skin * glm::vec3(0.96f, 0.84f, 0.82f),
               0.55f * blob(0.045f, 1.652f, 0.022f, 0.016f) + 0.5f * blob(0, 1.648f, 0.014f, 0.010f));
    paint.over(skin * 0.62f, 0.5f * blob(0.0315f, 1.6935f, 0.024f, 0.012f));
    // Beard shadow keeps clear of lips and nose.
    const float beard = soft(1.655f - 0.35f * std::max(0.0f, 0.05f - x), 0.02f, y) * -1 + 1;
    // The beard's upper edge is at 1.655 from 5 cm aside and sinks to 1.6375 in the middle, under
    // the nose. Mouth, eyes and brows come after these washes so that they aren't tinted by them.
    paint.over(skin * 0.54f, f.stubble * 0.75f * beard * (1 - 0.9f * blob(0, 1.623f, 0.026f, 0.010f)));
    paint_mouth(paint, f, x, y);
    paint_eye(paint, f, x, y);
    paint_brow(paint, f, x, y);
  }
  return paint.colour;
}

// Where the unrolled head is touched from its middle line.
glm::vec3 on_head(const Field& head, float angle, float y) {
  // Walks from 16 cm out towards the middle line, each time by 0.9 of the field's value, at most
  // 4.5 cm. A negative value steps back out, which corrects an overshoot. There is no test for
  // arrival: a line that misses the head ends wherever the fourteenth step leaves it.
  const glm::vec3 out(std::sin(angle), 0, std::cos(angle));
  glm::vec3 p = glm::vec3(0, y, MIDDLE_Z) + out * 0.16f;
  for (int i = 0; i < 14; ++i) p -= out * std::clamp(head(p), -0.01f, 0.05f) * 0.9f;
  return p;
}

void bake(Image& image, const Face& f, const Field& head, const Field& all, int first, int rows, float reach,
          float low, float high) {
  constexpr int COARSE = 8;  // shade changes slowly
  const int columns = static_cast<int>(WIDE);
  const auto place = [&](int x, int y) {
    // Inverse of in_rows: pixel 1 gives u = 0 and pixel 222 gives u = 1. The outermost pixels fall
    // slightly outside that range and lerp carries on beyond its ends, which fills the margin with
    // a true continuation.
    const float u = (static_cast<float>(x) + 0.5f - 1.5f) / (WIDE - 3),
                v = (static_cast<float>(y) + 0.5f - 1.5f) / (static_cast<float>(rows) - 3);
    return on_head(head, std::lerp(-reach, reach, u), std::lerp(high, low, v));
  };
  // One grid point is needed beyond the last cell, as blending reads the right and lower
  // neighbours. With 300 rows, pixel row 299 lies in cell 37 and reads grid row 38, the last one
  // made.
  const int across = columns / COARSE + 2;
  std::vector<float> shade;
  for (int y = 0; y <= rows / COARSE + 1; ++y)
    for (int x = 0; x < across; ++x) {
      const glm::vec3 p = place(x * COARSE, y * COARSE);
      // A whole underside shares one row of pixels; dark ones would smear.
      shade.push_back(std::max(openness(all, p, slope(head, p, 0.003f)), p.z > 0.05f ? 0.85f : 0.0f));
    }
  for (int y = 0; y < rows; ++y)
    for (int x = 0; x < columns; ++x) {
      const auto at = [&](int dx, int dy) {
        // Must match the order of the loop above: row by row, `across` values in each.
        return shade[static_cast<std::size_t>((y / COARSE + dy) * across + x / COARSE + dx)];
      };
      const float u = static_cast<float>(x % COARSE) / COARSE, v = static_cast<float>(y % COARSE) / COARSE;
      const float open = std::lerp(std::lerp(at(0, 0), at(1, 0), u), std::lerp(at(0, 1), at(1, 1), u), v);
      // Shade multiplies the linear colour; the conversion for storage has to come last.
      image.set(x, first + y, glm::vec4(to_stored(colour_at(f, place(x, y)) * light_of(open)), 1));
    }
}

}  // namespace

// Goes by the sign of the summed x of a face's points. Only left_area is renamed, so the face area
// stays whole across the middle.
void name_sides(Shell& head) {
  for (std::size_t f = 0; f < head.faces.size(); ++f) {
    float x = 0;
    for (const std::uint32_t p : head.faces[f]) x += head.points[p].x;
    if (x < 0 && head.paint[f] == left_area) head.paint[f] = right_area;
  }
}

void split_head(Shell& head) {
  std::ranges::fill(head.paint, static_cast<int>(left_area));
  const Field face = [](glm::vec3 p) {
    const float aside = std::abs(angle_of(p)) - FACE_ANGLE + 0.02f;
    // Negative inside. The factor 0.08 turns radians into metres at about the head's radius, so
    // that the three limits compare. The border keeps 0.02 radians and 3 mm inside the picture's
    // face area, so that lookups there don't hit the clamps.
    return std::max({aside * 0.08f, FACE_LOW + 0.003f - p.y, p.y - FACE_HIGH + 0.003f});
  };
  paint(head, face, face_area);
}

glm::vec2 head_uv(glm::vec3 at, int area) {
  const float angle = angle_of(at);
  if (area == face_area)
    return in_rows(std::clamp(angle / FACE_ANGLE * 0.5f + 0.5f, 0.0f, 1.0f),
                   std::clamp((FACE_HIGH - at.y) / (FACE_HIGH - FACE_LOW), 0.0f, 1.0f), 0, FACE_ROWS);
  // The seam runs down the back; each side knows which end of the picture is its own.
  const float around = std::abs(angle) * (area == left_area ? 1.0f : -1.0f);
  // A point at the very back has an angle of pi: as left_area it lands at u = 1, as right_area at
  // u = 0. Areas other than left_area count as right here, so name_sides must have run.
  return in_rows(around / 6.2831853f + 0.5f,
                 std::clamp((HEAD_HIGH - at.y) / (HEAD_HIGH - HEAD_LOW), 0.0f, 1.0f), FACE_ROWS,
                 SIZE - FACE_ROWS);
}

// Stays inside the ramps, which begin at column 416: 0.84 is column 430 and 0.99 is column 507.
// Row 0.12 falls in the upper half, the hair's, and 0.88 in the lower, the cap's.
glm::vec2 hair_uv(float open, int area) {
  return {std::lerp(0.84f, 0.99f, std::clamp(open, 0.0f, 1.0f)), area == cap_area ? 0.88f : 0.12f};
}

Image head_picture(const Face& face, const Field& head, const Field& all) {
  // The recolouring takes the middle of this picture for the skin's colour.
  Image image(SIZE, SIZE, glm::vec4(hex(face.skin), 1));
  // Columns 224 to 415 are written by neither the bakes nor the ramps, so the middle at 256 keeps
  // the plain skin colour.
  image.quality = 90;
  bake(image, face, head, all, 0, static_cast<int>(FACE_ROWS), FACE_ANGLE, FACE_LOW, FACE_HIGH);
  bake(image, face, head, all, static_cast<int>(FACE_ROWS), SIZE - static_cast<int>(FACE_ROWS), 3.14159265f,
       HEAD_LOW, HEAD_HIGH);
  // Ramps of the hair's and the cap's colour, dark to light.
  for (int y = 0; y < SIZE; ++y)
    for (int x = 416; x < SIZE; ++x) {
      const float light = light_of(static_cast<float>(x - 416) / 96);
      image.set(x, y, glm::vec4(to_stored(to_linear(hex(y < SIZE / 2 ? face.hair : face.cap)) * light), 1));
    }
  return image;
}

}  // namespace zrv::assets
