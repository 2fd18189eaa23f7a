/*
 * Builds a car as a mesh and, separately, the picture that colours it. Both go through the same
 * mappings, side_of, top_of and plain, which turn a place on the car or a colour name into picture
 * coordinates, so a line drawn with them lands at that place on the mesh. call_in_car joins hulls
 * and small parts of one colour into a body and adds two axles as nodes of their own. The nose
 * points to negative z.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/shapes.h"
#include "assets/paint/canvas.h"
#include "assets/props/props.h"

namespace zrv::assets {
namespace {

constexpr float LENGTH = 4.8f;

// The paint picture: the car seen from the side below, from above over it, and a column of plain colours.
constexpr float PICTURE = 512, PLAIN = 0.86f;
// The order is that of COLOURS and of the rows in the picture. The 8 in plain and in car_paint
// counts these names, so a new colour has to change them together.
enum Colour { tyre, rim, glass, headlight, taillight, seat, chrome, shadow };
constexpr std::uint32_t COLOURS[] = {0x1d1f23, 0xc9d0d8, 0x10161c, 0xfff6dc,
                                     0xff2418, 0x2a1c16, 0xdfe5ea, 0x050607};

// Aims at the middle of a colour's patch, away from its neighbours. For headlight, number 3, v is
// 0.4375: row 224 in a patch from 192 to 256.
glm::vec2 plain(Colour colour) {
  return {(1 + PLAIN) / 2, (float(colour) + 0.5f) / 8};
}
// x is dropped, so both flanks show the same drawing. The ground lies at the bottom edge, v = 1,
// and the roof top at y = 1.40 comes to about 0.50.
glm::vec2 side_of(glm::vec3 at) {
  return {(at.z / LENGTH + 0.5f) * PLAIN, 1 - at.y * 0.36f};
}
// The body's greatest half width, 0.95, covers v from about 0.03 to 0.45, clear of the side view
// below.
glm::vec2 top_of(glm::vec3 at) {
  return {(at.z / LENGTH + 0.5f) * PLAIN, 0.24f + at.x * 0.22f};
}

// The view is picked vertex by vertex from the normal, so shading has to come first. Undersides
// pass the test too and share the view from above.
Mesh painted(Mesh mesh) {
  mesh = shaded(mesh, 0.7f);
  for (Vertex& v : mesh.vertices) v.uv = std::abs(v.normal.y) > 0.72f ? top_of(v.at) : side_of(v.at);
  return mesh;
}

Mesh part(const Mesh& mesh, Colour colour, glm::vec3 at = {0, 0, 0}) {
  return placed(with_uv(shaded(mesh, 0.6f), plain(colour)), glm::translate(glm::mat4(1), at));
}

struct Station {
  float z, half, low, high;
};

// One skin over rounded frames from bumper to bumper.
Mesh hull(std::span<const Station> stations, float square) {
  std::vector<std::vector<glm::vec3>> rings;
  // Rings share one count and one starting angle, so that point i of a ring faces point i of the
  // next when they are joined.
  constexpr int POINTS = 28;
  for (const Station& s : stations) {
    std::vector<glm::vec3> ring;
    for (int i = 0; i < POINTS; i++) {
      const float a = 6.2831853f * float(i) / POINTS, c = std::cos(a), n = std::sin(a);
      // A `square` of 2 gives an ellipse, and higher values come closer to a rectangle: with 5, a
      // point at 45 degrees moves from 0.71 to 0.87 of the half width. The sign is put back
      // afterwards because pow has no real result for a negative base and a fractional exponent.
      const auto corner = [square](float v) { return std::copysign(std::pow(std::abs(v), 2 / square), v); };
      ring.emplace_back(s.half * corner(c), (s.low + s.high) / 2 + (s.high - s.low) / 2 * corner(n), s.z);
    }
    rings.push_back(std::move(ring));
  }
  return loft(rings);
}

Mesh wheel(float side) {
  // The wheel lies on its side first, then stands up, hub outwards.
  const glm::mat4 up = glm::translate(glm::mat4(1), {side * 0.80f, 0, 0}) *
                       glm::rotate(glm::mat4(1), -side * 1.5707963f, glm::vec3(0, 0, 1));
  const glm::vec2 tyre_side[] = {glm::vec2(0, 0), {0.31f, 0},     {0.35f, 0.03f}, {0.35f, 0.17f},
                                 {0.32f, 0.20f},  {0.22f, 0.20f}, {0.21f, 0.17f}, {0, 0.17f}};
  Mesh out = with_uv(shaded(lathe(tyre_side, 20), 0.6f), plain(tyre));
  for (int i = 0; i < 5; i++)
    append(out, placed(with_uv(shaded(box({0.07f, 0.03f, 0.2f}), 0.6f), plain(rim)),
                       glm::rotate(glm::mat4(1), 1.2566f * float(i), glm::vec3(0, 1, 0)) *
                           glm::translate(glm::mat4(1), {0, 0.18f, 0.1f})));
  append(out, placed(with_uv(shaded(cylinder(0.05f, 0.04f, 10), 0.6f), plain(chrome)),
                     glm::translate(glm::mat4(1), {0, 0.165f, 0})));
  return placed(out, up);
}

constexpr float FRONT_AXLE = -1.50f, REAR_AXLE = 1.42f, WHEEL = 0.35f;

// The mesh is built around the axle line and the node lifts it by the wheel's radius, so the tyres
// touch y = 0 and turning the node about x rolls both wheels. Material 0 is the paint, which
// call_in_car has to add first.
Node axle(const char* name, float z) {
  Mesh both = wheel(-1);
  append(both, wheel(1));
  return {.name = name, .at = {0, WHEEL, z}, .surfaces = {{std::move(both), 0}}};
}

// The dark hollow above a wheel, flat on the flank.
Mesh wheel_arch() {
  std::vector<glm::vec2> outline;
  for (int i = 0; i <= 14; i++) {
    const float a = 3.14159265f * float(i) / 14;
    outline.emplace_back(0.41f * std::cos(a), 0.41f * std::sin(a));
  }
  outline.emplace_back(-0.41f, -0.12f);
  outline.emplace_back(0.41f, -0.12f);
  return placed(extruded(outline, 0.032f), glm::rotate(glm::mat4(1), 1.5707963f, glm::vec3(0, 1, 0)));
}

}  // namespace

Model call_in_car() {
  constexpr Station BODY[] = {
      {-2.40f, 0.66f, 0.40f, 0.62f}, {-2.36f, 0.80f, 0.33f, 0.70f}, {-2.15f, 0.88f, 0.27f, 0.76f},
      {-1.45f, 0.92f, 0.23f, 0.82f}, {-0.72f, 0.93f, 0.22f, 0.87f}, {0.30f, 0.92f, 0.22f, 0.88f},
      {1.05f, 0.95f, 0.22f, 0.92f},  {1.70f, 0.95f, 0.25f, 0.92f},  {2.25f, 0.88f, 0.32f, 0.86f},
      {2.37f, 0.80f, 0.38f, 0.80f},  {2.40f, 0.68f, 0.44f, 0.74f}};
  Mesh car = painted(hull(BODY, 5));
  // The riders sit in a dark hollow under an open roof.
  append(car, part(bevelled_box({1.46f, 0.06f, 1.62f}, 0.02f), shadow, {0, 0.885f, 0.22f}));
  for (const float x : {-0.38f, 0.38f}) {
    append(car, part(bevelled_box({0.52f, 0.50f, 0.14f}, 0.05f), seat, {x, 1.02f, 0.62f}));
    append(car, part(bevelled_box({0.26f, 0.16f, 0.10f}, 0.04f), seat, {x, 1.29f, 0.63f}));
  }
  constexpr Station ROOF[] = {{-0.16f, 0.60f, 1.325f, 1.35f},
                              {-0.10f, 0.64f, 1.32f, 1.385f},
                              {0.35f, 0.66f, 1.33f, 1.40f},
                              {0.78f, 0.64f, 1.31f, 1.38f},
                              {0.90f, 0.60f, 1.29f, 1.34f}};
  // The roof goes through top_of like the body, so the stripes on the bonnet run on over it.
  append(car, painted(hull(ROOF, 4)));
  for (const float side : {-1.0f, 1.0f}) {
    // Pillars before and behind the open windows.
    append(car, painted(pipe(std::array{glm::vec3(side * 0.74f, 0.86f, -0.74f),
                                        glm::vec3(side * 0.62f, 1.35f, -0.12f)},
                             0.035f, 6)));
    append(car, painted(pipe(
                    std::array{glm::vec3(side * 0.62f, 1.34f, 0.80f), glm::vec3(side * 0.72f, 0.90f, 1.52f)},
                    0.06f, 6)));
    append(car,
           part(pipe(std::array{glm::vec3(side * 0.92f, 0.80f, -0.72f), glm::vec3(side * 0.93f, 0.84f, 0.9f)},
                     0.014f, 5),
                chrome));
    append(car, part(bevelled_box({0.10f, 0.10f, 0.16f}, 0.03f), chrome, {side * 0.95f, 0.95f, -0.58f}));
    append(car, part(ball({0.11f, 0.11f, 0.05f}, 12, 6), headlight, {side * 0.60f, 0.58f, -2.37f}));
    append(car, part(bevelled_box({0.40f, 0.12f, 0.05f}, 0.015f), taillight, {side * 0.50f, 0.64f, 2.385f}));
    // A negative z means the front axle. BODY is 0.92 in half width there and 0.95 at the rear,
    // and the hollows move out with it.
    for (const float z : {FRONT_AXLE, REAR_AXLE})
      append(car, part(wheel_arch(), shadow, {side * (z < 0 ? 0.908f : 0.938f), 0.36f, z}));
  }
  append(car, part(bevelled_box({0.86f, 0.16f, 0.04f}, 0.01f), shadow, {0, 0.58f, -2.385f}));
  for (int i = 0; i < 3; i++)
    append(car, part(box({0.82f, 0.012f, 0.02f}), chrome, {0, 0.53f + 0.05f * float(i), -2.41f}));
  append(car, part(bevelled_box({1.64f, 0.10f, 0.12f}, 0.03f), chrome, {0, 0.40f, -2.38f}));
  append(car, part(bevelled_box({1.66f, 0.10f, 0.12f}, 0.03f), chrome, {0, 0.44f, 2.38f}));
  append(car, part(bevelled_box({0.44f, 0.06f, 0.56f}, 0.02f), shadow, {0, 0.855f, -1.35f}));  // air scoop

  // One material serves the whole car, since lamps, seats and chrome find their colours in patches
  // of the paint picture.
  Model model;
  model.add(Material{.name = "paint", .metallic = 0.55f, .roughness = 0.28f});
  model.add(Node{.name = "Car", .surfaces = {{std::move(car), 0}}});
  model.add(axle("FrontAxle", FRONT_AXLE));
  model.add(axle("RearAxle", REAR_AXLE));
  return model;
}

Image car_paint(std::uint32_t colour, std::uint32_t stripe) {
  constexpr int SIZE = int(PICTURE);
  Image image(SIZE, SIZE, {hex(colour), 1});
  const auto at = [](glm::vec2 uv) { return uv * PICTURE; };
  const glm::vec4 seam{hex(colour) * 0.35f, 1}, pale{hex(stripe), 1};
  // Two stripes over bonnet, roof and boot, one along the flank.
  for (const float x : {-0.20f, 0.20f})
    fill(image, panel(at(top_of({x - 0.11f, 0, -2.4f})), at(top_of({x + 0.11f, 0, 2.4f}))), pale);
  // The upper height comes first because v grows downwards, which makes this the top left corner.
  fill(image, panel(at(side_of({0, 0.40f, -2.0f})), at(side_of({0, 0.33f, 2.2f}))), pale);
  // Points are (z, height) on the car. The vector is a copy, so it can be turned into pixels in
  // place.
  const auto side_line = [&](std::vector<glm::vec2> points) {
    for (glm::vec2& p : points) p = at(side_of({0, p.y, p.x}));
    fill(image, line(std::move(points), 2), seam);
  };
  side_line({{-0.62f, 0.86f}, {-0.66f, 0.30f}, {0.66f, 0.30f}, {0.74f, 0.88f}});
  side_line({{-2.2f, 0.50f}, {-0.66f, 0.54f}});
  side_line({{0.70f, 0.56f}, {2.3f, 0.56f}});
  fill(image, panel(at(side_of({0, 0.66f, 0.40f})), at(side_of({0, 0.63f, 0.58f})), 3), {hex(0xdfe5ea), 1});
  // Here points are (z, x). The cross lines at z = -0.8 and 1.62 miss the roof, which spans -0.16
  // to 0.90 and shares this view.
  const auto top_line = [&](std::vector<glm::vec2> points) {
    for (glm::vec2& p : points) p = at(top_of({p.y, 0, p.x}));
    fill(image, line(std::move(points), 2), seam);
  };
  for (const float x : {-0.72f, 0.72f}) top_line({{-2.2f, x * 0.9f}, {-0.8f, x}});
  top_line({{-0.8f, -0.72f}, {-0.8f, 0.72f}});
  top_line({{1.62f, -0.66f}, {1.62f, 0.66f}});
  // Fills the column beside the car views with rows of 64 pixels, the layout that plain reads.
  for (int i = 0; i < 8; i++)
    fill(image, panel({PLAIN * PICTURE, float(i) / 8 * PICTURE}, {PICTURE, float(i + 1) / 8 * PICTURE}),
         {hex(COLOURS[i]), 1});
  return image;
}

}  // namespace zrv::assets
