// Gold for ZINQ: one order at a time, from its checkout to the gold. Kept for as long as the program runs.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/clock.h"
#include "base/signal.h"
#include "base/task.h"
#include "client/player/request_gate.h"
#include "client/player/store_records.h"

namespace zrv {

class Player;
class Store;

namespace ZrvZinq {

// An address on Base: "0x" and 40 hexadecimal digits.
bool valid_base_destination(std::string_view address);
// "12" or "0.5", with at most nine decimals.
bool exact_positive_finite_token_amount(std::string_view amount);
// Whether the order says what to pay, where, and until when.
bool pending_payment_instructions_ok(const ZinqOrder& order);

}  // namespace ZrvZinq

class ZinqOrders {
 public:
  // All of it outlives this.
  ZinqOrders(Player& player, Store& store, const Clock& clock);

  // With the status that is shown: the backend's, or "expired" as soon as this device's clock says so.
  const std::optional<ZinqOrder>& active() const { return order_; }
  // Whether the player may still send money for it.
  bool payable() const;
  // Each frame while it is shown: looks at the clock, and asks once more when that has run out, for a payment
  // may be on its way.
  void watch_expiry();

  // The pack's order becomes the active one. Refused while anything else is being changed.
  Task<Outcome> checkout(std::string pack_id);
  // Asks how the order stands. Not when there is none.
  Task<Outcome> refresh_zinq_order_status();

  // The gold has come, but the purse that is shown may be an old one.
  bool balance_refresh_needed() const { return balance_refresh_needed_; }
  Task<bool> refresh_balance();

 private:
  bool is_active(const std::string& order_id, const std::string& owner) const;
  bool start(const ZinqOrder& checkout, const std::string& owner);
  bool apply(std::string_view status, bool from_backend);
  bool expired_here() const;
  void expire();
  void sync_owner();

  Player& player_;
  Store& store_;
  const Clock& clock_;
  std::optional<ZinqOrder> order_;
  std::string owner_;          // the player who pays
  std::string server_status_;  // the backend's last word
  bool local_expired_ = false;
  bool balance_refresh_needed_ = false;
  Connection player_change_;
  Tasks tasks_;
};

}  // namespace zrv
