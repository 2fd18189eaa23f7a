// A match against bots on this device.
#pragma once

#include "client/play/practice_choice.h"
#include "client/played/local_feel.h"
#include "client/played/played_match.h"
#include "sim/match/match.h"

namespace zrv {

class PracticeMatch : public PlayedMatch {
 public:
  // The player stands on the red side, bots take all other seats. What they do by chance hangs on their ids:
  // with the same `first_bot` matches begin alike. `feel` outlives the match.
  PracticeMatch(const Content& content, const PracticeChoice& choice, ZrvLocalFeel& feel,
                int first_bot = any_bot());
  static int any_bot();

  ZrvMatch world;

  const ZrvMatch& match() const override { return world; }
  const ZrvActor* fighter() const override { return world.get_actor(own_id_); }
  const Whereabouts& whereabouts() const override { return whereabouts_; }
  Signal<ConfirmedEvent>& confirmed_event() override { return world.confirmed_event; }
  int next_tick() const override { return world.tick + 1; }
  void pause(bool paused) override;
  void act(const Command& command) override;
  void frame(double seconds, double tick_fraction) override {
    whereabouts_.frame(seconds, paused_ ? 1.0 : tick_fraction);
  }

 private:
  Whereabouts whereabouts_;
  int own_id_ = 0;
  bool paused_ = false;
};

}  // namespace zrv
