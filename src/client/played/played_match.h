// A match in which the player of this device has a seat, wherever it runs.
#pragma once

#include "base/signal.h"
#include "client/played/whereabouts.h"
#include "sim/rules/constants.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;
struct Command;
struct ConfirmedEvent;

class PlayedMatch {
 public:
  virtual ~PlayedMatch() = default;

  virtual const ZrvMatch& match() const = 0;
  // The player's; null until he has one.
  virtual const ZrvActor* fighter() const = 0;
  // Where everybody is drawn.
  virtual const Whereabouts& whereabouts() const = 0;
  // What happened, as the match's authority says; each thing once.
  virtual Signal<ConfirmedEvent>& confirmed_event() = 0;
  // How long a message takes to the match's authority and back, in ms.
  virtual double rtt_ms() const { return 0.0; }
  // Whether nothing has come from the authority for a moment, so that what is shown of the others is old.
  virtual bool cut_off() const { return false; }

  // Whether what happened in that tick is over, and no longer worth being seen and heard: after a silence of
  // the authority all news come at once.
  bool long_over(int tick) const {
    constexpr double LATEST_MS = 500.0;
    return (tick_by_now() - tick) * 1000.0 > (LATEST_MS + rtt_ms()) * ZrvRules::HZ;
  }
  // The authority's tick when word from here reaches it, also while nothing comes from it.
  virtual double tick_by_now() const { return next_tick(); }

  // A match that nobody else plays in stands still while the player does something else.
  virtual void pause(bool /*paused*/) {}

  // --- Each tick, in this order.
  virtual void take_news() {}
  // The tick that the player's next command is for.
  virtual int next_tick() const = 0;
  // Moves the player's fighter, and here also everybody else. A command only counts once there is a fighter.
  virtual void act(const Command& command) = 0;

  // --- Each frame, before anybody is drawn. `tick_fraction`: how much of a tick has passed since the last
  // one.
  virtual void frame(double seconds, double tick_fraction) = 0;
};

}  // namespace zrv
