/*
 * Builds a fire engine out of simple solids. Engine collects them in four meshes, one for each
 * finish, while add_cab, add_body and add_signs fill it; fire_engine then makes them surfaces of
 * one root node. Axles and beacons become child nodes, so they can move or change by themselves.
 * The lettering is one picture, and the quads that show it find their part through pixel
 * rectangles. The nose points to negative z.
 */
#include <array>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/shapes.h"
#include "assets/paint/canvas.h"
#include "assets/props/part.h"
#include "assets/props/props.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t RED = 0xa8121f, WHITE = 0xe9e3d2, YELLOW = 0xe8cf40, DARK = 0x181d23,
                        CHROME = 0xb8c2c9, GLASS = 0x263e4b;
constexpr float QUARTER = 1.5707963f;
constexpr float FRONT_AXLE = -1.53f, REAR_AXLE = 1.28f, WHEEL = 0.4f;

// Sorts pieces by finish. Colour goes into the vertices, so pieces of many colours share a
// material. These helpers shift a piece without turning it; turned pieces are appended to a mesh
// directly.
struct Engine {
  Mesh gloss, matte, lamps, signs;

  void shiny(const Mesh& mesh, std::uint32_t colour, glm::vec3 where = {0, 0, 0}) {
    append(gloss, part(mesh, colour, at(where)));
  }
  void dull(const Mesh& mesh, std::uint32_t colour, glm::vec3 where = {0, 0, 0}) {
    append(matte, part(mesh, colour, at(where)));
  }
  void lamp(glm::vec3 size, std::uint32_t colour, glm::vec3 where) {
    append(lamps, part(bevelled_box(size, 0.012f), colour, at(where)));
  }
};

// A body part as it is seen from the side, with a round hollow over the wheel; `ahead` points to the nose.
Mesh shell(std::span<const glm::vec2> above, float back, float front, float low, float axle, float width) {
  constexpr float ARCH = 0.47f;
  std::vector<glm::vec2> outline{{back, low}};
  // The angle at which the hollow meets the lower edge: for the cab, (0.6 - 0.4) / 0.47 gives
  // about 25 degrees. `low` may lie at most ARCH away from the wheel's centre, or asin has no
  // result.
  const float from = std::asin((low - WHEEL) / ARCH);
  for (int i = 0; i <= 12; i++) {
    // Runs from the back end of the hollow over its top to the front end, so the outline keeps one
    // direction. The centre is -axle because the outline measures forwards while z grows towards
    // the tail. In the cab the hollow reaches from about 1.10 to 1.96.
    const float a = 3.14159265f - from - (3.14159265f - 2 * from) * float(i) / 12;
    outline.emplace_back(-axle + ARCH * std::cos(a), WHEEL + ARCH * std::sin(a));
  }
  outline.emplace_back(front, low);
  // `above` has to lead from the nose over the roof to the back, where the outline closes down to
  // its first point.
  outline.insert(outline.end(), above.begin(), above.end());
  return placed(extruded(outline, width, 0.04f), glm::rotate(glm::mat4(1), QUARTER, glm::vec3(0, 1, 0)));
}

