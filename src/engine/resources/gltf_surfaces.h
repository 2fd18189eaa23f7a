// Materials and meshes of a glTF file.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/resources/gltf_data.h"
#include "engine/scene/settling.h"

namespace zrv {

class Resources;

// Turns a colour of the file, which is linear, into one of ours.
Color to_screen(const Vec4f& color);

// A picture of the file, bit by bit.
class PictureReader {
 public:
  // All of it outlives the reader.
  PictureReader(const GltfData& data, std::int64_t image, KnownPictures& pictures, const Resources* files);
  PictureReader(const PictureReader&) = delete;
  PictureReader& operator=(const PictureReader&) = delete;

  // Reads on for some milliseconds; false when nothing is left.
  bool read_on();
  // The picture, once it is read. Null when it is damaged or missing, as is one with a file of its own
  // without `files`.
  const TexturePtr& texture() const { return texture_; }

 private:
  KnownPictures& pictures_;
  std::string name_;
  std::string own_file_;
  std::span<const std::uint8_t> bytes_;
  TexturePtr texture_;
  std::optional<ImageReader> image_;
};

// `images` are those of the file, in its order.
std::vector<MaterialPtr> read_materials(const GltfData& data, const std::vector<TexturePtr>& images);

// A mesh of the file, bit by bit.
class MeshReader {
 public:
  // `data` and `materials` outlive the reader. `skin` may be null.
  MeshReader(const GltfData& data, std::int64_t mesh, const std::vector<MaterialPtr>& materials,
             std::shared_ptr<const Skin> skin);

  // Reads on for some milliseconds; false when nothing is left.
  bool read_on();
  // The mesh, once it is read. Null when it is damaged.
  const MeshPtr& mesh() const { return mesh_; }

 private:
  const GltfData& data_;
  const Json& parts_;
  const std::vector<MaterialPtr>& materials_;
  MeshPtr mesh_;
  std::optional<Settling> settling_;
};

}  // namespace zrv
