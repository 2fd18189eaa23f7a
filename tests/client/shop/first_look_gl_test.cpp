#include "client/shop/gear_preview.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/display.h"
#include "engine/render/renderer.h"
#include "engine/ui/pictures.h"
#include "tests/client/services.h"
#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

// Each new shader holds up the frame that draws with it.
TEST(FirstLook, NoFrameWaitsForWhatAPreviewShowsForTheFirstTime) {
  const auto window = Window::open({.kind = Window::Kind::offscreen, .width = 480, .height = 360});
  ASSERT_TRUE(window) << "Mesa's software OpenGL is missing";
  TestServices services;
  Display display(*window, services.files);
  auto& preview =
      display.ui().add<ZrvGearPreview>("Preview", services.all, shipped_content().heroes, display.renderer());
  preview.fill_parent();
  const View3D& view = *preview.find<View3D>("GearViewport");
  const auto frames_until_drawn = [&] {
    for (int frame = 1; frame < 20000; ++frame) {  // a thread of its own reads the files
      display.tree().frame(1.0 / 60.0);
      display.draw(0.0);
      EXPECT_EQ(display.renderer()->counters().new_shaders, 0) << frame;
      display.present();
      std::this_thread::yield();
      if (display.renderer()->counters().objects > 0) return frame;
      EXPECT_EQ(view.opacity, preview.item_id() == "r_m4" ? 0.0f : 1.0f) << "there is an older picture";
    }
    return 0;
  };
  preview.show_item({.id = "r_m4", .kind = "weapon"});
  EXPECT_GT(frames_until_drawn(), 1);
  EXPECT_EQ(view.opacity, 1.0f);
  preview.show_hero("ashline");
  EXPECT_GT(frames_until_drawn(), 1);
}

}  // namespace
}  // namespace zrv