void add_cab(Engine& e) {
  constexpr glm::vec2 ABOVE[] = {{2.34f, 1.36f}, {2.25f, 2.14f}, {2.14f, 2.24f}, {0.83f, 2.24f}};
  e.shiny(shell(ABOVE, 0.83f, 2.32f, 0.6f, FRONT_AXLE, 1.92f), RED);
  e.shiny(bevelled_box({1.96f, 0.1f, 1.5f}, 0.04f), WHITE, {0, 2.27f, -1.52f});
  // The panes lie a little proud of the sheet metal, the windscreen leans with it.
  const glm::mat4 lean = at({0, 1.79f, -2.305f}) * glm::rotate(glm::mat4(1), 0.115f, glm::vec3(1, 0, 0));
  // Pane and middle bar share one matrix, so the bar stays in the plane of the glass. The lean of
  // 0.115 matches the front edge in ABOVE, which goes back 0.09 over a rise of 0.78.
  append(e.gloss, part(bevelled_box({1.68f, 0.62f, 0.03f}, 0.012f), GLASS, lean));
  append(e.matte, part(box({0.04f, 0.62f, 0.04f}), DARK, lean));
  for (const float x : {-1.0f, 1.0f}) {
    e.shiny(bevelled_box({0.03f, 0.56f, 0.5f}, 0.01f), GLASS, {x * 0.955f, 1.8f, -1.85f});
    e.shiny(bevelled_box({0.03f, 0.56f, 0.46f}, 0.01f), GLASS, {x * 0.955f, 1.8f, -1.28f});
    e.dull(box({0.01f, 1.4f, 0.015f}), DARK, {x * 0.96f, 1.5f, -1.565f});
    e.shiny(bevelled_box({0.03f, 0.05f, 0.18f}, 0.01f), CHROME, {x * 0.975f, 1.45f, -1.1f});
    e.dull(bevelled_box({0.13f, 0.32f, 0.09f}, 0.03f), DARK, {x * 1.06f, 1.84f, -2.12f});
    e.dull(box({0.14f, 0.03f, 0.03f}), DARK, {x * 0.98f, 1.98f, -2.12f});
    e.lamp({0.3f, 0.19f, 0.05f}, 0xfff4da, {x * 0.7f, 1.0f, -2.345f});
    e.lamp({0.16f, 0.08f, 0.05f}, 0xffa21f, {x * 0.7f, 0.84f, -2.34f});
  }
  e.dull(bevelled_box({0.94f, 0.44f, 0.05f}, 0.02f), DARK, {0, 0.97f, -2.335f});
  for (int k = 0; k < 6; k++)
    e.shiny(box({0.88f, 0.028f, 0.03f}), CHROME, {0, 0.81f + 0.064f * float(k), -2.365f});
  e.shiny(bevelled_box({1.94f, 0.2f, 0.24f}, 0.05f), CHROME, {0, 0.5f, -2.36f});
}

void add_lockers(Engine& e, float side) {
  // Both arrays are read with the same index. The wide gap before the last place leaves room
  // around the rear axle at z = 1.28.
  constexpr float PLACES[] = {-0.28f, 0.55f, 1.92f};
  constexpr float WIDTHS[] = {0.74f, 0.74f, 0.5f};
  for (int i = 0; i < 3; i++) {
    // This plate is what shows between the slats: 0.075 high at steps of 0.09, they leave 0.015
    // open.
    e.dull(box({0.02f, 0.86f, WIDTHS[i] + 0.05f}), DARK, {side * 0.965f, 1.2f, PLACES[i]});
    // Roller shutters: slats with dark gaps between them.
    for (int slat = 0; slat < 9; slat++)
      e.shiny(box({0.03f, 0.075f, WIDTHS[i]}), CHROME,
              {side * 0.972f, 0.83f + 0.09f * float(slat), PLACES[i]});
    e.dull(bevelled_box({0.05f, 0.035f, 0.2f}, 0.01f), DARK, {side * 0.995f, 0.81f, PLACES[i]});
  }
}

