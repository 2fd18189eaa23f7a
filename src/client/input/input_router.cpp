#include "client/input/input_router.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zrv {
namespace {

// Radians before the player's sensitivity.
constexpr double PER_MOUSE_COUNT = 0.003;
constexpr double PER_TOUCH_PIXEL = 0.004;
constexpr double STICK_PER_SECOND = 0.055 * ZrvRules::HZ;
constexpr double LONGEST_FRAME = 0.1;  // seconds; a stall must not throw the view around

constexpr double TRIGGER_PRESSED = 0.5;
constexpr double AIM_ZOOM = 15.0;  // degrees

}  // namespace

ZrvInputRouter::ZrvInputRouter(const InputState& input, std::function<bool()> pointer_captured, bool handheld)
    : input_(input), pointer_captured_(std::move(pointer_captured)), handheld_(handheld) {}

// --- Whether the player plays

void ZrvInputRouter::set_enabled(bool enabled) {
  enabled_ = enabled;
  if (!enabled) clear_held_actions();
}

void ZrvInputRouter::set_focus(bool focused) {
  focused_ = focused;
  if (focused) return;
  clear_held_actions();
  devices_.active_input = ActiveInput::touch;
}

void ZrvInputRouter::clear_held_actions() {
  clear_touch_actions();
  presses_.clear();
  right_call_ = {};
  told_.cease_fire();
  firing_ = fire_press_latch_ = false;
  aiming_ = false;
  touch_move_ = Vec2(0.0);
}

// --- Devices

void ZrvInputRouter::observe_event(const InputEvent& event) {
  const int pad = devices_.observe(event, handheld_, preferences.dead_zone);
  if (pad != DeviceChoice::NO_PAD) select_device(pad);
  note_press(event);
  // What is pressed while the player doesn't play is for somebody else. So is a click that brings the focus
  // back, which comes before the focus.
  if (!enabled_) presses_.clear();
  if (event.kind == InputEvent::Kind::mouse_motion && playing() && mouse_plays())
    turn_view(Vec2(event.relative) * PER_MOUSE_COUNT, preferences.mouse_sensitivity);
}

void ZrvInputRouter::select_device(int pad) {
  if (pad != devices_.pad) device_removed();
  devices_.take_pad(pad);
}

void ZrvInputRouter::device_removed(int device) {
  if (device != DeviceChoice::NO_PAD && device != devices_.pad) return;
  clear_held_actions();
  presses_.forget(Switch::Of::pad);
  presses_.forget(Switch::Of::trigger);
  devices_.pad = DeviceChoice::NO_PAD;
  devices_.active_input = ActiveInput::touch;
}

void ZrvInputRouter::note_press(const InputEvent& event) {
  const auto note = [&](Switch one, bool pressed) { pressed ? presses_.press(one) : presses_.release(one); };
  switch (event.kind) {
    case InputEvent::Kind::key:
      if (!event.repeat) note(Switch(event.code), event.pressed);
      break;
    case InputEvent::Kind::mouse_button:
      if (event.device >= 0) note(Switch(static_cast<MouseButton>(event.code)), event.pressed);
      break;
    case InputEvent::Kind::pad_button:
      if (event.device == devices_.pad) note(Switch(static_cast<PadButton>(event.code)), event.pressed);
      break;
    case InputEvent::Kind::pad_axis: {
      const Switch trigger(static_cast<PadAxis>(event.code));
      const bool pressed = event.value > TRIGGER_PRESSED;
      if (event.device == devices_.pad && pressed != presses_.held(trigger)) note(trigger, pressed);
      break;
    }
    default:
      break;
  }
}

ControlLayout ZrvInputRouter::controller_layout() const {
  return zrv::controller_layout(input_.pad_name(devices_.pad));
}

ControlLayout ZrvInputRouter::prompt_layout() const {
  if (active_input() == ActiveInput::gamepad) return controller_layout();
  return handheld_ || using_touch() ? ControlLayout::touch : ControlLayout::keyboard;
}

bool ZrvInputRouter::mouse_plays() const {
  return !handheld_ && !devices_.using_touch && pointer_captured_();
}

// --- The screen and the phone

void ZrvInputRouter::touch_look(const Vec2f& moved) {
  if (!playing()) return;
  devices_.active_input = ActiveInput::touch;
  turn_view(Vec2(moved) * PER_TOUCH_PIXEL, preferences.touch_sensitivity);
}

