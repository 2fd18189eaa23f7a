// The client's way through online play: the session, the screen that shows where the player is, and every
// call to the backend on the way. The shell draws `screen`, starts operations from its buttons, and polls.
//
// Operations are tasks: give them to a `Tasks` that lives as long as this object. They give up when the
// player leaves (see suspend), and answer whether they got where they wanted. One that ends early takes the
// backend's answer with it: the player is in a queue, or has paid, and nobody here knows. So a screen that
// may close before the answer comes has them carried out:
//
//   const ApiResponse bought = co_await flow.carry_out(flow.buy(id, "gold"));
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/features.h"
#include "base/main_loop.h"
#include "base/promise.h"
#include "base/task.h"
#include "client/online/account_records.h"
#include "client/online/play_records.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/bots/tuning.h"
#include "sim/rules/cosmetics.h"
#include "sim/rules/loadout.h"
#include "sim/rules/modes.h"

namespace zrv {

struct Avatar;
struct Content;

// The backend's word for what went wrong, "unavailable" when it gave none.
std::string failure_code(const ApiResponse& response);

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

// What the flow needs of the program around it. All outlive it.
struct OnlineServices {
  MainLoop& loop;
  const ZrvContracts& contracts;
  const Content& content;
  Files& files;             // the player's, for cosmetics that only this device knows
  SessionStorage* storage;  // null: online play stops at "secure_storage_unavailable"
  Features features;
  std::function<void(const std::string& url)> open_browser;
};

class ZrvAppCoordinator {
 public:
  static constexpr std::int64_t BOOT_TIMEOUT_MS = 20000;
  // Where coins other than Bitcoin are exchanged; no other page is opened for them.
  static constexpr std::string_view EXCHANGE_WIDGET_PREFIX = "https://exchange.invalid/";

  explicit ZrvAppCoordinator(OnlineServices services);
  ZrvAppCoordinator(const ZrvAppCoordinator&) = delete;
  ZrvAppCoordinator& operator=(const ZrvAppCoordinator&) = delete;

  Signal<> changed;  // something that the screens show
  Signal<> read_completed;
  Signal<> profile_refreshed;
  Signal<Allocation, MatchTicket> admission_ready;  // connect to the game server

  ZrvApiClient api;
  ZrvSessionStore session_store;

  // --- Where the player is. The shell changes the screen only with show() and begin_recovery().
  OnlineScreen screen = OnlineScreen::Boot;
  std::string error_code;       // of the last call that failed; empty: none
  std::string recovery_reason;  // why Recovery is shown
  bool busy = false;            // a change is being made; others are refused
  bool suspended = false;       // nothing is sent; the shell clears it before it boots or resumes

  Json session;  // SessionDto; null while nobody is signed in
  std::optional<Profile> profile;
  std::optional<Room> room;
  std::optional<Allocation> allocation;
  Json result;         // ResultDto, ResultPendingDto or MatchCancelledDto
  Json active_config;  // ConfigDto
  std::int64_t config_received_ms = -1;

  std::string player_id() const;
  bool signed_in() const;  // with a name of his own
  int generation() const { return generation_; }

  void show(OnlineScreen next);
  void begin_recovery(std::string_view code);
  bool save_navigation_hint();

  // Runs an operation to its end, also when whoever awaits its answer ends before.
  Task<bool> carry_out(Task<bool> operation);
  Task<ApiResponse> carry_out(Task<ApiResponse> operation);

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
  Task<bool> load_profile(bool publish_home = true);
  Task<bool> refresh_profile();
  void invalidate_profile_reads() { ++profile_mutation_generation_; }
  bool boot_active = false;
  bool boot_failed = false;
  std::string boot_status;
  bool identity_persisted = false;  // the session survives the end of the program
  bool profile_refreshing() const { return !refreshing_players_.empty(); }

