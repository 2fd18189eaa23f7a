// "STORE & GEAR": what is sold for matches, and gold.
#pragma once

#include <string>
#include <string_view>

#include "client/player/possessions.h"
#include "client/shop/economy.h"
#include "client/shop/zinq_orders.h"

namespace zrv {

class Renderer;
class ZrvHeroCatalog;

class StoreScreen : MenuScreen {
 public:
  struct Parts {
    Economy& economy;
    Store& store;
    ZinqOrders& orders;
    const ZrvHeroCatalog& heroes;
    Renderer* renderer = nullptr;  // null when nothing is drawn
  };
  // All of it outlives the screen.
  StoreScreen(const ScreenKit& kit, const Parts& parts) : MenuScreen(kit), parts_(parts) {}

  void open() { tasks_.run(open_store()); }

 private:
  Task<> open_store();
  // What was pressed, and the row or button below which its outcome is told, by name.
  struct Place {
    std::string button, row;
  };
  // `place`: where the player stays, for nobody shall lose his place by buying.
  Task<> fill(Place place = {});
  void stay_at(const Place& place, int scrolled);
  // With what every page of the store has. `trouble`: of the order that could not be looked at.
  Box& begin(std::string trouble);
  void add_stock(Box& box);
  void add_item(Control& group, const StoreItem& item);
  void add_prices(Control& row, const StoreItem& item);
  void open_gear_preview(const StoreItem& item);

  Task<> buy(std::string item_id, std::string name, Currency currency);
  Task<> buy_gold(std::string pack_id);
  Task<> pay_with_zinq(std::string pack_id);
  // False after it has sent a guest to sign in.
  bool may_buy_gold();

  void add_gold(Box& box, bool zinq);
  void add_order(Box& box);
  std::string order_message(const std::string& order_id) const;
  std::string message(std::string_view sentence) const;
  std::string focused() const;

  const Parts parts_;
  NodeRef<Control> page_;  // gone as soon as another screen is shown
  Tasks tasks_;
};

}  // namespace zrv
