// Cosmetics for gold, on the payment provider's page, and for coins.
#include "client/player/player.h"
#include "client/shop/cosmetics/cosmetic_store.h"
#include "engine/scene/timer.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr double POLL_SECONDS = 8.0;
constexpr double MOCKED_POLL_SECONDS = 0.05;
constexpr std::string_view BITCOIN = "BTC";

}  // namespace

// --- Requests

void ZrvCosmeticStore::ask(const std::string& item, const Request& request) {
  PressGuard::Turn turn = requests_.begin(item);
  if (!turn) return;
  tell(message("One moment…"));
  tasks_.run(finish(std::move(turn), request()));
}

ScreenFrame::Action ZrvCosmeticStore::asking(std::string item, Request request) {
  return [this, item = std::move(item), request = std::move(request)] { ask(item, request); };
}

Task<> ZrvCosmeticStore::finish(PressGuard::Turn turn, Task<std::string> request) {
  std::string answer = co_await std::move(request);
  turn.reset();
  tell(std::move(answer));
  show_state();
}

// --- Gold

// Nobody reads that nothing was taken while nobody knows.
std::string ZrvCosmeticStore::not_confirmed() const {
  return message(
      "Not confirmed yet: the answer got lost. Check your balance, or try again — you pay only once.");
}

// When its answer got lost, the same payment once more tells what became of it.
Task<Outcome> ZrvCosmeticStore::pay(std::function<Task<Outcome>()> payment) {
  Outcome paid = co_await player_.carry_out(payment());
  if (!paid.unclear) co_return paid;
  tell(not_confirmed());
  const bool heard = co_await player_.refresh_profile();
  if (heard) paid = co_await player_.carry_out(payment());
  co_return paid;
}

Task<std::string> ZrvCosmeticStore::buy(std::string id) {
  const CatalogItem& item = *parts_.catalogue.item(id);
  const auto too_poor = [&] { return gold() < item.price_gold && !mocked(); };
  if (too_poor()) co_await player_.refresh_profile();  // he may have paid for gold meanwhile
  if (too_poor()) co_return message("Not enough gold. Grab a gold pack in the store.");
  Task<Outcome> paying = pay([this, id] { return parts_.store.buy_cosmetic(id); });
  const Outcome bought = co_await std::move(paying);
  bool paid = false;
  if (bought.code == "already_owned") paid = co_await paid_already(id);
  if (paid) co_return paid_for();
  if (bought.ok) in_browser_.erase(id);  // or he would read that he has paid there, too
  co_return told_of_purchase(bought, item);
}

std::string ZrvCosmeticStore::told_of_purchase(const Outcome& bought, const CatalogItem& item) const {
  return bought.ok        ? message("Copped {name}. Equip it to flex.", {{"name", item.name}})
         : bought.unclear ? not_confirmed()
                          : message("Purchase didn't go through. No gold was taken.");
}

// Finds out what became of payments whose answer got lost.
Task<std::string> ZrvCosmeticStore::settle() {
  std::string told;
  for (const std::string& id : parts_.store.unanswered()) {
    const CatalogItem* item = parts_.catalogue.item(id);
    if (!item) continue;  // the other store asks
    const Outcome bought = co_await player_.carry_out(parts_.store.buy_cosmetic(id));
    told = told_of_purchase(bought, *item);
  }
  for (const std::string& id : parts_.wardrobe.unanswered()) {
    const Outcome upgraded = co_await player_.carry_out(parts_.wardrobe.upgrade_cosmetic(id));
    told = told_of_upgrade(upgraded, id);
  }
  co_return told;
}

// --- Money

std::string ZrvCosmeticStore::paid_for() const {
  return message("Payment confirmed. It's yours — equip it to flex.");
}

// Nobody pays again for what has become his since the page was shown.
Task<bool> ZrvCosmeticStore::paid_already(std::string id) {
  co_await parts_.wardrobe.load_cosmetics();
  if (owned(id)) in_browser_.erase(id);
  co_return owned(id);
}

