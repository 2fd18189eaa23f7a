// The player's way into online play, onto a game server, and back to its result. It needs no window: screens
// draw `flow` and say what the player wants, the shell shows him the match.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/link/online_client.h"
#include "client/link/reconnect_coordinator.h"
#include "client/road/app_coordinator.h"

namespace zrv {

class OnlinePlay {
 public:
  // All of it outlives it.
  OnlinePlay(const LinkServices& services, ZrvAppCoordinator& flow);
  OnlinePlay(const OnlinePlay&) = delete;
  OnlinePlay& operator=(const OnlinePlay&) = delete;

  ZrvAppCoordinator& flow;
  ZrvOnlineClient client;

  Signal<> arrived;   // online play has opened, wherever that has led
  Signal<> entered;   // the player is in the match: make his LiveMatch
  Signal<> finished;  // the match is over, and how it stood can still be read
  Signal<> stopped;   // he no longer plays, for whatever reason
  // Tools put a bad line between the client and its server.
  std::function<void(Endpoint&)> reroute;

  // Whether the player is in online play, also while it doesn't work.
  bool open() const { return open_; }
  bool playing() const { return playing_; }

  // Also tries again after a failure: everything is read anew.
  void open_online();
  // The player goes back to the local menu.
  void close_online();
  // Awaited before the flow leads on to a match. It says by itself why it failed.
  void set_prepare(std::function<Task<bool>()> prepare);

  // --- On the way to a match.
  void queue(std::string input_type);
  // Gives up a connection whose server has not let the player in yet.
  void cancel_connection();
  // Leads back to the room or on to the next search, once the result is confirmed.
  void leave_results(bool next_match, std::string input_type);

  // --- After a connection was lost. It comes back by itself, as long as the match keeps the seat.
  bool reconnecting() const { return window_.open(); }
  int reconnect_seconds() const { return window_.remaining_seconds(now_ms()); }
  bool can_reconnect() const { return !resuming_ && window_.can_attempt(now_ms()); }
  void reconnect() { tasks_.run(return_to_match()); }

  // The device puts the program to sleep, and wakes it.
  void suspend();
  void resume();

 private:
  std::int64_t now_ms() const { return loop_.clock().ms(); }
  bool current(int epoch) const { return epoch == epoch_; }
  int begin_resuming();

  Task<> enter();
  void connect(const Allocation& allocation, const MatchTicket& ticket);
  void take_admission(const std::string& match_id);
  void lose(const std::string& code);
  void take_change();
  void frame();
  void finish();
  void stop_playing();
  void give_up_seat(std::string_view why = "reconnect_expired");

  Task<> poll_for_ever();
  Task<> poll();
  Task<> return_later(std::int64_t ms);
  Task<> return_to_match();
  Task<> refresh_after_sleep();
  Task<> go_on_from_results(bool next_match, std::string input_type);

  MainLoop& loop_;
  ZrvReconnectCoordinator window_;
  std::function<Task<bool>()> prepare_;
  bool open_ = false;
  bool playing_ = false;
  bool over_ = false;         // the server has said so
  bool asleep_ = false;       // the program
  bool match_waits_ = false;  // for the program to wake
  bool resuming_ = false;     // one flow back at a time
  int epoch_ = 0;             // of flows back; they give up when it has moved
  std::int64_t probe_until_ms_ = 0;

  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
