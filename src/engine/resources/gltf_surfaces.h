// Materials and meshes of a glTF file.
#pragma once

#include <vector>

#include "engine/resources/gltf_data.h"
#include "engine/scene/mesh.h"

namespace zrv {

// The file's colours are linear.
Color to_screen(const Vec4f& color);

std::vector<MaterialPtr> read_materials(const GltfData& data, KnownPictures& pictures);
// Null when the mesh is damaged.
MeshPtr read_mesh(const GltfData& data, std::int64_t mesh, const std::vector<MaterialPtr>& materials);

}  // namespace zrv
