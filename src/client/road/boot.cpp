// Into online play, to the place where the player was last time.
#include "base/main_loop.h"
#include "client/player/calls.h"
#include "client/road/app_coordinator.h"
#include "net/api_client.h"
#include "net/session_store.h"

namespace zrv {

Task<bool> ZrvAppCoordinator::boot(std::string installation_nonce) {
  entering_ = true;
  if (boot_active) begin_boot();  // it was begun by a shop
  return connect(std::move(installation_nonce));
}

void ZrvAppCoordinator::begin_boot() {
  recovery_reason.clear();
  requires_resume_confirmation = false;
  if (entering_) show(OnlineScreen::Boot);
}

// A player who only buys something is not led back into a match, and his place stays stored.
Task<bool> ZrvAppCoordinator::arrive() {
  if (!entering_) co_return true;
  Task<bool> finding = find_place();
  co_return co_await std::move(finding);
}

Task<bool> ZrvAppCoordinator::find_place() {
  const int generation = generation_;
  restoring_ = generation;
  const std::optional<StoredSession> stored = session_store.load_record(api.base_url());
  if (stored && stored->navigation) {
    const bool restored = co_await restore_navigation(*stored->navigation);
    if (!restored || !current(generation)) co_return false;
  }
  restoring_ = NOT_RESTORING;
  place_found_ = true;
  show(screen == OnlineScreen::Boot ? OnlineScreen::Home : screen);
  co_return true;
}

Task<bool> ZrvAppCoordinator::restore_navigation(NavigationHint hint) {
  const int generation = generation_;
  if (!hint.room_id.empty()) {
    const ApiResponse response = co_await read(calls::room, hint.room_id);
    if (!current(generation)) co_return false;
    if (!response.ok && !gone(response)) {
      recover(response);
      co_return false;
    }
    room = response.ok ? std::optional(read_room(response.body)) : std::nullopt;
    if (!room) error_code = "room_unavailable";
  }
  if (!hint.allocation_id.empty()) {
    const bool restored = co_await restore_allocation(std::move(hint));
    if (!restored || !current(generation)) co_return false;
  }
  if (screen == OnlineScreen::Boot) show(room ? OnlineScreen::Room : OnlineScreen::Home);
  co_return true;
}

// Leaves the screen on Boot when there is nothing to return to.
Task<bool> ZrvAppCoordinator::restore_allocation(NavigationHint hint) {
  const int generation = generation_;
  const ApiResponse response = co_await read(calls::allocation, hint.allocation_id);
  if (!current(generation)) co_return false;
  if (gone(response)) {
    forget_allocation();
    co_return true;
  }
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  allocation = read_allocation(response.body);
  if (!allocation->match_id.empty()) {
    const bool over = co_await ask_result(ResultRead::probe);
    if (!current(generation)) co_return false;
    if (over || !allocation) co_return true;  // the player may have left it meanwhile
  }
  if (allocation->status == AllocationStatus::failed) {
    forget_allocation();
    co_return true;
  }
  cancel_requested = hint.cancel_requested;
  if (cancel_requested) cancel_started_ms = loop_.clock().ms();  // the shell tries again from now on
  requires_resume_confirmation = !cancel_requested;
  begin_recovery(cancel_requested                                ? "cancellation_pending"
                 : allocation->status == AllocationStatus::ready ? "resume_match_available"
                                                                 : "resume_search_available");
  co_return true;
}

Task<bool> ZrvAppCoordinator::resume() {
  suspended = false;
  entering_ = true;
  if (requires_resume_confirmation && !cancel_requested) co_return true;
  recovery_reason.clear();
  error_code.clear();
  // Who left for the menu has given up his match: nothing is left of it to show.
  const bool left = !allocation && screen >= OnlineScreen::Queue && screen <= OnlineScreen::Results;
  if (!place_found_ || left) screen = OnlineScreen::Boot;
  Task<bool> next = !place_found_      ? find_place()
                    : cancel_requested ? cancel_queue()
                    : allocation       ? resume_allocation()
                                       : resume_home();
  co_return co_await std::move(next);
}

Task<bool> ZrvAppCoordinator::resume_home() {
  if (!room) {
    Task<bool> home = load_profile();
    co_return co_await std::move(home);
  }
  const int generation = generation_;
  const bool there = co_await refresh_room();
  if (room && current(generation)) show(OnlineScreen::Room);  // without an answer, too: there he asks again
  co_return there;
}

Task<bool> ZrvAppCoordinator::load_profile(bool publish_home) {
  const bool loaded = co_await fetch_profile();
  if (loaded && publish_home) show(OnlineScreen::Home);
  co_return loaded;
}

}  // namespace zrv
