/*
 * Keeps one seat per player and follows it through connection, loss, return and expiry. A seat is
 * made by admit(), goes on waiting after connection_lost(), and is either taken again by admit()
 * or given up by expire(). Entries are never erased, so a player whose seat has expired stays
 * refused. Time comes from the caller, and all calls need the same clock.
 */
#include "server/connection_lifecycle.h"

#include <algorithm>

namespace zrv {

Result<PeerId> ZrvConnectionLifecycle::admit(std::string_view player_id, int actor_id, PeerId connection_id,
                                             std::int64_t now_ms) {
  if (player_id.empty() || actor_id < 1 || connection_id == 0 || now_ms < 0) return Failure{"forbidden"};
  for (const auto& [other, seat] : seats_) {
    // Expired seats no longer block their actor for others. A seat whose player is away still
    // does, but its connection id of 0 can't match, as 0 was refused above.
    if (other != player_id && !seat.expired &&
        (seat.actor_id == actor_id || seat.connection_id == connection_id))
      return Failure{"seat_conflict"};
  }
  PeerId superseded = 0;
  if (const auto own = seats_.find(player_id); own != seats_.end()) {
    // Asks for the time left and not just the flag, so a reservation that has run out is refused
    // even before expire() has marked it. A player can't change his actor either.
    if (own->second.actor_id != actor_id || remaining_ms(player_id, now_ms) == 0)
      return Failure{"reservation_expired"};
    superseded = own->second.connection_id;
  }
  // The seat is replaced whole, which also clears the time of the loss. Admission counts as input,
  // so the player has SILENCE_MS to send his first.
  seats_.insert_or_assign(
      std::string(player_id),
      Seat{.actor_id = actor_id, .connection_id = connection_id, .last_input_at = now_ms});
  return superseded;
}

// Only the connection that holds the seat now gets it. When an older connection that was
// superseded reports input or its loss late, the new one isn't touched. A time before the last
// input is refused too.
ZrvConnectionLifecycle::Seat* ZrvConnectionLifecycle::held_seat(std::string_view player_id,
                                                                PeerId connection_id, std::int64_t now_ms) {
  const auto at = seats_.find(player_id);
  if (at == seats_.end() || connection_id == 0) return nullptr;
  Seat& seat = at->second;
  const bool held = !seat.expired && seat.connection_id == connection_id && now_ms >= seat.last_input_at;
  return held ? &seat : nullptr;
}

bool ZrvConnectionLifecycle::input_received(std::string_view player_id, PeerId connection_id,
                                            std::int64_t now_ms) {
  Seat* seat = held_seat(player_id, connection_id, now_ms);
  if (seat) seat->last_input_at = now_ms;
  return seat != nullptr;
}

bool ZrvConnectionLifecycle::connection_lost(std::string_view player_id, PeerId connection_id,
                                             std::int64_t now_ms) {
  Seat* seat = held_seat(player_id, connection_id, now_ms);
  if (!seat) return false;
  seat->connection_id = 0;
  seat->disconnected_at = now_ms;
  return true;
}

bool ZrvConnectionLifecycle::neutral_input(std::string_view player_id, std::int64_t now_ms) const {
  const auto at = seats_.find(player_id);
  if (at == seats_.end()) return true;
  const Seat& seat = at->second;
  // With the last input at 1000, the fighter is still steered at 1249 and neutral from 1250 on.
  return seat.expired || seat.connection_id == 0 || now_ms - seat.last_input_at >= SILENCE_MS;
}

std::int64_t ZrvConnectionLifecycle::remaining_ms(std::string_view player_id, std::int64_t now_ms) const {
  const auto at = seats_.find(player_id);
  if (at == seats_.end() || at->second.expired) return 0;
  if (at->second.connection_id != 0) return RESERVATION_MS;
  // Lost at 5000, the seat has 15000 left at 20000, and 0 from 35000 on.
  return std::max<std::int64_t>(0, RESERVATION_MS - (now_ms - at->second.disconnected_at));
}

std::vector<ZrvConnectionLifecycle::Expired> ZrvConnectionLifecycle::expire(std::int64_t now_ms) {
  std::vector<Expired> expired;
  for (auto& [player_id, seat] : seats_) {
    // The flag makes sure that each seat is reported once, however often this is called.
    if (seat.expired || seat.connection_id != 0 || now_ms - seat.disconnected_at < RESERVATION_MS) continue;
    seat.expired = true;
    expired.push_back({player_id, seat.actor_id});
  }
  return expired;
}

}  // namespace zrv