  // --- rooms.cpp
  Task<bool> create_room(bool bot_fill);
  Task<bool> join_room(std::string code);
  Task<bool> refresh_room();
  Task<bool> ready(Team team, bool value);
  Task<bool> set_bot_fill(bool enabled);
  Task<bool> set_room_bot_difficulty(std::string value);
  Task<bool> leave_room();
  Task<bool> start_room();
  Task<bool> room_allocation();
  bool is_host() const { return room && !player_id().empty() && room->host_player_id == player_id(); }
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
  Task<bool> connect_match();
  void match_admitted(std::string_view match_id);
  // The last snapshot has come: Results wait for what the backend confirms. Nothing happens for a match that
  // the player has left.
  void match_finished(std::string_view match_id);
  bool result_confirmed() const;
  // `recovering_terminal`: only looks whether the match is over, and changes nothing while it is not.
  Task<bool> refresh_result(bool recovering_terminal = false);
  Task<bool> resume_pending();
  // The next admission is a new one, not the answer to the last.
  void renew_admission() { operations_.erase("admission"); }
  bool cancel_requested = false;
  std::int64_t cancel_started_ms = -1;
  bool requires_resume_confirmation = false;
  std::int64_t queue_view_started_ms = -1;  // since when Queue is shown for this allocation

  // --- account.cpp
  Task<ApiResponse> email_start(std::string email);
  Task<ApiResponse> email_verify(std::string email, std::string code);
  Task<ApiResponse> claim_name(std::string name);
  Task<ApiResponse> save_avatar(Avatar look);
  Task<ApiResponse> save_loadout(GameLoadout loadout);
  // A nameplate tag.
  Task<bool> cosmetic(std::string id, bool equip);
  Task<ApiResponse> load_heroes();  // read_hero_offers() tells what its body offers
  Task<ApiResponse> choose_hero(std::string id);
  Task<ApiResponse> unlock_hero(std::string id);
  // The body of an unfinished call that the player should repeat, by action: "equip", "unlock",
  // "hero_unlock".
  Json pending_operation(std::string_view action) const;

  // --- wardrobe.cpp: cosmetics of the catalogue.
  const CosmeticsState& cosmetics_view();
  bool cosmetics_online() const { return cosmetics_online_; }
  // Asks the backend and answers the view, which stays as it is when that fails.
  Task<CosmeticsState> load_cosmetics();
  // An empty id takes the slot off.
  Task<ApiResponse> equip_cosmetic(std::string slot, std::string cosmetic_id, std::string finish = "");
  Task<ApiResponse> upgrade_cosmetic(std::string cosmetic_id, std::string currency = "gold");
  int skin_tier(std::string_view cosmetic_id);
  Json upgrade_prices(std::string_view cosmetic_id, int tier) const;

  // --- store.cpp
  Task<ApiResponse> load_store();
  Task<ApiResponse> buy(std::string item_id, std::string currency, int quantity = 1);
  Task<ApiResponse> buy_cosmetic(std::string cosmetic_id);
  // Opens no page when `still_wanted` is set and doesn't answer true.
  Task<ApiResponse> gold_checkout(std::string pack_id, std::function<bool()> still_wanted = {});
  Task<Json> zinq_options();
  Task<ApiResponse> zinq_checkout(std::string pack_id);
  Task<ApiResponse> zinq_order(std::string order_id);
  Task<ApiResponse> cosmetic_checkout(std::string cosmetic_id, std::string provider, std::string coin = "");
  Task<std::vector<std::string>> crypto_coins(std::string product_id = "");
  Task<ApiResponse> crypto_order(std::string order_id);
  bool open_crypto_checkout(const Json& order);
  static bool valid_crypto_order(const Json& order);
  std::optional<Store> store;  // nothing until it is read, and after a purchase

  // --- mock_store.cpp: a switch for work on the cosmetics store. In release builds nothing can be bought so.
  bool mock_cosmetics = false;
  int mock_crypto_polls = 0;
  std::map<std::string, std::vector<std::string>, std::less<>> mock_crypto_coins;  // by product

