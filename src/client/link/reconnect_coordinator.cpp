#include "client/link/reconnect_coordinator.h"

#include <algorithm>

#include "client/road/app_coordinator.h"

namespace zrv {

void ZrvReconnectCoordinator::begin(std::string_view match_id, std::int64_t now_ms) {
  if (open() && match_id == match_id_) return;
  match_id_ = match_id;
  deadline_ms_ = now_ms + WINDOW_MS;
  attempts_ = 0;
  ++serial_;
}

void ZrvReconnectCoordinator::cancel() {
  match_id_.clear();
  deadline_ms_ = -1;
  ++serial_;
}

void ZrvReconnectCoordinator::confirmed() {
  cancel();
  attempts_ = 0;
  attempt_ = {};
}

int ZrvReconnectCoordinator::remaining_seconds(std::int64_t now_ms) const {
  if (!open()) return 0;
  return static_cast<int>(std::max<std::int64_t>(0, (deadline_ms_ - now_ms + 999) / 1000));
}

bool ZrvReconnectCoordinator::can_attempt(std::int64_t now_ms) const {
  return !attempt_.wanted() && attempts_ < MAX_ATTEMPTS && remaining_seconds(now_ms) > 0 &&
         !match_id_.empty();
}

Task<bool> ZrvReconnectCoordinator::resume(ZrvAppCoordinator& coordinator, std::int64_t now_ms) {
  if (!can_attempt(now_ms) || !coordinator.allocation || coordinator.allocation->match_id != match_id_)
    co_return false;
  attempt_ = {};
  const Future<> running = attempt_.future();
  ++attempts_;
  const int serial = serial_;
  coordinator.suspended = false;
  coordinator.renew_admission();  // its old ticket is spent
  Task<bool> connecting = coordinator.connect_match();
  const bool granted = co_await std::move(connecting);
  if (serial == serial_ && !coordinator.allocation) cancel();  // his seat is gone
  const bool back = granted && serial == serial_ && remaining_seconds(clock_.ms()) > 0;
  co_return back;
}

}  // namespace zrv
