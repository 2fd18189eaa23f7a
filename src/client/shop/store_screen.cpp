#include "client/shop/store_screen.h"

#include <algorithm>

#include "base/features.h"
#include "client/menu/fitting_grid.h"
#include "client/menu/hold_back.h"
#include "client/menu/ui_theme.h"
#include "client/menu/upkeep.h"
#include "client/player/player.h"
#include "client/shop/gear_preview.h"
#include "client/shop/price_button.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/label.h"
#include "engine/ui/pictures.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr float CARD_WIDTH = 380.0f;
constexpr Color SHADE{0.0f, 0.0f, 0.0f, 0.72f};
constexpr Vec2f MOST{640.0f, 420.0f};  // of the dialogue
constexpr float LEAST_VIEW = 260.0f;   // in it, where there is room
constexpr float EDGE = 40.0f;
constexpr float BELOW_ROW = 24.0f;  // around what is said there

struct Group {
  std::string_view kind, heading;
};
constexpr Group STORE_GROUPS[] = {
    {"weapon", "GUNS"}, {"magazine", "MAGS"}, {"armor", "BODY ARMOR"}, {"consumable", "POWERUPS & AMMO"}};

bool is_gear(const StoreItem& item) {
  return item.kind != "consumable";
}

bool sold_for(const StoreItem& item, Currency currency) {
  if (!item.prices[currency]) return false;
  const bool has_it = item.owned && is_gear(item);
  return !has_it || (currency == Currency::brox_points && item.earned_count == 0);
}

}  // namespace

std::string StoreScreen::message(std::string_view sentence) const {
  return services_.texts.message(sentence);
}

std::string StoreScreen::focused() const {
  const Control* control = frame_.panel().ui()->focused();
  return control ? control->name() : "";
}

Task<> StoreScreen::open_store() {
  last_row_.clear();
  if (!player_.session) {
    const bool connected = co_await parts_.economy.connecting_screen("STORE & GEAR");
    if (!connected) co_return;
  }
  Box& box = begin("");
  box.add<Label>("Loading", message("Loading the store…")).set_wrap(Wrap::words);
  co_await fill();
}

// Reads what is sold, and finds out what became of purchases whose answer got lost.
Task<Outcome> StoreScreen::load_stock() {
  const Outcome loaded = co_await parts_.store.load_store();
  if (!loaded.ok || !parts_.store.stock) co_return loaded;
  const std::vector<StoreItem> items = parts_.store.stock->items;
  for (const StoreItem& item : items) {
    if (std::ranges::count(parts_.store.unanswered(), item.id) == 0) continue;
    const Outcome bought = co_await player_.carry_out(parts_.store.buy(item.id, Currency::gold));
    take_purchase(bought, item.name);
  }
  if (parts_.store.stock) co_return loaded;
  const Outcome again = co_await parts_.store.load_store();
  co_return again;
}

// The page that is there stays until the new one is complete. What is sold is read last: it may be void as
// soon as something else is awaited.
Task<> StoreScreen::fill(PressGuard::Turn turn) {
  const FlowGuard guard = frame_.guard({.player = true});
  const Outcome known = co_await parts_.orders.refresh_zinq_order_status();
  if (!guard.still_valid()) co_return;
  co_await player_.refresh_profile();  // gold that was paid for in the browser comes with it
  if (!guard.still_valid()) co_return;
  const bool zinq = co_await parts_.store.zinq_options();
  if (!guard.still_valid()) co_return;
  const Outcome loaded = co_await load_stock();
  if (!guard.still_valid()) co_return;
  turn.reset();
  if (!loaded.ok && !last_row_.empty()) co_return;  // he goes on with what he sees
  const float top = last_row_top();
  const std::string focus = focused();
  Box& box = begin(known.ok ? "" : parts_.economy.api_error_text(known.code));
  if (!loaded.ok) {
    box.add<Label>("Loading", parts_.economy.api_error_text(loaded.code)).set_wrap(Wrap::words);
    co_return;
  }
  add_stock(box);
  if (!services_.features.brox_demo) add_gold(box, zinq);
  go_on(focus, top);
}

Box& StoreScreen::begin(std::string trouble) {
  Economy& economy = parts_.economy;
  Box& box = frame_.shell("STORE & GEAR", economy.wallet_and_note());
  page_ = box;
  economy.end_with_sign_out(box);
  Label& description = frame_.description();
  // Gold may come while the page is open.
  description.add<Upkeep>([&economy, &description, trouble = std::move(trouble)] {
    description.set_text(trouble.empty() ? economy.wallet_and_note()
                                         : economy.wallet_line() + "\n" + trouble);
  });
  add_order(box);
  add_way_back();
  return box;
}

// --- Gear

