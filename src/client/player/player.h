// Who plays, as the backend knows him: his session and his profile. Nobody is signed in before something
// needs it; whoever does, asks ensure_connected().
//
// Operations are tasks: give them to a `Tasks` that lives as long as this object. They give up when the
// player leaves (see suspend), and answer whether they got where they wanted. One that ends early takes the
// backend's answer with it: the player has paid, and nobody here knows. So a screen that may close before the
// answer comes has them carried out, and those of Account, Wardrobe and Store as well:
//
//   const Outcome bought = co_await player.carry_out(store.buy(id, Currency::gold));
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/features.h"
#include "base/result.h"
#include "client/player/account_records.h"
#include "client/player/request_gate.h"
#include "net/client_config.h"

namespace zrv {

class MainLoop;
class ZrvContracts;
class ZrvSessionStore;
struct StoredSession;

class Player : public RequestGate {
 public:
  static constexpr std::int64_t BOOT_TIMEOUT_MS = 20000;

  // All of it outlives him.
  struct Parts {
    MainLoop& loop;
    const ZrvContracts& contracts;
    ZrvApiClient& api;
    ZrvSessionStore& sessions;
    Features features;
    std::function<ClientConfig()> read_config;
    AuthorityCheck usable_authority;
  };
  explicit Player(const Parts& parts);

  ZrvSessionStore& session_store;
  Signal<> player_changed;  // what was read for the last one is void
  Signal<> signed_out;      // by the backend or another window, not by himself

  std::optional<Session> session;  // nothing while nobody is signed in
  std::optional<Profile> profile;
  std::optional<BackendConfig> active_config;
  std::int64_t config_received_ms = -1;
  bool identity_persisted = false;  // the session survives the end of the program

  std::string session_player_id() const { return session ? session->player_id : ""; }
  bool signed_in() const { return profile && !profile->name.empty(); }  // with a name of his own

  // --- Which backend there is.
  // Reads it anew. The reason when it can't be used: "unavailable" or "invalid_response".
  Result<> find_backend();
  const std::string& region() const { return config_.region; }
  const std::string& exchange_widget_prefix() const { return config_.exchange_widget_prefix; }

  // --- From nothing to a session and a profile.
  // At once when there is one already.
  Task<bool> ensure_connected();
  Task<bool> refresh_config();
  bool boot_active = false;
  bool boot_failed = false;
  std::string boot_status;

  Task<bool> refresh_profile();
  bool profile_refreshing() const;
  void invalidate_profile_reads() { outdate_reads(); }
  // Connects, and ends a refresh that has begun here or in another window: its token is used, and the next
  // one not known yet. False when the backend is out of reach.
  Task<bool> settle_session();
  // A SessionDto that the player got by signing in.
  Task<> sign_in(Json answer);
  // A change of the player's profile that the backend answers with the new one. `shows` tells whether that
  // one has what was asked for; if not, it is not taken, and the call may be repeated.
  Task<Outcome> change_profile(const BackendCall& call, Json body,
                               std::function<bool(const Profile&)> shows = {});
  void take_profile(Profile next);

  // Every flow gives up: the program goes to the background, or the player leaves.
  void suspend();
  // The account is gone, or this device forgets it. Whoever connects next is a new guest.
  void end_session();
  // The backend no longer knows the player.
  void retire_revoked_session();

 protected:
  // Boots, or waits for the boot that runs: its second caller shares the outcome.
  Task<bool> connect(std::string installation_nonce);
  bool current(int generation) const { return generation == generation_; }
  void abandon_flows();
  Task<bool> fetch_profile();
  void recover(const ApiResponse& response);

  // --- What somebody who also plays with others has to do.
  Task<bool> before_match() override;
  virtual void begin_boot() {}
  // Last step of a boot, with session and profile.
  virtual Task<bool> arrive();
  // Nothing works before this is mended.
  virtual void stop(std::string_view code);
  // Another player comes, or none.
  virtual void forget_place() {}

  MainLoop& loop_;
  const ZrvContracts& contracts_;
  Tasks tasks_;

 private:
  Task<> run_boot(std::string installation_nonce);
  Task<bool> find_session(std::string installation_nonce);
  Task<bool> sign_up(std::string installation_nonce);
  Task<> watch_boot(int epoch);
  void end_boot(bool failed);
  void show_boot_status(std::string_view status);

  void adopt_session(const Json& record, const std::string& refresh_key = "");
  void save_session(const std::string& refresh_key = "");
  void adopt_stored(const StoredSession& stored);
  bool take_stored_session();
  bool stored_elsewhere(const Json& stored) const;
  bool replaced_on_disk() const;
  bool ends_before(const BackendCall& call) override;
  void forget_player();
  void drop_session();

  const Features features_;
  const std::function<ClientConfig()> read_config_;
  const AuthorityCheck usable_authority_;
  ClientConfig config_;
  int boot_epoch_ = 0;
  std::string stored_token_;  // of the session that this window has last stored, or found stored
  std::vector<Connection> connections_;
};

}  // namespace zrv
