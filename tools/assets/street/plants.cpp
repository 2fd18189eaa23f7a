/*
 * Paints four pictures of greenery into one sheet, and builds the hedges, shrubs, turf and tufts
 * that wear them. The two halves meet in the pixel rectangles below: the painters fill them, and
 * the meshes turn them into texture coordinates through part_of(), so a picture can't be moved on
 * one side alone. Scatter comes from hashes of an index and, for hedges and tufts, the caller's
 * number, with no state kept between calls. Brightness is written into the vertex colours.
 */
#include "assets/street/plants.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/noise.h"
#include "assets/paint/canvas.h"
#include "assets/street/murals.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

using glm::vec2;
using glm::vec3;

// Where each lies in the sheet, in pixels. Turf goes on beyond its edges, so that none shows from afar.
constexpr int MARGIN = 8, TURF_SIDE = 256 - 2 * MARGIN;
// LEAVES keeps 4 pixels inside its painted area of 512 by 256, so that smoothing at its edge finds
// more leaves and not the neighbouring picture.
constexpr glm::vec4 GRASS{MARGIN, MARGIN, TURF_SIDE, TURF_SIDE}, LEAVES{260, 4, 504, 248},
    TWIG{768, 0, 128, 128}, TUFT{768, 128, 256, 128};

vec3 shade_of(std::uint32_t dark, std::uint32_t light, float t) {
  return glm::mix(hex(dark), hex(light), t);
}

// One half of it catches the light.
void paint_leaf(Image& image, vec2 foot, float turn, float length, vec3 colour) {
  // Two four-cornered halves share the midrib. A leaf 20 long is 4.6 wide on each side at its
  // broadest, 0.3 of the way up.
  const vec2 along{std::cos(turn), std::sin(turn)}, across{-along.y, along.x};
  for (const float side : {-1.0f, 1.0f})
    fill(image,
         polygon({foot, foot + length * (0.3f * along + side * 0.23f * across),
                  foot + length * (0.65f * along + side * 0.2f * across), foot + length * along}),
         {colour * (side < 0 ? 1.0f : 0.78f), 1});
}

// What was mown last week, from above.
void paint_turf(Image& sheet) {
  constexpr int BLADES = 5200;
  Image turf(TURF_SIDE, TURF_SIDE, {hex(0x1e3014), 1});
  for (int i = 0; i < BLADES; i++) {
    const float t = float(i) / BLADES, turn = 6.2831853f * hash01(i, 1, 501),
                length = 5 + 8 * hash01(i, 2, 501);
    const vec2 at{hash01(i, 3, 501) * TURF_SIDE, hash01(i, 4, 501) * TURF_SIDE},
        way = length * vec2(std::cos(turn), std::sin(turn));
    const bool dry = hash01(i, 5, 501) > 0.93f;
    // Blades are painted in order of t, so the later and mostly lighter ones cover the dark ones
    // and give depth.
    const vec3 colour = shade_of(0x2a441c, dry ? 0xb0a45c : 0x86a84a, t * (0.6f + 0.4f * hash01(i, 6, 501)));
    // A blade that starts at 236 and runs 10 to the right leaves at 240; its copy 240 to the left
    // starts at -4 and fills in the rest.
    for (const float x : {-1.0f, 0.0f, 1.0f})  // what leaves on one side comes in on the other
      for (const float y : {-1.0f, 0.0f, 1.0f})
        fill(turf, line({at + vec2(x, y) * float(TURF_SIDE), at + vec2(x, y) * float(TURF_SIDE) + way}, 1.7f),
             {colour, 1});
  }
  // Adding TURF_SIDE keeps the coordinates from going below 0: column 0 reads 232 and column 8
  // reads 240, which is the tile's first column again.
  for (int y = 0; y < 256; y++)
    for (int x = 0; x < 256; x++) sheet.set(x, y, turf.get(x - MARGIN + TURF_SIDE, y - MARGIN + TURF_SIDE));
}

// The deeper a leaf lies the darker it is.
void paint_leaves(Image& sheet) {
  constexpr int COUNT = 1500;
  // A picture of its own cuts off leaves that hang over the edge; drawn straight into the sheet
  // they would spill into the turf and the twig. They are strewn from 14 pixels outside, so that
  // the borders are covered too.
  Image leaves(512, 256, {hex(0x0c1a0e), 1});
  for (int i = 0; i < COUNT; i++) {
    const float t = float(i) / COUNT;
    const vec2 at{hash01(i, 1, 511) * 540 - 14, hash01(i, 2, 511) * 284 - 14};
    paint_leaf(leaves, at, 6.2831853f * hash01(i, 3, 511), 19 + 11 * hash01(i, 4, 511),
               shade_of(0x142c16, 0x7fa84c, t * t * (0.55f + 0.45f * hash01(i, 5, 511))));
  }
  for (int y = 0; y < 256; y++)
    for (int x = 0; x < 512; x++) sheet.set(256 + x, y, leaves.get(x, y));
}