void StoreScreen::add_stock(Box& box) {
  frame_.button(box, "Set my loadout", [this] { navigator_.open("loadout"); }, true);
  if (!services_.features.brox_demo && navigator_.has("cosmetics"))
    frame_.button(box, "Cosmetics · Skins, fits & characters", [this] { navigator_.open("cosmetics"); });
  for (const Group& group : STORE_GROUPS) {
    box.add<Label>("Heading", message(group.heading), TextTier::section).set_wrap(Wrap::words);
    auto& grid = box.add<FittingGrid>("Group_" + std::string(group.kind), CARD_WIDTH, 2);
    for (const StoreItem& item : parts_.store.stock->items)
      if (item.kind == group.kind && !item.default_item) add_item(grid, item);
  }
}

void StoreScreen::add_item(Control& group, const StoreItem& item) {
  const ZrvTextCatalog& texts = services_.texts;
  auto& card = group.add<Panel>("Item_" + item.id);
  card.expand_x();
  auto& box = card.add<VBox>("Box");
  const std::string have =
      !is_gear(item) && item.count > 0 ? texts.message(" (have {count})", {{"count", item.count}}) : "";
  box.add<Label>("Text", message(item.name) + " — " + message(item.description) + have).set_wrap(Wrap::words);
  auto& row = box.add<Flow>("Row_" + item.id);
  row.track_touch_gap(Look::h_separation, 8.0f);
  row.track_touch_gap(Look::v_separation, 8.0f);
  if (is_gear(item)) {
    Button& preview = frame_.button(row, "3D preview", [this, item] { open_gear_preview(item); });
    preview.set_name("Preview_" + item.id);
    preview.set_wrap(Wrap::none);
    preview.notes.accessible_name = message(item.name) + " · " + preview.text();
  }
  add_prices(row, item);
  if (is_gear(item) && item.owned) {
    auto& owned = row.add<Label>("Owned", message("OWNED"));
    owned.set_text_color(Theme::GOLD);
    owned.track_touch_target({0.0f, 56.0f}, {0.0f, 48.0f});  // in line with the buttons
  }
}

void StoreScreen::add_prices(Control& row, const StoreItem& item) {
  for (const Currency currency : {Currency::brox_points, Currency::cash, Currency::gold}) {
    if (!sold_for(item, currency)) continue;
    if (services_.features.brox_demo && currency != Currency::brox_points) continue;
    Button& button = price_button(
        services_, frame_, row, currency, *item.prices[currency],
        [this, id = item.id, name = item.name, currency] { tasks_.run(buy(id, name, currency)); });
    button.set_name("Buy_" + item.id + "_" + std::string(text(currency)));
    button.notes.accessible_name = item.name + " · " + button.notes.accessible_name;
    parts_.economy.keep_off_while_busy(button);
  }
}

// --- Buying

PressGuard::Turn StoreScreen::begin_payment(const std::string& button, std::string row) {
  PressGuard::Turn turn = parts_.economy.begin_request(button);
  if (!turn) return nullptr;
  last_row_ = std::move(row);
  page_->find<Button>(button)->grab_focus();
  tell_below_row(last_row_top());
  return turn;
}

Control* StoreScreen::last_row() const {
  return last_row_.empty() ? nullptr : page_->find<Control>(last_row_);
}

float StoreScreen::last_row_top() const {
  const Control* row = last_row();
  return row ? page_->above<Scroll>()->from_screen(row->screen_rect().at).y : 0.0f;
}

// Says below the row how it goes: the page's beginning, which says it, too, may be out of sight. The row
// stays where it is seen, so that a second click at the same spot hits nothing else. At the lower edge it
// makes room for what is said, which is then below the mouse.
void StoreScreen::tell_below_row(float top) {
  Control* row = last_row();
  if (!row) return;
  if (auto* last = page_->find<Label>("Outcome")) last->free_now();
  auto& outcome = row->parent()->add<Label>("Outcome", parts_.economy.account_note);
  outcome.set_wrap(Wrap::words);
  outcome.move_to_index(row->index() + 1);
  Scroll& page = *page_->above<Scroll>();
  const Vec2f place = row->size();  // 0 on a page that was built anew: there `top` has been seen before
  if (place.x > 0.0f) top = std::min(top, page.size().y - place.y - outcome.min_height(place.x) - BELOW_ROW);
  page.hold_at(*row, top);
}

// Gives the focus back on a page that was built anew. What was bought may have no price any more.
void StoreScreen::go_on(const std::string& focus, float top) {
  Control* row = last_row();
  if (!row) return;
  auto* button = frame_.panel().find<Button>(focus);
  if (!button) button = row->find<Button>("Preview_" + last_row_.substr(last_row_.find('_') + 1));
  if (button) button->grab_focus();
  tell_below_row(top);
}

