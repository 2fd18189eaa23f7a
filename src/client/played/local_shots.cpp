// The shots that are shown before the match confirms them. What the match will make of each command is known
// when it goes out, by the same rules. A shot that the next command will bring is shown even before.
#include <algorithm>
#include <utility>

#include "client/played/local_feel.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_SAMPLES = 32;
constexpr std::int64_t MAX_FLASH_MS = 1000;
constexpr std::int64_t MAX_CONFIRM_MS = 2000;

void keep_sample(std::vector<int>& samples, std::int64_t value) {
  if (samples.size() >= MAX_SAMPLES) samples.erase(samples.begin());
  samples.push_back(static_cast<int>(value));
}

}  // namespace

std::optional<Hand> ZrvLocalFeel::Hands::fire(int tick) {
  return ZrvRules::fire_hands(held[Hand::right], dual ? &held[Hand::left] : nullptr, turns, tick);
}

int ZrvLocalFeel::next_tick() const {
  return std::max(told_tick_, match_->tick) + 1;
}

bool ZrvLocalFeel::shot_untold() const {
  return !shots_.empty() && shots_.back().sequence == NOT_TOLD;
}

bool ZrvLocalFeel::answered(const Shot& shot) const {
  return shot.sequence != NOT_TOLD && shot.sequence <= fighter_->last_sequence;
}

ZrvLocalFeel::Hands ZrvLocalFeel::hands(int tick) const {
  const ZrvActor& fighter = *fighter_;
  Hands now{.held = {{fighter.weapon, fighter.offhand.value_or(fighter.weapon)}},
            .dual = fighter.dual_active(tick) && fighter.offhand,
            .turns = fighter.turns.next_tick > turns_.next_tick ? fighter.turns : turns_};
  for (const Hand hand : HANDS) {
    WeaponState& held = now.held[hand];
    held = ZrvRules::complete_reload(held, tick);
    held.ammo -= static_cast<int>(std::ranges::count_if(shots_, [&](const Shot& shot) {
      return shot.hand == hand && shot.weapon == held.id && !answered(shot);
    }));
    held.next_fire_tick = std::max(held.next_fire_tick, next_fire_tick_[hand]);
  }
  return now;
}

int ZrvLocalFeel::predicted_ammo(Hand hand) const {
  return fighter_ ? std::max(0, hands(next_tick()).held[hand].ammo) : 0;
}

bool ZrvLocalFeel::loads() const {
  return fighter_ && fighter_->last_sequence < loading_;
}

bool ZrvLocalFeel::may_shoot(int tick) const {
  const ZrvActor& fighter = *fighter_;
  return match_->phase == Phase::active && fighter.alive() && fighter.weapon.id != Slot::special &&
         fighter.mounted < 0 && fighter.phone_until <= tick && fighter.last_sequence >= asked_ &&
         !hands_full_;
}

bool ZrvLocalFeel::begins_to_load(const Command& command) const {
  const int tick = static_cast<int>(command.tick);
  const auto loads = [&](const WeaponState& held) {
    return ZrvRules::begin_reload(held, tick).reload_until_tick > 0;
  };
  const Hands now = hands(tick);
  return command.reload && (loads(now.held[Hand::right]) || (now.dual && loads(now.held[Hand::left])));
}

// What may keep his hands from shooting, as soon as the match has heard of it.
bool ZrvLocalFeel::asks_for_hands(const Command& command) const {
  const ZrvActor& fighter = *fighter_;
  return begins_to_load(command) ||
         (command.call_in != CallIn::none && match_->can_call_in(&fighter, command.call_in)) ||
         (command.interact && !match_->combat.prompt_for(&fighter).empty());
}

// Whether his hands are full: with a grenade that he cooks, or because he reaches for another weapon.
bool ZrvLocalFeel::hands_full(const Command& command) const {
  const ZrvActor& fighter = *fighter_;
  return (command.grenade && fighter.throwable_count() > 0) ||
         (command.weapon_slot != fighter.weapon_slot &&
          (command.weapon_slot != SPECIAL_SLOT || fighter.carries_special()));
}

// The match would refuse a shot for which the weapon is no longer in his hands.
Command ZrvLocalFeel::shot_first(Command command) {
  Command& later = put_off_.emplace();
  later.reload = std::exchange(command.reload, false);
  later.interact = std::exchange(command.interact, false);
  later.call_in = std::exchange(command.call_in, CallIn::none);
  later.grenade = std::exchange(command.grenade, false);
  command.fire = true;
  command.sprint = false;
  command.weapon_slot = fighter_->weapon_slot;
  return command;
}

Command ZrvLocalFeel::complete(Command command) {
  if (!fighter_) return command;
  if (put_off_) command = ZrvRules::with_presses(command, *std::exchange(put_off_, std::nullopt));
  bool waits = false;
  // A press brings its command by itself, once the view has caught up with it.
  if (shot_untold() && (command.fire || !shots_.back().pressed)) {
    waits = asks_for_hands(command) || hands_full(command);
    command = shot_first(command);
  }
  told_tick_ = static_cast<int>(command.tick);
  told_fire_ = command.fire;
  if (begins_to_load(command)) loading_ = command.sequence;
  if (asks_for_hands(command)) asked_ = command.sequence;
  hands_full_ = hands_full(command);
  if (command.fire && !command.sprint) tell_shot(command.sequence);
  hands_full_ |= waits;  // two fast guns would have a shot to tell first in every tick
  return command;
}

