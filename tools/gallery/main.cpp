// Takes a picture of a page of the interface, without a display:
//   zrv_gallery PAGE FILE.png [desktop|phone|small|portrait|WIDTHxHEIGHT[+NOTCH]] [TEXT_SCALE] [SCROLLED]
//   [BUTTON]
// The button of that name is pressed first. 667x320+44 is a phone of that size in its browser, with a notch
// at the left. Without arguments it names the pages.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string_view>

#include "engine/ui/button.h"
#include "engine/ui/scroll.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

int name_pages() {
  std::puts(
      "zrv_gallery PAGE FILE.png [desktop|phone|small|portrait|WIDTHxHEIGHT[+NOTCH]]\n"
      "    [TEXT_SCALE] [SCROLLED] [BUTTON]\nPages:");
  for (const GalleryPage& page : gallery_pages()) std::printf("  %s\n", page.name.c_str());
  return 2;
}

std::optional<GalleryScreen> screen_called(const char* name) {
  for (const GalleryScreen& screen : GALLERY_SCREENS)
    if (std::string_view(name) == screen.name) return screen;
  constexpr int SHARP = 2;
  Vec2i size{0};
  int notch = 0;
  if (std::sscanf(name, "%dx%d+%d", &size.x, &size.y, &notch) < 2) return {};
  const Vec2f pixels = size * SHARP, left{static_cast<float>(notch * SHARP), 0.0f};
  return GalleryScreen{name,
                       {.pixels = size * SHARP,
                        .dpi = 160.0f * SHARP,
                        .safe_area = {left, pixels - left},
                        .handheld = true,
                        .touchscreen = true},
                       {{0.0f, 0.36f * pixels.y}, left * 0.7f + Vec2f(0.0f, 0.28f * pixels.y)}};
}

int run(int count, char** words) {
  const GalleryPages pages = gallery_pages();
  const auto page = std::ranges::find(pages, std::string_view(count > 2 ? words[1] : ""), &GalleryPage::name);
  const auto screen = screen_called(count > 3 ? words[3] : "desktop");
  if (page == pages.end() || !screen) return name_pages();
  const auto gallery = Gallery::open(*screen, count > 4 ? std::strtof(words[4], nullptr) : 1.0f);
  if (!gallery) return 1;
  gallery->show(*page);
  if (const auto scrolls = gallery->ui().all<Scroll>(); count > 5 && !scrolls.empty())
    scrolls.front()->set_offset(std::atoi(words[5]));
  if (auto* button = count > 6 ? gallery->ui().find<Button>(words[6]) : nullptr) button->activate();
  return gallery->draw(words[2]) ? 0 : 1;
}

}  // namespace
}  // namespace zrv

int main(int count, char** words) {
  return zrv::run(count, words);
}
