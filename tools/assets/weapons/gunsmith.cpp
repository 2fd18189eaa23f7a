#include "assets/weapons/gunsmith.h"

#include <algorithm>
#include <array>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

struct Finish {
  const char* material;
  std::uint32_t colour;
};

// clang-format off
constexpr std::array<Finish, 9> FINISHES{{  // in the order of Stuff
    {"metal", 0x3b3e44},
    {"metal", 0x8f949c},
    {"metal", 0xb5893c},
    {"matt",  0x25272b},
    {"matt",  0x151618},
    {"matt",  0x8a4b24},
    {"matt",  0xa08a63},
    {"matt",  0xc23b2a},
    {"dot",   0xff2a1a},
}};
// clang-format on

const Finish& finish_of(Stuff stuff) {
  return FINISHES[static_cast<std::size_t>(stuff)];
}

// Each material takes a draw call, so one has all colours of its kind: its own is the brightest of them, and
// the corners keep what is left of it.
Material material_of(const std::string& name) {
  const bool metal = name == "metal", glows = name == "dot";
  glm::vec3 colour(0);
  for (const Finish& f : FINISHES)
    if (f.material == name) colour = glm::max(colour, to_linear(hex(f.colour)));
  return {.name = name,
          .colour = glm::vec4(colour, 1),
          .metallic = metal ? 0.75f : 0.0f,
          .roughness = metal ? 0.38f : 0.70f,
          .glow = colour * (glows ? 3.0f : 0.0f)};
}

glm::mat4 at(glm::vec3 place) {
  return glm::translate(glm::mat4(1), place);
}

// Cylinders stand on y = 0; this lays them along x.
glm::mat4 lying(float x, float y, float z) {
  return at({x, y, z}) * glm::rotate(glm::mat4(1), -1.57079633f, glm::vec3(0, 0, 1));
}

}  // namespace

void Gunsmith::add(Stuff stuff, const Mesh& mesh) {
  append(parts_[part_][stuff], mesh);
}

void Gunsmith::plate(Stuff stuff, std::vector<glm::vec2> outline, float thick, float bevel, float z) {
  float area = 0;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    area += a.x * b.y - b.x * a.y;
  }
  if (area < 0) std::ranges::reverse(outline);
  add(stuff, placed(extruded(outline, thick, bevel), at({0, 0, z})));
}

void Gunsmith::block(Stuff stuff, Span x, Span y, float thick, float bevel, float z) {
  const glm::vec3 size(x.to - x.from, y.to - y.from, thick);
  add(stuff, placed(bevelled_box(size, bevel), at({(x.from + x.to) / 2, (y.from + y.to) / 2, z})));
}

void Gunsmith::bar(Stuff stuff, Span x, float y, float radius, float end, float z, int sides) {
  add(stuff, placed(cone(radius, end > 0 ? end : radius, x.to - x.from, sides), lying(x.from, y, z)));
}

void Gunsmith::pin(Stuff stuff, glm::vec3 from, glm::vec3 to, float radius, int sides) {
  add(stuff, pipe(std::array{from, to}, radius, sides));
}

void Gunsmith::trigger(float x, float y, float length, float drop) {
  const std::array guard{glm::vec3(x, y, 0), glm::vec3(x + 0.004f, y - drop, 0),
                         glm::vec3(x + length - 0.008f, y - drop, 0), glm::vec3(x + length, y, 0)};
  add(Stuff::dark_metal, pipe(guard, 0.0028f, 6));
  const std::array tongue{glm::vec3(x + length * 0.50f, y, 0),
                          glm::vec3(x + length * 0.58f, y - drop * 0.45f, 0),
                          glm::vec3(x + length * 0.48f, y - drop * 0.82f, 0)};
  add(Stuff::steel_metal, pipe(tongue, 0.0026f, 6));
}

void Gunsmith::ribs(Stuff stuff, Span x, Span y, float thick, int count) {
  const float step = (x.to - x.from) / static_cast<float>(count);
  for (int i = 0; i < count; ++i) {
    const float from = x.from + step * static_cast<float>(i);
    block(stuff, {from, from + step * 0.5f}, y, thick, 0.0006f);
  }
}

void Gunsmith::ring(Stuff stuff, Span x, float y, float radius, float hole) {
  const float length = x.to - x.from;
  const std::array<glm::vec2, 5> profile{
      {{hole, 0}, {radius, 0}, {radius, length}, {hole, length}, {hole, 0}}};
  add(stuff, placed(lathe(profile, 16), lying(x.from, y, 0)));
}

Model Gunsmith::model(const std::string& name) const {
  Model model;
  std::map<std::string, int> materials;
  // The gun itself has no name, so it comes first.
  for (const auto& [part, meshes] : parts_) {
    std::map<std::string, Mesh> surfaces;
    for (const auto& [stuff, mesh] : meshes) {
      const Finish& f = finish_of(stuff);
      const glm::vec3 brightest(material_of(f.material).colour);
      append(surfaces[f.material],
             coloured(shaded(mesh, 0.6f), glm::vec4(to_linear(hex(f.colour)) / brightest, 1)));
    }
    Node node{.name = part.empty() ? name : part};
    if (!part.empty()) node.parent = 0;
    for (const auto& [material, mesh] : surfaces) {
      const auto [at, fresh] = materials.try_emplace(material, 0);
      if (fresh) at->second = model.add(material_of(material));
      node.surfaces.push_back({.mesh = mesh, .material = at->second});
    }
    model.add(std::move(node));
  }
  return model;
}

}  // namespace zrv::assets