// Young leaves, loose enough for the night to show between them.
void paint_twig(Image& sheet) {
  const vec2 foot{TWIG.x + 64, TWIG.y + 122};
  fill(sheet, line({foot, foot - vec2(4, 70)}, 3), ink(0x3a4a22));
  for (int i = 0; i < 9; i++) {
    // Leaves alternate left and right. The lowest stands 1.5 radians off upright, nearly level,
    // the topmost only 0.2; y grows downwards here, so -1.5707963 is up.
    const float up = float(i) / 8, side = i % 2 ? 1.0f : -1.0f;
    paint_leaf(sheet, foot - vec2(4 * up, 10 + 62 * up),
               -1.5707963f + side * (1.5f - 1.3f * up) + 0.5f * (hash01(i, 1, 521) - 0.5f),
               40 + 12 * hash01(i, 2, 521), shade_of(0x23441e, 0x7fa84c, 0.2f + 0.7f * hash01(i, 3, 521)));
  }
}

void paint_tuft(Image& sheet) {
  for (int i = 0; i < 64; i++) {
    // The sine makes blades tallest in the middle, 116 of the 128 pixels at most, and low towards
    // both sides.
    const float t = float(i) / 63, x = TUFT.x + 20 + 216 * hash01(i, 1, 531),
                lean = 44 * (hash01(i, 2, 531) - 0.5f),
                high = (50 + 66 * hash01(i, 3, 531)) * (0.45f + 0.55f * std::sin(3.14f * (x - TUFT.x) / 256));
    const vec2 foot{x, TUFT.y + 128};
    fill(sheet,
         polygon({foot - vec2(3.2f, 0), foot + vec2(3.2f, 0), foot + vec2(0.3f * lean + 2, -0.6f * high),
                  foot + vec2(lean, -high), foot + vec2(0.3f * lean - 2, -0.6f * high)}),
         {shade_of(0x34521f, 0x93b052, t * (0.6f + 0.4f * hash01(i, 4, 531))), 1});
  }
}

glm::vec4 part_of(glm::vec4 pixels) {
  // The sheet is itself a part of a larger texture. Were it 1024 wide and laid from 0.5 to 1,
  // pixel 768 would come to 0.5 + 768 * 0.5 / 1024 = 0.875.
  const glm::vec4 all = plants_part();
  const vec2 scale = vec2(all.z, all.w) / vec2(PLANTS);
  return {vec2(all) + vec2(pixels) * scale, vec2(pixels.z, pixels.w) * scale};
}

// A picture that stands on `foot`, `up` high, is seen from both sides and lit as what it grows on.
void add_card(Mesh& mesh, glm::vec4 pixels, vec3 foot, vec3 aside, vec3 up, vec3 normal, float light) {
  // Taken before the corners are added, so that the indices count from this card's own first
  // corner. `aside` is half the width, but `up` the full height.
  const auto first = std::uint32_t(mesh.vertices.size());
  const glm::vec4 part = part_of(pixels);
  for (const vec2 at : {vec2(0, 0), {1, 0}, {1, 1}, {0, 1}})
    mesh.vertices.push_back({.at = foot + (at.x * 2 - 1) * aside + at.y * up,
                             .normal = normal,
                             .uv = vec2(part) + vec2(at.x, 1 - at.y) * vec2(part.z, part.w),
                             .colour = {vec3(light), 1}});
  // The last six indices are the first two triangles wound the other way. They share corners and
  // so the normal, which lights both faces alike.
  for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u, 0u, 2u, 1u, 0u, 3u, 2u})
    mesh.triangles.push_back(first + i);
}

}  // namespace

Image plant_sheet() {
  // What is cut out has green around it, for edges are mixed with that.
  Image sheet(PLANTS.x, PLANTS.y, {hex(0x4a6a30), 0});
  paint_turf(sheet);
  paint_leaves(sheet);
  paint_twig(sheet);
  paint_tuft(sheet);
  return sheet;
}

