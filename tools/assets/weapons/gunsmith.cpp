#include "assets/weapons/gunsmith.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <set>

#include "assets/lib/details.h"
#include "assets/lib/shapes.h"
#include "base/table.h"

namespace zrv::assets {
namespace {

struct Finish {
  std::uint32_t colour;
  std::uint32_t bare;  // where hands and holsters have worn it
};

// clang-format off
constexpr Table<Stuff, Finish> FINISHES{{
    {0x5a6068, 0xb4bac4},
    {0xa9afb9, 0xe0e4ea},
    {0xc39a4c, 0xe8c987},
    {0xc23b2a, 0xe07060},
    {0x15171a, 0x15171a},
    {0x3a3d43, 0x5c6068},
    {0x202226, 0x34373c},
    {0x9c5a2e, 0xc98a52},
    {0xa9936b, 0xc9b690},
    {0xff2a1a, 0xff2a1a},
}};
// clang-format on

// What most of a gun is made of beside metal. The game knows polymer by its name and gives it its grain.
std::string furniture_of(const std::set<Stuff>& used) {
  return used.contains(Stuff::wood) ? "Wood" : used.contains(Stuff::tan) ? "Paint" : "Polymer";
}

std::string material_name(Stuff stuff, const std::set<Stuff>& used) {
  return stuff <= Stuff::shade ? "metal" : stuff == Stuff::dot ? "dot" : furniture_of(used);
}

// One material has all colours of its kind: its own is the brightest of them, and the corners keep what is
// left of it.
Material material_of(const std::string& name, const std::set<Stuff>& used) {
  const bool metal = name == "metal", glows = name == "dot";
  glm::vec3 colour(0);
  // The game gives polymer a colour of its own, the darkest of all: it needs every bit of light.
  for (const Stuff stuff : used)
    if (material_name(stuff, used) == name) {
      const Finish& f = FINISHES[stuff];
      colour = glm::max(colour, to_linear(hex(name == "Polymer" ? f.colour : f.bare)));
    }
  return {.name = name,
          .colour = glm::vec4(colour, 1),
          .metallic = metal ? 0.75f : 0.0f,
          .roughness = metal ? 0.38f : 0.70f,
          .glow = colour * (glows ? 3.0f : 0.0f)};
}

// Dirt stays where nobody wipes: wide faces are darker towards their lower end.
Mesh painted(const Mesh& mesh, const Finish& finish, glm::vec3 brightest) {
  const glm::vec3 paint = to_linear(hex(finish.colour)) / brightest,
                  bare = to_linear(hex(finish.bare)) / brightest;
  const Bounds box = bounds(mesh);
  Mesh out = mesh;
  for (Vertex& v : out.vertices) {
    const float up = (v.at.y - box.low.y) / std::max(box.size().y, 1e-4f);
    v.colour = glm::vec4(glm::min(glm::mix(paint * (0.72f + 0.28f * up), bare, v.colour.x), 1.0f), 1);
  }
  return out;
}

Mesh simplest(Mesh mesh) {
  if (const std::vector<Detail> details = simpler(mesh); !details.empty())
    mesh.triangles = details.back().triangles;
  return mesh;
}

float height_of(const Mesh& mesh, std::size_t triangle) {
  const auto at = [&](std::size_t k) { return mesh.vertices[mesh.triangles[triangle * 3 + k]].at; };
  const glm::vec3 a = at(1) - at(0), b = at(2) - at(0), c = at(2) - at(1);
  return glm::length(glm::cross(a, b)) / std::max({glm::length(a), glm::length(b), glm::length(c), 1e-6f});
}

glm::mat4 at(glm::vec3 place) {
  return glm::translate(glm::mat4(1), place);
}

// Cylinders stand on y = 0; this lays them along x.
glm::mat4 lying(float x, float y, float z) {
  return at({x, y, z}) * glm::rotate(glm::mat4(1), -1.57079633f, glm::vec3(0, 0, 1));
}

}  // namespace

// The sides of a plate are shaded apart from its round edges, which would bend the light on them. Until the
// model is made, colours say how worn a place is.
void Gunsmith::add(Stuff stuff, const Mesh& mesh, float edge) {
  constexpr float THIN = 0.0015f;  // wider ones are worn in part
  constexpr float SMALL = 0.009f;  // pins, ribs, seams
  Mesh flat, round;
  for (std::size_t t = 0; t < mesh.triangle_count(); ++t) {
    const auto corner = [&](std::size_t k) { return mesh.vertices[mesh.triangles[t * 3 + k]]; };
    const glm::vec3 face = glm::cross(corner(1).at - corner(0).at, corner(2).at - corner(0).at);
    const bool side = std::abs(face.z) > 0.999f * glm::length(face);
    Mesh& part = side ? flat : round;
    const float worn = !side && height_of(mesh, t) <= edge ? std::min(1.0f, THIN / edge) : 0.0f;
    for (std::size_t k = 0; k < 3; ++k) {
      part.triangles.push_back(static_cast<std::uint32_t>(part.vertices.size()));
      part.vertices.push_back(corner(k));
      part.vertices.back().colour = glm::vec4(worn);
      part.vertices.back().uv = {};  // pictures are laid on by place
    }
  }
  const glm::vec3 size = bounds(mesh).size();
  const float middling =
      size.x + size.y + size.z - std::max({size.x, size.y, size.z}) - std::min({size.x, size.y, size.z});
  Meshes& whole = parts_[part_][stuff];
  Mesh& wanted = middling < SMALL ? whole.small : whole.core;
  append(wanted, shaded(flat, 0.6f));
  append(wanted, shaded(round, 0.6f));
}

void Gunsmith::plate(Stuff stuff, std::vector<glm::vec2> outline, float thick, float bevel, float z) {
  float area = 0;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    area += a.x * b.y - b.x * a.y;
  }
  if (area < 0) std::ranges::reverse(outline);
  const bool round = stuff > Stuff::shade && bevel >= 0.003f;
  add(stuff, placed(extruded(outline, thick, bevel, round ? 3 : 1), at({0, 0, z})), round ? 0 : 1.5f * bevel);
}

