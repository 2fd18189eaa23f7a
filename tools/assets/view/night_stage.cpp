#include "assets/view/night_stage.h"

#include "client/world/block_presentation.h"
#include "client/world/settle_scene.h"
#include "client/world/themes.h"

namespace zrv {
NightStage::NightStage(int width, int height)
    : window_(Window::open({.kind = Window::Kind::offscreen, .width = width, .height = height})) {
  if (!window_) return;
  textures_ = std::make_unique<GlTextures>(false);
  renderer_ = std::make_unique<Renderer>(*textures_, &fonts_);
  *stage_.environment = make_environment(assets_);
  camera_.make_current();
}

Node3D* NightStage::show(std::string_view model, const Transform& at) {
  const ModelPtr loaded = assets_.model(model);
  if (!loaded) return nullptr;
  Node3D& shown = stage_.adopt(loaded->instance());
  shown.transform = at;
  if (model.find("BroxBlock") != std::string_view::npos)
    ZrvBlockPresentation(shown, assets_);
  else
    settle_scene(shown, assets_);
  return &shown;
}

void NightStage::look(const Vec3f& from, const Vec3f& at, float field_of_view) {
  camera_.transform = Transform::looking(from, at);
  camera_.fov = field_of_view;
}

Image NightStage::picture() {
  tree_.frame(0.0);
  renderer_->draw(tree_.root(), window_->size(), 0.0);
  return window_->picture();
}

}  // namespace zrv
