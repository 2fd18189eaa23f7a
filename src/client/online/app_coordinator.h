// The player's way through online play: his session, the screen that shows where he is, rooms, searches,
// matches and results. The shell draws `screen` and the records, starts operations from its buttons, and
// polls.
//
// Operations are tasks: give them to a `Tasks` that lives as long as this object. They give up when the
// player leaves (see suspend), and answer whether they got where they wanted. One that ends early takes the
// backend's answer with it: the player is in a queue, or has paid, and nobody here knows. So a screen that
// may close before the answer comes has them carried out, and those of Account, Wardrobe and Store as well:
//
//   const Outcome bought = co_await flow.carry_out(store.buy(id, Currency::gold));
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/online/account_records.h"
#include "client/online/play_records.h"
#include "client/online/request_gate.h"

namespace zrv {

class MainLoop;
class ZrvContracts;
class ZrvSessionStore;
struct Content;
struct NavigationHint;
struct StoredSession;

enum class OnlineScreen : std::uint8_t {
  Boot,
  Home,
  Locker,
  Room,
  Queue,
  Connecting,
  Match,
  Results,
  Recovery
};
constexpr std::array<std::string_view, 9> names_of(OnlineScreen) {
  return {"Boot", "Home", "Locker", "Room", "Queue", "Connecting", "Match", "Results", "Recovery"};
}

class ZrvAppCoordinator : public RequestGate {
 public:
  static constexpr std::int64_t BOOT_TIMEOUT_MS = 20000;
  static constexpr std::int64_t RESULT_GRACE_MS = 30000;  // for a match that was played to its end

  // All of them outlive it.
  ZrvAppCoordinator(MainLoop& loop, const ZrvContracts& contracts, const Content& content,
                    ZrvApiClient& client, ZrvSessionStore& sessions);

  ZrvSessionStore& session_store;
  Signal<> player_changed;                          // what was read for the last one is void
  Signal<Allocation, MatchTicket> admission_ready;  // connect to the game server

  // --- Where the player is. The shell changes the screen only with show() and begin_recovery().
  OnlineScreen screen = OnlineScreen::Boot;
  std::string recovery_reason;  // why Recovery is shown

  std::optional<Session> session;  // nothing while nobody is signed in
  std::optional<Profile> profile;
  std::optional<Room> room;
  std::optional<Allocation> allocation;
  std::optional<OnlineResult> result;
  std::optional<BackendConfig> active_config;
  std::int64_t config_received_ms = -1;

  std::string player_id() const { return session ? session->player_id : ""; }
  bool signed_in() const { return profile && !profile->name.empty(); }  // with a name of his own

  void show(OnlineScreen next);
  void begin_recovery(std::string_view code);
  bool save_navigation_hint();

  // Every flow gives up: the program goes to the background, or the player leaves.
  void suspend();
  // The player leaves online play for the local menu. What the menu itself asks of the backend works on.
  void retire_match_view();
  // The account is gone, or this device forgets it. The next boot signs up a new guest.
  void end_session();
  // The backend no longer knows the player.
  void retire_revoked_session();
  // The search or match is over for this player, and so is a wish to cancel or resume it.
  void forget_allocation();

  // Awaited before every call that leads into a match; anything but true stops the call.
  void set_prepare_play(std::function<Task<bool>()> prepare);

  // --- boot.cpp. A second caller of boot() shares the outcome of the one that runs.
  Task<bool> boot(std::string installation_nonce);
  Task<bool> resume();
  Task<bool> refresh_config();
  bool boot_active = false;
  bool boot_failed = false;
  std::string boot_status;

  // --- session.cpp
  bool identity_persisted = false;  // the session survives the end of the program
  Task<bool> load_profile(bool publish_home = true);
  Task<bool> refresh_profile();
  bool profile_refreshing() const;
  void invalidate_profile_reads() { outdate_reads(); }
  // A SessionDto that the player got by signing in.
  Task<> sign_in(Json answer);
  // A change of the player's profile that the backend answers with the new one. `shows` tells whether that
  // one has what was asked for; if not, it is not taken, and the call may be repeated.
  Task<Outcome> change_profile(const BackendCall& call, Json body,
                               std::function<bool(const Profile&)> shows = {});
  void take_profile(Profile next);