void ZrvInputRouter::set_touch_move(const Vec2f& axis) {
  touch_move_ = axis;
  if (axis != Vec2f(0.0f)) mark_touch();
}

void ZrvInputRouter::set_touch_action(TouchAction action, bool pressed) {
  if (!pressed) return presses_.release(Switch(action));
  if (!playing()) return;
  mark_touch();
  // Who wants to shoot has run enough: sprinting hands do neither.
  if (action == TouchAction::fire || action == TouchAction::aim) touch_sprint_ = false;
  if (action == TouchAction::sprint)
    touch_sprint_ = !touch_sprint_;
  else
    presses_.press(Switch(action));
}

void ZrvInputRouter::set_grenade_hold(bool pressed) {
  set_touch_action(TouchAction::grenade, pressed);
}

void ZrvInputRouter::clear_touch_actions() {
  presses_.forget(Switch::Of::screen);
  presses_.forget(Switch::Of::volume);
  touch_sprint_ = false;
  requests_ = {};
}

void ZrvInputRouter::volume_key(VolumeKey key, bool pressed) {
  if (key == VolumeKey::up && !pressed) presses_.release(Switch(key));
  if (!pressed || !playing()) return;
  if (key == VolumeKey::down) return void(request_grenade());
  if (!presses_.held(Switch(key))) presses_.press(Switch(key));
  mark_touch();
}

// --- Requests

bool ZrvInputRouter::request_grenade() {
  if (playing()) requests_.throw_grenade();
  return playing();
}

bool ZrvInputRouter::request_medkit() {
  if (playing()) requests_.use_medkit();
  return playing();
}

bool ZrvInputRouter::request_call_in(CallIn kind) {
  if (kind == CallIn::none || !playing()) return false;
  requests_.call(kind);
  return true;
}

bool ZrvInputRouter::select_weapon(int slot) {
  if (slot < 0 || slot > 3) return false;
  weapon_slot_ = slot;
  return true;
}

bool ZrvInputRouter::grenade_hold() const {
  return presses_.down(Switch(TouchAction::grenade)) || fixed_.down(FixedControl::grenade);
}

Throwable ZrvInputRouter::toggle_throwable() {
  if (playing() && !grenade_hold() && !requests_.throwing())
    throwable_ = static_cast<Throwable>((static_cast<std::size_t>(throwable_) + 1) % rows_of(throwable_));
  return throwable_;
}

ViewMode ZrvInputRouter::toggle_view() {
  view_mode_ = other(view_mode_);
  view_mode_changed.emit(view_mode_);
  return view_mode_;
}

bool ZrvInputRouter::toggle_crouch() {
  if (!playing()) return crouch_toggle_;
  mark_touch();
  touch_sprint_ = false;  // nobody holds it down, so it would end the crouch at once
  return crouch_toggle_ = !crouch_toggle_;
}

// --- The view

void ZrvInputRouter::set_view(double yaw, double pitch) {
  view_ = {yaw, pitch};
  told_.start(view_);
}

void ZrvInputRouter::begin_life(double yaw, double pitch) {
  look_limit.reset();
  crouch_toggle_ = false;
  set_view(yaw, pitch);
}

void ZrvInputRouter::turn_view(const Vec2& look, double sensitivity) {
  const Vec2 by = look * sensitivity;
  view_ = within_arc(turned(view_, {by.x, preferences.invert_y ? -by.y : by.y}), look_limit);
}

Vec2 ZrvInputRouter::pushed(Stick stick) const {
  const bool left = (stick == Stick::move) != preferences.southpaw;
  const Vec2 way(input_.pad_axis(devices_.pad, left ? PadAxis::left_x : PadAxis::right_x),
                 input_.pad_axis(devices_.pad, left ? PadAxis::left_y : PadAxis::right_y));
  return glm::length(way) > preferences.dead_zone ? way : Vec2(0.0);
}

void ZrvInputRouter::frame_look(double seconds) {
  if (!playing()) return;
  const double time = std::clamp(seconds, 0.0, LONGEST_FRAME);
  turn_view(pushed(Stick::look) * STICK_PER_SECOND * time, preferences.gamepad_sensitivity);
  notice_fire();
}

double ZrvInputRouter::view_fov() const {
  return preferences.field_of_view - (aiming_ ? AIM_ZOOM : 0.0);
}

}  // namespace zrv
