// Lets the player's own fighter answer at once: he moves evenly between ticks and over corrections, and his
// shots are shown before the match confirms them. Reads the fighter and never changes him.
//
//   each tick:   command = feel.complete(command);                          before the match gets it
//   each frame:  while (feel.want_shot(fire_down, sprinting, rtt_ms)) ...;  show a shot
//   each shot of his that the match confirms:  if (!feel.confirm_hand(shot, event.tick)) ...;  show it
//
// `Whereabouts` tells it of ticks and frames.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/clock.h"
#include "base/math.h"
#include "sim/rules/command.h"
#include "sim/rules/weapons.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;
struct ShotEvent;

class ZrvLocalFeel {
 public:
  static constexpr double SNAP_DISTANCE = 2.5;     // metres; who gets farther in a tick is there at once
  static constexpr double CORRECTION_RATE = 14.0;  // share a second of what is left of a correction
  static constexpr double MAX_GLIDE = 2.9;         // metres a second, by which a correction may move the view

  // Samples are told once, the counters run on.
  struct Stats {
    int shots_predicted = 0;
    int shots_matched = 0;
    int shots_unpredicted = 0;  // shown when confirmed
    int pending_shots = 0;
    std::vector<int> press_to_flash_frames;
    std::vector<int> press_to_confirm_ms;
  };

  explicit ZrvLocalFeel(const Clock& clock) : clock_(clock) {}

  // --- Called by `Whereabouts`.
  // Null for both, or for the fighter: nobody. Another fighter starts anew.
  void bind(const ZrvMatch* match, const ZrvActor* fighter);
  // The fighter has moved. `from` is where he was a tick before, as known now: after a correction that is
  // another place than he was drawn at.
  void tick(const Vec3& from);
  void frame(double seconds, double tick_fraction);

  const ZrvActor* actor() const { return fighter_; }
  // His feet in this frame; zero without a fighter.
  Vec3 render_position() const;

  // --- Shots.
  // The player's command as the match has to get it: with the shots that were shown. What would take the
  // weapon out of his hands before them waits for a tick.
  Command complete(Command command);
  // Whether he has begun to load and the match hasn't answered yet.
  bool loads() const;
  // Whether a shot is to be shown now. Ask until there is none: frames may be longer than the pause between
  // two shots. `fire_down`: held, or pressed since the last frame.
  bool want_shot(bool fire_down, bool sprinting, double rtt_ms = 0.0);
  Hand last_predicted_hand() const { return last_hand_; }
  // Whether this shot of the fighter's was shown, or will be in this frame.
  bool confirm_hand(const ShotEvent& shot, int tick);
  // What the player has left, without the rounds of shots that the match has not answered.
  int predicted_ammo(Hand hand = Hand::right) const;

  Stats stats();

 private:
  static constexpr std::int64_t NOT_TOLD = -1;

  struct Shot {
    Hand hand = Hand::right;
    Slot weapon = Slot::rifle;
    std::int64_t predicted_ms = 0;
    std::int64_t sequence = NOT_TOLD;  // of the command that fires it
    bool pressed = false;              // by a press of its own, which a command will bring
    bool shown = false;
    bool confirmed = false;
  };
  // Both weapons, as the match will have them at some tick.
  struct Hands {
    Table<Hand, WeaponState> held;
    bool dual = false;
    ZrvRules::Turns turns;
    std::optional<Hand> fire(int tick);
  };

  void start();

  int next_tick() const;  // of the next command
  bool shot_untold() const;
  bool answered(const Shot& shot) const;
  bool may_shoot(int tick) const;
  bool begins_to_load(const Command& command) const;
  bool asks_for_hands(const Command& command) const;
  bool hands_full(const Command& command) const;
  Hands hands(int tick) const;
  Command shot_first(Command command);
  void tell_shot(std::int64_t sequence);
  bool find_shot(bool firing, bool pressed, double rtt_ms);
  bool show(Shot& shot);
  void forget_shots(double rtt_ms);

  const Clock& clock_;
  const ZrvMatch* match_ = nullptr;
  const ZrvActor* fighter_ = nullptr;
  int life_ = -1;

  Vec3 from_{0.0}, to_{0.0};  // at the last two ticks
  Vec3 offset_{0.0};          // from there to where he is drawn: what is left of corrections
  double fraction_ = 0.0;
  std::int64_t frames_ = 0;

  std::vector<Shot> shots_;  // oldest first, at most one that no command has told, at the end
  Table<Hand, int> next_fire_tick_;
  ZrvRules::Turns turns_;
  int dual_until_ = 0;
  Hand last_hand_ = Hand::right;
  // The part of a tick that was over when the first shot of a burst was shown: the next ones follow evenly.
  double lead_ = 0.0;

  int told_tick_ = 0;
  std::int64_t asked_ = -1;    // the last command that asked for his hands
  std::int64_t loading_ = -1;  // the last one that began to load
  bool told_fire_ = false;     // by the last command, as the next one
  bool hands_full_ = false;
  std::optional<Command> put_off_;

  bool held_ = false;  // the trigger
  std::int64_t press_ms_ = -1;
  std::int64_t press_frame_ = -1;
  bool awaiting_confirm_ = false;
  Stats stats_;
};

}  // namespace zrv