  // --- rooms.cpp
  Task<bool> create_room(bool bot_fill);
  Task<bool> join_room(std::string code);
  Task<bool> refresh_room();
  Task<bool> ready(Team team, bool value);
  Task<bool> set_bot_fill(bool enabled);
  Task<bool> set_room_bot_difficulty(Difficulty value);
  Task<bool> leave_room();
  Task<bool> start_room();
  Task<bool> room_allocation();
  bool is_host() const { return room && session && room->host_player_id == session->player_id; }
  // Eight letters of a friend code; empty for everything else.
  static std::string normalize_room_code(std::string_view raw);
  bool modes_supported() const;
  std::string join_code_draft;
  Mode queue_mode = Mode::turf;
  std::string queue_map = "block";
  Difficulty bot_difficulty = Difficulty::normal;  // as in practice

  // --- search.cpp
  Task<bool> queue(std::string region, std::string input_type);
  Task<bool> poll_allocation();
  Task<bool> cancel_queue();
  Task<bool> resume_pending();
  Task<bool> connect_match();
  // The next admission is a new one, not the answer to the last.
  void renew_admission();
  void match_admitted(std::string_view match_id);
  // The last snapshot has come: Results wait for what the backend confirms. Nothing happens for a match that
  // the player has left.
  void match_finished(std::string_view match_id);
  bool result_confirmed() const { return result && result->state == ResultState::confirmed; }
  // `recovering_terminal`: only looks whether the match is over, and changes nothing while it is not.
  Task<bool> refresh_result(bool recovering_terminal = false);
  bool cancel_requested = false;
  std::int64_t cancel_started_ms = -1;
  bool requires_resume_confirmation = false;
  std::int64_t queue_view_started_ms = -1;  // since when Queue is shown for this allocation

 private:
  // Whose and what the flow is about; a flow that finds another one after a wait gives up.
  struct Place {
    std::string player_id;
    std::string allocation_id;
    std::string match_id;
    std::string room_id;

    bool operator==(const Place&) const = default;
  };

  Place place() const;
  // The search or match is over, and the player is told why.
  void lose_allocation(std::string_view code);
  bool current(int generation) const { return generation == generation_; }
  void abandon_flows();
  void recover(const ApiResponse& response);
  Task<bool> before_match() override;

  Task<> run_boot(std::string installation_nonce);
  Task<bool> find_session(std::string installation_nonce);
  Task<bool> sign_up(std::string installation_nonce);
  Task<bool> restore(StoredSession stored);
  Task<bool> restore_navigation(NavigationHint hint);
  Task<bool> restore_allocation(NavigationHint hint);
  Task<> watch_boot(int epoch);
  Task<bool> resume_home();
  void end_boot(bool failed);
  void show_boot_status(std::string_view status);

  void adopt_session(const Json& record, const std::string& refresh_key = "");
  void save_session(const std::string& refresh_key = "");
  void forget_player();
  void drop_session();

  bool may_change_room() const { return is_host() && !busy && room->state == RoomState::lobby; }
  // One call about the current room. Its answer replaces the room unless a newer one is known already.
  Task<bool> change_room(const BackendCall& call, Json body);
  bool take_room(const Json& answer);
  Task<bool> enter_room(const BackendCall& call, Json body);
  Json with_mode(std::string_view record, Json body) const;

  enum class ResultRead { poll, probe, resume };
  Task<bool> ask_result(ResultRead mode);
  std::optional<OnlineResult> result_in(const ApiResponse& response, std::string_view record);
  bool take_cancellation(const ApiResponse& response);
  bool may_be_booked();
  bool confirmed(std::string_view match_id) const;
  Task<bool> resume_allocation();

  MainLoop& loop_;
  const ZrvContracts& contracts_;
  const Content& content_;

  std::function<Task<bool>()> prepare_play_;
  int prepare_serial_ = 0;
  int boot_epoch_ = 0;
  bool restoring_navigation_ = false;
  std::string queue_view_allocation_;
  std::int64_t given_up_ms_ = -1;  // since when the backend calls a finished match cancelled

  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
