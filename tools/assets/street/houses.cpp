#include <array>
#include <cmath>
#include <cstdlib>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/noise.h"
#include "assets/props/props.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;

// A lit picture on a wall; `from` and `to` are corners in the face's frame, `out` metres off the ground plan.
void lit_panel(Scene& scene, const HouseFace& face, glm::vec2 middle, glm::vec2 size, float out,
               glm::vec4 part) {
  Mesh quad;
  for (const glm::vec2 corner : {glm::vec2(-1, -1), {1, -1}, {1, 1}, {-1, 1}}) {
    Vertex v;
    v.at = {middle + corner * size * 0.5f, out};
    v.uv = {corner.x < 0 ? part.x : part.z, corner.y > 0 ? part.y : part.w};
    quad.vertices.push_back(v);
  }
  quad.triangles = {0, 1, 2, 0, 2, 3};
  scene.add("Street", Look::rooms, quad, face.frame, true);
}

// The facades that the game sets before these houses have two windows and a shop front on every side.
void light_facade(Scene& scene, const HouseFace& face, int house, int side) {
  const float w = face.width;
  for (int i = 0; i < 2; i++)
    if (hash01(house * 4 + side, i, 131) < 0.78f)
      lit_panel(scene, face, {(i ? w : -w) / 4, 4.5f}, {0.184f * w, 1.56f}, -0.322f,
                room(int(hash01(house * 4 + side, i, 132) * ROOMS)));
  // From behind the frame to before the glazing.
  add_display(scene, face.frame * moved_to({0, 1.325f, -0.19f}), {0.535f * w, 2.0f}, 0.132f, house);
  // Light falls out of the shop over the pavement.
  constexpr std::uint32_t COLOURS[] = {0xffc878, 0xff9a58, 0x9af0d8, 0xffa898};
  for (const float along : {-0.2f, 0.0f, 0.2f})
    scene.spill({.colour = to_linear(hex(COLOURS[house % 4])), .intensity = 1.5f, .range = 6.5f},
                face.frame * glm::vec4(along * w, 1.9f, 0.5f, 1));
}

// Facades are open behind signs, and who looks along them would see past their inner walls and out at the
// corner.
void close_corner(Scene& scene, const HouseFace& face, float height, glm::vec4 colour) {
  constexpr float DEEP = 0.7f;  // from the face to the inner wall
  const float end = face.width / 2 - 0.01f;
  Mesh screen;
  for (const glm::vec2 corner :
       {glm::vec2(end - DEEP, 0.1f), {end, 0.1f}, {end, height}, {end - DEEP, height}})
    screen.vertices.push_back({.at = {corner, corner.x - end - 0.01f}, .colour = colour});
  screen.triangles = {0, 1, 2, 0, 2, 3, 0, 2, 1, 0, 3, 2};
  scene.add("Things", Look::brick, screen, face.frame);
}

void deck(Scene& scene, const MapRect& rect, float top) {
  const glm::vec3 middle{rect.x + rect.width / 2, 0, rect.z + rect.depth / 2};
  const glm::vec2 size{rect.width, rect.depth};
  const auto slab = [&](Look look, float lower, float upper, float beyond, glm::vec4 colour) {
    scene.add("Street", look,
              coloured(box({size.x + 2 * beyond, upper - lower, size.y + 2 * beyond}), colour),
              moved_to(middle + glm::vec3(0, (lower + upper) / 2, 0)));
  };
  slab(Look::concrete, top - 0.33f, top - 0.06f, 0.10f, tint(0xb3aea4));
  slab(Look::concrete, top - 0.06f, top - 0.004f, 0.02f, tint(0x8f9298));
  slab(Look::tar, top - 0.05f, top, -0.28f, tint(0xffffff));
}

// Steps and rails over the sloping slab that fighters walk on.
void fire_escape(Scene& scene, const ArenaPiece& slab) {
  const glm::vec3 half = glm::vec3(slab.size) * 0.5f;
  const glm::vec3 across(slab.axes.x), up(slab.axes.y), along(slab.axes.z), centre(slab.centre);
  const glm::vec4 iron = tint(0x4b3a34);
  // Its top runs from `low` to `high`.
  const float rise = along.y > 0 ? 1.0f : -1.0f;
  const glm::vec3 low = centre + up * half.y - along * half.z * rise,
                  high = centre + up * half.y + along * half.z * rise;
  const auto steps = int(std::lround((high.y - low.y) / 0.2f));
  const float yaw = std::atan2(across.z, -across.x) + PI;
  for (int i = 0; i < steps; i++) {
    const glm::vec3 at = glm::mix(low, high, (float(i) + 0.5f) / float(steps));
    scene.add("Things", Look::metal, coloured(box({half.x * 2 - 0.06f, 0.035f, 0.34f}), tint(0x6d7177)),
              moved_to(at - glm::vec3(0, 0.02f, 0), yaw));
  }
  const auto bar = [&](glm::vec3 a, glm::vec3 b, float radius) {
    scene.add("Things", Look::metal, coloured(pipe(std::array{a, b}, radius, 6), iron));
  };
  for (const float side : {-1.0f, 1.0f}) {
    const glm::vec3 edge = across * (half.x - 0.03f) * side, tall{0, 0.95f, 0};
    bar(low + edge - up * 0.1f, high + edge - up * 0.1f, 0.06f);
    bar(low + edge + tall, high + edge + tall, 0.025f);
    for (int i = 0; i <= 6; i++) {
      const glm::vec3 foot = glm::mix(low, high, float(i) / 6) + edge;
      bar(foot - up * 0.1f, foot + tall, 0.018f);
    }
  }
}