// Payments by card are confirmed while the player is in his browser, or some time after he has come back.
void ZrvCosmeticStore::follow_browser() {
  const auto look = [this] {
    if (!requests_.taken() && !in_browser_.empty()) tasks_.run(look_for_payment());
  };
  hear(ui()->noticed, [look](WindowNotice notice) {
    if (notice == WindowNotice::focus_gained || notice == WindowNotice::resumed) look();
  });
  auto& again = add<Timer>("CardPoll", POLL_SECONDS);
  again.hear(again.timeout, look);
}

Task<> ZrvCosmeticStore::look_for_payment() {
  co_await parts_.wardrobe.load_cosmetics();
  if (requests_.taken()) co_return;
  if (std::erase_if(in_browser_, [this](const std::string& id) { return owned(id); }) == 0) co_return;
  tell(paid_for());
  show_state();
}

Task<std::string> ZrvCosmeticStore::pay_by_card(std::string id) {
  end_order();
  const bool paid = co_await paid_already(id);
  if (paid) co_return paid_for();
  // This call isn't carried out to its end: no page opens for somebody who has left.
  const Outcome opened = co_await parts_.store.cosmetic_checkout(id);
  if (opened.ok) in_browser_.insert(id);
  co_return message(opened.ok ? "Checkout opened in your browser. It unlocks here once payment confirms."
                              : "Checkout is unavailable right now.");
}

// --- Coins

Task<std::string> ZrvCosmeticStore::choose_coin(std::string id) {
  end_order();
  const bool paid = co_await paid_already(id);
  if (paid) co_return paid_for();
  const std::vector<std::string> coins = co_await parts_.store.crypto_coins(id);
  if (coins.empty()) co_return message("Crypto checkout is unavailable right now.");
  for (const std::string& coin : coins)
    small(*crypto_row_, "Coin_" + coin, coin, asking(coin, [this, id, coin] { return pay_in(id, coin); }));
  crypto_row_->show();
  show_payment(*crypto_row_);
  const bool bitcoin_only = coins.size() == 1 && coins.front() == BITCOIN;
  co_return message(bitcoin_only ? "BTC only for this item — it's under the any-coin minimum."
                                 : "Pay with which coin?");
}

Task<std::string> ZrvCosmeticStore::pay_in(std::string id, std::string coin) {
  const bool paid = co_await paid_already(id);
  if (paid) {
    end_order();
    co_return paid_for();
  }
  const OutcomeWith<CryptoOrder> ordered = co_await parts_.store.crypto_checkout(id, coin);
  if (!ordered.ok) co_return message("Checkout is unavailable right now.");
  show_order(ordered.value, coin);
  tasks_.run(poll_crypto(ordered.value.order_id));
  co_return "";
}

// What has to be paid stays in sight, whatever else is looked at meanwhile.
void ZrvCosmeticStore::show_order(const CryptoOrder& order, const std::string& coin) {
  const bool chosen_here = crypto_row_has_focus();
  end_order();
  crypto_order_id_ = order.order_id;
  const bool opened = coin != BITCOIN && parts_.store.open_crypto_checkout(order);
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
  if (chosen_here) crypto_row_->find<Button>("CopyAddress")->grab_focus();
}

// Scrolls to a part of the payment, which stands in the list on low screens.
void ZrvCosmeticStore::show_payment(Control& part) {
  if (part.is_inside(*scroll_)) scroll_->scroll_to(part);
}

// Removes an order's instructions: nobody may pay for it any more.
void ZrvCosmeticStore::end_order() {
  if (crypto_row_has_focus()) head_->find<Button>("Tab_" + category_)->grab_focus();
  crypto_order_id_.clear();
  instructions_->hide();
  crypto_row_->drop_children();
  crypto_row_->hide();
}

bool ZrvCosmeticStore::crypto_row_has_focus() const {
  const Control* focused = ui()->focused();
  return focused && focused->is_inside(*crypto_row_);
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
  show_state();
}

// Takes an order's new status. False once the order has ended.
bool ZrvCosmeticStore::follow_order(std::string_view status) {
  if (status == "confirming") tell(message("Payment seen on the network. Waiting for a confirmation…"));
  std::string end;
  if (status == "completed") end = paid_for();
  if (status == "expired") end = message("That crypto order expired. Start a new one to pay.");
  if (status == "review" || status == "refunded")
    end = message("Your payment needs a manual check. Support will sort it out.");
  if (end.empty()) return true;
  end_order();
  tell(std::move(end));
  return false;
}

}  // namespace zrv
