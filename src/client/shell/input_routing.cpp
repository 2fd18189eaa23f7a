#include "client/shell/input_routing.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "client/input/web_input_router.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

// They keep their meaning there, also when one of them opens the menu of a match.
bool steers_menus(int key) {
  constexpr int KEYS[] = {Key::enter, Key::space, Key::tab,     Key::up,       Key::down,
                          Key::left,  Key::right, Key::page_up, Key::page_down};
  return std::ranges::count(KEYS, key) > 0;
}

// Keys that write something, as long as a text field has the focus.
bool types(const UiRoot& ui, int key) {
  return key < Key::escape && dynamic_cast<const TextField*>(ui.focused());
}

}  // namespace

InputRouting::InputRouting(UiRoot& ui, ScreenFrame& frame, ZrvInputRouter& router, const Clock& clock,
                           Ways ways)
    : Node("InputRouting"), ui_(ui), frame_(frame), router_(router), clock_(clock), ways_(std::move(ways)) {
  hear(frame.opened, [this] { menu_navigation_.clear(); });
}

bool InputRouting::playing() const {
  return !ui_.menu_keys;
}

std::int64_t InputRouting::now_ms() const {
  return clock_.us() / 1000;
}

void InputRouting::menu_back() {
  menu_navigation_.clear();
  if (playing()) return ways_.open_match_menu();
  Control* dialogue = ui_.modal_control();
  Button* back = way_back(dialogue ? *dialogue : frame_.panel());
  if (!back) back = dynamic_cast<Button*>(dialogue);  // an open list closes by a press beside it
  if (back)
    back->activate();
  else if (!dialogue)
    ways_.home();
}

// Escape works in menus even when the player has put the menu on another key.
bool InputRouting::wants_menu(const InputEvent& event) const {
  if (!event.pressed || event.repeat) return false;
  const ZrvInputPreferences& wishes = router_.preferences;
  if (event.kind == InputEvent::Kind::key) {
    const bool chosen = event.code == wishes.bindings[KeyAction::menu];
    if (playing()) return chosen;
    return event.code == Key::escape || (chosen && !steers_menus(event.code) && !types(ui_, event.code));
  }
  const PadButton menu = wishes.gamepad_bindings[PadAction::menu];
  if (playing()) return event.is_button(menu);
  // The button that opened a dialogue over the match also closes it, unless it is the one to choose with.
  return event.is_button(wishes.ui_bindings[MenuAction::back]) ||
         (ui_.modal_control() && event.is_button(menu) && menu != wishes.ui_bindings[MenuAction::activate]);
}

bool InputRouting::on_input(const InputEvent& event) {
  // In a browser the first Escape only gives the pointer back.
  auto* browser = dynamic_cast<ZrvWebInputRouter*>(&router_);
  if (browser && playing() && browser->handle_browser_key(event)) return true;
  router_.observe_event(event);
  if (wants_menu(event)) {
    menu_back();
    return true;
  }
  if (playing()) {
    menu_navigation_.observe(event, now_ms());
    return false;
  }
  const bool of_pad = event.kind == InputEvent::Kind::pad_button || event.kind == InputEvent::Kind::pad_axis;
  if (!of_pad) return false;
  steer_menu(event);
  return true;
}

void InputRouting::steer_menu(const InputEvent& event) {
  if (event.pressed && event.is_button(router_.preferences.ui_bindings[MenuAction::activate])) {
    menu_navigation_.clear();
    press(Key::enter);
  } else if (event.pressed && event.is_button(PadButton::left_shoulder)) {
    press(Key::page_up);
  } else if (event.pressed && event.is_button(PadButton::right_shoulder)) {
    press(Key::page_down);
  } else {
    move(menu_navigation_.observe(event, now_ms()));
  }
}

void InputRouting::on_frame(double) {
  if (playing()) return menu_navigation_.clear();
  move(menu_navigation_.repeat(now_ms()));
}

void InputRouting::move(const Vec2i& direction) {
  // There keys move the cursor, and nobody could leave a long text.
  if (direction != Vec2i(0) && dynamic_cast<const TextField*>(ui_.focused()))
    return void(ui_.focus_next(direction.x + direction.y));
  if (direction.y != 0) press(direction.y < 0 ? Key::up : Key::down);
  if (direction.x != 0) press(direction.x < 0 ? Key::left : Key::right);
}

void InputRouting::press(int key) {
  ui_.input({.code = key, .pressed = true});
  ui_.input({.code = key, .pressed = false});
}

}  // namespace zrv