 private:
  struct Operation {
    std::string fingerprint;  // the body
    std::string key;
  };
  struct Read {
    int generation;
    std::string signature;
    bool operator==(const Read&) const = default;
  };
  struct ReadResult {
    Read read;
    ApiResponse response;
  };
  // Whose and what the flow is about; a flow that finds another one after a wait gives up.
  struct Place {
    std::string player_id;
    std::string allocation_id;
    std::string match_id;
    std::string room_id;
  };

  // --- requests.cpp: the one gate of all calls.
  Task<ApiResponse> request(std::string action, ApiRequest call);
  Task<> run_read(std::string action, ApiRequest call, Promise<ApiResponse> promise);
  Task<> run_change(std::string action, ApiRequest call, Promise<ApiResponse> promise);
  Task<ApiResponse> join_read(std::string action, std::string signature);
  Task<bool> prepare(std::string action);
  Operation reserve_key(const std::string& action, const Json& body);
  void settle(const std::string& action, const Json& body, const ApiResponse& response);
  // The answer to a call made no sense: keeps its key for another try.
  ApiResponse distrust(const std::string& action, const Operation& operation);
  std::string debt(const std::string& action, const Operation& operation) const;

  Place place() const;
  bool current(int generation) const { return generation == generation_ && !suspended; }
  void abandon_flows();
  void forget_player();
  void drop_session();
  void recover(const ApiResponse& response);
  void adopt_session(const Json& next, const std::string& refresh_key = "");
  void take_profile(Profile next);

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
  Task<> run_profile_refresh(std::string player);

  bool may_change_room() const { return is_host() && !busy && room->state == RoomState::lobby; }
  // One call about the current room. Its answer replaces the room unless a newer one is known already.
  Task<bool> change_room(std::string action, Json body, std::string record);
  bool take_room(const Json& answer);
  Task<bool> enter_room(std::string action, std::string path, Json body, std::string record);
  Json with_mode(std::string_view record, Json body) const;

  enum class ResultRead { poll, probe, resume };
  Task<bool> read_result(ResultRead mode);
  bool take_cancellation(const ApiResponse& response);
  Task<bool> resume_allocation();
  bool confirmed(std::string_view match_id) const;

  Task<ApiResponse> change_profile(std::string action, ApiRequest call);
  Task<ApiResponse> change_hero(std::string action, std::string path, std::string id);
  void set_cosmetics(CosmeticsState state, bool online);
  void equip_on_device(const std::string& slot, const std::string& id, const std::string& finish);
  ApiResponse mock_purchase(const std::string& cosmetic_id);
  ApiResponse mock_upgrade(const std::string& cosmetic_id, int tier);
  ApiResponse mock_crypto_order(const std::string& cosmetic_id) const;
  ApiResponse mock_crypto_status(const std::string& order_id);
  std::vector<std::string> mock_coins(const std::string& product_id) const;
  // Only an address that begins with the prefix.
  void open_page(const ApiResponse& response, std::string_view prefix);

  MainLoop& loop_;
  const ZrvContracts& contracts_;
  const Content& content_;
  Files& files_;
  const Features features_;
  const std::function<void(const std::string&)> open_browser_;

  int generation_ = 0;
  std::map<std::string, Operation, std::less<>> operations_;  // the key of each action's last call
  std::map<std::string, std::string, std::less<>> debts_;     // keys of purchases with unknown outcome
  std::map<std::string, Read, std::less<>> reads_;            // running
  std::vector<std::pair<std::string, ReadResult>> read_results_;
  std::function<Task<bool>()> prepare_play_;
  int prepare_serial_ = 0;
  Promise<ApiResponse> preparing_;  // of the change that waits for it

  int boot_epoch_ = 0;
  bool restoring_navigation_ = false;
  std::string queue_view_allocation_;

  std::set<std::string> refreshing_players_;
  std::map<std::string, bool> profile_refresh_results_;
  int profile_mutation_generation_ = 0;
  int store_cache_generation_ = 0;

  CosmeticsState cosmetics_;
  bool cosmetics_online_ = false;

  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
