// Every control in every state, on all kinds of screens. The pictures are kept in the build folder.
#include "base/resources.h"
#include "engine/ui/button.h"
#include "engine/ui/text_field.h"
#include "tests/engine/render/gl_fixture.h"
#include "tools/gallery/page.h"

namespace zrv {
namespace {

bool near(const Color& a, const Color& b) {
  return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.1f;
}

// Where a child is wider than the place it was given, something on the page is cut off.
void expect_inside(const Control& control) {
  for (const Control* child : control.controls()) {
    EXPECT_LE(child->rect().right(), control.size().x + 0.01f) << control.name() << "/" << child->name();
    expect_inside(*child);
  }
}

struct Shot {
  std::string name;
  Device device;
  float text_scale;
};

class GalleryTest : public testing::TestWithParam<Shot> {};

TEST_P(GalleryTest, ShowsItsStates) {
  const auto& [name, device, text_scale] = GetParam();
  const auto window =
      Window::open({.kind = Window::Kind::offscreen, .width = device.pixels.x, .height = device.pixels.y});
  ASSERT_TRUE(window);
  GlTextures textures;
  CanvasRenderer canvas(textures);
  const Fonts fonts(shipped_resources());
  SceneTree tree;
  auto& ui = tree.root().add<UiRoot>(fonts);
  ui.show_on(device);
  build_gallery(ui, text_scale);
  expect_inside(ui);
  const int calls = ui.draw(canvas);
  EXPECT_GE(calls, 1);
  EXPECT_LE(calls, 25);

  const Image picture = window->picture();
  const std::vector<std::uint8_t> file = encode_png(picture);
  write_file(std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / ("gallery_" + name + ".png"),
             {reinterpret_cast<const char*>(file.data()), file.size()});
  const Rect ring = ui.find<Button>("Focus")->screen_rect();
  const Vec2f left = Vec2f(ring.left() + 1.5f, ring.centre().y) * ui.pixels_a_unit();
  EXPECT_TRUE(near(picture.color(static_cast<int>(left.x), static_cast<int>(left.y)), Color::hex(0xffc845)));
  EXPECT_TRUE(ui.find<Button>("Held")->held());
}

std::vector<Shot> shots() {
  std::vector<Shot> shots;
  for (const GalleryScreen& screen : GALLERY_SCREENS)
    for (const float scale : {1.0f, 1.5f})
      shots.push_back({std::string(screen.name) + (scale > 1.0f ? "_large" : ""), screen.device, scale});
  return shots;
}
INSTANTIATE_TEST_SUITE_P(Screens, GalleryTest, testing::ValuesIn(shots()),
                         [](const auto& shot) { return shot.param.name; });

}  // namespace
}  // namespace zrv
