/*
 * Holds the helpers that props use to place and colour their pieces, builds the barrel, the tree
 * and the street lamp, and writes the models and pictures to the output. Pieces are mostly shaded,
 * coloured and placed by part, then appended to one mesh per material, which becomes a surface of
 * a node. Materials are added before the node, because surfaces name them by index. make_props is
 * where the writing happens, vehicles included.
 */
#include "assets/props/props.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/groups.h"
#include "assets/lib/noise.h"
#include "assets/lib/shapes.h"
#include "assets/paint/canvas.h"
#include "assets/props/part.h"

namespace zrv::assets {

// Turns about the vertical axis first and moves second, so `yaw` does not affect `place`. A
// quarter turn makes +z point to +x.
glm::mat4 at(glm::vec3 place, float yaw) {
  return glm::rotate(glm::translate(glm::mat4(1), place), yaw, glm::vec3(0, 1, 0));
}

// Vertex colours are linear, whereas the pictures here are filled with hex values as they are.
glm::vec4 tint(std::uint32_t rgb) {
  return {to_linear(hex(rgb)), 1};
}

// Placing comes last, so a caller can shape a mesh around the origin and give its position as one
// matrix.
Mesh part(Mesh mesh, std::uint32_t colour, const glm::mat4& place, float crease) {
  return placed(coloured(shaded(mesh, crease), tint(colour)), place);
}

namespace {

// The warning label: nobody should need to read it to know better than to shoot here.
Image warning() {
  Image image(256, 256, {hex(0xf2c12e), 1});
  const glm::vec4 black{hex(0x15161a), 1};
  // Starts a step early because the bands lean 24 to the right: the one from x = -32 fills the
  // lower left corner up to x = 8. Bands of 16 at steps of 32 leave black and yellow equally wide.
  for (int i = -1; i < 9; i++) {
    const float x = float(i) * 32;
    for (const float y : {0.0f, 224.0f})
      fill(image, polygon({{x, y}, {x + 16, y}, {x + 40, y + 32}, {x + 24, y + 32}}), black);
  }
  fill(image,
       polygon({{128, 44},
                {170, 108},
                {176, 140},
                {158, 170},
                {98, 170},
                {80, 140},
                {90, 104},
                {104, 118},
                {112, 78}}),
       black);
  // Lies on top of the black shape, so it has to be drawn after it.
  fill(image, polygon({{128, 104}, {146, 136}, {140, 160}, {114, 160}, {108, 138}}), {hex(0xf2c12e), 1});
  Lettering().write(image, "VERY BOOM", {128, 198}, 30, black);
  return image;
}

}  // namespace

Model barrel() {
  Model model;
  const int steel = model.add(Material{.name = "steel", .metallic = 0.35f, .roughness = 0.45f});
  const int label = model.add(Material{.name = "label", .roughness = 0.55f, .albedo = model.add(warning())});
  constexpr float R = 0.35f;
  // A steel drum: rims at both ends, two hoops pressed out of the wall.
  const glm::vec2 profile[] = {
      glm::vec2(0, 0.02f),  {R - 0.02f, 0.02f},  {R - 0.02f, 0},      {R + 0.01f, 0},
      {R + 0.01f, 0.035f},  {R - 0.005f, 0.05f}, {R - 0.005f, 0.30f}, {R + 0.014f, 0.325f},
      {R + 0.014f, 0.345f}, {R - 0.005f, 0.37f}, {R - 0.005f, 0.63f}, {R + 0.014f, 0.655f},
      {R + 0.014f, 0.675f}, {R - 0.005f, 0.70f}, {R - 0.005f, 0.95f}, {R + 0.01f, 0.965f},
      {R + 0.01f, 1.0f},    {R - 0.02f, 1.0f},   {R - 0.02f, 0.975f}, {0, 0.975f}};
  Mesh drum = coloured(shaded(lathe(profile, 24), 0.5f), tint(0xb3261e));
  for (Vertex& v : drum.vertices) {
    // Rust has a hard edge: above 0.72 a vertex is mixed 60 percent towards brown, otherwise not
    // at all. The height factor then darkens the foot to 0.75 and leaves the top at 1.
    const float rust = value_noise(v.at.x * 9 + 20, v.at.y * 7 + v.at.z * 9 + 20, 64, 181);
    v.colour =
        glm::vec4(glm::mix(glm::vec3(v.colour), glm::vec3(tint(0x5a2a18)), rust > 0.72f ? 0.6f : 0.0f) *
                      (0.75f + 0.25f * v.at.y),
                  1);
    // Comes last, so that rims, lid and base lose both the red and the rust.
    if (v.at.y > 0.96f || v.at.y < 0.04f) v.colour = tint(0x2d2f33);
  }
  append(drum, part(cylinder(0.045f, 0.03f, 10), 0x8b9096, at({0.2f, 0.972f, 0.05f})));
  append(drum, part(cylinder(0.022f, 0.025f, 8), 0x8b9096, at({-0.19f, 0.972f, -0.08f})));
  // The label goes a quarter of the way round, on both sides.
  Mesh labels;
  // Each label spans 0.78 radians, about 45 degrees, centred on +z or -z. The strips follow the
  // curve: one flat piece would come within 0.32 of the axis and sink into the wall at 0.345,
  // while six stay at 0.350.
  for (const float start : {0.0f, 3.14159265f})
    for (int i = 0; i < 6; i++) {
      Mesh strip;
      for (const glm::vec2 corner : {glm::vec2(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
        Vertex v;
        const float u = (float(i) + corner.x) / 6, a = start + (u - 0.5f) * 0.78f;
        v.normal = {std::sin(a), 0, std::cos(a)};
        // The label ends at 0.385 and 0.615, between the bulges of the hoops.
        v.at = v.normal * (R + 0.001f) + glm::vec3(0, 0.385f + 0.23f * corner.y, 0);
        v.uv = {u, 1 - corner.y};
        strip.vertices.push_back(v);
      }
      strip.triangles = {0, 1, 2, 0, 2, 3};
      append(labels, strip);
    }
  model.add(Node{.name = "Barrel", .surfaces = {{drum, steel}, {labels, label}}});
  return model;
}

Model tree() {
  Model model;
  const int bark = model.add(Material{.name = "bark", .roughness = 0.95f}),
            leaves = model.add(Material{.name = "leaves", .roughness = 0.8f});
  Mesh trunk, crown;
  append(trunk, part(pipe(std::array{glm::vec3(0, 0, 0), glm::vec3(0.015f, 0.35f, 0.01f),
                                     glm::vec3(0.0f, 0.72f, 0.02f)},
                          0.032f, 7),
                     0x4a3a2c));
  constexpr struct {
    glm::vec3 at;
    float size;
  } CLOUDS[] = {{{0, 1.02f, 0}, 0.36f},          {{0.22f, 0.86f, 0.10f}, 0.26f},
                {{-0.23f, 0.90f, 0.04f}, 0.27f}, {{0.02f, 0.84f, -0.24f}, 0.26f},
                {{-0.05f, 1.27f, 0.05f}, 0.24f}, {{0.05f, 0.88f, 0.24f}, 0.22f}};
  // Shifts the noise seed, so that the clouds do not share the same lumps.
  int number = 0;
  for (const auto& cloud : CLOUDS) {
    append(trunk, part(pipe(std::array{glm::vec3(0, 0.6f, 0.015f), cloud.at}, 0.013f, 5), 0x4a3a2c));
    Mesh leaf = ball(glm::vec3(cloud.size, cloud.size * 0.8f, cloud.size), 9, 6);
    for (Vertex& v : leaf.vertices) {
      const glm::vec3 n = v.at / cloud.size;
      // Scales vertices in or out from the centre, which works because the ball still sits at the
      // origin.
      v.at *= 0.86f + 0.3f * value_noise(n.x * 2.5f + 9, n.y * 2.5f + n.z * 2.1f + 9, 64,
                                         191 + std::uint32_t(number));
    }
    // Shading has to follow the lumps for the normals to fit them. Once placed, v.at.y is the
    // height in the tree, which the light below needs: 0.25 up to y = 0.6, 0.61 at 1.0 and full
    // from about 1.43.
    leaf = part(leaf, 0x4f7a3c, at(cloud.at), 0.9f);
    // Light falls in from above.
    for (Vertex& v : leaf.vertices)
      v.colour = glm::vec4(glm::vec3(v.colour) * std::clamp(0.25f + 0.9f * (v.at.y - 0.6f), 0.25f, 1.0f), 1);
    append(crown, leaf);
    number++;
  }
  model.add(Node{.name = "Tree", .surfaces = {{trunk, bark}, {crown, leaves}}});
  return model;
}

Model street_lamp() {
  Model model;
  const int iron = model.add(Material{.name = "iron", .metallic = 0.5f, .roughness = 0.5f});
  // The base colour is black, so the bulb gets its colour from the glow.
  const int bulb =
      model.add(Material{.name = "bulb", .colour = {0, 0, 0, 1}, .glow = to_linear(hex(0xffc98a)) * 3.5f});
  Mesh post;
  const glm::vec2 foot[] = {glm::vec2(0, 0), {0.13f, 0},      {0.13f, 0.05f},  {0.09f, 0.12f},
                            {0.065f, 0.34f}, {0.045f, 0.40f}, {0.038f, 2.62f}, {0, 2.62f}};
  append(post, part(lathe(foot, 10), 0x23272c));
  // The arm starts at 2.55, inside the post that ends at 2.62, so no gap opens between them.
  append(post, part(pipe(std::array{glm::vec3(0, 2.55f, 0), glm::vec3(0, 2.86f, 0.08f),
                                    glm::vec3(0, 2.94f, 0.32f), glm::vec3(0, 2.90f, 0.52f)},
                         0.026f, 7),
                    0x23272c));
  append(post, part(cone(0.17f, 0.04f, 0.12f, 12), 0x23272c, at({0, 2.80f, 0.54f})));
  const Mesh light = shaded(ball({0.11f, 0.06f, 0.11f}, 10, 5), 0.9f);
  model.add(Node{.name = "Lamp", .surfaces = {{post, iron}, {placed(light, at({0, 2.79f, 0.54f})), bulb}}});
  return model;
}

// The car's paint goes out as separate pictures, so one model serves both colours.
void make_props(Output& out) {
  out.write("Art/Props/PH4/Barrel_01/Barrel_01.glb", barrel());
  out.write("Art/Props/tree_small_02.glb", tree());
  out.write("Art/Props/street_lamp_01.glb", street_lamp());
  out.write("Art/Vehicles/fire_engine.glb", fire_engine());
  out.write("Art/Vehicles/Camaro/67camaro.glb", call_in_car());
  out.write("Art/Vehicles/Camaro/Red.png", png(car_paint(0xb3151c, 0xf3e6d0)));
  out.write("Art/Vehicles/Camaro/Blue.png", png(car_paint(0x1746b8, 0xdfeaf5)));
}

}  // namespace zrv::assets
