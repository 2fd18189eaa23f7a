// "LOADOUT": what the player carries into every match.
#pragma once

#include <string>

#include "client/player/possessions.h"
#include "client/shop/economy.h"
#include "client/shop/gear_preview.h"

namespace zrv {

class Renderer;

class LoadoutScreen : MenuScreen {
 public:
  struct Parts {
    Economy& economy;
    Store& store;
    Account& account;
    const ZrvHeroCatalog& heroes;
    Renderer* renderer = nullptr;  // null when nothing is drawn
  };
  // All of it outlives the screen.
  LoadoutScreen(const ScreenKit& kit, const Parts& parts) : MenuScreen(kit), parts_(parts) {}

  void open() { tasks_.run(open_loadout()); }

 private:
  Task<> open_loadout();
  void add_choices(Control& box, ZrvGearPreview& preview);
  void choose(LoadoutSlot slot, const std::string& id);
  std::string chosen(LoadoutSlot slot) const;
  Task<> save();

  const Parts parts_;
  GameLoadout kit_;  // as it is being chosen; leaving the screen drops it
  Tasks tasks_;
};

}  // namespace zrv