void landing(Scene& scene, const ArenaPiece& slab) {
  const glm::vec3 size(slab.size), centre(slab.centre);
  scene.add("Things", Look::metal, coloured(box({size.x - 0.02f, 0.05f, size.z - 0.02f}), tint(0x5d6167)),
            moved_to(centre + glm::vec3(0, size.y / 2 - 0.025f, 0)));
  scene.add("Things", Look::metal, coloured(box({size.x, 0.12f, 0.08f}), tint(0x4b3a34)),
            moved_to(centre + glm::vec3(0, size.y / 2 - 0.1f, size.z / 2 - 0.04f)));
  scene.add("Things", Look::metal, coloured(box({size.x, 0.12f, 0.08f}), tint(0x4b3a34)),
            moved_to(centre + glm::vec3(0, size.y / 2 - 0.1f, 0.04f - size.z / 2)));
}

// Seen from afar only, so each part is its front alone; parts less than 10 cm apart would flicker there.
// `number` decides which windows are lit.
void add_windows(Scene& scene, const HouseFace& face, int number) {
  const auto part = [&](Look look, glm::vec2 size, glm::vec3 middle, std::uint32_t colour) {
    const glm::vec2 h = size / 2.0f;
    Mesh front;
    for (const glm::vec2 corner : {-h, glm::vec2(h.x, -h.y), h, glm::vec2(-h.x, h.y)}) {
      Vertex v;
      v.at = glm::vec3(corner, 0) + middle;
      v.colour = tint(colour);
      front.vertices.push_back(v);
    }
    front.triangles = {0, 1, 2, 0, 2, 3};
    scene.add("Skyline", look, front, face.frame);
  };
  for (int window = 0; window < 9; window++) {
    const float x = float(window % 3 - 1) * face.width / 3, y = 1.65f + 2.7f * float(window / 3);
    part(Look::plain, {1.65f, 1.8f}, {x, y, 0.1f}, 0xc1b89c);
    if (hash01(number, window, 141) > 0.5f)
      part(Look::plain, {1.4f, 1.55f}, {x, y, 0.2f}, 0x141a22);
    else
      lit_panel(scene, face, {x, y}, {1.4f, 1.55f}, 0.2f, room(int(hash01(number, window, 142) * ROOMS)));
    part(Look::plain, {0.065f, 1.55f}, {x, y, 0.3f}, 0x263039);
  }
}

// A model of its own as part of the scene.
void add_prop(Scene& scene, const Model& prop, const glm::mat4& at) {
  for (const Node& node : prop.nodes)
    for (const Surface& surface : node.surfaces) {
      const bool shines = prop.materials[std::size_t(surface.material)].glow != glm::vec3(0);
      scene.add_shaded("Skyline", shines ? Look::warm : Look::plain, surface.mesh, at);
    }
}

// Trees, lamps and the poles that carry the wires, over the edge of the wall.
void add_beyond_walls(Scene& scene) {
  const auto sized = [](glm::vec3 at, float yaw, float size) {
    return glm::scale(moved_to(at, yaw), glm::vec3(size));
  };
  for (const float x : {-1.0f, 1.0f})
    for (const float z : {-1.0f, 1.0f}) {
      add_prop(scene, tree(), sized({x * 14, 0, z * 43}, (z * 43 + 30) * 0.07f, 4));
      add_prop(scene, street_lamp(), sized({x * 35, 0, z * 36.5f}, z > 0 ? PI : 0, 1.6f));
      const glm::mat4 pole = moved_to({x * 52, 0, z * 38});
      scene.add("Skyline", Look::plain, coloured(cone(0.11f, 0.075f, 12, 6), tint(0x342c24)), pole);
      scene.add("Skyline", Look::plain, coloured(box({1.6f, 0.12f, 0.12f}), tint(0x263039)),
                pole * moved_to({0, 11.4f, 0}));
    }
}

}  // namespace

