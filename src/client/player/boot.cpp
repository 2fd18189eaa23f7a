// From nothing to a session and a profile.
#include "base/main_loop.h"
#include "base/random.h"
#include "client/player/calls.h"
#include "client/player/player.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/wire/contracts.h"

namespace zrv {

Task<bool> Player::ensure_connected() {
  if (!boot_active) {
    if (session && !boot_failed) co_return true;
    if (!find_backend()) co_return false;
    suspended = false;
  }
  Task<bool> connecting = connect(make_uuid());
  co_await std::move(connecting);
  co_return session.has_value();
}

Task<bool> Player::connect(std::string installation_nonce) {
  if (suspended) co_return false;
  if (!boot_active) tasks_.run(run_boot(std::move(installation_nonce)));
  while (boot_active) co_await loop_.next_frame();
  co_return !boot_failed;
}

Task<> Player::run_boot(std::string installation_nonce) {
  const int epoch = ++boot_epoch_;
  const int generation = generation_;
  boot_active = true;
  boot_failed = false;
  boot_status = "Loading game configuration…";
  error_code.clear();
  tasks_.run(watch_boot(epoch));
  begin_boot();
  bool found = co_await find_session(std::move(installation_nonce));
  if (found) found = co_await arrive();
  if (epoch != boot_epoch_ || !current(generation)) co_return;
  end_boot(!found);
  if (!found) changed.emit();
}

void Player::end_boot(bool failed) {
  ++boot_epoch_;
  boot_active = false;
  boot_failed = failed;
  boot_status.clear();
}

Task<> Player::watch_boot(int epoch) {
  co_await loop_.wait_ms(BOOT_TIMEOUT_MS);
  if (epoch != boot_epoch_) co_return;
  end_boot(true);
  abandon_flows();
  stop("boot_timeout");
}

void Player::show_boot_status(std::string_view status) {
  if (!boot_active) return;
  boot_status = status;
  changed.emit();
}

void Player::abandon_flows() {
  if (boot_active) end_boot(true);
  abandon_calls();
}

Task<bool> Player::find_session(std::string installation_nonce) {
  const int generation = generation_;
  const bool welcome = co_await refresh_config();
  if (!welcome || !current(generation)) co_return false;
  const std::optional<StoredSession> stored = session_store.load_record(api.base_url());
  if (stored && !stored->session.is_null()) {
    adopt_stored(*stored);
  } else {
    const bool signed_up = co_await sign_up(std::move(installation_nonce));
    if (!signed_up || !current(generation)) co_return false;
  }
  show_boot_status("Loading confirmed progress…");
  const bool loaded = co_await fetch_profile();
  co_return loaded&& current(generation);
}

Task<bool> Player::refresh_config() {
  const ApiResponse response = co_await read(calls::config, std::to_string(ZrvContracts::PROTOCOL));
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  active_config = read_config(response.body);
  config_received_ms = loop_.clock().ms();
  if (active_config->maintenance) {
    stop("unavailable");
  } else if (active_config->minimum_protocol > ZrvContracts::PROTOCOL ||
             active_config->maximum_protocol < ZrvContracts::PROTOCOL) {
    stop("version_mismatch");
  } else {
    co_return true;
  }
  co_return false;
}

Task<bool> Player::sign_up(std::string installation_nonce) {
  const int generation = generation_;
  show_boot_status("Preparing your guest session…");
  const auto bootstrap = session_store.prepare_guest(api.base_url(), installation_nonce);
  if (!bootstrap) {
    stop("secure_storage_unavailable");
    co_return false;
  }
  // The nonce was stored before, so that a sign-up that was interrupted makes no second account.
  const Json body{{"installation_nonce", bootstrap->installation_nonce}};
  set_key(calls::guest, body, bootstrap->request_key);
  const ApiResponse response = co_await request(calls::guest, body);
  if (!response.ok) {
    recover(response);
    co_return false;
  }
  if (!current(generation)) co_return false;
  adopt_session(response.body);
  save_session();
  co_return true;
}

Task<bool> Player::arrive() {
  co_return true;
}

}  // namespace zrv