Mesh hedge(vec3 size, int number) {
  // The leaves' picture lies on it twice each way, there and back, so that it has no seam.
  constexpr int ALONG = 8, ROUND = 4;
  // With half = 4 the steps 0 to 8 give 1, 0.75, 0.5, 0.25, 0 and back up to 1.
  const auto there_and_back = [](int at, int half) {
    return std::abs(float(at % (2 * half)) / float(half) - 1);
  };
  const auto seed = std::uint32_t(number);
  // From end to end, and from the front over the top to the back, 0 to 1.
  const auto surface = [&](float along, float round) {
    const float turn = 3.14159265f * round, end = 2 * along - 1;
    const float lump = 0.82f + 0.36f * value_noise(along * 7, round * 3, 64, 541 + seed);
    // This falls to 0 at both ends, where the cross-section shrinks to a point on the ground and
    // closes the hedge without caps.
    const float thick = lump * std::sqrt(std::max(1 - std::pow(std::abs(end), 6.0f), 0.0f));
    // The sine of the rounded pi is a hair below 0, and pow() of that would be NaN, hence the
    // max().
    return vec3(size.x / 2 * std::clamp(end * 1.22f, -1.0f, 1.0f),
                size.y * thick * std::pow(std::max(std::sin(turn), 0.0f), 0.7f),
                size.z / 2 * thick * std::cos(turn));
  };
  const glm::vec4 leaves = part_of(LEAVES);
  Mesh mesh;
  for (int x = 0; x <= ALONG; x++)
    for (int r = 0; r <= ROUND; r++) {
      const float along = float(x) / ALONG;
      const vec3 at = surface(along, float(r) / ROUND);
      mesh.vertices.push_back(
          {.at = at,
           .normal =
               glm::normalize(vec3(std::pow(2 * along - 1, 5.0f), 0.1f + at.y / size.y, 2 * at.z / size.z)),
           .uv = vec2(leaves) +
                 vec2(there_and_back(x, ALONG / 2), there_and_back(r, ROUND / 2)) * vec2(leaves.z, leaves.w),
           .colour = {vec3(0.35f + 0.65f * at.y / size.y), 1}});
    }
  for (std::uint32_t x = 0; x < ALONG; x++)
    for (std::uint32_t r = 0; r < ROUND; r++) {
      // Each step along has ROUND + 1 = 5 vertices: x = 1, r = 2 gives a = 7 and b = 12, so the
      // triangles are 7, 12, 13 and 7, 13, 8.
      const std::uint32_t a = x * (ROUND + 1) + r, b = a + ROUND + 1;
      mesh.triangles.insert(mesh.triangles.end(), {a, b, b + 1, a, b + 1, a + 1});
    }
  constexpr int TWIGS = 11;
  for (int i = 0; i < TWIGS; i++)
    for (const float side : {-1.0f, 1.0f}) {
      // Doubling the number gives front and back their own chances, and no two hedges share them:
      // 3 uses 6 and 7, 4 uses 8 and 9.
      const auto chance = [&](std::uint32_t what) { return hash01(i, number * 2 + (side > 0), 551 + what); };
      // Each twig keeps to the middle 0.6 of its own slot, so they look strewn but don't bunch up.
      const float along = (float(i) + 0.2f + 0.6f * chance(0)) / TWIGS, round = 0.2f + 0.26f * chance(1);
      const vec3 foot = surface(along, side > 0 ? round : 1 - round);
      const vec3 out = glm::normalize(vec3(0, foot.y / size.y, 2 * foot.z / size.z)),
                 up = 0.21f * glm::normalize(out + vec3(0.8f * (chance(2) - 0.5f), 0.7f, 0)),
                 aside = 0.1f * glm::normalize(glm::cross(up, {0, 0, side}));
      // Two fifths of the twig are sunk into the hedge, to hide where it begins.
      add_card(mesh, TWIG, foot - 0.4f * up, aside, up, out, 0.5f + 0.4f * chance(3));
    }
  return mesh;
}

Mesh shrub(float high) {
  constexpr int TWIGS = 9;
  Mesh mesh;
  for (int i = 0; i < TWIGS; i++) {
    // 2.4 radians is close to the golden angle, so no twig stands right above another. Higher ones
    // lean out less, and the topmost ends at about 0.91 of `high`.
    const float turn = 2.4f * float(i), up = float(i) / TWIGS;
    const vec3 out{std::sin(turn), 0, std::cos(turn)},
        way = 0.38f * high * glm::normalize((1 - 0.7f * up) * out + vec3(0, 1, 0));
    add_card(mesh, TWIG, {0, 0.62f * high * up, 0}, 0.15f * high * glm::cross(out, {0, 1, 0}), way, out,
             0.5f + 0.4f * up);
  }
  return mesh;
}

Mesh turf(glm::vec4 colour) {
  // The picture faces +z; this turns it to face up.
  const glm::mat4 lying = glm::rotate(glm::mat4(1), -1.5707963f, vec3(1, 0, 0));
  return coloured(placed(decal(vec2(TURF), part_of(GRASS)), lying), colour);
}

Mesh tuft(float wide, int number) {
  Mesh mesh;
  // Half as high as wide, like the 256 by 128 picture. The normal points up so that the tuft is
  // lit like the ground around it.
  add_card(mesh, TUFT, {0, 0, 0}, {wide / 2, 0, 0},
           {0, wide / 2, 0.1f * wide * (hash01(number, 1, 561) - 0.5f)}, {0, 1, 0},
           0.42f + 0.16f * hash01(number, 2, 561));
  return mesh;
}

}  // namespace zrv::assets
