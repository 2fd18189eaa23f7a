// The short time in which a player who lost his connection may return to his match. Times are monotonic ms.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/clock.h"
#include "base/promise.h"
#include "base/task.h"

namespace zrv {

class ZrvAppCoordinator;

class ZrvReconnectCoordinator {
 public:
  static constexpr std::int64_t WINDOW_MS = 30000;
  static constexpr int MAX_ATTEMPTS = 3;

  explicit ZrvReconnectCoordinator(const Clock& clock) : clock_(clock) {}

  // A second failure in the same match doesn't give more time.
  void begin(std::string_view match_id, std::int64_t now_ms);
  // The player gives up, or there is nothing to return to.
  void cancel();
  // The player is back in the match.
  void confirmed();

  int remaining_seconds(std::int64_t now_ms) const;
  bool can_attempt(std::int64_t now_ms) const;
  bool open() const { return deadline_ms_ >= 0; }

  // One attempt: a new admission, with which `coordinator` leads the player to the server again. True when it
  // was granted in time.
  Task<bool> resume(ZrvAppCoordinator& coordinator, std::int64_t now_ms);

 private:
  const Clock& clock_;
  std::string match_id_;
  std::int64_t deadline_ms_ = -1;  // -1: no window
  int attempts_ = 0;
  Promise<> attempt_;  // wanted while the task of one lives
  int serial_ = 0;     // tells an attempt that its window was closed meanwhile
};

}  // namespace zrv
