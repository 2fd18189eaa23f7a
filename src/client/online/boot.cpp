// From nothing to a session, a profile, and the place where the player was last time.
#include "base/main_loop.h"
#include "client/online/app_coordinator.h"
#include "client/online/calls.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/wire/contracts.h"

namespace zrv {

// Takes the player from a cold start to a confirmed profile and a screen. boot() starts run_boot()
// as a task and waits frame by frame, so a second caller joins the boot under way. run_boot()
// reads the configuration, then restores the stored session or signs up a guest. A watchdog runs
// beside it, and boot_epoch_ decides which of the two may finish. generation_ is compared after
// waits, because the player may have left meanwhile. resume() later picks up what a recovery left
// open.
Task<bool> ZrvAppCoordinator::boot(std::string installation_nonce) {
  if (suspended) co_return false;
  if (!boot_active) tasks_.run(run_boot(std::move(installation_nonce)));
  while (boot_active) co_await loop_.next_frame();
  co_return !boot_failed;
}

Task<> ZrvAppCoordinator::run_boot(std::string installation_nonce) {
  // Suppose this makes the epoch 5. end_boot() makes it 6, so the watchdog for 5 wakes, sees 6 and
  // does nothing; in the same way a run_boot() that was timed out returns at the check below.
  const int epoch = ++boot_epoch_;
  const int generation = generation_;
  boot_active = true;
  boot_failed = false;
  boot_status = "Loading game configuration…";
  error_code.clear();
  recovery_reason.clear();
  requires_resume_confirmation = false;
  tasks_.run(watch_boot(epoch));
  show(OnlineScreen::Boot);
  const bool found = co_await find_session(std::move(installation_nonce));
  if (epoch != boot_epoch_ || !current(generation)) co_return;
  end_boot(!found);
  if (!found) changed.emit();
}

void ZrvAppCoordinator::end_boot(bool failed) {
  ++boot_epoch_;
  boot_active = false;
  boot_failed = failed;
  boot_status.clear();
  // A restore that gave up half way returns with this flag still set, so it is cleared here
  // whatever the outcome.
  restoring_navigation_ = false;
}

Task<> ZrvAppCoordinator::watch_boot(int epoch) {
  co_await loop_.wait_ms(BOOT_TIMEOUT_MS);
  if (epoch != boot_epoch_) co_return;
  end_boot(true);
  // Left set, it could make resume() return at once without trying anything.
  requires_resume_confirmation = false;
  abandon_flows();
  begin_recovery("boot_timeout");
}

void ZrvAppCoordinator::show_boot_status(std::string_view status) {
  if (!boot_active) return;
  boot_status = status;
  changed.emit();
}

Task<bool> ZrvAppCoordinator::find_session(std::string installation_nonce) {
  const int generation = generation_;
  const bool welcome = co_await refresh_config();
  if (!welcome || !current(generation)) co_return false;
  std::optional<StoredSession> stored = session_store.load_record(api.base_url());
  // A record whose session is null counts as no record and leads to a new guest.
  Task<bool> next = stored && !stored->session.is_null() ? restore(std::move(*stored))
                                                         : sign_up(std::move(installation_nonce));
  co_return co_await std::move(next);
}

Task<bool> ZrvAppCoordinator::refresh_config() {
  const ApiResponse response = co_await read(calls::config, std::to_string(ZrvContracts::PROTOCOL));
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  active_config = read_config(response.body);
  config_received_ms = loop_.clock().ms();
  // Maintenance is looked at first, so it hides a version mismatch. The protocol range includes
  // both ends: with 3 to 5, a client of 3 or 5 goes on and one of 6 stops.
  if (active_config->maintenance) {
    begin_recovery("unavailable");
  } else if (active_config->minimum_protocol > ZrvContracts::PROTOCOL ||
             active_config->maximum_protocol < ZrvContracts::PROTOCOL) {
    begin_recovery("version_mismatch");
  } else {
    co_return true;
  }
  co_return false;
}

Task<bool> ZrvAppCoordinator::sign_up(std::string installation_nonce) {
  const int generation = generation_;
  show_boot_status("Preparing your guest session…");
  const auto bootstrap = session_store.prepare_guest(api.base_url(), installation_nonce);
  if (!bootstrap) {
    begin_recovery("secure_storage_unavailable");
    co_return false;
  }
  // The stored key, so that a sign-up that was interrupted makes no second account.
  const Json body{{"installation_nonce", bootstrap->installation_nonce}};
  // reserve_key() keeps a key only while the text of the body is the same, so one and the same
  // body goes to both calls.
  set_key(calls::guest, body, bootstrap->request_key);
  const ApiResponse response = co_await request(calls::guest, body);
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  if (!current(generation)) co_return false;
  adopt_session(response.body);
  // Must follow adopt_session(), since it takes the ids from session and the tokens from api.
  save_session();
  show_boot_status("Loading confirmed progress…");
  co_return co_await load_profile();
}

Task<bool> ZrvAppCoordinator::restore(StoredSession stored) {
  const int generation = generation_;
  show_boot_status("Loading confirmed progress…");
  adopt_session(stored.session, stored.refresh_request_key);
  // Set after adopt_session(), which clears it through forget_player() when the player differs
  // from the one in memory.
  identity_persisted = true;
  restoring_navigation_ = true;
  const bool loaded = co_await load_profile(false);
  if (!loaded || !current(generation)) co_return false;
  if (stored.navigation) {
    const bool restored = co_await restore_navigation(std::move(*stored.navigation));
    if (!restored || !current(generation)) co_return false;
  }
  restoring_navigation_ = false;
  // Without a navigation hint the screen is still Boot and becomes Home; a screen chosen during
  // the restore stays.
  show(screen == OnlineScreen::Boot ? OnlineScreen::Home : screen);
  co_return true;
}

Task<bool> ZrvAppCoordinator::restore_navigation(NavigationHint hint) {
  const int generation = generation_;
  if (!hint.room_id.empty()) {
    const ApiResponse response = co_await read(calls::room, hint.room_id);
    if (!current(generation)) co_return false;
    // A room that is gone is no failure: room becomes empty and the boot goes on. Other errors
    // stop it.
    if (!response.ok && !gone(response)) {
      recover(response);
      co_return false;
    }
    room = response.ok ? std::optional(read_room(response.body)) : std::nullopt;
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
  // A match may have ended while the program was closed, so its result is asked for before a
  // return is offered.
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
  // A cancellation that was already asked for needs no new consent; going back to a search or a
  // match does.
  requires_resume_confirmation = !cancel_requested;
  begin_recovery(cancel_requested                                ? "cancellation_pending"
                 : allocation->status == AllocationStatus::ready ? "resume_match_available"
                                                                 : "resume_search_available");
  co_return true;
}

Task<bool> ZrvAppCoordinator::resume() {
  suspended = false;
  // While the player still has to confirm, nothing is cleared, so the reason for the offer stays.
  if (requires_resume_confirmation && !cancel_requested) co_return true;
  recovery_reason.clear();
  error_code.clear();
  // An open cancellation goes before the allocation, or the player would be led back to what he
  // gave up.
  Task<bool> next = cancel_requested ? cancel_queue() : allocation ? resume_allocation() : resume_home();
  co_return co_await std::move(next);
}

Task<bool> ZrvAppCoordinator::resume_home() {
  if (!room) {
    Task<bool> home = load_profile();
    co_return co_await std::move(home);
  }
  const bool there = co_await refresh_room();
  if (there) show(OnlineScreen::Room);
  co_return there;
}

}  // namespace zrv
