// Who the player is, and his profile.
#include "client/player/player.h"

#include <algorithm>

#include "base/random.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "net/api_client.h"
#include "net/session_store.h"

namespace zrv {

Player::Player(const Parts& parts)
    : RequestGate(parts.api),
      session_store(parts.sessions),
      loop_(parts.loop),
      contracts_(parts.contracts),
      features_(parts.features),
      read_config_(parts.read_config),
      usable_authority_(parts.usable_authority) {
  // The key of a refresh is stored before the request leaves: the answer may never come.
  connections_.push_back(api.refresh_checkpoint.connect([this](const std::string& key) {
    if (session && !replaced_on_disk()) save_session(key);
  }));
  connections_.push_back(api.session_updated.connect([this](const Json& next) {
    session = read_session(next);
    api.bind_identity(session_player_id());
    if (!replaced_on_disk()) save_session();
  }));
  // On a full disk the stored session would be worthless: its token used, the next one never written.
  api.refresh_checkpoint_required = true;
  api.refresh_checkpoint_guard = [this](const std::string& key) {
    const Json stored = session_store.load_session(api.base_url());
    may_refresh_ = field(stored, "player_id") != session_player_id() ||
                   session_store.load_refresh_key(api.base_url()) == key;
    return may_refresh_;
  };
  api.follow_other_window = [this] { return take_stored_session(); };
  connections_.push_back(api.session_revoked.connect([this] { retire_revoked_session(); }));
  // The session stays stored, for the day when the player returns to its backend.
  connections_.push_back(api.backend_changed.connect([this] { drop_session(); }));
}

Result<> Player::find_backend() {
  config_ = read_config_();
  return apply_client_config(config_, features_, api, usable_authority_);
}

// --- The session

void Player::save_session(const std::string& refresh_key) {
  const Json record{{"player_id", session->player_id},
                    {"access_token", api.access_token()},
                    {"refresh_token", api.refresh_token()},
                    {"play_session_id", session->play_session_id}};
  identity_persisted = session_store.save_session(api.base_url(), record, refresh_key);
  if (identity_persisted) stored_token_ = api.refresh_token();
}

void Player::adopt_session(const Json& record, const std::string& refresh_key) {
  // What belongs to the last player is closed to this one.
  if (field(record, "player_id") != session_player_id()) forget_player();
  session = read_session(record);
  api.bind_identity(session_player_id());
  api.adopt_session(record, refresh_key);
}

void Player::adopt_stored(const StoredSession& stored) {
  adopt_session(stored.session, stored.refresh_request_key);
  stored_token_ = api.refresh_token();
  identity_persisted = true;
}

// Adopts the stored session. True when it is a later one of the same player, which another window has stored.
bool Player::take_stored_session() {
  const auto stored = session_store.load_record(api.base_url());
  if (!stored || stored->player_id() != session_player_id()) return false;
  const bool same = field(stored->session, "refresh_token") == api.refresh_token();
  const bool later = !same && stored_elsewhere(stored->session);
  // With the key of a refresh that another window has begun, both get the same session.
  if (later || (same && !stored->refresh_request_key.empty())) adopt_stored(*stored);
  return later;
}

// Whether another window has stored this. Otherwise it is what this one had before the disk was full.
bool Player::stored_elsewhere(const Json& stored) const {
  return !stored.is_null() && field(stored, "refresh_token") != stored_token_;
}

// Whether another window has signed in somebody else since: what is stored is his.
bool Player::replaced_on_disk() const {
  const Json stored = session_store.load_session(api.base_url());
  return stored_elsewhere(stored) && field(stored, "player_id") != session_player_id();
}

// This player is gone with his window then. Whoever goes on is asked to sign in, as the one who is stored.
// Gold is only sold to those whom their mail address brings back.
bool Player::ends_before(const BackendCall& call) {
  const auto lasting = {&calls::queue, &calls::create_room, &calls::join_room, &calls::card_checkout,
                        &calls::crypto_checkout};
  const bool lasts = call.kind == BackendCall::Kind::pays || std::ranges::count(lasting, &call) > 0;
  if (!lasts || !replaced_on_disk()) return false;
  retire_revoked_session();
  return true;
}

Task<> Player::sign_in(Json record) {
  // What runs for the last player must not go on for this one, nor be joined by him.
  if (field(record, "player_id") != session_player_id()) abandon_flows();
  adopt_session(record);
  save_session();
  co_await fetch_profile();
  changed.emit();
}

Task<bool> Player::settle_session() {
  if (replaced_on_disk()) drop_session();  // he goes on as the one who is stored, and takes him along
  const bool connected = co_await ensure_connected();
  if (!connected) co_return false;
  take_stored_session();
  if (api.refresh_request_key().empty()) co_return true;
  const bool renewed = co_await api.refresh();
  co_return renewed || !may_refresh_;  // on a full disk nothing was sent
}

void Player::forget_player() {
  session.reset();
  profile.reset();
  forget_place();
  forget_keys();
  identity_persisted = false;
  player_changed.emit();
}

void Player::drop_session() {
  forget_player();
  abandon_flows();
  api.forget_session();
  api.bind_identity("");
}

void Player::end_session() {
  if (!replaced_on_disk()) session_store.clear();
  drop_session();
}

void Player::retire_revoked_session() {
  boot_failed = boot_active;
  end_session();
  stop("unauthenticated");
  signed_out.emit();
}

// --- The profile

Task<bool> Player::fetch_profile() {
  const ApiResponse response = co_await read(calls::profile);
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  profile = read_profile(response.body);
  co_return true;
}

Task<bool> Player::refresh_profile() {
  const std::string player = session_player_id();
  if (player.empty()) co_return false;
  const ApiResponse response = co_await read(calls::profile);
  const bool refreshed = response.ok && text_of(response.body, "player_id") == player;
  if (refreshed) profile = read_profile(response.body);
  changed.emit();  // when it failed, too: the screens show that it runs
  co_return refreshed;
}

bool Player::profile_refreshing() const {
  return reading(calls::profile);
}

Task<Outcome> Player::change_profile(const BackendCall& call, Json body,
                                     std::function<bool(const Profile&)> shows) {
  // A stand-in answers without a session, too, and the profile stays as it is.
  const std::optional<ApiResponse> here = answer_here(call, body, "");
  if (here) co_return outcome_of(*here);
  const std::string player = session_player_id();
  if (!is_uuid(player)) co_return Outcome{.code = "unauthenticated"};
  const auto check = [player, shows = std::move(shows)](const Json& answer) {
    const Profile next = read_profile(answer);
    return next.player_id == player && (!shows || shows(next));
  };
  const bool repeated = repeats(call, body);
  const ApiResponse response = co_await request(call, std::move(body), "", check);
  bool newer = false;
  if (response.ok && repeated) newer = co_await refresh_profile();
  if (response.ok && !newer) take_profile(read_profile(response.body));
  co_return outcome_of(response);
}

void Player::take_profile(Profile next) {
  profile = std::move(next);
  changed.emit();
}

// --- When something stops

void Player::stop(std::string_view code) {
  error_code = code;
  changed.emit();
}

void Player::recover(const ApiResponse& response) {
  if (suspended || response.code == "cancelled" || response.code == "busy") return;
  stop(failure_code(response));
}

void Player::suspend() {
  suspended = true;
  abandon_flows();
}

Task<bool> Player::before_match() {
  co_return true;
}

}  // namespace zrv
