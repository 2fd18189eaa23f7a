// Who holds which seat of a match: one connection per player, kept for a while when it is lost.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/result.h"
#include "net/transport.h"

namespace zrv {

class ZrvConnectionLifecycle {
 public:
  static constexpr std::int64_t SILENCE_MS = 250;
  static constexpr std::int64_t RESERVATION_MS = 30000;

  struct Seat {
    int actor_id = 0;
    PeerId connection_id = 0;  // 0 while the player is away
    std::int64_t last_input_at = 0;
    std::int64_t disconnected_at = -1;
    bool expired = false;  // stays so for the rest of the match
  };
  struct Expired {
    std::string player_id;
    int actor_id = 0;
  };

  // Answers the connection that held the seat before, or 0. Refused with "forbidden" (no such player, actor
  // or connection), "seat_conflict" or "reservation_expired".
  Result<PeerId> admit(std::string_view player_id, int actor_id, PeerId connection_id, std::int64_t now_ms);

  // False when that connection doesn't hold the player's seat.
  bool input_received(std::string_view player_id, PeerId connection_id, std::int64_t now_ms);
  bool connection_lost(std::string_view player_id, PeerId connection_id, std::int64_t now_ms);

  // True when nobody steers the player's fighter.
  bool neutral_input(std::string_view player_id, std::int64_t now_ms) const;
  // How long the seat waits for its player; 0 when he has none.
  std::int64_t remaining_ms(std::string_view player_id, std::int64_t now_ms) const;
  // Gives up the seats that have waited long enough.
  std::vector<Expired> expire(std::int64_t now_ms);

  const std::map<std::string, Seat, std::less<>>& seats() const { return seats_; }

 private:
  Seat* held_seat(std::string_view player_id, PeerId connection_id, std::int64_t now_ms);

  std::map<std::string, Seat, std::less<>> seats_;  // by player id
};

}  // namespace zrv
