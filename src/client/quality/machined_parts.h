// The shapes of weapon parts as they come from a machine: octagons along the part, fitted to its box.
#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/mesh.h"

namespace zrv {

inline constexpr std::string_view MACHINED = "ZrvMachined";  // how the names of such meshes begin

// In the part's box, which reaches from -0.5 to 0.5.
struct Station {
  float z, half_width, bottom, top;
};
struct MachinedPart {
  std::string_view name;
  float chamfer;  // of the width and the height
  std::vector<Station> stations;
};

// Null for other names.
const MachinedPart* machined_part(std::string_view name);
// With the material of the source's first surface.
MeshPtr machine(const Mesh& source, const MachinedPart& part);

}  // namespace zrv
