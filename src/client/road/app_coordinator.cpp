#include "client/road/app_coordinator.h"

#include "base/main_loop.h"
#include "net/api_client.h"
#include "net/session_store.h"

namespace zrv {

namespace {

bool keeps_hint(OnlineScreen screen) {
  return screen != OnlineScreen::Boot && screen != OnlineScreen::Locker && screen != OnlineScreen::Recovery;
}

}  // namespace

ZrvAppCoordinator::Place ZrvAppCoordinator::place() const {
  return {.player_id = session_player_id(),
          .allocation_id = allocation ? allocation->allocation_id : "",
          .match_id = allocation ? allocation->match_id : "",
          .room_id = room ? room->room_id : ""};
}

void ZrvAppCoordinator::show(OnlineScreen next) {
  screen = next;
  if (screen == OnlineScreen::Queue && place().allocation_id != queue_view_allocation_) {
    queue_view_allocation_ = place().allocation_id;
    queue_view_started_ms = loop_.clock().ms();
  }
  if (restoring_ != generation_ && keeps_hint(screen) && session) save_navigation_hint();
  changed.emit();
}

bool ZrvAppCoordinator::save_navigation_hint() {
  if (!place_found_) return false;
  const Place here = place();
  return session_store.save_navigation(api.base_url(), {.room_id = here.room_id,
                                                        .allocation_id = here.allocation_id,
                                                        .match_id = here.match_id,
                                                        .cancel_requested = cancel_requested});
}

void ZrvAppCoordinator::begin_recovery(std::string_view code) {
  // The first reason stands: what fails afterwards follows from it.
  if (recovery_reason.empty() || screen != OnlineScreen::Recovery) recovery_reason = code;
  error_code = recovery_reason;
  show(OnlineScreen::Recovery);
}

void ZrvAppCoordinator::retire_match_view() {
  suspend();
  if (!cancel_requested) {
    forget_allocation();
    forget_keys();
  }
  result.reset();
  error_code.clear();
  recovery_reason.clear();
  if (session) save_navigation_hint();
  entering_ = false;
  suspended = false;  // store and account are open in the menu too
}

void ZrvAppCoordinator::forget_place() {
  room.reset();
  result.reset();
  forget_allocation();
  place_found_ = false;
}

void ZrvAppCoordinator::forget_allocation() {
  allocation.reset();
  cancel_requested = requires_resume_confirmation = false;
  cancel_started_ms = given_up_ms_ = -1;
}

void ZrvAppCoordinator::set_prepare_play(std::function<Task<bool>()> prepare) {
  prepare_play_ = std::move(prepare);
  ++prepare_serial_;
}

// True when everything for a match is loaded and the player still wants the same one.
Task<bool> ZrvAppCoordinator::before_match() {
  if (!prepare_play_) co_return true;
  const Place before = place();
  const int serial = prepare_serial_;
  const std::function<Task<bool>()> prepare = prepare_play_;
  Task<bool> preparing = prepare();
  const bool ready = co_await std::move(preparing);
  const bool wanted = busy && serial == prepare_serial_ && place() == before;
  co_return wanted ? ready : false;
}

}  // namespace zrv
