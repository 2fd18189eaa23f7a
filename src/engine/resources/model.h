// What a model file holds: a tree of nodes to take copies of, and clips that move them.
#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/anim/clip.h"
#include "engine/resources/texture.h"
#include "engine/scene/node3d.h"

namespace zrv {

class ModelFile {
 public:
  ModelFile(std::unique_ptr<Node3D> root, std::vector<ClipPtr> clips)
      : root_(std::move(root)), clips_(std::move(clips)) {}

  // A copy to put into a tree; meshes, materials and bones are shared. Its meshes carry the tag "from_model".
  std::unique_ptr<Node3D> instance() const;
  const Node3D& root() const { return *root_; }
  const std::vector<ClipPtr>& clips() const { return clips_; }

 private:
  std::unique_ptr<Node3D> root_;
  std::vector<ClipPtr> clips_;
};

using ModelPtr = std::shared_ptr<const ModelFile>;

// A live tree as a model, to take copies of. Null when a class in it cannot be copied.
ModelPtr bake_model(const Node3D& live);

// glTF 2.0 binary with everything inside one file. Null when it is damaged or uses what we do not read;
// `name` is for the log. Lamps of the file: intensity counts as Light::energy. A clip loops when its "extras"
// say {"loop": true}; a node whose "extras" say {"material": 3} wears that material in place of its surfaces'
// own. `pictures` are those that other files have brought so far.
ModelPtr read_model(std::string_view file, std::string_view name, KnownPictures& pictures);
inline ModelPtr read_model(std::string_view file, std::string_view name) {
  KnownPictures none;
  return read_model(file, name, none);
}

}  // namespace zrv
