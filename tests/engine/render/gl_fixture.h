// An off-screen window with one stage, and the pictures of it. They are also kept in the build folder, to
// look at.
#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include <gtest/gtest.h>

#include "base/files.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_tree.h"
#include "engine/window/window.h"

#include "project_paths.h"

namespace zrv {

class GlTest : public testing::Test {
 protected:
  explicit GlTest(int width = 320, int height = 180)
      : window(Window::open({.kind = Window::Kind::offscreen, .width = width, .height = height})) {
    if (!window) return;
    textures = std::make_unique<GlTextures>();
    renderer = std::make_unique<Renderer>(*textures);
    camera.make_current();
  }
  void SetUp() override { ASSERT_TRUE(window) << "Mesa's software OpenGL is missing"; }

  Image draw(const std::string& name) {
    tree.frame(0.0);
    renderer->draw(tree.root(), window->size(), 0.0);
    Image picture = window->picture();
    const std::vector<std::uint8_t> file = encode_png(picture);
    write_file(std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / (name + ".png"),
               std::string_view(reinterpret_cast<const char*>(file.data()), file.size()));
    window->present();
    return picture;
  }

  std::unique_ptr<Window> window;
  std::unique_ptr<GlTextures> textures;
  std::unique_ptr<Renderer> renderer;
  SceneTree tree;
  Stage& stage = tree.root().add<Stage>("Stage");
  Camera& camera = stage.add<Camera>("Camera");
};

inline float brightness(const Color& c) {
  return (c.r + c.g + c.b) / 3.0f;
}

}  // namespace zrv
