// Takes a picture of every control in every state, without a display:
//   zrv_gallery FILE.png [desktop|phone|portrait] [TEXT_SCALE] [SCROLLED] [BUTTON]
// The button of that name is pressed first.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "base/files.h"
#include "base/resources.h"
#include "engine/display.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll.h"
#include "tools/gallery/page.h"

namespace zrv {
namespace {

int run(const char* file, const Device& device, float text_scale, int scrolled, const char* pressed) {
  const auto window =
      Window::open({.kind = Window::Kind::offscreen, .width = device.pixels.x, .height = device.pixels.y});
  if (!window) return 1;
  Display display(*window, shipped_resources());
  UiRoot& ui = display.ui();
  ui.show_on(device);
  build_gallery(ui, text_scale);
  ui.find<Scroll>("Scroll")->set_offset(scrolled);
  ui.layout();
  if (auto* button = ui.find<Button>(pressed)) button->activate();
  display.draw(0.0);
  const std::vector<std::uint8_t> png = encode_png(window->picture());
  return write_file(file, {reinterpret_cast<const char*>(png.data()), png.size()}) ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  if (count < 2 || words[1][0] == '-')
    return std::puts("zrv_gallery FILE.png [desktop|phone|portrait] [TEXT_SCALE] [SCROLLED] [BUTTON]"), 2;
  const auto* screen = std::ranges::find(
      zrv::GALLERY_SCREENS, std::string_view(count > 2 ? words[2] : "desktop"), &zrv::GalleryScreen::name);
  if (screen == std::end(zrv::GALLERY_SCREENS)) return std::puts("no such screen"), 2;
  return zrv::run(words[1], screen->device, count > 3 ? std::strtof(words[3], nullptr) : 1.0f,
                  count > 4 ? std::atoi(words[4]) : 0, count > 5 ? words[5] : "");
}
