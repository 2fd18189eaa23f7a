// The menu screens as the shell has them, for pages that begin with one.
#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "base/files.h"
#include "client/input/input_router.h"
#include "client/input/volume_keys.h"
#include "client/narrator/narrator.h"
#include "client/shell/client_screens.h"
#include "client/shell/menu_ambience.h"
#include "engine/input/input_state.h"
#include "sim/wire/contracts.h"
#include "tools/gallery/gallery.h"

namespace zrv {

struct Menus {
  explicit Menus(const GallerySet& set)
      : router(
            input, [] { return false; }, set.ui.device().handheld),
        files(set.services.user_files),
        clock(set.clock),
        loop(set.services.loop),
        frame(set.ui, set.services),
        narrator(set.services),
        ambience(set.ui, set.services),
        content(set.services.files),
        contracts(set.services.files),
        own({.loop = loop,
             .contracts = contracts,
             .content = content,
             .files = files,
             .storage = &storage,
             .features = {.debug = true},
             .open_browser = [](const std::string&) { return true; },
             .read_config = [this] { return ClientConfig{.api_url = backend}; },
             .usable_authority = {}}) {
    ambience.ensure_menu_backdrop();
    frame.follow_player([this] { return own.player->session_player_id(); });
    screens = std::make_unique<ClientScreens>(
        ScreenKit{set.services, frame, navigator, *own.player},
        ClientScreens::Parts{.router = router,
                             .narrator = narrator,
                             .volume_keys = volume_keys,
                             .presentation = presentation,
                             .own = own,
                             .content = content,
                             .leave_match = [] {},
                             .start_practice = [](auto&) {},
                             .practice_again = [] {},
                             .open_browser = [](const std::string&) { return true; },
                             .in_match = [] { return false; },
                             .doing = [] { return std::string("menu"); },
                             .mode = [] { return std::string(); }});
  }

  InputState input;
  ZrvInputRouter router;
  Files& files;
  ManualClock& clock;
  MainLoop& loop;
  VolumeKeys volume_keys{files, router, loop, {}, {}};
  ZrvPresentationPreferences presentation{files};
  ScreenFrame frame;
  Navigator navigator;
  ZrvNarrator narrator;
  MenuAmbience ambience;
  Content content;
  ZrvContracts contracts;
  MemorySessionStorage storage;
  std::string backend;  // its address; empty: none can be reached
  Possessions own;
  std::unique_ptr<ClientScreens> screens;
};

// Adds the menus, which live as long as the page.
inline std::shared_ptr<Menus> add_menus(const GallerySet& set) {
  auto menus = std::make_shared<Menus>(set);
  set.ui.hear(set.ui.noticed, [menus](WindowNotice) {});
  return menus;
}

}  // namespace zrv
