// One player of the headless client: from sign-up over the search for a match to its confirmed result, as
// somebody at a screen would go.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/files.h"
#include "client/link/live_match.h"
#include "client/link/online_play.h"
#include "client/road/online.h"
#include "net/client_config.h"
#include "tools/headless_client/autopilot.h"
#include "tools/headless_client/figures.h"
#include "tools/local/udp_relay.h"

namespace zrv {

// Where friends meet. The first player opens the room and starts the match when everybody is ready.
struct Meeting {
  std::size_t players = 0;
  std::string join_code;  // empty until the room is open
};

struct PlayerOptions {
  ClientConfig config;
  Mode mode = Mode::turf;
  LinkConditions line;               // to and from the game server
  std::int64_t cut_after_s = 0;      // loses the connection once, so long after the start; 0: never
  std::shared_ptr<Meeting> meeting;  // null: by quick match
  int number = 0;                    // among the players of this process
};

class HeadlessPlayer {
 public:
  HeadlessPlayer(const LinkServices& services, PlayerOptions options);

  void play() { tasks_.run(run()); }
  // Passes on what is due on a line with delay. Call it between frames too, or the line would be slower than
  // told.
  void poll_line() {
    if (relay_) relay_->poll();
  }
  bool done() const { return done_; }
  bool in_match() const { return entered_ms_ > 0 && !finished_; }
  const PlayerFigures& figures() const { return figures_; }

 private:
  Task<> run();
  Task<bool> find_match();
  Task<bool> meet();
  const RoomMember* own_place() const;
  bool all_ready() const;
  Task<> await_result();
  void reroute(Endpoint& endpoint);
  void enter();
  void tick();
  void measure();
  void give_up(const std::string& reason);

  MainLoop& loop_;
  const Content& content_;
  const Features features_;
  const PlayerOptions options_;
  MemorySessionStorage storage_;
  Files files_;
  Online online_;
  ZrvAppCoordinator& flow_ = online_.flow;
  OnlinePlay play_;
  std::optional<UdpRelay> relay_;
  std::optional<LiveMatch> live_;
  Autopilot pilot_;
  PlayerFigures figures_;
  Traffic measured_;
  std::int64_t entered_ms_ = 0;
  bool finished_ = false;  // the match
  bool done_ = false;

  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
