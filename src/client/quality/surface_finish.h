// Gives imported models a finer surface. It knows materials by their names, which get small grey patterns,
// and the plain blocks of weapons by the names of their nodes, which get chamfered shapes with grooves. What
// it does not know stays as it is.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>

#include "engine/scene/mesh_node.h"

namespace zrv {

// Everything is made once and shared by all later models.
class ZrvSurfaceFinish {
 public:
  enum class Detail { cloth, cuff, metal, skin, skin_rough, plain };

  // Of all that is below `model`, whose shared meshes and materials are left alone. How many surfaces got a
  // finished material.
  int apply(const Node& model);

  const TexturePtr& texture(Detail detail);
  // The source itself when there is nothing to be done.
  MeshPtr machined(const MeshPtr& source, std::string_view part);

 private:
  // Null for materials that it doesn't know.
  MaterialPtr finished(const Material& source, bool own_hands);

  std::map<Detail, TexturePtr> textures_;
  std::map<std::tuple<std::string, std::array<float, 4>, bool>, MaterialPtr> materials_;
  std::map<std::pair<std::string, std::uint32_t>, MeshPtr> meshes_;  // by part and source
};

// The one that all models of the program share.
ZrvSurfaceFinish& surface_finish();

}  // namespace zrv
