#include <cstdlib>

#include <gtest/gtest.h>

#include "engine/gl/device.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

// The game's own kind of window, on SDL's display without a screen. Other contexts can't draw float colours,
// and nothing glows.
TEST(SdlWindow, GetsTheContextThatItWishesFor) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto window = Window::open({.kind = Window::Kind::shown, .width = 64, .height = 64});
  ASSERT_TRUE(window);
  EXPECT_TRUE(device_version().starts_with("OpenGL ES 3")) << device_version();
  EXPECT_TRUE(device_has("GL_EXT_color_buffer_float"));
}

}  // namespace
}  // namespace zrv
