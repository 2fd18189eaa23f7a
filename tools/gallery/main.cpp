// Takes a picture of a page of the interface, without a display:
//   zrv_gallery PAGE FILE.png [desktop|phone|small|portrait] [TEXT_SCALE] [SCROLLED] [BUTTON]
// The button of that name is pressed first. Without arguments it names the pages.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "engine/ui/button.h"
#include "engine/ui/scroll.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

int name_pages() {
  std::puts(
      "zrv_gallery PAGE FILE.png [desktop|phone|small|portrait] [TEXT_SCALE] [SCROLLED] [BUTTON]\nPages:");
  for (const GalleryPage& page : gallery_pages()) std::printf("  %s\n", page.name.c_str());
  return 2;
}

int run(int count, char** words) {
  const GalleryPages pages = gallery_pages();
  const auto page = std::ranges::find(pages, std::string_view(count > 2 ? words[1] : ""), &GalleryPage::name);
  const auto* screen = std::ranges::find(GALLERY_SCREENS, std::string_view(count > 3 ? words[3] : "desktop"),
                                         &GalleryScreen::name);
  if (page == pages.end() || screen == std::end(GALLERY_SCREENS)) return name_pages();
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
