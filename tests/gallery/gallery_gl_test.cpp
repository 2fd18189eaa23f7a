// Every page of the gallery on all kinds of screens. The pictures are kept in the build folder.
#include "tools/gallery/gallery.h"

#include <gtest/gtest.h>

#include "engine/gl/textures.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_renderer.h"

#include "project_paths.h"

namespace zrv {
namespace {

bool near(const Color& a, const Color& b) {
  return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.1f;
}

// Where a child is wider than the place it was given, something on the page is cut off. What players press
// must not lie below a notch. `seen` is what the controls above leave to be seen.
void expect_usable(const Control& control, const Rect& seen, const Rect& safe) {
  for (const Control* child : control.controls()) {
    if (!child->shown()) continue;
    const std::string name = control.name() + "/" + child->name();
    EXPECT_LE(child->rect().right(), control.size().x + 0.01f) << name;
    const Rect shown = child->screen_rect().meet(seen);
    if (child->focus_mode == FocusMode::all && !shown.empty()) {
      EXPECT_EQ(shown.meet(safe), shown) << name << " is no place for fingers";
    }
    expect_usable(*child, child->clip ? shown : seen, safe);
  }
}

struct Shot {
  GalleryPage page;
  GalleryScreen screen;
  float text_scale;

  std::string name() const { return page.name + "_" + screen.name + (text_scale > 1.0f ? "_large" : ""); }
  friend std::ostream& operator<<(std::ostream& out, const Shot& shot) { return out << shot.name(); }
};

std::vector<Shot> shots(const GalleryPages& pages) {
  std::vector<Shot> shots;
  for (const GalleryPage& page : pages)
    for (const GalleryScreen& screen : GALLERY_SCREENS)
      for (const float scale : {1.0f, 1.5f}) shots.push_back({page, screen, scale});
  return shots;
}

class GalleryTest : public testing::TestWithParam<Shot> {
 protected:
  void SetUp() override {
    ASSERT_TRUE(gallery) << "Mesa's software OpenGL is missing";
    gallery->show(GetParam().page);
  }
  std::unique_ptr<Gallery> gallery = Gallery::open(GetParam().screen, GetParam().text_scale);
};

TEST_P(GalleryTest, IsUsable) {
  UiRoot& ui = gallery->ui();
  expect_usable(ui, {{0.0f, 0.0f}, ui.size()}, ui.safe_area());
  EXPECT_TRUE(gallery->draw(ZRV_BUILD_DIR "/pictures/gallery_" + GetParam().name() + ".png"));
}
INSTANTIATE_TEST_SUITE_P(Pages, GalleryTest, testing::ValuesIn(shots(gallery_pages())),
                         [](const auto& shot) { return shot.param.name(); });

class ControlsTest : public GalleryTest {};

TEST_P(ControlsTest, ShowTheirStatesInFewDrawCalls) {
  UiRoot& ui = gallery->ui();
  GlTextures textures;
  CanvasRenderer canvas(textures);
  const int calls = ui.draw(canvas);
  EXPECT_GE(calls, 1);
  EXPECT_LE(calls, 25);
  const Image picture = gallery->window().picture();
  const Rect ring = ui.find<Button>("Focus")->screen_rect();
  const Vec2f left = Vec2f(ring.left() + 1.5f, ring.centre().y) * ui.pixels_a_unit();
  EXPECT_TRUE(near(picture.color(static_cast<int>(left.x), static_cast<int>(left.y)), Color::hex(0xffc845)));
  EXPECT_TRUE(ui.find<Button>("Held")->held());
}
INSTANTIATE_TEST_SUITE_P(Pages, ControlsTest, testing::ValuesIn(shots(control_pages())),
                         [](const auto& shot) { return shot.param.name(); });

}  // namespace
}  // namespace zrv
