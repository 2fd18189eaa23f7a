#include "engine/resources/model.h"

namespace zrv {
namespace {

std::unique_ptr<Node3D> copy_of(const Node3D& node) {
  std::unique_ptr<Node> copy = node.copy();
  return std::unique_ptr<Node3D>(static_cast<Node3D*>(copy.release()));
}

}  // namespace

std::unique_ptr<Node3D> ModelFile::instance() const {
  return copy_of(*root_);
}

ModelPtr bake_model(const Node3D& live) {
  auto copy = copy_of(live);
  return copy ? std::make_shared<ModelFile>(std::move(copy), std::vector<ClipPtr>()) : nullptr;
}

}  // namespace zrv
