// Cosmetics for gold, on the payment provider's page, and for coins.
#include <algorithm>

#include "base/clock.h"
#include "client/player/player.h"
#include "client/shop/cosmetics/cosmetic_store.h"
#include "engine/scene/timer.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr double POLL_SECONDS = 8.0;
constexpr std::int64_t BETWEEN_PAYMENTS_MS = 1000;
constexpr double MOCKED_POLL_SECONDS = 0.05;
constexpr std::string_view BITCOIN = "BTC";

}  // namespace

// Nobody reads that nothing was taken while nobody knows.
std::string ZrvCosmeticStore::not_confirmed() const {
  return message(
      "Not confirmed yet: the answer got lost. Check your balance, or try again — you pay only once.");
}

// The second click of a pair often comes when the first has been answered.
void ZrvCosmeticStore::hold_payments() {
  next_payment_ms_ = services_.clock.ms() + BETWEEN_PAYMENTS_MS;
}

Task<> ZrvCosmeticStore::buy(std::string id) {
  if (busy_) co_return;
  const CatalogItem& item = *parts_.catalogue.item(id);
  begin_request();
  render();
  const auto too_poor = [&] { return gold() < item.price_gold && !mocked(); };
  if (too_poor()) co_await player_.refresh_profile();  // he may have paid for gold meanwhile
  if (too_poor()) {
    busy_ = false;
    tell(message("Not enough gold. Grab a gold pack in the store."));
    co_return render();
  }
  const Outcome bought = co_await player_.carry_out(parts_.store.buy_cosmetic(id));
  if (bought.code == "already_owned") {
    const bool shown = co_await paid_already(id);
    if (shown) co_return;
  }
  busy_ = false;
  if (bought.ok) in_browser_.erase(id);  // or he would read that he has paid there, too
  tell_bought(bought, item);
  render();
  render_style();
  if (bought.unclear) co_await load();
}

void ZrvCosmeticStore::tell_bought(const Outcome& bought, const CatalogItem& item) {
  tell(bought.ok        ? message("Copped {name}. Equip it to flex.", {{"name", item.name}})
       : bought.unclear ? not_confirmed()
                        : message("Purchase didn't go through. No gold was taken."));
}

Task<> ZrvCosmeticStore::settle() {
  for (const CatalogItem& item : parts_.catalogue.items()) {
    if (!busy_ && std::ranges::count(parts_.store.unanswered(), item.id) > 0) {
      begin_request();
      const Outcome bought = co_await player_.carry_out(parts_.store.buy_cosmetic(item.id));
      busy_ = false;
      tell_bought(bought, item);
    }
    if (!busy_ && std::ranges::count(parts_.wardrobe.unanswered(), item.id) > 0) {
      begin_request();
      const Outcome upgraded = co_await player_.carry_out(parts_.wardrobe.upgrade_cosmetic(item.id));
      busy_ = false;
      tell_upgraded(upgraded, item.id);
    }
  }
}

// Nobody pays again for what has become his since the page was shown. Ends the request if it has.
Task<bool> ZrvCosmeticStore::paid_already(std::string id) {
  co_await parts_.wardrobe.load_cosmetics();
  if (!owned(id)) co_return false;
  busy_ = false;
  in_browser_.erase(id);
  show_paid();
  co_return true;
}

void ZrvCosmeticStore::show_paid() {
  tell(message("Payment confirmed. It's yours — equip it to flex."));
  render();
  render_style();
}

// Payments by card are confirmed while the player is in his browser, or some time after he has come back.
void ZrvCosmeticStore::follow_browser() {
  const auto look = [this] {
    if (!busy_ && !in_browser_.empty()) tasks_.run(look_for_payment());
  };
  hear(ui()->noticed, [look](WindowNotice notice) {
    if (notice == WindowNotice::focus_gained || notice == WindowNotice::resumed) look();
  });
  auto& again = add<Timer>("CardPoll", POLL_SECONDS);
  again.hear(again.timeout, look);
}

Task<> ZrvCosmeticStore::look_for_payment() {
  co_await parts_.wardrobe.load_cosmetics();
  if (busy_) co_return;
  if (std::erase_if(in_browser_, [this](const std::string& id) { return owned(id); }) > 0) show_paid();
}

Task<> ZrvCosmeticStore::pay_by_card(std::string id) {
  if (busy_ || services_.clock.ms() < next_payment_ms_) co_return;
  end_order();
  begin_request();
  const bool paid = co_await paid_already(id);
  if (paid) co_return;
  // This call isn't carried out to its end: no page opens for somebody who has left.
  const Outcome opened = co_await parts_.store.cosmetic_checkout(id);
  busy_ = false;
  if (opened.ok) in_browser_.insert(id);
  hold_payments();
  tell(message(opened.ok ? "Checkout opened in your browser. It unlocks here once payment confirms."
                         : "Checkout is unavailable right now."));
  render();
}

