// The surfaces that a body comes with, and how bright its own pictures are: what is painted over them keeps
// their shades, not their colours.
#pragma once

#include <vector>

#include "engine/scene/mesh_node.h"

namespace zrv {

enum class BodyPart { body, head, hair };

struct BodySurface {
  MeshNode* mesh;
  std::size_t index;
  MaterialPtr own;  // under whatever it wears
  BodyPart part;

  const Surface& shape() const { return mesh->mesh->surfaces[index]; }
};

// On a material that is worn in place of a body's own: the own one.
inline constexpr std::string_view OWN_MATERIAL = "avatar_source";

// What else hangs on a body, such as guns, is not sewn to its bones and none of it.
std::vector<BodySurface> body_surfaces(const Node3D& model);
// All of one part, at rest.
Surface shape_of(const std::vector<BodySurface>& surfaces, BodyPart part);

// Usual light of each, linear, and the colour of the skin.
struct StockTones {
  Color skin = Color::hex(0xccad99);
  float hair = 0.18f, top = 0.48f, bottom = 0.48f;
};
StockTones stock_tones(const std::vector<BodySurface>& surfaces);

}  // namespace zrv