void add_body(Engine& e) {
  constexpr glm::vec2 ABOVE[] = {{0.75f, 1.92f}, {-2.26f, 1.92f}};
  e.dull(box({1.6f, 0.26f, 4.6f}), DARK, {0, 0.48f, 0});
  e.shiny(shell(ABOVE, -2.26f, 0.75f, 0.62f, REAR_AXLE, 1.92f), RED);
  e.shiny(bevelled_box({1.96f, 0.12f, 3.06f}, 0.03f), WHITE, {0, 1.96f, 0.755f});
  for (const float x : {-1.0f, 1.0f}) {
    add_lockers(e, x);
    e.shiny(box({0.02f, 0.05f, 4.5f}), YELLOW, {x * 0.972f, 0.7f, 0.02f});
    e.lamp({0.16f, 0.26f, 0.04f}, 0xd01010, {x * 0.78f, 0.86f, 2.265f});
    // The ladder.
    e.shiny(box({0.05f, 0.09f, 2.8f}), CHROME, {x * 0.3f - 0.35f, 2.12f, 0.75f});
  }
  // The rungs lie between rails at x = -0.65 and -0.05 and run from z = -0.56 to 2.08, just short
  // of the rails' ends.
  for (int k = 0; k < 12; k++)
    e.shiny(box({0.56f, 0.035f, 0.035f}), CHROME, {-0.35f, 2.12f, -0.56f + 0.24f * float(k)});
  // A rolled up hose beside it.
  append(e.matte, part(cylinder(0.26f, 0.4f, 16), 0xb89a3c,
                       at({0.6f, 2.24f, 0.1f}) * glm::rotate(glm::mat4(1), QUARTER, glm::vec3(0, 0, 1))));
  e.dull(bevelled_box({0.62f, 0.2f, 1.1f}, 0.04f), DARK, {0.5f, 2.1f, 1.4f});
  e.shiny(bevelled_box({1.94f, 0.14f, 0.24f}, 0.04f), CHROME, {0, 0.5f, 2.34f});
  e.dull(bevelled_box({1.36f, 0.08f, 0.3f}, 0.02f), DARK, {0, 2.36f, -1.52f});
}

// --- Lettering: one picture for all sides.
constexpr float PICTURE = 1024;
struct Sign {
  glm::vec2 from, to;  // pixels
};
// signs() paints with these numbers written out again, so a changed rectangle has to be changed
// there too. Ten pixels keep the areas apart.
constexpr Sign SIDE{{0, 0}, {1024, 150}}, NUMBER{{0, 160}, {200, 360}}, REAR{{210, 160}, {1024, 700}};

Image signs() {
  constexpr int SIZE = int(PICTURE);
  const glm::vec4 white{hex(0xfff3d2), 1}, red{hex(RED), 1}, yellow{hex(YELLOW), 1};
  Image image(SIZE, SIZE, red);
  image.quality = 88;
  fill(image, panel({0, 0}, {1024, 10}), yellow);
  fill(image, panel({0, 140}, {1024, 150}), yellow);
  const Lettering letters;
  letters.write(image, "FIRE", {330, 75}, 84, white);
  letters.write(image, "RESCUE", {640, 75}, 84, white);
  fill(image, disc({453, 75}, 14), white);
  letters.write(image, "07", {100, 260}, 120, white);
  // Chevrons that tell others to stay behind.
  for (const float side : {-1.0f, 1.0f}) {
    // 617 is the middle of the rear area, (210 + 1024) / 2. Cutting the bands to their half
    // matters because the innermost starts 270 pixels across the middle.
    const Area half = side < 0 ? panel({210, 160}, {617, 700}) : panel({617, 160}, {1024, 700});
    for (int i = 0; i < 7; i++) {
      // `out` counts away from the middle on either side. Bands 55 wide repeat every 110, so red
      // and yellow come out equally broad, and a band moves 270 outwards on its way up.
      const auto at = [&](float out, float y) { return glm::vec2(617 + side * (110 * float(i) + out), y); };
      fill(image, both(half, polygon({at(-270, 700), at(-215, 700), at(55, 160), at(0, 160)})), yellow);
    }
  }
  // Painted after the chevrons and before the words, or the stripes would run through them.
  fill(image, panel({310, 370}, {924, 490}, 12), {hex(DARK), 1});
  letters.write(image, "KEEP BACK", {617, 430}, 70, white);
  return image;
}

