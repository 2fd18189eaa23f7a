#include "engine/window/window.h"

#include <algorithm>
#include <utility>

#include <GLES3/gl3.h>

#include "base/freed_memory.h"
#include "engine/window/kinds.h"

namespace zrv {

std::unique_ptr<Window> Window::open(const Options& options) {
  if (options.kind != Kind::headless) keep_freed_memory();
  switch (options.kind) {
    case Kind::shown:
      return open_sdl_window(options);
    case Kind::offscreen:
      return open_offscreen_window(options);
    case Kind::headless:
      break;
  }
  return make_headless_window(options);
}

Window::News Window::take_played() {
  News news = std::exchange(played_, {});
  for (const InputEvent& event : news.events) {
    const bool pad = event.kind == InputEvent::Kind::pad_button || event.kind == InputEvent::Kind::pad_axis;
    if (pad && !std::ranges::count(input_.pads(), event.device)) input_.pad_added(event.device, "Gamepad");
    input_.apply(event);
  }
  if (std::ranges::count(news.notices, WindowNotice::focus_lost) > 0) input_.release_all();
  return news;
}

Image Window::picture() const {
  if (!draws()) return {};
  const Vec2i size = this->size();
  Image image(size.x, size.y, 4);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
  for (int y = 0; y < size.y / 2; ++y)
    std::swap_ranges(image.at(0, y), image.at(0, y) + size.x * 4, image.at(0, size.y - 1 - y));
  for (std::size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
  return image;
}

void Window::finish() const {
  if (draws()) glFinish();
}

}  // namespace zrv
