#include "engine/scene/stage.h"

namespace zrv {

Stage::Stage(std::string name, int width, int height)
    : Node(std::move(name)), picture_(std::make_shared<Texture>(width, height)) {}

void Stage::set_picture_size(int width, int height) {
  if (picture_) picture_->set_size(width, height);
}

Camera* camera_of(const Node& node) {
  const auto* stage = node.above<Stage>();
  return stage ? stage->camera() : nullptr;
}

}  // namespace zrv
