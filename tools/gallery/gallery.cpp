#include "tools/gallery/gallery.h"

#include "client/menu/ui_theme.h"

namespace zrv {
namespace {

constexpr int ABOVE_ALL = 2000;
constexpr int FRAMES = 30;

Features features_of(const Device& device) {
  Features features = build_features();
  features.mobile = device.handheld;
  return features;
}

void add_notch(UiRoot& ui, const Rect& pixels) {
  if (pixels.empty()) return;
  const float scale = ui.pixels_a_unit();
  const Rect notch{pixels.at / scale, pixels.size / scale};
  ui.add_layer("Notch", ABOVE_ALL).paint = [notch](Canvas& canvas) {
    canvas.box({.fill = Color::hex(0x000000), .radius = 12.0f}, notch);
  };
}

}  // namespace

std::unique_ptr<Gallery> Gallery::open(const GalleryScreen& screen, float text_scale) {
  const Vec2i& size = screen.device.pixels;
  auto window = Window::open({.kind = Window::Kind::offscreen, .width = size.x, .height = size.y});
  if (!window) return nullptr;
  return std::unique_ptr<Gallery>(new Gallery(std::move(window), screen, text_scale));
}

Gallery::Gallery(std::unique_ptr<Window> window, const GalleryScreen& screen, float text_scale)
    : window_(std::move(window)),
      text_scale_(text_scale),
      features_(features_of(screen.device)),
      display_(*window_, files_, features_) {
  presentation_.emplace(display_.sound());
  services_.emplace(Services{loop_, clock_, files_, user_files_, assets_, sounds_, display_.sound(),
                             ui().fonts(), features_, texts_, version_, brands_, profile_, *presentation_});
  ui().show_on(screen.device);
  ui().set_theme(ZrvUiTheme::create(text_scale));
  add_notch(ui(), screen.notch);
  ui().layout();
}

void Gallery::show(const GalleryPage& page) {
  page.build({ui(), text_scale_, display_.scene(), clock_, *services_});
  for (int i = 0; i < FRAMES; ++i) {
    clock_.advance_us(1'000'000 / FRAMES);
    display_.tree().tick();
    display_.tree().frame(1.0 / FRAMES);
    display_.tree().free_marked();
    ui().layout();
  }
}

bool Gallery::draw(const std::string& png_file) {
  display_.draw(0.0);
  const std::vector<std::uint8_t> png = encode_png(window_->picture());
  return write_file(png_file, {reinterpret_cast<const char*>(png.data()), png.size()});
}

}  // namespace zrv
