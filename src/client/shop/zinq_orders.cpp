#include "client/shop/zinq_orders.h"

#include <algorithm>
#include <utility>

#include "base/utc_time.h"
#include "client/player/player.h"
#include "client/player/store.h"

namespace zrv {
namespace {

// An order only moves on.
constexpr int UNKNOWN = -1;
int zinq_status_rank(std::string_view status) {
  if (status == "pending") return 0;
  if (status == "confirming") return 1;
  if (status == "expired" || status == "review_late") return 2;
  return status == "credited" ? 3 : UNKNOWN;
}

bool is_digit(char c) {
  return c >= '0' && c <= '9';
}
bool is_hex(char c) {
  return is_digit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
}

bool checkout_response_ok(const ZinqOrder& order) {
  if (order.order_id.empty() || zinq_status_rank(order.status) == UNKNOWN) return false;
  return order.status != "pending" || ZrvZinq::pending_payment_instructions_ok(order);
}

// What the backend leaves out has not changed.
bool same_terms(const ZinqOrder& before, const ZinqOrder& now) {
  const auto kept = [](const std::string& old, const std::string& next) {
    return next.empty() || next == old;
  };
  return before.order_id == now.order_id && kept(before.amount, now.amount) &&
         kept(before.treasury, now.treasury) && kept(before.expires_at, now.expires_at) &&
         kept(before.reference, now.reference);
}

}  // namespace

bool ZrvZinq::valid_base_destination(std::string_view address) {
  constexpr std::size_t SIZE = 42;
  return address.size() == SIZE && address.starts_with("0x") &&
         std::ranges::all_of(address.substr(2), is_hex);
}

bool ZrvZinq::exact_positive_finite_token_amount(std::string_view amount) {
  constexpr std::size_t MOST_DECIMALS = 9, MOST_DIGITS = 300;
  const std::size_t point = amount.find('.');
  const std::string_view whole = amount.substr(0, point);
  const std::string_view part = point == amount.npos ? "0" : amount.substr(point + 1);
  const auto digits = [](std::string_view text) {
    return !text.empty() && std::ranges::all_of(text, is_digit);
  };
  if (!digits(whole) || !digits(part) || part.size() > MOST_DECIMALS || whole.size() > MOST_DIGITS)
    return false;
  if (whole.size() > 1 && whole.front() == '0') return false;
  return std::ranges::any_of(amount, [](char c) { return c > '0'; });
}

bool ZrvZinq::pending_payment_instructions_ok(const ZinqOrder& order) {
  return parse_utc(order.expires_at).value_or(0) > 0 && valid_base_destination(order.treasury) &&
         exact_positive_finite_token_amount(order.amount);
}

ZinqOrders::ZinqOrders(Player& player, Store& store, const Clock& clock)
    : player_(player),
      store_(store),
      clock_(clock),
      player_change_(player.player_changed.connect([this] { sync_owner(); })) {}

void ZinqOrders::sync_owner() {
  if (!order_ || owner_ == player_.session_player_id()) return;
  order_.reset();
  balance_refresh_needed_ = false;
}

bool ZinqOrders::is_active(const std::string& order_id, const std::string& owner) const {
  return order_ && order_->order_id == order_id && owner_ == owner && owner == player_.session_player_id();
}

// --- Its status

bool ZinqOrders::expired_here() const {
  const std::int64_t until = parse_utc(order_->expires_at).value_or(0);
  return until > 0 && static_cast<std::int64_t>(clock_.unix_seconds()) >= until;
}

bool ZinqOrders::payable() const {
  return order_ && order_->status == "pending" && !expired_here() &&
         ZrvZinq::pending_payment_instructions_ok(*order_);
}

void ZinqOrders::expire() {
  if (order_ && order_->status == "pending" && expired_here()) apply("expired", false);
}

void ZinqOrders::watch_expiry() {
  if (!order_ || order_->status != "pending" || !expired_here()) return;
  expire();
  tasks_.run(refresh_zinq_order_status());
}

bool ZinqOrders::apply(std::string_view status, bool from_backend) {
  const std::string& known = server_status_.empty() ? order_->status : server_status_;
  const int rank = zinq_status_rank(status);
  if (known == "credited" || rank < std::max(0, zinq_status_rank(known))) return false;
  // "pending" is no news after this device's clock has run out.
  if (from_backend && status == "pending" && local_expired_) return false;
  const bool credited = from_backend && status == "credited";
  if (from_backend) {
    server_status_ = status;
  } else if (server_status_.empty()) {
    server_status_ = order_->status;
  }
  local_expired_ = !from_backend;
  order_->status = status;
  if (credited) player_.invalidate_profile_reads();  // those on their way show the purse without the gold
  return true;
}

bool ZinqOrders::start(const ZinqOrder& checkout, const std::string& owner) {
  if (!is_active(checkout.order_id, owner)) {
    order_ = checkout;
    order_->status = "pending";
    owner_ = owner;
    server_status_.clear();
    local_expired_ = false;
  }
  return apply(checkout.status, true);
}

// --- What is asked of the backend

Task<Outcome> ZinqOrders::checkout(std::string pack_id) {
  const std::string owner = player_.session_player_id();
  OutcomeWith<ZinqOrder> answer = co_await store_.zinq_checkout(std::move(pack_id));
  if (!answer.ok) co_return answer;
  if (owner.empty() || owner != player_.session_player_id()) co_return Outcome{.code = "cancelled"};
  if (!checkout_response_ok(answer.value)) co_return Outcome{.code = "invalid_response"};
  start(answer.value, owner);
  balance_refresh_needed_ = false;
  if (order_->status == "credited") co_await refresh_balance();
  co_return answer;
}

Task<Outcome> ZinqOrders::refresh_zinq_order_status() {
  sync_owner();
  if (!order_) co_return Outcome{.ok = true};
  const std::string id = order_->order_id;
  const std::string owner = owner_;
  OutcomeWith<ZinqOrder> answer = co_await store_.zinq_order(id);
  if (!is_active(id, owner)) co_return Outcome{.code = "cancelled"};
  expire();
  if (!answer.ok) co_return answer;
  if (zinq_status_rank(answer.value.status) == UNKNOWN || !same_terms(*order_, answer.value))
    co_return Outcome{.code = "invalid_response"};
  if (apply(answer.value.status, true) && order_->status == "credited") co_await refresh_balance();
  co_return answer;
}

Task<bool> ZinqOrders::refresh_balance() {
  const std::string id = order_ ? order_->order_id : "";
  const std::string owner = owner_;
  const bool refreshed = co_await player_.refresh_profile();
  if (is_active(id, owner)) balance_refresh_needed_ = !refreshed;
  co_return refreshed;
}

}  // namespace zrv
