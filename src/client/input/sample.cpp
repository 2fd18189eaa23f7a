// The command of a tick, and fire, which frames and commands share.
#include <algorithm>
#include <array>
#include <utility>

#include "client/input/input_router.h"

namespace zrv {

namespace {

// Moves are told in relation to the view that the command tells.
void tell_movement(Command& command, const Vec2& move, double seen_yaw) {
  const Vec3 way = turned(Vec3(move.x, 0.0, move.y), seen_yaw - command.yaw);
  command.move_x = std::clamp(way.x, -1.0, 1.0);
  command.move_y = std::clamp(way.z, -1.0, 1.0);
}

}  // namespace

Command ZrvInputRouter::sample(int tick) {
  if (controlling_device() != DeviceChoice::NO_PAD && !input_.has_pad(controlling_device())) device_removed();
  Command command = ZrvRules::command(tick, ++sequence_);
  aiming_ = false;
  view_ = within_arc(view_, look_limit);
  if (playing()) {
    take_requests(tick);
    write_actions(command);
  }
  notice_fire();
  const ToldView::Told told = told_.next(view_, fire_down(), look_limit);
  command.yaw = told.view.yaw;
  command.pitch = told.view.pitch;
  command.fire = told.fire;
  if (playing()) tell_movement(command, movement(), view_.yaw);
  command.weapon_slot = weapon_slot_;
  command.throwable = throwable_;
  presses_.told();
  return command;
}

void ZrvInputRouter::take_requests(int tick) {
  constexpr std::array SLOTS{FixedControl::sidearm, FixedControl::rifle, FixedControl::shotgun,
                             FixedControl::special};
  for (std::size_t slot = 0; slot < SLOTS.size(); ++slot)
    if (fixed_.fresh(SLOTS[slot])) select_weapon(static_cast<int>(slot));
  if (presses_.fresh(Switch(preferences.gamepad_bindings[PadAction::swap])))
    weapon_slot_ = (weapon_slot_ + 1) % 3;
  if (fixed_.fresh(FixedControl::throwable)) toggle_throwable();
  if (fixed_.fresh(FixedControl::view)) toggle_view();
  if (fixed_.fresh(FixedControl::medkit)) request_medkit();
  if (fixed_.fresh(FixedControl::crouch)) crouch_toggle_ = !crouch_toggle_;
  take_calls(tick);
}

void ZrvInputRouter::take_calls(int tick) {
  constexpr std::array CALLS{
      std::pair(FixedControl::snitch, CallIn::snitch), std::pair(FixedControl::homies, CallIn::homies),
      std::pair(FixedControl::driveby, CallIn::driveby), std::pair(FixedControl::hero, CallIn::hero)};
  for (const auto& [control, call] : CALLS)
    if (fixed_.fresh(control)) request_call_in(call);
  const TapOrHold::Meant right = right_call_.next(fixed_.down(FixedControl::driveby_or_hero), tick);
  if (right == TapOrHold::Meant::tap) request_call_in(CallIn::driveby);
  if (right == TapOrHold::Meant::hold) request_call_in(CallIn::hero);
}

Vec2 ZrvInputRouter::movement() {
  // Keys that were held when everything else was let go still move the player.
  const auto key = [this](KeyAction action) {
    const int code = preferences.bindings[action];
    return input_.key(code) || presses_.fresh(Switch(code)) ? 1.0 : 0.0;
  };
  Vec2 move = touch_move_ + Vec2(key(KeyAction::move_right) - key(KeyAction::move_left),
                                 key(KeyAction::move_back) - key(KeyAction::move_forward));
  const Vec2 stick = pushed(Stick::move);
  if (const double length = glm::length(stick); length > 0.0) {
    const double dead = preferences.dead_zone;
    const double push = (length - dead) / (1.0 - dead);
    // A worn stick that rests beyond the dead zone stops nobody who runs by keys or by a thumb.
    if (push > glm::length(move)) move = stick / length * push;
  }
  return move / std::max(1.0, glm::length(move));
}

void ZrvInputRouter::write_actions(Command& command) {
  command.aim = presses_.down(Switch(TouchAction::aim)) || presses_.down(Switch(preferences.aim_axis)) ||
                (mouse_plays() && presses_.down(Switch(MouseButton::right)));
  // Buttons on the screen act once, however long a thumb rests on them.
  command.interact =
      held(KeyAction::interact, PadAction::interact) || presses_.fresh(Switch(TouchAction::interact));
  command.reload = held(KeyAction::reload, PadAction::reload) || presses_.fresh(Switch(TouchAction::reload));
  command.jump = held(KeyAction::jump, PadAction::jump) || presses_.fresh(Switch(TouchAction::jump));
  command.sprint = sprint_down();
  requests_.add_to(command);
  command.grenade |= grenade_hold();

  if (command.sprint || command.jump) crouch_toggle_ = false;
  command.crouch = crouch_toggle_;
  aiming_ = command.aim && !command.sprint;
  command.view_mode = aiming_ ? ViewMode::first_person : view_mode_;
}

bool ZrvInputRouter::held(KeyAction key, PadAction button) const {
  return presses_.down(Switch(preferences.bindings[key])) ||
         presses_.down(Switch(preferences.gamepad_bindings[button]));
}

bool ZrvInputRouter::sprint_down() const {
  return touch_sprint_ || held(KeyAction::sprint, PadAction::sprint);
}

// --- Fire

bool ZrvInputRouter::fire_down() const {
  return playing() && (presses_.down(Switch(TouchAction::fire)) || presses_.down(Switch(VolumeKey::up)) ||
                       presses_.down(Switch(preferences.fire_axis)) ||
                       (mouse_plays() && presses_.down(Switch(MouseButton::left))));
}

// Tells the view that fire was pressed, with what the player has in the crosshair now.
void ZrvInputRouter::notice_fire() {
  const bool before = std::exchange(firing_, fire_down());
  if (before || !firing_) return;
  told_.aim(view_);
  fire_press_latch_ = true;
}

bool ZrvInputRouter::consume_fire_press() {
  return std::exchange(fire_press_latch_, false) && playing();
}

}  // namespace zrv
