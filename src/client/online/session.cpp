// Who the player is, and his profile.
#include "base/random.h"
#include "client/online/app_coordinator.h"
#include "client/online/calls.h"
#include "client/online/fields.h"
#include "net/api_client.h"
#include "net/session_store.h"

namespace zrv {

// Keeps the identity, the profile and what hangs on them in step. adopt_session() puts a new
// record in place, and save_session() then writes it to storage with the tokens read back from
// api, so it needs a session. On the way out, forget_player() empties the memory, drop_session()
// also stops running flows and the session in api, and end_session() clears the storage too.
void ZrvAppCoordinator::save_session(const std::string& refresh_key) {
  const Json record{{"player_id", session->player_id},
                    {"access_token", api.access_token()},
                    {"refresh_token", api.refresh_token()},
                    {"play_session_id", session->play_session_id}};
  identity_persisted = session_store.save_session(api.base_url(), record, refresh_key);
}

void ZrvAppCoordinator::adopt_session(const Json& record, const std::string& refresh_key) {
  // Rooms and searches of the last player are closed to this one.
  if (field(record, "player_id") != player_id()) forget_player();
  session = read_session(record);
  api.bind_identity(player_id());
  api.adopt_session(record, refresh_key);
}

Task<> ZrvAppCoordinator::sign_in(Json record) {
  // What runs for the last player must not go on for this one, nor be joined by him.
  if (field(record, "player_id") != player_id()) abandon_flows();
  adopt_session(record);
  save_session();
  co_await load_profile(false);
  changed.emit();
}

void ZrvAppCoordinator::forget_player() {
  session.reset();
  profile.reset();
  room.reset();
  result.reset();
  forget_allocation();
  forget_keys();
  identity_persisted = false;
  // Sent last, so that listeners find the old player's state already gone.
  player_changed.emit();
}

void ZrvAppCoordinator::drop_session() {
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
  // Taken first, so that a boot cut off by the revoked session answers false.
  boot_failed = boot_active;
  end_session();
  begin_recovery("unauthenticated");
}

// restore() and sign_in() pass false, because there the screen is chosen later or left as it is.
Task<bool> ZrvAppCoordinator::load_profile(bool publish_home) {
  const ApiResponse response = co_await read(calls::profile);
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  profile = read_profile(response.body);
  if (publish_home) show(OnlineScreen::Home);
  co_return true;
}

Task<bool> ZrvAppCoordinator::refresh_profile() {
  const std::string player = player_id();
  if (player.empty()) co_return false;
  const ApiResponse response = co_await read(calls::profile);
  // A failure leaves the profile as it was and calls no recover(), and an answer for another
  // player is dropped.
  const bool refreshed = response.ok && text_of(response.body, "player_id") == player;
  if (refreshed) profile = read_profile(response.body);
  changed.emit();  // when it failed, too: the screens show that it runs
  co_return refreshed;
}

bool ZrvAppCoordinator::profile_refreshing() const {
  return reading(calls::profile);
}

Task<Outcome> ZrvAppCoordinator::change_profile(const BackendCall& call, Json body,
                                                std::function<bool(const Profile&)> shows) {
  const std::string player = player_id();
  if (!is_uuid(player)) co_return Outcome{.code = "unauthenticated"};
  // Runs once the answer is there, so it holds its own copies. It accepts a profile of the same
  // player that shows the change; without shows, the player alone decides.
  const auto check = [player, shows = std::move(shows)](const Json& answer) {
    const Profile next = read_profile(answer);
    return next.player_id == player && (!shows || shows(next));
  };
  const ApiResponse response = co_await request(call, std::move(body), "", check);
  if (response.ok) take_profile(read_profile(response.body));
  co_return outcome_of(response);
}

void ZrvAppCoordinator::take_profile(Profile next) {
  profile = std::move(next);
  changed.emit();
}

}  // namespace zrv
