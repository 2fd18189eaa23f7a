// A match on a server as the player of this client lives it: a replica of the server's world, in which the
// own fighter moves at once and the others evenly.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "client/link/online_client.h"
#include "client/link/prediction_state.h"
#include "client/played/played_match.h"
#include "client/played/remote_interpolation.h"
#include "sim/match/match.h"
#include "sim/match/replica.h"

namespace zrv {

class LiveMatch : public PlayedMatch {
 public:
  // Hears the client from now on; make it when the client is admitted. `feel` may be null where nothing is
  // drawn. `own` is what the player brought.
  LiveMatch(ZrvOnlineClient& client, const Clock& clock, const Content& content, ZrvLocalFeel* feel = nullptr,
            const GameLoadout& own = {});
  LiveMatch(const LiveMatch&) = delete;
  LiveMatch& operator=(const LiveMatch&) = delete;

  ZrvMatch world;

  const ZrvMatch& match() const override { return world; }
  // Null until a snapshot has shown him. He stays when the client closes.
  ZrvActor* fighter() const override { return prediction_ ? world.get_actor(own_id_) : nullptr; }
  const Whereabouts& whereabouts() const override { return whereabouts_; }
  Signal<ConfirmedEvent>& confirmed_event() override { return client_.confirmed_event; }
  double rtt_ms() const override { return client_.clock().rtt_ms; }
  bool cut_off() const override;
  double tick_by_now() const override { return client_.clock().arrival(clock_.ms()); }

  void take_news() override;
  int next_tick() const override;
  // A command can't be sent for a tick or two when this end was busy; what was pressed then goes with the
  // next one.
  void act(const Command& command) override;
  void frame(double seconds, double tick_fraction) override;

  // Null until there is a fighter.
  const ZrvPredictionState* prediction() const { return prediction_ ? &*prediction_ : nullptr; }
  const ZrvRemoteInterpolation& interpolation() const { return interpolation_; }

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
  std::vector<Snapshot> waiting_;  // since the last tick
  std::optional<Command> unsent_;
  int ticks_unsent_ = 0;
  Whereabouts whereabouts_;
  Connection snapshots_;
};

}  // namespace zrv