// What the match will make of the trigger in the tick that was just told.
void ZrvLocalFeel::tell_shot(std::int64_t sequence) {
  Shot shot{.predicted_ms = clock_.ms()};
  if (shot_untold()) {
    shot = shots_.back();
    shots_.pop_back();
  }
  if (!may_shoot(told_tick_)) return;
  Hands now = hands(told_tick_);
  const std::optional<Hand> hand = now.fire(told_tick_);
  if (!hand) return;
  for (const Hand each : HANDS) next_fire_tick_[each] = now.held[each].next_fire_tick;
  turns_ = now.turns;
  shot.hand = *hand;
  shot.weapon = fighter_->weapon.id;
  shot.sequence = sequence;
  shots_.push_back(shot);
}

bool ZrvLocalFeel::want_shot(bool fire_down, bool sprinting, double rtt_ms) {
  const bool pressed = fire_down && !held_;
  held_ = fire_down;
  if (pressed) {
    press_ms_ = clock_.ms();
    press_frame_ = frames_;
    awaiting_confirm_ = false;
  }
  const bool shot = fighter_ && find_shot(fire_down && !sprinting, pressed, rtt_ms);
  if (!shot) press_frame_ = -1;  // the weapon made him wait, not we
  return shot;
}

bool ZrvLocalFeel::find_shot(bool firing, bool pressed, double rtt_ms) {
  forget_shots(rtt_ms);
  const auto told = std::ranges::find(shots_, false, &Shot::shown);
  if (told != shots_.end()) {
    if (pressed) lead_ = 1.0;
    return show(*told);
  }
  const int tick = next_tick();
  if (!firing || shot_untold() || !may_shoot(tick)) return false;
  Hands now = hands(tick);
  // With a gun in each hand every second turn comes in the middle of a tick.
  const double turn = now.dual ? now.turns.next_tick : tick, early = turn > tick - 1 ? tick - turn : 0.0;
  const std::optional<Hand> hand = now.fire(tick);
  if (!hand) return false;
  const bool waited = pressed || hands(tick - 1).fire(tick - 1);
  lead_ = waited ? fraction_ : std::max(lead_, early);
  if (fraction_ < lead_ - early && !waited) return false;
  return show(shots_.emplace_back(Shot{.hand = *hand,
                                       .weapon = fighter_->weapon.id,
                                       .predicted_ms = clock_.ms(),
                                       .pressed = pressed && !told_fire_}));
}

bool ZrvLocalFeel::show(Shot& shot) {
  shot.shown = true;
  last_hand_ = shot.hand;
  ++stats_.shots_predicted;
  const std::int64_t since_press = clock_.ms() - press_ms_;
  if (press_frame_ >= 0 && since_press < MAX_FLASH_MS) {
    keep_sample(stats_.press_to_flash_frames, frames_ - press_frame_);
    awaiting_confirm_ = true;
    press_frame_ = -1;
  }
  return true;
}

// Forgets shots that the match has refused, or for which its answer was lost.
void ZrvLocalFeel::forget_shots(double rtt_ms) {
  const std::int64_t now = clock_.ms();
  const auto limit = static_cast<std::int64_t>(std::clamp(2.0 * rtt_ms + 400.0, 600.0, 1500.0));
  std::erase_if(shots_, [&](const Shot& shot) {
    return now - shot.predicted_ms > limit || (shot.shown && shot.confirmed && answered(shot));
  });
}

bool ZrvLocalFeel::confirm_hand(const ShotEvent& event, int tick) {
  const auto shot = std::ranges::find_if(shots_, [&](const Shot& s) {
    return !s.confirmed && s.sequence != NOT_TOLD && s.hand == event.hand &&
           cause_of(s.weapon) == event.weapon_id;
  });
  if (shot == shots_.end()) {
    ++stats_.shots_unpredicted;
    if (fighter_ && cause_of(fighter_->weapon.id) == event.weapon_id) {
      int& next = next_fire_tick_[event.hand];
      next = std::max(next, tick + ZrvRules::stats(fighter_->weapon).interval_ticks);
    }
    return false;
  }
  const std::int64_t since_press = clock_.ms() - press_ms_;
  if (std::exchange(awaiting_confirm_, false) && since_press < MAX_CONFIRM_MS)
    keep_sample(stats_.press_to_confirm_ms, since_press);
  shot->confirmed = true;
  ++stats_.shots_matched;
  return true;
}

ZrvLocalFeel::Stats ZrvLocalFeel::stats() {
  Stats told = stats_;
  told.pending_shots = static_cast<int>(std::ranges::count(shots_, false, &Shot::confirmed));
  stats_.press_to_flash_frames.clear();
  stats_.press_to_confirm_ms.clear();
  return told;
}

}  // namespace zrv
