// Pictures of pages of the interface, to be looked at and to be tested: a page is built on a kind of screen
// and drawn without a display.
//
// A page is a row of its room's list. A new room needs a source with such a list, its name below and in
// pages.cpp:
//   GalleryPages store_pages() {
//     return {{"store_empty", [](const GallerySet& set) { set.ui.add<Store>(set.services, Goods{}); }}};
//   }
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/clock.h"
#include "base/files.h"
#include "base/resources.h"
#include "client/device/version.h"
#include "client/menu/brands.h"
#include "client/quality/frame_profile.h"
#include "client/services.h"
#include "client/settings/live_presentation.h"
#include "engine/display.h"
#include "engine/resources/assets.h"
#include "engine/text/text_catalog.h"

namespace zrv {

// What a page stands on. All of it outlives the page.
struct GallerySet {
  UiRoot& ui;  // already laid out for the screen, with the game's theme at the text scale
  float text_scale;
  Node& scene;  // for a world behind the page
  ManualClock& clock;
  const Services& services;
};

struct GalleryPage {
  std::string name;
  std::function<void(const GallerySet&)> build;
};
using GalleryPages = std::vector<GalleryPage>;

GalleryPages control_pages();
GalleryPages hud_pages();
GalleryPages menu_pages();
GalleryPages offer_pages();
GalleryPages screen_pages();
GalleryPages shop_pages();
GalleryPages studio_pages();
GalleryPages support_pages();
// The pages of all rooms.
GalleryPages gallery_pages();

struct GalleryScreen {
  const char* name;
  Device device;
  Rect notch{};  // pixels that no player sees
};
// clang-format off
inline constexpr GalleryScreen GALLERY_SCREENS[] = {
    {"desktop",  {}},
    {"phone",    {.pixels = {1828, 822}, .dpi = 320.0f, .safe_area = {{88, 0}, {1740, 780}},
                  .handheld = true, .touchscreen = true}, {{0, 261}, {60, 300}}},
    {"small",    {.pixels = {1280, 720}, .dpi = 320.0f, .handheld = true, .touchscreen = true}},
    {"portrait", {.pixels = {822, 1828}, .dpi = 320.0f, .safe_area = {{0, 88}, {822, 1698}},
                  .handheld = true, .touchscreen = true}, {{261, 0}, {300, 60}}},
};
// clang-format on

// One screen with one page.
class Gallery {
 public:
  // Opens a screen; null without OpenGL, and the log says why.
  static std::unique_ptr<Gallery> open(const GalleryScreen& screen, float text_scale);

  // Builds the page and runs for a second, so that whatever comes in has come.
  void show(const GalleryPage& page);
  UiRoot& ui() { return display_.ui(); }
  // Writes the picture; false when the file can't be written.
  bool draw(const std::string& png_file);
  const Window& window() const { return *window_; }

 private:
  Gallery(std::unique_ptr<Window> window, const GalleryScreen& screen, float text_scale);

  std::unique_ptr<Window> window_;
  float text_scale_;
  Features features_;
  Resources files_ = shipped_resources();
  Files user_files_{std::filesystem::temp_directory_path() / "zrv_gallery"};
  ManualClock clock_;
  MainLoop loop_{clock_};
  Assets assets_{files_};
  Sounds sounds_{files_};
  ZrvTextCatalog texts_;
  ZrvVersion version_{files_, features_};
  BrandCatalogue brands_{files_, features_};
  ZrvFrameProfile profile_{loop_, features_};
  std::optional<LivePresentation> presentation_;
  std::optional<Services> services_;
  Display display_;  // the last: the page in it uses all the others
};

}  // namespace zrv
