// "CONTROLS & PRIVACY": all that a player can set.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "client/menu/menu_screen.h"
#include "client/settings/presentation_preferences.h"

namespace zrv {

class SettingsForm;
class VolumeKeys;
class ZrvNarrator;
class ZrvInputRouter;

class SettingsScreen : MenuScreen {
 public:
  struct Parts {
    ZrvInputRouter& router;
    VolumeKeys& volume_keys;
    ZrvNarrator& narrator;
    ZrvPresentationPreferences& presentation;
    std::function<std::string_view()> heat;  // of the phone, in a word; unset elsewhere
    // What later rooms have to set, above the account's end.
    std::function<void(Control& box)> add_more;
  };
  // All of it outlives the screen.
  SettingsScreen(const ScreenKit& kit, const Parts& parts) : MenuScreen(kit), parts_(parts) {}

  void open();

 private:
  void leave();
  std::string description() const;
  SettingsForm& add_control_form(Control& box);
  void add_footer(SettingsForm& controls, SettingsForm& presentation);
  void add_switches(Control& box);

  const Parts parts_;
  NodeRef<Button> back_, save_;
  bool asked_ = false;  // whether he wants to lose what he has changed
};

// Which control does what, for what the player has in his hands.
std::string control_instructions(const ZrvTextCatalog& texts, const ZrvInputRouter& router);

}  // namespace zrv
