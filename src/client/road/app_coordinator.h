// The player's way through online play: the screen that shows where he is, rooms, searches, matches and
// results. The shell draws `screen` and the records, starts operations from its buttons, and polls.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "client/player/play_records.h"
#include "client/player/player.h"

namespace zrv {

struct Content;
struct NavigationHint;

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

class ZrvAppCoordinator : public Player {
 public:
  static constexpr std::int64_t RESULT_GRACE_MS = 30000;  // for a match that was played to its end

  // All of it outlives him.
  ZrvAppCoordinator(const Player::Parts& parts, const Content& content) : Player(parts), content_(content) {}

  Signal<Allocation, MatchTicket> admission_ready;  // connect to the game server

  // --- Where the player is. The shell changes the screen only with show() and begin_recovery().
  OnlineScreen screen = OnlineScreen::Boot;
  std::string recovery_reason;  // why Recovery is shown

  std::optional<Room> room;
  std::optional<Allocation> allocation;
  std::optional<OnlineResult> result;

  void show(OnlineScreen next);
  void begin_recovery(std::string_view code);
  bool save_navigation_hint();

  // The player leaves online play for the local menu. What the menu itself asks of the backend works on.
  void retire_match_view();
  // The search or match is over for this player, and so is a wish to cancel or resume it.
  void forget_allocation();

  // Awaited before every call that leads into a match; anything but true stops the call.
  void set_prepare_play(std::function<Task<bool>()> prepare);

  // --- boot.cpp. Both lead to where the player was last time: boot() without a session, resume() with one.
  Task<bool> boot(std::string installation_nonce);
  Task<bool> resume();
  Task<bool> load_profile(bool publish_home = true);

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
  Task<bool> before_match() override;
  void stop(std::string_view code) override { begin_recovery(code); }
  void forget_place() override;

  void begin_boot() override;
  Task<bool> arrive() override;
  Task<bool> find_place();
  Task<bool> restore_navigation(NavigationHint hint);
  Task<bool> restore_allocation(NavigationHint hint);
  Task<bool> resume_home();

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

  static constexpr int NOT_RESTORING = -1;

  const Content& content_;

  std::function<Task<bool>()> prepare_play_;
  int prepare_serial_ = 0;
  bool entering_ = false;          // online play is open, not just a shop
  bool place_found_ = false;       // the stored one has been read, and may be overwritten
  int restoring_ = NOT_RESTORING;  // the generation that is led back there
  std::string queue_view_allocation_;
  std::int64_t given_up_ms_ = -1;  // since when the backend calls a finished match cancelled
};

}  // namespace zrv
