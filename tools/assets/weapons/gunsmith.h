// A gun seen from its right: the barrel runs along +x, y is up, the grip is at the origin. Parts are flat
// outlines with a thickness, and round bars.
#pragma once

#include <glm/vec2.hpp>
#include <map>
#include <string>
#include <vector>

#include "assets/lib/model.h"

namespace zrv::assets {

// A gun takes two draw calls: one for what shines, one for the rest. `shade` is the dark of gaps and bores.
enum class Stuff { dark_metal, steel_metal, brass_metal, accent, shade, polymer, rubber, wood, tan, dot };
constexpr std::size_t rows_of(Stuff) {
  return static_cast<std::size_t>(Stuff::dot) + 1;
}

struct Span {
  float from, to;
};

class Gunsmith {
 public:
  // A plate whose edges are cut off by `bevel`; those of wood and polymer are round.
  void plate(Stuff stuff, std::vector<glm::vec2> outline, float thick, float bevel = 0.002f, float z = 0);
  void block(Stuff stuff, Span x, Span y, float thick, float bevel = 0.002f, float z = 0);
  // A round bar along x; `end` is its radius at the front, the same as `radius` when 0.
  void bar(Stuff stuff, Span x, float y, float radius, float end = 0, float z = 0, int sides = 14);
  // A bar of any direction.
  void pin(Stuff stuff, glm::vec3 from, glm::vec3 to, float radius, int sides = 8);
  // A bow of round wire under the frame, from one point to another.
  void trigger(float x, float y, float length, float drop);
  void ribs(Stuff stuff, Span x, Span y, float thick, int count);
  // An open tube along x to look through.
  void ring(Stuff stuff, Span x, float y, float radius, float hole);

  // --- What is seen from close by, on both sides of a part that is `thick`.
  void seam(Span x, float y, float thick);
  void rivet(float x, float y, float thick, float radius = 0.0022f);
  void screw(float x, float y, float thick, float radius = 0.0038f);
  // Ribs across a grip that leans back: x goes `slant` for each metre down.
  void checks(Stuff stuff, Span x, Span y, float thick, float slant, int count);
  // The end of a receiver at `x` without its stock, as the eye behind the gun sees it.
  void back(float x, Span y, float thick);

  // What follows is a node of its own below the gun, which the game can move or hide: "Butt", "Magazine". An
  // empty name goes back to the gun.
  void part(const std::string& name) { part_ = name; }

  // The finished model. Coarse ones have nothing that is seen only from close by.
  Model model(const std::string& name, bool coarse) const;

 private:
  // Edges no wider than `edge` are worn.
  void add(Stuff stuff, const Mesh& mesh, float edge = 0);
  struct Meshes {
    Mesh core, small;  // what its shape is made of, and what is on it
  };
  std::string part_;
  std::map<std::string, std::map<Stuff, Meshes>> parts_;
};

}  // namespace zrv::assets
