// What is seen and heard behind the menus.
#pragma once

#include "client/services.h"
#include "engine/sound/player.h"
#include "engine/ui/ui_root.h"

namespace zrv {

class MenuAmbience {
 public:
  MenuAmbience(UiRoot& ui, const Services& services);

  // Called with every menu screen; the backdrop goes on from one to the next.
  void ensure_menu_backdrop();
  // Called before a match is seen.
  void free_menu_backdrop();

 private:
  UiRoot& ui_;
  const Services services_;
  SoundLoop& music_;
  NodeRef<Control> backdrop_;
};

}  // namespace zrv
