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
  // `turn`: of the payment that led here. Until the page is made anew its prices are off.
  Task<> fill(PressGuard::Turn turn = nullptr);
  Task<Outcome> load_stock();
  // With what every page of the store has. `trouble`: of the order that could not be looked at.
  Box& begin(std::string trouble);
  void add_stock(Box& box);
  void add_item(Control& group, const StoreItem& item);
  void add_prices(Control& row, const StoreItem& item);
  void open_gear_preview(const StoreItem& item);

  // `row`: by name, the row or button below which is told how the payment ends. Null: it was no new press.
  PressGuard::Turn begin_payment(const std::string& button, std::string row);
  Control* last_row() const;   // null when the page lacks it
  float last_row_top() const;  // where it is seen, from the top of the page
  void tell_below_row(float top);
  void go_on(const std::string& focus, float top);
  bool still_in_store(const std::string& player) const;
  void take_purchase(const Outcome& bought, const std::string& name);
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
  std::string last_row_;   // of the last payment; nobody shall lose his place by buying
  NodeRef<Control> page_;  // gone as soon as another screen is shown
  Tasks tasks_;
};

}  // namespace zrv
