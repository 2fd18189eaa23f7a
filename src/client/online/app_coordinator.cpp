/*
 * Holds the state that the flows of online play share, and the ways to change it: session,
 * profile, room, allocation and screen. Signals of the API client keep the session and its stored
 * copy in step. A flow notes generation_ before it waits, and abandon_flows raises it, so that
 * flow can see afterwards that it was given up. The ways out build on each other: end_session
 * clears the store and calls drop_session, which forgets the player and abandons his flows.
 */
#include "client/online/app_coordinator.h"

#include "sim/content.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

// Showing one of these three leaves the stored hint as it was.
bool keeps_hint(OnlineScreen screen) {
  return screen != OnlineScreen::Boot && screen != OnlineScreen::Locker && screen != OnlineScreen::Recovery;
}

}  // namespace

ZrvAppCoordinator::ZrvAppCoordinator(OnlineServices services)
    : api(services.loop, services.contracts, services.features),
      session_store(services.storage, services.contracts, services.loop.clock()),
      loop_(services.loop),
      contracts_(services.contracts),
      content_(services.content),
      files_(services.files),
      features_(services.features),
      open_browser_(std::move(services.open_browser)) {
  // The key of a refresh is stored before the request leaves: the answer may never come.
  connections_.push_back(api.refresh_checkpoint.connect([this](const std::string& key) {
    // Without a session there is nothing that the key could be stored with.
    if (!session.is_null()) identity_persisted = session_store.save_session(api.base_url(), session, key);
  }));
  connections_.push_back(api.session_updated.connect([this](const Json& next) {
    session = next;
    api.bind_identity(player_id());
    identity_persisted = session_store.save_session(api.base_url(), session);
  }));
  connections_.push_back(api.session_revoked.connect([this] { retire_revoked_session(); }));
  // The session stays stored, for the day when the player returns to its backend.
  connections_.push_back(api.backend_changed.connect([this] { drop_session(); }));
}

// Empty if there is no session or it has no readable id, so callers can compare it without a test.
std::string ZrvAppCoordinator::player_id() const {
  return read_text(field(session, "player_id")).value_or("");
}

// A guest who has not claimed a name does not count.
bool ZrvAppCoordinator::signed_in() const {
  return profile && !profile->name.empty();
}

ZrvAppCoordinator::Place ZrvAppCoordinator::place() const {
  return {.player_id = player_id(),
          .allocation_id = allocation ? allocation->allocation_id : "",
          .match_id = allocation ? allocation->match_id : "",
          .room_id = room ? room->room_id : ""};
}

void ZrvAppCoordinator::show(OnlineScreen next) {
  screen = next;
  // The time starts anew only for another allocation. If "a" is shown at 1000 ms and again at 9000
  // after a look at the locker, its start stays 1000.
  if (screen == OnlineScreen::Queue && place().allocation_id != queue_view_allocation_) {
    queue_view_allocation_ = place().allocation_id;
    queue_view_started_ms = loop_.clock().ms();
  }
  // While a hint is being restored, the screens passed on the way must not overwrite it.
  if (!restoring_navigation_ && keeps_hint(screen) && !session.is_null()) save_navigation_hint();
  changed.emit();
}

bool ZrvAppCoordinator::save_navigation_hint() {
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

void ZrvAppCoordinator::recover(const ApiResponse& response) {
  // These are no failures: the flow was given up, or another one was running.
  if (suspended || response.code == "cancelled" || response.code == "busy") return;
  begin_recovery(failure_code(response));
}

void ZrvAppCoordinator::abandon_flows() {
  if (boot_active) end_boot(true);
  // Raised before anybody is woken below, so that a flow which goes on sees that it is out of
  // date.
  ++generation_;
  busy = false;
  reads_.clear();
  read_results_.clear();
  api.cancel_generation();
  // Taken out of the member before it is resolved, so whoever wakes up does not find the old
  // promise there.
  Promise<ApiResponse> preparing = std::move(preparing_);
  preparing.resolve(ApiResponse{.code = "cancelled"});
  read_completed.emit();
}

void ZrvAppCoordinator::suspend() {
  // Set first, so that flows woken by abandon_flows already find it.
  suspended = true;
  abandon_flows();
}

void ZrvAppCoordinator::retire_match_view() {
  suspend();
  // A search that is being cancelled keeps its allocation and operations, since the cancellation
  // still has to be carried through.
  if (!cancel_requested) {
    forget_allocation();
    operations_.clear();
  }
  result = nullptr;
  error_code.clear();
  recovery_reason.clear();
  // Saved after the allocation is dropped; otherwise the hint would still lead back to the match
  // that was left.
  if (!session.is_null()) save_navigation_hint();
  suspended = false;  // store and account are open in the menu too
}

void ZrvAppCoordinator::forget_allocation() {
  allocation.reset();
  cancel_requested = requires_resume_confirmation = false;
  cancel_started_ms = -1;
}

// Clears records only. Running flows and the API client are left to the callers.
void ZrvAppCoordinator::forget_player() {
  session = result = nullptr;
  profile.reset();
  store.reset();
  room.reset();
  forget_allocation();
  operations_.clear();
  cosmetics_online_ = false;
  identity_persisted = false;
}

void ZrvAppCoordinator::drop_session() {
  // The records go first, so a flow that wakes up finds nothing of the last player.
  forget_player();
  abandon_flows();
  api.forget_session();
  api.bind_identity("");
}

void ZrvAppCoordinator::end_session() {
  session_store.clear();
  drop_session();
}

void ZrvAppCoordinator::retire_revoked_session() {
  // Noted before end_session, which ends a running boot.
  boot_failed = boot_active;
  end_session();
  begin_recovery("unauthenticated");
}

// The same player signing in again keeps his profile, room and allocation. The comparison must
// come before session is replaced.
void ZrvAppCoordinator::adopt_session(const Json& next, const std::string& refresh_key) {
  // Rooms and searches of the last player are closed to this one.
  if (field(next, "player_id") != player_id()) forget_player();
  session = next;
  api.bind_identity(player_id());
  api.adopt_session(next, refresh_key);
}

void ZrvAppCoordinator::take_profile(Profile next) {
  profile = std::move(next);
  // Counted before changed is emitted, so listeners see the new profile and the new count
  // together.
  ++profile_mutation_generation_;
  changed.emit();
}

}  // namespace zrv
