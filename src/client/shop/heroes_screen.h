// "FAVORITE HERO": whom the player calls after ten kills, and whom he keeps for good.
#pragma once

#include <string>
#include <vector>

#include "client/player/possessions.h"
#include "client/shop/economy.h"

namespace zrv {

class Renderer;
class ZrvGearPreview;
class ZrvHeroCatalog;

class HeroesScreen : MenuScreen {
 public:
  struct Parts {
    Economy& economy;
    Account& account;
    const ZrvHeroCatalog& heroes;
    Renderer* renderer = nullptr;  // null when nothing is drawn
  };
  // All of it outlives the screen.
  HeroesScreen(const ScreenKit& kit, const Parts& parts) : MenuScreen(kit), parts_(parts) {}

  void open() { tasks_.run(open_heroes("")); }

 private:
  // `last`: the hero whom the player has just chosen or bought, or tried to; empty: none.
  Task<> open_heroes(std::string last);
  void tell_outcome(Control& page, const std::string& hero);
  void add_card(Control& cards, const HeroOffer& offer, ZrvGearPreview& preview);
  void add_unlock(Control& card, const HeroOffer& offer);
  Task<> choose(std::string id);
  Task<> unlock(std::string id);

  const Parts parts_;
  Tasks tasks_;
};

}  // namespace zrv
