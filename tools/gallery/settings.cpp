// The player's settings.
#include <memory>

#include "base/files.h"
#include "client/device/platform.h"
#include "client/input/input_router.h"
#include "client/input/volume_keys.h"
#include "client/settings/settings_screen.h"
#include "engine/ui/pictures.h"
#include "engine/ui/ui_root.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

// Everything that the screen needs, for as long as the page is shown. Nothing is saved.
struct Set {
  explicit Set(const GallerySet& set)
      : frame(set.ui, set.services),
        router(
            input, [] { return false; }, set.ui.device().handheld),
        volume_keys(files, router, loop, set.services.features, {}),
        screen(set.services, {frame, navigator, files, router, volume_keys, presentation}) {
    navigator.set("credits", [] {});
  }

  Files files{"/nonexistent"};
  ManualClock clock;
  MainLoop loop{clock};
  InputState input;
  ScreenFrame frame;
  Navigator navigator;
  ZrvInputRouter router;
  VolumeKeys volume_keys;
  ZrvPresentationPreferences presentation{files};
  SettingsScreen screen;
};

void build_settings(const GallerySet& set) {
  set.ui.add<Picture>("Street", set.services.assets.texture("UI/menu-backdrop.jpg"), Picture::Fit::cover)
      .fill_parent();
  const auto all = std::make_shared<Set>(set);
  all->screen.open();
  set.ui.hear(set.ui.resized, [all] {});  // lives as long as the page
}

void build_binding(const GallerySet& set) {
  build_settings(set);
  set.ui.layout();
  set.ui.find<Button>("keyboard_jump")->activate();
}

}  // namespace

GalleryPages settings_pages() {
  return {{"settings", build_settings}, {"binding", build_binding}};
}

}  // namespace zrv