bool StoreScreen::still_in_store(const std::string& player) const {
  return page_ && page_->ui() && player == player_.session_player_id();
}

void StoreScreen::take_purchase(const Outcome& bought, const std::string& name) {
  const auto say = [&](std::string_view sentence) {
    return services_.texts.message(sentence, {{"name", message(name)}});
  };
  parts_.economy.take_payment_note(
      bought, say(bought.of_earlier ? "Bought {name}. You paid only once." : "Bought {name}."));
  const bool refused = !bought.ok && !bought.unclear && bought.status != 0;
  if (bought.of_earlier && refused)
    parts_.economy.account_note = say("{name} was not bought, and nothing was paid.");
}

Task<> StoreScreen::buy(std::string item_id, std::string name, Currency currency) {
  const std::string player = player_.session_player_id();
  PressGuard::Turn turn =
      begin_payment("Buy_" + item_id + "_" + std::string(text(currency)), "Row_" + item_id);
  if (!turn) co_return;
  const Outcome bought = co_await player_.carry_out(parts_.store.buy(std::move(item_id), currency));
  take_purchase(bought, name);
  if (!still_in_store(player)) co_return;
  tell_below_row(last_row_top());  // at once: the rest of the page may take long
  co_await fill(std::move(turn));
}

void StoreScreen::open_gear_preview(const StoreItem& item) {
  const std::string opener = focused();
  auto& shade = frame_.panel().add<ColorRect>("GearPreviewOverlay", SHADE);
  shade.modal = true;
  shade.fill_parent();
  auto& dialogue = shade.add<Panel>("GearPreviewDialog");
  auto& box = dialogue.add<VBox>("Box");
  box.add<Label>("Title", item.name.empty() ? message("Gear") : message(item.name), TextTier::section);
  auto& preview = box.add<ZrvGearPreview>("GearPreview", services_, parts_.heroes, parts_.renderer);
  preview.expand_y();
  preview.show_item(item);
  const auto close = [this, &shade, opener] {
    shade.free_later();
    if (auto* button = frame_.panel().find<Button>(opener)) button->grab_focus();
  };
  Button& ok = mark_way_back(frame_.button(box, "OK", close, true));
  // The view takes what the words leave.
  const auto fit = [&shade, &dialogue, &preview] {
    const Rect safe = shade.ui()->safe_area();
    const Vec2f size = glm::min(MOST, safe.size - EDGE);
    preview.set_least_view(0.0f);
    const float words = dialogue.min_height(size.x);
    preview.set_least_view(std::max(0.0f, std::min(LEAST_VIEW, size.y - words)));
    dialogue.set_rect({safe.centre() - size * 0.5f, size});
  };
  dialogue.hear(frame_.laid_out, fit);
  fit();
  ok.grab_focus();
}

// --- Gold

bool StoreScreen::may_buy_gold() {
  if (parts_.economy.has_account()) return true;
  parts_.economy.account_note = message("Sign in with email first so your gold stays safe.");
  navigator_.open("account");
  return false;
}

void StoreScreen::add_gold(Box& box, bool zinq) {
  const ZrvTextCatalog& texts = services_.texts;
  box.add<Label>("Heading", message("GOLD"), TextTier::section);
  const auto note = [&](const char* name, std::string_view text) {
    box.add<Label>(name, message(text), TextTier::metadata).set_wrap(Wrap::words);
  };
  note("GoldNote",
       "Gold checkout opens securely in your browser (Whop). Gold appears here when payment "
       "completes — reopen the store to refresh.");
  const std::vector<GoldPack>& packs = parts_.store.stock->packs;
  for (const GoldPack& pack : packs) {
    if (!zinq) break;
    const std::string text = texts.message("Pay {pack} · {gold} gold with wZINQ",
                                           {{"pack", message(pack.name)}, {"gold", pack.gold}});
    Button& button = frame_.button(box, text, [this, id = pack.id] {
      if (may_buy_gold()) tasks_.run(pay_with_zinq(id));
    });
    button.set_name("Zinq_" + pack.id);
    mark_price(button, Money::real, text);
    parts_.economy.keep_off_while_busy(button);
  }
  for (const GoldPack& pack : packs) {
    const std::string cents = std::to_string(pack.price_cents % 100);
    const std::string dollars =
        std::to_string(pack.price_cents / 100) + (cents.size() < 2 ? ".0" : ".") + cents;
    Button& button = frame_.button(
        box,
        texts.message("{pack} · {gold} gold · ${dollars}",
                      {{"pack", message(pack.name)}, {"gold", pack.gold}, {"dollars", dollars}}),
        [this, id = pack.id] {
          if (may_buy_gold()) tasks_.run(buy_gold(id));
        });
    button.set_name("Pack_" + pack.id);
    mark_price(button, Money::real,
               texts.message("{gold} gold for {dollars} dollars of real money",
                             {{"gold", pack.gold}, {"dollars", dollars}}));
    parts_.economy.keep_off_while_busy(button);
  }
  // Only phones have ads.
  note("FreeCash", services_.platform
                       ? "Free cash: watch a short ad on the results screen for +150 cash (up to 10 a day). "
                         "Wins and captures pay cash every match."
                       : "Wins and captures pay cash every match.");
}

