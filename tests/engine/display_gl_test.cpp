// What a player does and sees, with all parts put together.
#include "engine/display.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "base/resources.h"
#include "engine/scene/light.h"
#include "engine/scene/stage.h"
#include "engine/sound/player.h"
#include "engine/ui/button.h"
#include "engine/ui/pictures.h"

namespace zrv {
namespace {

constexpr Color RED = Color::hex(0xff0000);

// A window that is told what happens to it.
class PlayedWindow : public Window {
 public:
  PlayedWindow() : Window(Kind::headless) {}
  News poll() override { return std::exchange(next, {}); }
  void present() override {}
  Vec2i size() const override { return pixels; }
  float dpi() const override { return 320.0f; }
  PixelRect safe_area() const override { return {80, 0, pixels.x - 80, pixels.y}; }
  void type_text(bool, const PixelRect&) override {}

  News next;
  Vec2i pixels{1600, 800};
};

TEST(Display, MeasuresAPhonesCanvasInItsOwnUnits) {
  PlayedWindow window;
  Display display(window, shipped_resources(), {.mobile = true});
  EXPECT_EQ(display.ui().size(), Vec2f(800, 400));
  EXPECT_EQ(display.ui().safe_area(), (Rect{{40, 0}, {760, 400}}));
  EXPECT_EQ(window.pixels_a_unit, 2.0f) << "events come in the same units";
  window.pixels = {800, 1600};
  window.next.notices = {WindowNotice::resized};
  display.serve_events();
  EXPECT_EQ(display.ui().size(), Vec2f(400, 800));
}

TEST(Display, LosingTheFocusLetsGoOfEverything) {
  PlayedWindow window;
  Display display(window, shipped_resources());
  auto& fire = display.ui().add<Button>("Fire");
  fire.set_rect({{0, 0}, {100, 100}});
  int presses = 0;
  fire.hear(fire.pressed, [&] { ++presses; });
  window.next.events = {{.kind = InputEvent::Kind::touch, .pressed = true, .position = {50, 50}}};
  display.serve_events();
  EXPECT_TRUE(fire.held());
  window.next.notices = {WindowNotice::focus_lost};
  display.serve_events();
  EXPECT_FALSE(fire.held());
  window.next = {{{.kind = InputEvent::Kind::touch, .pressed = true, .position = {50, 50}}},
                 {WindowNotice::focus_lost}};
  display.serve_events();
  EXPECT_FALSE(fire.held()) << "both since the last turn";
  EXPECT_EQ(presses, 0);
}

// The match takes the mouse while it still rests on a control, or holds it.
TEST(Display, ACapturedMouseLeavesTheControls) {
  PlayedWindow window;
  Display display(window, shipped_resources());
  auto& button = display.ui().add<Button>("Map");
  button.set_rect({{0, 0}, {100, 100}});
  button.tooltip = "Map";
  using Kind = InputEvent::Kind;
  const int left = static_cast<int>(MouseButton::left);
  window.next.events = {{.kind = Kind::mouse_motion, .position = {50, 50}},
                        {.kind = Kind::mouse_button, .code = left, .pressed = true, .position = {50, 50}}};
  display.serve_events();
  EXPECT_TRUE(button.held());
  window.capture_pointer(true);
  window.next.events = {{.kind = Kind::mouse_button, .code = left, .position = {50, 50}},
                        {.kind = Kind::mouse_motion, .position = {50, 50}}};
  display.serve_events();
  EXPECT_FALSE(button.held());
  display.tree().frame(1.0);
  EXPECT_EQ(display.ui().find("Tooltip"), nullptr);
}

// "Resume" closes the menu, and a button of the HUD stands in its place.
TEST(Display, ACapturedMouseMeetsNothingThatComesBelowIt) {
  PlayedWindow window;
  Display display(window, shipped_resources());
  window.next.events = {{.kind = InputEvent::Kind::mouse_motion, .position = {50, 50}}};
  display.serve_events();
  window.capture_pointer(true);
  auto& button = display.ui().add<Button>("Fire");
  button.set_rect({{0, 0}, {100, 100}});
  bool hovered = false;
  button.hear(button.hover_changed, [&](bool on) { hovered = on; });
  display.ui().layout();
  EXPECT_FALSE(hovered);
  window.capture_pointer(false);
  window.next.events = {{.kind = InputEvent::Kind::mouse_motion, .position = {50, 50}}};
  display.serve_events();
  EXPECT_TRUE(hovered);
}

TEST(Display, HearsFromWhereTheCameraStands) {
  PlayedWindow window;
  Display display(window, shipped_resources());
  auto& stage = display.scene().add<Stage>("World");
  auto& camera = stage.add<Camera>("Camera");
  camera.transform = Transform::looking({0, 0, 0}, {0, 0, 5});  // turned round
  camera.make_current();
  auto& shot = stage.add<SoundPlayer3D>("Shot", display.sound());
  shot.transform.origin = {5, 0, 0};
  const auto noise = std::make_shared<Sound>();
  noise->samples.assign(4096, 0.5f);
  shot.voice.sound = noise;
  display.draw(0.0);
  shot.play();
  std::vector<float> stereo(2048);
  display.sound().mix(stereo);
  EXPECT_GT(stereo[1000], 4 * stereo[1001]) << "on the left";
}

TEST(Display, DrawsWorldsBelowTheInterfaceAndClearsWhereThereIsNone) {
  const auto window = Window::open({.kind = Window::Kind::offscreen, .width = 64, .height = 32});
  ASSERT_TRUE(window) << "Mesa's software OpenGL is missing";
  Display display(*window, shipped_resources());
  display.ui().show_on({.pixels = {64, 32}}, 1.0f);
  auto& stage = display.scene().add<Stage>("World");
  stage.environment->background = Environment::Background::color;
  stage.environment->background_color = Color::hex(0x0000ff);
  stage.add<Camera>("Camera").make_current();
  display.ui().add<ColorRect>("Left", RED).set_rect({{0, 0}, {32, 32}});
  display.draw(0.0);
  Image picture = window->picture();
  EXPECT_EQ(picture.color(10, 10), RED);
  EXPECT_GT(picture.color(50, 10).b, 0.5f);
  display.present();
  stage.hide();
  display.draw(0.0);
  picture = window->picture();
  EXPECT_EQ(picture.color(10, 10), RED);
  EXPECT_EQ(picture.color(50, 10).b, 0.0f);
}

}  // namespace
}  // namespace zrv
