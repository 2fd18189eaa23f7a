// A match as the player of this client lives it: a replica of the server's world, in which the own fighter
// moves at once and the others evenly.
//
//   each tick:   live.take_snapshots();  live.act(command);
//
// `Whereabouts` tells where to draw them.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "client/link/online_client.h"
#include "client/link/prediction_state.h"
#include "client/link/remote_interpolation.h"
#include "sim/match/match.h"
#include "sim/match/replica.h"

namespace zrv {

class LiveMatch {
 public:
  // Hears the client from now on; make it when the client is admitted. `own` is what the player brought.
  LiveMatch(ZrvOnlineClient& client, const Clock& clock, const Content& content, const GameLoadout& own = {});
  LiveMatch(const LiveMatch&) = delete;
  LiveMatch& operator=(const LiveMatch&) = delete;

  ZrvMatch world;

  // The player's fighter; null until a snapshot has shown him. He stays when the client closes.
  ZrvActor* fighter() const { return prediction_ ? world.get_actor(own_id_) : nullptr; }

  // Before the player's command of this tick is made up: it is an answer to these.
  void take_snapshots();
  // Sends it and moves the fighter. False when it was not sent. That happens for a tick or two when this end
  // was busy; what was pressed then goes with the next one.
  bool act(const Command& command);

  // Where the fighter's last step began; he stands there when this tick brought none.
  const Vec3& came_from() const { return came_from_; }

  // The server's tick that the next command is for, as far as known.
  int tick() const;

  // Null until there is a fighter.
  const ZrvPredictionState* prediction() const { return prediction_ ? &*prediction_ : nullptr; }
  const ZrvRemoteInterpolation& interpolation() const { return interpolation_; }
  // The tick at which the others are seen now; -1 while unknown. Once a frame.
  double presentation_tick() { return interpolation_.presentation_tick(now_ms()); }

 private:
  // With fraction, or fast screens would show uneven steps.
  double now_ms() const { return static_cast<double>(clock_.us()) * 1e-3; }
  void apply(const Snapshot& snapshot);

  ZrvOnlineClient& client_;
  const Clock& clock_;
  const int own_id_;
  Replica replica_;
  ZrvRemoteInterpolation interpolation_;
  std::optional<ZrvPredictionState> prediction_;
  Vec3 came_from_{0.0};
  std::vector<Snapshot> waiting_;  // since the last tick
  std::optional<Command> unsent_;
  int ticks_unsent_ = 0;
  Connection snapshots_;
};

}  // namespace zrv