void Gunsmith::block(Stuff stuff, Span x, Span y, float thick, float bevel, float z) {
  const glm::vec3 size(x.to - x.from, y.to - y.from, thick);
  const glm::mat4 place = at({(x.from + x.to) / 2, (y.from + y.to) / 2, z});
  add(stuff, placed(bevel > 0 ? bevelled_box(size, bevel) : box(size), place), 1.5f * bevel);
}

void Gunsmith::bar(Stuff stuff, Span x, float y, float radius, float end, float z, int sides) {
  const float front = end > 0 ? end : radius, length = x.to - x.from;
  const float cut = std::min({0.0010f, 0.15f * std::min(radius, front), 0.2f * length});
  const std::array<glm::vec2, 6> profile{
      {{0, 0}, {radius - cut, 0}, {radius, cut}, {front, length - cut}, {front - cut, length}, {0, length}}};
  add(stuff, placed(lathe(profile, sides), lying(x.from, y, z)), 1.5f * cut);
}

void Gunsmith::pin(Stuff stuff, glm::vec3 from, glm::vec3 to, float radius, int sides) {
  add(stuff, pipe(std::array{from, to}, radius, sides));
}

void Gunsmith::trigger(float x, float y, float length, float drop) {
  const std::array guard{glm::vec3(x, y, 0),
                         glm::vec3(x + 0.002f, y - drop * 0.75f, 0),
                         glm::vec3(x + 0.009f, y - drop, 0),
                         glm::vec3(x + length - 0.016f, y - drop, 0),
                         glm::vec3(x + length - 0.005f, y - drop * 0.70f, 0),
                         glm::vec3(x + length, y + 0.004f, 0)};
  add(Stuff::dark_metal, pipe(guard, 0.0028f, 8));
  const std::array tongue{
      glm::vec3(x + length * 0.50f, y, 0), glm::vec3(x + length * 0.58f, y - drop * 0.30f, 0),
      glm::vec3(x + length * 0.57f, y - drop * 0.58f, 0), glm::vec3(x + length * 0.48f, y - drop * 0.82f, 0)};
  add(Stuff::steel_metal, pipe(tongue, 0.0026f, 8));
}

void Gunsmith::ribs(Stuff stuff, Span x, Span y, float thick, int count) {
  constexpr float CUT = 0.0006f;
  const float step = (x.to - x.from) / static_cast<float>(count);
  for (int i = 0; i < count; ++i) {
    const float a = x.from + step * static_cast<float>(i), b = a + 0.55f * step;
    const std::array outline{glm::vec2(a, y.from),     glm::vec2(b, y.from),     glm::vec2(b, y.to - CUT),
                             glm::vec2(b - CUT, y.to), glm::vec2(a + CUT, y.to), glm::vec2(a, y.to - CUT)};
    add(stuff, extruded(outline, thick), 1.5f * CUT);
  }
}

