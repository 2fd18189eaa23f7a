#include "client/shell/client_screens.h"

#include "base/features.h"
#include "client/device/version.h"
#include "client/input/input_router.h"
#include "client/screens/credits.h"
#include "client/screens/whats_new.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {

ClientScreens::ClientScreens(const Services& services, const Parts& parts)
    : services_(services),
      parts_(parts),
      home_(services, parts.frame, parts.navigator),
      first_run_(services, parts.frame, parts.navigator,
                 {parts.router, parts.files, [this] { parts_.start_practice({}); }}),
      practice_setup_(services, parts.frame, parts.navigator, parts.maps, parts.start_practice),
      practice_results_(services, parts.frame, parts.navigator, parts.practice_again),
      settings_(services, {parts.frame, parts.navigator, parts.files, parts.router, parts.volume_keys,
                           parts.narrator, parts.presentation, parts.heat}) {
  Navigator& navigator = parts.navigator;
  navigator.set("home", [this] {
    parts_.leave_match();
    home_.open();
  });
  navigator.set("practice_setup", [this] { practice_setup_.open_practice_setup(); });
  navigator.set("controller_intro", [this] { first_run_.controller_intro(); });
  navigator.set("whats_new",
                [this] { open_whats_new(services_, parts_.frame, parts_.navigator, parts_.files); });
  navigator.set("settings", [this] { settings_.open(); });
  navigator.set("credits", [this] { open_credits(services_, parts_.frame, parts_.navigator); });
}

void ClientScreens::open_first() {
  const Window* window = parts_.frame.panel().ui()->window();
  const bool seen_by_somebody = window && window->draws();
  if (!parts_.router.preferences.controller_intro_seen)
    parts_.navigator.open("controller_intro");
  else if (seen_by_somebody && !services_.features.web &&
           services_.version.should_show_whats_new(parts_.files))
    parts_.navigator.open("whats_new");
  else
    parts_.navigator.open("home");
}

}  // namespace zrv