void put_sign(Engine& e, const Sign& sign, glm::vec2 size, const glm::mat4& place) {
  Mesh mesh;
  for (const glm::vec2 corner : {glm::vec2(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
    Vertex v;
    v.at = {(corner.x - 0.5f) * size.x, (corner.y - 0.5f) * size.y, 0};
    v.normal = {0, 0, 1};
    // Picture rows count downwards while y counts upwards, hence 1 - corner.y: the lower left
    // corner of SIDE gets (0, 150) / 1024.
    v.uv = glm::mix(sign.from, sign.to, glm::vec2(corner.x, 1 - corner.y)) / PICTURE;
    mesh.vertices.push_back(v);
  }
  mesh.triangles = {0, 1, 2, 0, 2, 3};
  append(e.signs, placed(mesh, place));
}

void add_signs(Engine& e) {
  for (const float x : {-1.0f, 1.0f}) {
    // The yaw turns the quad from +z to face outwards on its own side. At 0.966 it sits just
    // beyond half the shell's width of 1.92, so the two surfaces do not coincide.
    put_sign(e, SIDE, {1.8f, 0.22f}, at({x * 0.966f, 1.77f, 0.75f}, x * QUARTER));
    put_sign(e, NUMBER, {0.34f, 0.34f}, at({x * 0.966f, 1.17f, -1.05f}, x * QUARTER));
  }
  put_sign(e, REAR, {1.5f, 0.95f}, at({0, 1.36f, 2.266f}));
}

// Pieces are placed on a wheel that lies flat with its outer side up; `up` then stands it upright
// with that side outwards. The origin stays on the axle line, and the node adds the height.
Mesh axle() {
  Mesh out;
  for (const float side : {-1.0f, 1.0f}) {
    const glm::mat4 up = glm::translate(glm::mat4(1), {side * 0.74f, 0, 0}) *
                         glm::rotate(glm::mat4(1), -side * QUARTER, glm::vec3(0, 0, 1));
    constexpr glm::vec2 TYRE[] = {{0, 0},         {0.36f, 0},     {WHEEL, 0.04f}, {WHEEL, 0.2f},
                                  {0.37f, 0.24f}, {0.27f, 0.24f}, {0.25f, 0.2f},  {0, 0.2f}};
    append(out, part(lathe(TYRE, 22), 0x16181b, up));
    append(out, part(cone(0.22f, 0.1f, 0.06f, 12), 0x9a1420, up * at({0, 0.19f, 0})));
    for (int i = 0; i < 6; i++) {
      const float a = 1.0472f * float(i);
      append(out, part(cylinder(0.025f, 0.035f, 6), CHROME,
                       up * at({0.19f * std::cos(a), 0.2f, 0.19f * std::sin(a)})));
    }
  }
  return out;
}

}  // namespace

Model fire_engine() {
  Engine e;
  add_cab(e);
  add_body(e);
  add_signs(e);
  Model model;
  // The returned indices are how surfaces name their material and child nodes their parent, so
  // those have to be added first.
  const int gloss = model.add(Material{.name = "gloss", .metallic = 0.3f, .roughness = 0.3f});
  const int matte = model.add(Material{.name = "matte", .roughness = 0.75f});
  const int lamps = model.add(Material{.name = "lamps", .unlit = true});
  const int lettering = model.add(Material{.name = "signs", .roughness = 0.4f, .albedo = model.add(signs())});
  const int root = model.add(
      Node{.name = "FireEngine",
           .surfaces = {{e.gloss, gloss}, {e.matte, matte}, {e.lamps, lamps}, {e.signs, lettering}}});
  model.add(
      Node{.name = "FrontAxle", .parent = root, .at = {0, WHEEL, FRONT_AXLE}, .surfaces = {{axle(), matte}}});
  model.add(
      Node{.name = "RearAxle", .parent = root, .at = {0, WHEEL, REAR_AXLE}, .surfaces = {{axle(), matte}}});
  // No tint is put on this mesh, because the colour comes from the material. Both beacons can
  // therefore share one shape, yet each has a material and a node of its own.
  const Mesh beacon = shaded(bevelled_box({0.6f, 0.15f, 0.26f}, 0.04f), 0.6f);
  const auto add_beacon = [&](const char* name, std::uint32_t colour, float x) {
    const int lit = model.add(
        Material{.name = name, .colour = tint(colour), .roughness = 0.2f, .glow = to_linear(hex(colour))});
    model.add(Node{.name = name, .parent = root, .at = {x, 2.47f, -1.52f}, .surfaces = {{beacon, lit}}});
  };
  add_beacon("BeaconRed", 0xec2636, -0.34f);
  add_beacon("BeaconWhite", 0xe8f6ff, 0.34f);
  return model;
}

}  // namespace zrv::assets