void Gunsmith::ring(Stuff stuff, Span x, float y, float radius, float hole) {
  const float length = x.to - x.from;
  const std::array<glm::vec2, 5> profile{
      {{hole, 0}, {radius, 0}, {radius, length}, {hole, length}, {hole, 0}}};
  add(stuff, placed(lathe(profile, 24), lying(x.from, y, 0)));
}

void Gunsmith::seam(Span x, float y, float thick) {
  block(Stuff::shade, x, {y - 0.0006f, y + 0.0006f}, thick + 0.0006f, 0);
}

void Gunsmith::rivet(float x, float y, float thick, float radius) {
  pin(Stuff::steel_metal, {x, y, -thick / 2 - 0.0007f}, {x, y, thick / 2 + 0.0007f}, radius);
}

void Gunsmith::screw(float x, float y, float thick, float radius) {
  pin(Stuff::steel_metal, {x, y, -thick / 2 - 0.0010f}, {x, y, thick / 2 + 0.0010f}, radius, 10);
  const glm::vec3 slot(1.7f * radius, 0.3f * radius, thick + 0.0024f);
  add(Stuff::shade,
      placed(box(slot), glm::rotate(at({x, y, 0}), 40 * (x + y), glm::vec3(0, 0, 1))));  // as each was turned
}

void Gunsmith::checks(Stuff stuff, Span x, Span y, float thick, float slant, int count) {
  const float step = (y.to - y.from) / static_cast<float>(count);
  for (int i = 0; i < count; ++i) {
    const float top = y.to - step * static_cast<float>(i), low = top - 0.5f * step;
    const float a = slant * (y.to - top), b = slant * (y.to - low);
    plate(stuff, {{x.from + b, low}, {x.to + b, low}, {x.to + a, top}, {x.from + a, top}}, thick, 0.0008f);
  }
}

void Gunsmith::back(float x, Span y, float thick) {
  const float middle = (y.from + y.to) / 2, high = y.to - y.from;
  const float hub = std::min(0.36f * thick, 0.33f * high);
  block(Stuff::dark_metal, {x - 0.004f, x}, {y.from + 0.003f, y.to - 0.003f}, thick - 0.006f, 0.0012f);
  bar(Stuff::steel_metal, {x - 0.0075f, x - 0.003f}, middle, hub, 0, 0, 20);
  bar(Stuff::shade, {x - 0.0078f, x - 0.004f}, middle, 0.78f * hub, 0, 0, 20);
  bar(Stuff::dark_metal, {x - 0.0125f, x - 0.005f}, middle, 0.62f * hub, 0, 0, 20);
  bar(Stuff::shade, {x - 0.0129f, x - 0.011f}, middle, 0.30f * hub, 0, 0, 6);
  for (const float side : {-1.0f, 1.0f})
    for (const float end : {-1.0f, 1.0f})
      bar(Stuff::steel_metal, {x - 0.0062f, x - 0.003f}, middle + end * (high / 2 - 0.0075f), 0.0022f, 0,
          side * (thick / 2 - 0.0075f), 8);
}

Model Gunsmith::model(const std::string& name, bool coarse) const {
  std::set<Stuff> used;
  for (const auto& [part, meshes] : parts_)
    for (const auto& [stuff, mesh] : meshes) used.insert(stuff);
  Model model;
  model.small_vertices = true;
  std::map<std::string, int> materials;
  // The gun itself has no name, so it comes first.
  for (const auto& [part, meshes] : parts_) {
    std::map<std::string, Meshes> surfaces;
    for (const auto& [stuff, mesh] : meshes) {
      const std::string worn = material_name(stuff, used);
      const glm::vec3 brightest(material_of(worn, used).colour);
      append(surfaces[worn].core, painted(mesh.core, FINISHES[stuff], brightest));
      if (!coarse) append(surfaces[worn].small, painted(mesh.small, FINISHES[stuff], brightest));
    }
    Node node{.name = part.empty() ? name : part};
    if (!part.empty()) node.parent = 0;
    for (auto& [worn, mesh] : surfaces) {
      if (coarse) mesh.core = simplest(welded(mesh.core));
      const std::size_t core = mesh.core.triangle_count();
      append(mesh.core, mesh.small);
      if (mesh.core.triangles.empty()) continue;
      const auto [at, fresh] = materials.try_emplace(worn, 0);
      if (fresh) at->second = model.add(material_of(worn, used));
      node.surfaces.push_back({.mesh = welded(mesh.core), .material = at->second, .core = core});
    }
    model.add(std::move(node));
  }
  return model;
}

}  // namespace zrv::assets
