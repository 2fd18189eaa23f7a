#include "client/shell/client_screens.h"

#include "base/features.h"
#include "client/device/version.h"
#include "client/input/input_router.h"
#include "client/screens/credits.h"
#include "client/screens/whats_new.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {

ClientScreens::ClientScreens(const ScreenKit& kit, const Parts& parts)
    : kit_(kit),
      parts_(parts),
      economy_(kit),
      care_(kit, {economy_, parts.open_browser, parts.in_match, parts.doing, parts.mode}),
      home_(kit, care_.updates, care_.activity),
      first_run_(kit, {parts.router, [this] { parts_.start_practice({}); }}),
      practice_setup_(kit, parts.content.maps, parts.start_practice),
      practice_results_(kit, parts.practice_again),
      settings_(kit, {parts.router, parts.volume_keys, parts.narrator, parts.presentation, parts.heat,
                      [this](Control& box) {
                        if (parts_.add_privacy) parts_.add_privacy(box);
                        care_.safety.add_recent_safety_actions(box);
                      }}),
      zinq_orders_(kit.player, parts.own.store, kit.services.clock),
      account_(kit, economy_, parts.own.account),
      store_(kit, {economy_, parts.own.store, zinq_orders_, parts.content.heroes, parts.renderer}),
      loadout_(kit, {economy_, parts.own.store, parts.own.account, parts.content.heroes, parts.renderer}),
      heroes_(kit, {economy_, parts.own.account, parts.content.heroes, parts.renderer}),
      dressing_room_(kit, {economy_, parts.own, parts.content.cosmetics, parts.renderer}),
      account_deletion_(kit, economy_),
      browser_(kit, {parts.router, [this] { parts_.start_practice({}); }, parts.leave_match,
                     [this] { care_.at_home(); }}) {
  Navigator& navigator = kit.navigator;
  navigator.set("home", [this] {
    parts_.leave_match();
    home_.open();
    care_.at_home();
  });
  navigator.set("practice_setup", [this] { practice_setup_.open_practice_setup(); });
  navigator.set("controller_intro", [this] { first_run_.controller_intro(); });
  navigator.set("whats_new", [this] { open_whats_new(kit_); });
  navigator.set("settings", [this] { settings_.open(); });
  navigator.set("delete_account", [this] { account_deletion_.open_account_deletion(); });
  navigator.set("account", [this] { account_.open(); });
  navigator.set("store", [this] { store_.open(); });
  navigator.set("loadout", [this] { loadout_.open(); });
  navigator.set("heroes", [this] { heroes_.open(); });
  navigator.set("avatar_creator", [this] { dressing_room_.open_avatar_creator(); });
  navigator.set("cosmetics", [this] { dressing_room_.open_cosmetics("store"); });
  if (!kit.services.features.web)
    navigator.set("dress_up", [this] { dressing_room_.open_cosmetics("practice_setup"); });
  navigator.set("credits", [this] { open_credits(kit_); });
  if (kit.services.features.web) browser_.take_over(navigator);
}

void ClientScreens::open_first() {
  const Window* window = kit_.frame.panel().ui()->window();
  const bool seen_by_somebody = window && window->draws();
  if (!parts_.router.preferences.controller_intro_seen)
    kit_.navigator.open("controller_intro");
  else if (seen_by_somebody && !kit_.services.features.web &&
           kit_.services.version.should_show_whats_new(kit_.services.user_files))
    kit_.navigator.open("whats_new");
  else
    kit_.navigator.open("home");
}

}  // namespace zrv
