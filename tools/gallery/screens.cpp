// The menu screens, as the shell shows them.
#include <filesystem>
#include <initializer_list>
#include <memory>

#include "base/files.h"
#include "client/input/input_router.h"
#include "client/input/volume_keys.h"
#include "client/narrator/narrator.h"
#include "client/shell/client_screens.h"
#include "client/shell/menu_ambience.h"
#include "engine/input/input_state.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

struct Menus {
  explicit Menus(const GallerySet& set)
      : router(
            input, [] { return false; }, set.ui.device().handheld),
        frame(set.ui, set.services),
        narrator(set.services, files),
        ambience(set.ui, set.services),
        maps(set.services.files) {
    ambience.ensure_menu_backdrop();
    screens =
        std::make_unique<ClientScreens>(set.services, ClientScreens::Parts{.frame = frame,
                                                                           .navigator = navigator,
                                                                           .router = router,
                                                                           .files = files,
                                                                           .narrator = narrator,
                                                                           .volume_keys = volume_keys,
                                                                           .presentation = presentation,
                                                                           .maps = maps,
                                                                           .leave_match = [] {},
                                                                           .start_practice = [](auto&) {},
                                                                           .practice_again = [] {}});
  }

  InputState input;
  ZrvInputRouter router;
  Files files{std::filesystem::temp_directory_path() / "zrv_gallery"};
  ManualClock clock;
  MainLoop loop{clock};
  VolumeKeys volume_keys{files, router, loop, {}, {}};
  ZrvPresentationPreferences presentation{files};
  ScreenFrame frame;
  Navigator navigator;
  ZrvNarrator narrator;
  MenuAmbience ambience;
  ZrvMaps maps;
  std::unique_ptr<ClientScreens> screens;
};

// Lives as long as the page.
std::shared_ptr<Menus> add_menus(const GallerySet& set) {
  auto menus = std::make_shared<Menus>(set);
  set.ui.hear(set.ui.noticed, [menus](WindowNotice) {});
  return menus;
}

GalleryPage page(const char* name, const char* screen, std::initializer_list<const char*> presses = {}) {
  return {name, [screen, buttons = std::vector<const char*>(presses)](const GallerySet& set) {
            add_menus(set)->navigator.open(screen);
            for (const char* button : buttons) set.ui.find<Button>(button)->activate();
          }};
}

// Over a street at night, after a minute.
struct Paused {
  explicit Paused(const GallerySet& set, Mode mode)
      : content(set.services.files), feel(set.services.clock), match(content, {.mode = mode}, feel) {
    while (match.world.active_ticks < 60 * ZrvRules::HZ) match.act({});
  }
  Content content;
  ZrvLocalFeel feel;
  PracticeMatch match;
};

void build_results(const GallerySet& set, Mode mode) {
  const auto menus = add_menus(set);
  Paused over(set, mode);
  over.match.world.result = MatchResult{.winner = Team::red, .red_score = 31, .blue_score = 27, .mode = mode};
  menus->screens->open_practice_results(over.match.match(), over.match.fighter());
}

}  // namespace

GalleryPages screen_pages() {
  return {page("home", "home"),
          page("home_more", "home", {"HomeMoreToggle"}),
          page("controller_intro", "controller_intro"),
          page("pairing_help", "controller_intro", {"Action_Pairing help"}),
          page("practice_setup", "practice_setup"),
          page("whats_new", "whats_new"),
          page("credits", "credits"),
          page("settings", "settings"),
          page("settings_changed", "settings", {"invert_y"}),
          page("binding", "settings", {"keyboard_jump"}),
          {"results_turf", [](const GallerySet& set) { build_results(set, Mode::turf); }},
          {"results_ffa", [](const GallerySet& set) { build_results(set, Mode::ffa); }}};
}

}  // namespace zrv
