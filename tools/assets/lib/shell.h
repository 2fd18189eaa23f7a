// Triangles over soft shapes: made from a field, painted and cut along lines as sharp as a knife's,
// and thinned out to the number of triangles that the shape deserves.
#pragma once

#include <array>
#include <cstdint>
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

// Everything inside `where` gets the paint; faces are split along its edge.
void paint(Shell& shell, const Field& where, int colour);
// Everything inside `where` goes; the edge stays open.
void remove(Shell& shell, const Field& where);

// Down to about `triangles`. Open edges and edges between paints keep their lines. `detail` above 1 keeps
// more triangles at a place, below 1 fewer.
void simplify(Shell& shell, std::size_t triangles, const Field& detail = {});

// A band along all open edges that turns `depth` metres inwards: the thickness of cloth.
// `shape` gives the direction. Faces take the paint of the face they hang on.
Shell rim(const Shell& shell, const Field& shape, float depth);

}  // namespace zrv::assets