Task<> StoreScreen::buy_gold(std::string pack_id) {
  const auto here = [this, player = player_.session_player_id()] { return still_in_store(player); };
  PressGuard::Turn turn = begin_payment("Pack_" + pack_id, "Pack_" + pack_id);
  if (!turn) co_return;
  Task<Outcome> checkout = parts_.store.gold_checkout(pack_id, here);
  const Outcome opened = co_await std::move(checkout);
  parts_.economy.take_note(opened, message("Checkout opened in your browser."));
  if (!here()) parts_.economy.account_note.clear();  // none did
  if (!here()) co_return;
  tell_below_row(last_row_top());
  co_await fill(std::move(turn));
}

// Who has gone elsewhere finds the order when he comes back.
Task<> StoreScreen::pay_with_zinq(std::string pack_id) {
  const std::string player = player_.session_player_id();
  PressGuard::Turn turn = begin_payment("Zinq_" + pack_id, "Zinq_" + pack_id);
  if (!turn) co_return;
  const Outcome ordered = co_await player_.carry_out(parts_.orders.checkout(std::move(pack_id)));
  parts_.economy.take_note(ordered, "");
  if (!still_in_store(player)) co_return;
  tell_below_row(last_row_top());
  if (ordered.ok) last_row_.clear();  // the page begins with the order
  co_await fill(std::move(turn));
  auto* copy = ordered.ok && page_ ? page_->find<Button>("CopyAmount") : nullptr;
  if (!copy) co_return;
  copy->grab_focus();
  hold_back_presses(frame_.panel());  // a second click would meet another button
}

// What has become of the order that this page began with.
std::string StoreScreen::order_message(const std::string& order_id) const {
  const auto& order = parts_.orders.active();
  if (!order) return message("Payment instructions hidden because the signed-in account changed.");
  if (order->order_id != order_id)
    return message("This payment order was replaced. Check the current order below.");
  if (order->status == "confirming") return message("Payment received; waiting for Base confirmations.");
  if (order->status == "credited") return message("Payment completed. Gold has been credited.");
  if (order->status != "pending")
    return message("This payment order has expired. Start a new order if needed.");
  if (!ZrvZinq::pending_payment_instructions_ok(*order))
    return message("This payment order is incomplete. Refresh or start a new checkout.");
  return services_.texts.message(
      "Send exactly {amount} wZINQ on Base to {address}. Expires {time}.",
      {{"amount", order->amount}, {"address", order->treasury}, {"time", order->expires_at}});
}

void StoreScreen::add_order(Box& box) {
  ZinqOrders& orders = parts_.orders;
  orders.watch_expiry();
  if (!orders.active()) return;
  auto& text = box.add<Label>("ZinqOrder");
  text.set_wrap(Wrap::smart);  // the address is longer than a phone is wide
  auto& row = box.add<Flow>("ZinqActions");
  row.track_touch_gap(Look::h_separation, 8.0f);
  const auto copy = [&](const char* name, std::string_view caption, std::string ZinqOrder::* value) {
    Button& button = frame_.button(row, caption, [this, &orders, value] {
      Window* window = frame_.panel().ui()->window();
      if (orders.payable() && window) window->set_clipboard((*orders.active()).*value);
    });
    button.set_name(name);
    button.set_wrap(Wrap::none);
  };
  copy("CopyAmount", "Copy amount", &ZinqOrder::amount);
  copy("CopyAddress", "Copy Base address", &ZinqOrder::treasury);
  Button& retry = parts_.economy.action(row, "Retry balance refresh", [this, &orders] {
    tasks_.run(player_.carry_out(orders.refresh_balance()));
  });
  retry.set_name("RetryZinqBalance");
  retry.set_wrap(Wrap::none);
  text.add<Upkeep>([this, &orders, &text, &row, &retry, id = orders.active()->order_id] {
    orders.watch_expiry();
    text.set_text(order_message(id));
    const bool own = orders.active() && orders.active()->order_id == id;
    const bool payable = own && orders.payable();
    for (const char* name : {"CopyAmount", "CopyAddress"}) row.find<Button>(name)->show(payable);
    retry.show(own && orders.active()->status == "credited" && orders.balance_refresh_needed());
  });
}

}  // namespace zrv
