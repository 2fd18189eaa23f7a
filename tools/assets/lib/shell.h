// Triangles over soft shapes: made from a field, painted and cut along lines as sharp as a knife's,
// and thinned out to the number of triangles that the shape deserves.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <type_traits>
#include <vector>

#include "assets/lib/field.h"
#include "assets/lib/mesh.h"

namespace zrv::assets {

struct Shell {
  using Face = std::array<std::uint32_t, 3>;
  std::vector<glm::vec3> points;
  std::vector<Face> faces;
  std::vector<int> paint;  // one number for each face, free to use
};

// The zero surface within `box`, sampled every `cell` metres.
Shell surface_of(const Field& field, const Bounds& box, float cell);

// Where something holds, and the lines at which it ends. Faces are split along each line for itself, so
// a band may be thinner than a face.
struct Region {
  Field inside;  // below zero within
  std::vector<Field> lines;

  Region(Field where, std::vector<Field> ends) : inside(std::move(where)), lines(std::move(ends)) {}
  template <class F>
    requires(!std::same_as<F, Region> && std::is_invocable_r_v<float, const F&, glm::vec3>)
  Region(F where) : inside(where), lines{inside} {}  // NOLINT: any field is a region
  float operator()(glm::vec3 at) const { return inside(at); }
};

void paint(Shell& shell, const Region& where, int colour);
void keep(Shell& shell, const Region& where);  // the rest goes; the edge stays open

// Half a shell and its mirror image across x = 0.
Shell both_sides(const Shell& half);

// Thins the shell out to about `triangles`. Open edges and edges between paints keep their lines. `detail`
// above 1 keeps more triangles at a place, below 1 fewer.
void simplify(Shell& shell, std::size_t triangles, const Field& detail = {});

// A band along all open edges that turns `depth` metres inwards: the thickness of cloth.
// `shape` gives the direction. Faces take the paint of the face they hang on.
Shell rim(const Shell& shell, const Field& shape, float depth);

}  // namespace zrv::assets