// --- Coins

Task<> ZrvCosmeticStore::choose_coin(std::string id) {
  if (busy_) co_return;
  end_order();
  begin_request();
  const bool paid = co_await paid_already(id);
  if (paid) co_return;
  const std::vector<std::string> coins = co_await parts_.store.crypto_coins(id);
  busy_ = false;
  if (coins.empty()) co_return tell(message("Crypto checkout is unavailable right now."));
  const bool bitcoin_only = coins.size() == 1 && coins.front() == BITCOIN;
  tell(message(bitcoin_only ? "BTC only for this item — it's under the any-coin minimum."
                            : "Pay with which coin?"));
  crypto_row_->show();
  for (const std::string& coin : coins)
    small(*crypto_row_, "Coin_" + coin, coin, [this, id, coin] { tasks_.run(pay_in(id, coin)); });
  show_payment(*crypto_row_);
}

Task<> ZrvCosmeticStore::pay_in(std::string id, std::string coin) {
  if (busy_) co_return;
  end_order();
  begin_request();
  const bool paid = co_await paid_already(id);
  if (paid) co_return;
  const OutcomeWith<CryptoOrder> ordered = co_await parts_.store.crypto_checkout(std::move(id), coin);
  busy_ = false;
  if (!ordered.ok) co_return tell(message("Checkout is unavailable right now."));
  show_order(ordered.value, coin);
  crypto_order_id_ = ordered.value.order_id;
  co_await poll_crypto(crypto_order_id_);
}

// What has to be paid stays in sight, whatever else is looked at meanwhile.
void ZrvCosmeticStore::show_order(const CryptoOrder& order, const std::string& coin) {
  const bool opened = coin != BITCOIN && parts_.store.open_crypto_checkout(order);
  tell("");
  instructions_->set_text(
      opened
          ? message("Checkout opened in your browser: pay with {coin}, it arrives as {amount} BTC. Or send "
                    "exactly {amount} BTC to {address}.",
                    {{"coin", coin}, {"amount", order.btc_amount}, {"address", order.btc_address}})
          : message("Send exactly {amount} BTC to {address}. It unlocks after one confirmation.",
                    {{"amount", order.btc_amount}, {"address", order.btc_address}}));
  instructions_->show();
  crypto_row_->show();
  const auto copy = [&](const char* name, const char* caption, const std::string& value) {
    small(*crypto_row_, name, caption, [this, value] {
      if (Window* window = ui()->window()) window->set_clipboard(value);
    });
  };
  copy("CopyAddress", "Copy address", order.btc_address);
  copy("CopyAmount", "Copy amount", order.btc_amount);
  if (parts_.store.exchanges(order))
    small(*crypto_row_, "OpenCheckout", "Pay other coin",
          [this, order] { parts_.store.open_crypto_checkout(order); });
  show_payment(*instructions_);
}

// Scrolls to a part of the payment, which stands in the list on low screens.
void ZrvCosmeticStore::show_payment(Control& part) {
  if (part.is_inside(*scroll_)) scroll_->scroll_to(part);
}

// Removes an order's instructions: nobody may pay for it any more.
void ZrvCosmeticStore::end_order() {
  crypto_order_id_.clear();
  instructions_->hide();
  crypto_row_->drop_children();
  crypto_row_->hide();
}

Task<> ZrvCosmeticStore::poll_crypto(std::string order_id) {
  Timer& pause = add<Timer>("CryptoPoll", mocked() ? MOCKED_POLL_SECONDS : POLL_SECONDS);
  bool open = true;
  while (open) {
    co_await pause.timeout;
    if (crypto_order_id_ != order_id) break;
    const OutcomeWith<std::string> answer = co_await parts_.store.crypto_order(order_id);
    if (crypto_order_id_ != order_id) break;
    open = !answer.ok || follow_order(answer.value);
  }
  pause.free_later();
  if (open) co_return;  // another one took its place
  co_await parts_.wardrobe.load_cosmetics();
  render();
  render_style();
}

// Takes an order's new status. False once the order has ended.
bool ZrvCosmeticStore::follow_order(std::string_view status) {
  if (status == "confirming") tell(message("Payment seen on the network. Waiting for a confirmation…"));
  const char* end = status == "completed" ? "Payment confirmed. It's yours — equip it to flex."
                    : status == "expired" ? "That crypto order expired. Start a new one to pay."
                    : status == "review" || status == "refunded"
                        ? "Your payment needs a manual check. Support will sort it out."
                        : nullptr;
  if (!end) return true;
  end_order();
  tell(message(end));
  return false;
}

}  // namespace zrv
