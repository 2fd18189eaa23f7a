// Everything that the player wants, from all devices: one command for each tick, and the view for each frame.
//
//   each event:  router.observe_event(event);     and touch_look() for drags that no control took
//   each tick:   match.submit(id, router.sample(match.tick + 1));
//   each frame:  router.frame_look(seconds);      then place the camera by yaw() and pitch()
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "base/signal.h"
#include "client/input/device_choice.h"
#include "client/input/fixed_controls.h"
#include "client/input/input_preferences.h"
#include "client/input/presses.h"
#include "client/input/requests.h"
#include "client/input/told_view.h"
#include "engine/input/input_state.h"

namespace zrv {

class ZrvInputRouter {
 public:
  // `input` outlives the router. `handheld`: a build for phones and tablets, which has no mouse to play with.
  ZrvInputRouter(const InputState& input, std::function<bool()> pointer_captured, bool handheld);
  virtual ~ZrvInputRouter() = default;
  ZrvInputRouter(const ZrvInputRouter&) = delete;
  ZrvInputRouter& operator=(const ZrvInputRouter&) = delete;

  ZrvInputPreferences preferences;
  const InputState& input() const { return input_; }

  // --- Whether the player plays. While either is off, commands are neutral and most requests are refused.
  // Turning one off lets go of everything.
  bool enabled() const { return enabled_; }
  void set_enabled(bool enabled);
  bool focused() const { return focused_; }
  void set_focus(bool focused);
  // Nothing is held or asked for any more; what the player still holds, except for what moves him, has to be
  // pressed anew.
  void clear_held_actions();

  // --- Keys, mouse and gamepads. Every event of the window, before any control sees it. A captured mouse
  // turns the view.
  void observe_event(const InputEvent& event);
  // Lets go of the gamepad that plays, unless `device` names another one. One that is unplugged goes by
  // itself.
  void device_removed(int device = DeviceChoice::NO_PAD);

  // --- The screen. All but `touch_look` are for the HUD's controls.
  // A finger moved by so many pixels where it looks around.
  void touch_look(const Vec2f& moved);
  // From the movement pad: to the right and downwards, up to a length of 1.
  void set_touch_move(const Vec2f& axis);
  void set_touch_action(TouchAction action, bool pressed);
  void set_grenade_hold(bool pressed);
  bool toggle_crouch();
  // For buttons whose own operation also serves keys and menus.
  void mark_touch() { devices_.touch(); }
  // The HUD's controls are gone, with whatever they held or asked for.
  void clear_touch_actions();

  // --- The phone's volume keys: up fires, down throws a grenade.
  void volume_key(VolumeKey key, bool pressed);

  // --- Requests. False when refused.
  bool request_grenade();
  bool request_medkit();
  bool request_call_in(CallIn kind);
  bool select_weapon(int slot);  // 0 sidearm, 1 rifle, 2 shotgun, 3 special
  Throwable toggle_throwable();  // not while a grenade is on its way
  ViewMode toggle_view();
  Signal<ViewMode> view_mode_changed;

  // --- Each tick. Commands turn no further than the match accepts: while they catch up with a fast hand, the
  // player runs where he looks, and a shot waits until it goes where the crosshair was when fire was pressed.
  Command sample(int tick);

  // --- Each frame.
  void frame_look(double seconds);
  // Whether fire was pressed since the last call; a tap shorter than a frame counts.
  bool consume_fire_press();
  bool fire_down() const;
  bool sprint_down() const;

  // --- The view, in radians.
  double yaw() const { return view_.yaw; }
  double pitch() const { return view_.pitch; }
  void set_view(double yaw, double pitch);
  // When a match starts and after each respawn, with the fighter's view: he stands, at no gun.
  void begin_life(double yaw, double pitch);
  // Where the mounted gun points that the fighter holds; nothing when he has none.
  std::optional<double> look_limit;
  double view_fov() const;  // degrees

  // --- How things stand.
  bool aiming() const { return aiming_; }
  ViewMode view_mode() const { return view_mode_; }
  int weapon_slot() const { return weapon_slot_; }
  Throwable throwable() const { return throwable_; }
  bool crouch_toggle() const { return crouch_toggle_; }
  bool sprint_toggle() const { return touch_sprint_; }  // by its button on the screen
  bool grenade_hold() const;                            // by button or key
  ActiveInput active_input() const { return devices_.active_input; }
  bool using_touch() const { return devices_.using_touch; }
  int controlling_device() const { return devices_.pad; }  // a gamepad; -1: none
  ControlLayout controller_layout() const;                 // of that gamepad
  ControlLayout prompt_layout() const;                     // of what the player has in his hands

 protected:
  bool pointer_captured() const { return pointer_captured_(); }

 private:
  bool playing() const { return enabled_ && focused_; }
  void select_device(int pad);
  void note_press(const InputEvent& event);
  bool mouse_plays() const;
  void turn_view(const Vec2& look, double sensitivity);
  void notice_fire();

  // The parts of a command.
  void take_requests(int tick);
  void take_calls(int tick);
  void write_actions(Command& command);
  Vec2 movement();

  bool held(KeyAction key, PadAction button) const;
  enum class Stick { move, look };
  Vec2 pushed(Stick stick) const;  // zero within the dead zone

  const InputState& input_;
  const std::function<bool()> pointer_captured_;
  const bool handheld_;

  bool enabled_ = true;
  bool focused_ = true;
  DeviceChoice devices_;
  Presses presses_;
  FixedControls fixed_{preferences, presses_};
  CommandRequests requests_;
  TapOrHold right_call_;

  ViewAngles view_;
  ToldView told_;
  bool firing_ = false;  // when last looked at
  bool fire_press_latch_ = false;

  Vec2 touch_move_{0.0};
  bool touch_sprint_ = false;

  std::int64_t sequence_ = 0;
  bool aiming_ = false;
  bool crouch_toggle_ = false;
  ViewMode view_mode_ = ViewMode::first_person;
  int weapon_slot_ = 1;
  Throwable throwable_ = Throwable::grenade;
};

}  // namespace zrv