std::array<HouseFace, 4> faces_of(const MapRect& rect) {
  const auto w = float(rect.width), d = float(rect.depth);
  const glm::vec3 middle{float(rect.x) + w / 2, 0, float(rect.z) + d / 2};
  return {HouseFace{moved_to(middle + glm::vec3(0, 0, d / 2)), w},
          {moved_to(middle - glm::vec3(0, 0, d / 2), PI), w},
          {moved_to(middle + glm::vec3(w / 2, 0, 0), PI / 2), d},
          {moved_to(middle - glm::vec3(w / 2, 0, 0), -PI / 2), d}};
}

void add_houses(Scene& scene, const ZrvArena& arena) {
  int index = 0;
  for (const MapBuilding& house : arena.map().buildings) {
    if (house.roof) deck(scene, house.rect, float(house.height()) + 0.3f);
    const glm::vec4 bricks = tint(std::uint32_t(std::strtoul(house.color.c_str(), nullptr, 16)), 1.6f);
    int side = 0;
    for (const HouseFace& face : faces_of(house.rect)) {
      light_facade(scene, face, index, side++);
      close_corner(scene, face, float(house.height()) - 0.1f, bricks);
    }
    index++;
  }
  for (const ArenaPiece& piece : arena.pieces()) {
    if (piece.name.starts_with("Building") && piece.name.ends_with("Stairs")) fire_escape(scene, piece);
    if (piece.name.starts_with("Building") && piece.name.ends_with("Landing")) landing(scene, piece);
  }
}

void add_skyline(Scene& scene) {
  // The houses that the game sets around the block, 12 by 10 metres, three floors of three windows a side.
  constexpr glm::vec2 HOUSES[] = {{-68, -26}, {-68, 0}, {-68, 26}, {68, -26}, {68, 0}, {68, 26},
                                  {-28, -53}, {0, -53}, {28, -53}, {-28, 53}, {0, 53}, {28, 53}};
  int index = 0;
  for (const glm::vec2 at : HOUSES) {
    const auto faces = faces_of({at.x - 6, at.y - 5, 12, 10});
    scene.add("Skyline", Look::brick, coloured(box({12, 9, 10}), tint(0xc8c0b8)),
              moved_to({at.x, 4.5f, at.y}));
    scene.add("Skyline", Look::concrete, coloured(box({12.3f, 0.3f, 10.3f}), tint(0x8f959c)),
              moved_to({at.x, 9, at.y}));
    for (int side = 0; side < 4; side++) add_windows(scene, faces[std::size_t(side)], index * 4 + side);
    index++;
  }
  // Cars come out of a garage at both ends of the street.
  for (const bool south : {false, true}) {
    const glm::mat4 mouth = moved_to({0, 0, south ? 48 : -48}, south ? PI : 0);
    scene.add("Skyline", Look::concrete, coloured(box({11.2f, 4.3f, 0.5f}), tint(0x6f757d)),
              mouth * moved_to({0, 2.15f, 0}));
    scene.add("Skyline", Look::plain, coloured(box({10.0f, 3.6f, 0.56f}), tint(0x050608)),
              mouth * moved_to({0, 1.8f, 0}));
    scene.add("Street", Look::red, box({4.2f, 0.12f, 0.1f}), mouth * moved_to({0, 3.95f, 0.3f}));
  }
  add_beyond_walls(scene);
  add_towers(scene, 98);
}

void add_tower(Scene& scene, const glm::mat4& at, glm::vec3 size, int number) {
  constexpr float TILE = 24;
  Mesh tower = shaded(placed(box(size), moved_to({0, size.y / 2, 0})), 0.5f);
  for (Vertex& v : tower.vertices) {
    const float along = std::abs(v.normal.x) > 0.5f ? v.at.z : v.at.x;
    v.uv = std::abs(v.normal.y) > 0.5f
               ? glm::vec2(0)
               : glm::vec2(along / TILE + hash01(number, 8, 151),
                           (size.y / 2 - v.at.y) / TILE + std::floor(8 * hash01(number, 9, 151)) / 8);
  }
  scene.add("Towers", Look::towers, tower, at, true);
}

void add_towers(Scene& scene, float nearest) {
  for (int i = 0; i < 40; i++) {
    const float angle = (float(i) + 0.6f * hash01(i, 1, 151)) / 40 * 2 * PI;
    const float far = nearest + 34 * hash01(i, 2, 151),
                high = 14 + 26 * hash01(i, 3, 151) * hash01(i, 4, 151) + 6 * hash01(i, 5, 151);
    add_tower(scene, moved_to({far * std::sin(angle), 0, far * 0.86f * std::cos(angle)}),
              {12 + 9 * hash01(i, 6, 151), high, 12 + 9 * hash01(i, 7, 151)}, i);
  }
}

}  // namespace zrv::assets
