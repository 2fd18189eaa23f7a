// "DRIP & IRON": paint for guns, clothes, characters, emotes and crew tags, tried on before they are bought.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "client/menu/menu_screen.h"
#include "client/player/possessions.h"
#include "client/shop/cosmetics/studio.h"
#include "client/shop/press_guard.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll.h"

namespace zrv {

class ZrvCosmeticStore : MenuScreen, public Control {
 public:
  struct Parts {
    Store& store;
    Wardrobe& wardrobe;
    const ZrvCosmetics& catalogue;
    Renderer* renderer = nullptr;  // null when nothing is drawn
  };
  // All of it outlives the store.
  ZrvCosmeticStore(const ScreenKit& kit, const Parts& parts);
  std::string_view type_name() const override { return "ZrvCosmeticStore"; }

  Signal<> closed;  // the player goes back

  void preview(const std::string& id);
  // Shows the skin that is looked at in another style; tier 0 is the one that the player owns.
  void set_preview_style(std::string finish, int tier);

 protected:
  void on_ready() override;
  void on_leave() override { tasks_.clear(); }

 private:
  // Where the focus is in the list, which is often built anew.
  struct Place {
    std::string row, button;
  };

  void build();
  void arrange();
  Task<> load();
  void show_state();  // of all that he has and looks at

  // --- The list.
  void show_kind(std::string_view kind);
  void render();
  void add_item(const CatalogItem& item);
  void add_actions(Control& row, const CatalogItem& item);
  void mark_previewed();
  Place focused_place() const;
  void restore_focus(const Place& place);
  Button& small(Control& row, std::string name, std::string text, ScreenFrame::Action action);
  bool owned(std::string_view id) const;
  bool worn(const CatalogItem& item) const;
  std::int64_t gold() const { return player_.profile ? player_.profile->gold : 0; }
  bool mocked() const { return player_.stand_in != nullptr; }
  std::string message(std::string_view text, ZrvTextCatalog::Values values = {}) const {
    return services_.texts.message(text, values);
  }
  Task<std::string> equip(std::string id, bool on);
  void tell(std::string text);  // how the last action ended

  // --- The studio.
  EquippedCosmetics preview_cosmetics() const;
  SkinStyle preview_style(std::string_view skin) const;
  void rebuild_preview();

  // --- How a skin is finished.
  void render_style();
  void add_finishes(const CatalogItem& skin);
  void add_upgrades(const CatalogItem& skin);
  void pick_finish(const std::string& finish);
  Task<std::string> wear_finish();
  Task<std::string> upgrade(std::string id, Currency currency);
  std::string told_of_upgrade(const Outcome& upgraded, std::string_view skin) const;

  // --- Requests, one at a time. Each gives what the player reads at its end.
  using Request = std::function<Task<std::string>()>;
  // `item`: whose buttons take each other's place, so that a double click asks for one thing.
  void ask(const std::string& item, const Request& request);
  ScreenFrame::Action asking(std::string item, Request request);  // for a button
  Task<> finish(PressGuard::Turn turn, Task<std::string> request);

  // --- Payment.
  std::string not_confirmed() const;
  std::string paid_for() const;
  std::string told_of_purchase(const Outcome& bought, const CatalogItem& item) const;
  Task<Outcome> pay(std::function<Task<Outcome>()> payment);
  Task<std::string> settle();
  Task<std::string> buy(std::string id);
  Task<bool> paid_already(std::string id);
  void follow_browser();
  Task<> look_for_payment();
  Task<std::string> pay_by_card(std::string id);
  Task<std::string> choose_coin(std::string id);
  Task<std::string> pay_in(std::string id, std::string coin);
  void show_order(const CryptoOrder& order, const std::string& coin);
  void show_payment(Control& part);
  void end_order();
  bool crypto_row_has_focus() const;
  Task<> poll_crypto(std::string order_id);
  bool follow_order(std::string_view status);

  const Parts parts_;
  std::string category_ = "weapon_skin";
  std::string preview_id_;
  std::string changed_id_;  // put on or taken off last: its gun stays in the studio
  std::string preview_finish_;
  int preview_tier_ = 0;
  std::pair<std::string, std::string> chosen_;  // a skin and its finish, to be worn
  PressGuard requests_;
  std::set<std::string> in_browser_;  // what is paid for by card there
  std::string crypto_order_id_;       // the one that is followed; empty: none

  ZrvStudio* studio_ = nullptr;
  Box* column_ = nullptr;
  Box* head_ = nullptr;
  Label* wallet_ = nullptr;
  Scroll* scroll_ = nullptr;
  Box* scrolled_ = nullptr;
  Box* list_ = nullptr;
  Box* style_panel_ = nullptr;
  Label* status_ = nullptr;
  Label* instructions_ = nullptr;
  Control* crypto_row_ = nullptr;
  Tasks tasks_;
};

}  // namespace zrv
