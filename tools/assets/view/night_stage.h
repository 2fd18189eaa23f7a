// A stage at night without a window, for pictures of the game's own scenes.
#pragma once

#include <memory>
#include <string_view>

#include "engine/render/renderer.h"
#include "engine/resources/assets.h"
#include "engine/scene/scene_tree.h"
#include "engine/text/fonts.h"
#include "engine/window/window.h"

namespace zrv {

class NightStage {
 public:
  NightStage(int width, int height);
  bool ready() const { return window_ != nullptr; }  // false: no OpenGL here, the log says why

  // Null when there is no such model. The block comes with its facades, as in the game.
  Node3D* show(std::string_view model, const Transform& at = {});
  void look(const Vec3f& from, const Vec3f& at, float field_of_view);
  Image picture();
  const Renderer::Counters& cost() const { return renderer_->counters(); }  // of the last picture

  Stage& stage() { return stage_; }
  Assets& assets() { return assets_; }
  const Resources& files() const { return files_; }

 private:
  Resources files_ = shipped_resources();
  Assets assets_{files_};
  Fonts fonts_{files_};
  std::unique_ptr<Window> window_;
  std::unique_ptr<GlTextures> textures_;
  std::unique_ptr<Renderer> renderer_;
  SceneTree tree_;
  Stage& stage_ = tree_.root().add<Stage>("Stage");
  Camera& camera_ = stage_.add<Camera>("Camera");
};

}  // namespace zrv
