// Materials and meshes of a glTF file.
#pragma once

#include <vector>

#include "engine/resources/gltf_data.h"
#include "engine/scene/mesh.h"

namespace zrv {

class Resources;

// The file's colours are linear.
Color to_screen(const Vec4f& color);

// Null when it is damaged or missing, as is one with a file of its own without `files`.
TexturePtr read_picture(const GltfData& data, std::int64_t image, KnownPictures& pictures, const Resources* files);
// `images` are those of the file, in its order.
std::vector<MaterialPtr> read_materials(const GltfData& data, const std::vector<TexturePtr>& images);
// Null when the mesh is damaged.
MeshPtr read_mesh(const GltfData& data, std::int64_t mesh, const std::vector<MaterialPtr>& materials);

}  // namespace zrv
