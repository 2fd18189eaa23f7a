// What is recorded on a canvas, seen on the screen.
#include "engine/ui/canvas_renderer.h"

#include "base/resources.h"
#include "engine/ui/ui_root.h"
#include "tests/engine/render/gl_fixture.h"

namespace zrv {
namespace {

constexpr Color WHITE{};
constexpr Color RED = Color::hex(0xff0000);

struct CanvasTest : GlTest {
  CanvasTest() : GlTest(400, 240) {}
  void SetUp() override {
    GlTest::SetUp();
    screen = std::make_unique<CanvasRenderer>(*textures);
  }

  Image show(const std::string& name, const CanvasRenderer::Place& place = {.clip = {{0, 0}, {200, 120}}}) {
    draw(name);  // clears
    screen->begin(window->size(), 2.0f, fonts.atlas());
    screen->add(drawing, place);
    calls = screen->end();
    Image picture = window->picture();
    const std::vector<std::uint8_t> file = encode_png(picture);
    write_file(std::filesystem::path(ZRV_BUILD_DIR) / "pictures" / (name + ".png"),
               std::string_view(reinterpret_cast<const char*>(file.data()), file.size()));
    return picture;
  }

  Resources files = shipped_resources();
  Fonts fonts{files};
  Drawing drawing;
  Canvas canvas{drawing, fonts, 2.0f};
  std::unique_ptr<CanvasRenderer> screen;
  int calls = 0;
};

TEST_F(CanvasTest, ShapesFillTheirInsideOnly) {
  canvas.rect({{10, 10}, {20, 20}}, RED);
  canvas.disc({60, 20}, 10, RED);
  canvas.box({.fill = RED, .border = WHITE, .border_width = 3, .radius = 8}, {{90, 10}, {40, 20}});
  canvas.arc({160, 20}, 10, Canvas::UPWARDS, 0.0f, RED, 4);
  const std::vector<Vec2f> arrow{{10, 60}, {30, 50}, {50, 60}, {30, 55}};
  canvas.polygon(arrow, RED);
  canvas.line({70, 50}, {110, 70}, RED, 3);
  const Image picture = show("canvas_shapes");
  const struct {
    const char* name;
    int x, y;
    bool red;
  } cases[] = {{"rectangle", 20, 20, true},
               {"beside the rectangle", 32, 20, false},
               {"disc", 60, 20, true},
               {"corner of the disc", 52, 12, false},
               {"box", 110, 20, true},
               {"round corner of the box", 90, 10, false},
               {"arc up right", 167, 13, true},
               {"arc's missing quarter", 153, 27, false},
               {"middle of the arc", 160, 20, false},
               {"arrow", 30, 52, true},
               {"the arrow's notch", 30, 58, false},
               {"line", 90, 60, true}};
  for (const auto& c : cases) EXPECT_EQ(picture.color(c.x * 2, c.y * 2).r > 0.9f, c.red) << c.name;
  EXPECT_GT(picture.color(91 * 2, 20 * 2).g, 0.9f) << "border";
  EXPECT_EQ(calls, 1);
}

TEST_F(CanvasTest, TextIsAsWideAsMeasuredAndKeepsItsRim) {
  const Font font{.size = 24, .bold = true};
  const float width = fonts.width(font, "Hold B ♥");
  canvas.text({10, 40}, "Hold B ♥", font, WHITE, {RED, 4});
  canvas.text({10, 80}, "Hold B", {.face = Face::display, .size = 24}, WHITE);
  canvas.text({100, 80}, "slanted", {.size = 18, .italic = true}, WHITE);
  const Image picture = show("canvas_text");
  int first = 400, last = 0;
  for (int x = 0; x < 400; ++x)
    for (int y = 30; y < 90; ++y)
      if (picture.color(x, y).g > 0.9f) first = std::min(first, x), last = std::max(last, x);
  EXPECT_NEAR(static_cast<float>(last - first), width * 2, 10.0f);
  EXPECT_LT(first, 26);
}

TEST_F(CanvasTest, PicturesThatRepeatDoNotShowTheirOtherSideAtTheEdge) {
  Image image(2, 1, 4);
  image.pixels = {255, 0, 0, 255, 0, 0, 255, 255};
  const auto texture =
      std::make_shared<Texture>(std::move(image), Texture::Options{.repeat = true, .mipmaps = false});
  canvas.picture(texture, {{0, 0}, {200, 120}});
  const Image picture = show("canvas_picture");
  EXPECT_EQ(picture.color(0, 100), RED);
  EXPECT_EQ(picture.color(399, 100), Color::hex(0x0000ff));
}

TEST_F(CanvasTest, PlaceSizeFadingAndClipComeAfterwards) {
  canvas.rect({{0, 0}, {50, 50}}, WHITE);
  const Image picture =
      show("canvas_place", {.at = {20, 20}, .size = 0.5f, .opacity = 0.5f, .clip = {{20, 20}, {10, 100}}});
  const float clear = picture.color(10, 10).r;
  EXPECT_NEAR(picture.color(50, 50).r, clear + (1.0f - clear) * 0.5f, 0.05f);
  EXPECT_EQ(picture.color(64, 50).r, clear);
  EXPECT_NEAR(picture.color(50, 92).r, picture.color(64, 92).r, 0.02f);
}

struct Line : Control {
  void on_draw(Canvas&) override { ++drawn; }
  int drawn = 0;
};

// Or the frame in which a long page opens would wait for all its letters.
TEST_F(CanvasTest, WhatAListHidesIsDrawnWhenItComes) {
  auto& ui = tree.root().add<UiRoot>(fonts);
  ui.show_on({.pixels = window->size()}, 2.0f);
  auto& list = ui.add<Control>("List");
  list.clip = true;
  list.set_rect({{0, 0}, {200, 50}});
  auto& seen = list.add<Line>();
  seen.set_rect({{0, 0}, {200, 40}});
  auto& below = list.add<Line>();
  below.set_rect({{0, 100}, {200, 40}});
  ui.draw(*screen);
  EXPECT_EQ(seen.drawn, 1);
  EXPECT_EQ(below.drawn, 0);
  below.set_rect({{0, 20}, {200, 40}});
  ui.draw(*screen);
  EXPECT_EQ(seen.drawn, 1);
  EXPECT_EQ(below.drawn, 1);
}

}  // namespace
}  // namespace zrv
