// Pointers, keys and the focus on their way to the controls.
#include <algorithm>
#include <utility>

#include "engine/input/events.h"
#include "engine/ui/scroll.h"
#include "engine/ui/ui_root.h"
#include "engine/window/window.h"

namespace zrv {

bool UiRoot::input(const InputEvent& event, bool used_up) {
  using Kind = InputEvent::Kind;
  const Vec2f& at = event.position;
  const int mouse = PointerEvent::MOUSE;
  const bool of_mouse =
      event.kind == Kind::mouse_button || event.kind == Kind::mouse_motion || event.kind == Kind::wheel;
  // A mouse event made from touches says again what the fingers have said.
  if (of_mouse && event.device < 0) return false;
  // A captured mouse has no place.
  const bool captured = of_mouse && window_ && window_->pointer_captured();
  if (of_mouse) mouse_ = at;
  if (used_up || captured) {
    const bool lift = event.kind == Kind::touch || event.is_button(MouseButton::left);
    if (lift && !event.pressed)
      pointer_up(event.kind == Kind::touch ? event.device : mouse, at, PointerEvent::Kind::cancelled);
    if (captured) mouse_gone();
    return false;
  }
  switch (event.kind) {
    case Kind::key:
    case Kind::text:
      return key(event);
    case Kind::touch:
      return event.pressed ? pointer_down(event.device, at) : pointer_up(event.device, at);
    case Kind::drag:
      return pointer_moved(event.device, at);
    case Kind::mouse_motion:
      return pointer_moved(mouse, at);
    case Kind::wheel:
      return wheel(at, event.relative.y);
    case Kind::mouse_button:
      if (!event.is_button(MouseButton::left)) return false;
      return event.pressed ? pointer_down(mouse, at) : pointer_up(mouse, at);
    case Kind::pad_button:
    case Kind::pad_axis:
      return false;
  }
  return false;
}

// --- Pointers

UiRoot::Held* UiRoot::held_by(int pointer) {
  const auto found = std::ranges::find(held_, pointer, &Held::pointer);
  return found == held_.end() ? nullptr : &*found;
}

bool UiRoot::send(const Held& held, PointerEvent::Kind kind, const Vec2f& moved) {
  Control* control = held.control.get();
  if (control && control->going() && kind == PointerEvent::Kind::up) kind = PointerEvent::Kind::cancelled;
  return control && control->on_pointer({kind, held.pointer, control->from_screen(held.at), moved});
}

// The second tap or click of a pair may come when the first one has brought something else there.
bool UiRoot::taps_twice(const Vec2f& at) {
  constexpr double SECONDS = 0.3;
  constexpr float SAME_PLACE = 40.0f;
  if (tap_.seconds >= SECONDS || glm::distance(at, tap_.at) >= SAME_PLACE) return false;
  const Control* there = hit(tap_.at);
  return !there || !tap_.control || !there->is_inside(*tap_.control);
}

bool UiRoot::pointer_down(int pointer, const Vec2f& at) {
  pointer_up(pointer, at, PointerEvent::Kind::cancelled);  // its lift never came
  end_tooltip();
  const bool presses = !taps_twice(at);
  NodeRef<Control> control(hit(at));
  const Control* met = control.get();
  if (focused_ && focused_->takes_text() && met != focused_.get()) focus(nullptr);
  for (; control; control = NodeRef<Control>(control->above_)) {
    if (control.get() != met && lets_through(control->filter)) continue;
    // The control is noted before it is told, so that it may hide or leave inside the call.
    held_.push_back({pointer, control, at, at, presses});
    if (pointer == PointerEvent::MOUSE && presses) control->grab_focus();
    if (!control || control->ui_ != this) return true;
    const bool used = control->on_pointer({PointerEvent::Kind::down, pointer, control->from_screen(at)});
    if (!control || used || control->filter == Filter::stop) return true;
    std::erase_if(held_, [=](const Held& held) { return held.pointer == pointer; });
  }
  return false;
}

bool UiRoot::pointer_moved(int pointer, const Vec2f& at) {
  if (Held* held = held_by(pointer)) {
    const Vec2f moved = at - std::exchange(held->at, at);
    const bool used = send(Held(*held), PointerEvent::Kind::move, moved);
    if (!used && pointer != PointerEvent::MOUSE) offer_above(pointer);
    return true;
  }
  if (pointer == PointerEvent::MOUSE) hover(hit(at));
  return false;
}

// The control above that wants the finger, as a list does that is scrolled from one of its buttons.
Control* UiRoot::taker_above(Held& held) {
  for (Control* above = held.control ? held.control->above_ : nullptr; above; above = above->above_) {
    // Another finger holds the one above. When that lifts, the way of this one begins here.
    if (std::ranges::any_of(held_, [=](const Held& one) { return one.control.get() == above; }))
      held.start = held.at;
    if (above->takes_over(held.at - held.start)) return above;
  }
  return nullptr;
}

void UiRoot::offer_above(int finger) {
  Held* held = held_by(finger);
  Control* taker = held ? taker_above(*held) : nullptr;
  if (!taker) return;
  const Held before = *held;
  held->control = NodeRef<Control>(taker);
  held->presses = false;
  const Held now = *held;
  send(before, PointerEvent::Kind::cancelled);
  if (!held_by(finger)) return;  // whoever heard of it has removed the taker
  send({finger, now.control, now.start, now.start}, PointerEvent::Kind::down);
  send(now, PointerEvent::Kind::move, now.at - now.start);
}

bool UiRoot::pointer_up(int pointer, const Vec2f& at, PointerEvent::Kind kind) {
  Held* found = held_by(pointer);
  if (!found) return false;
  found->at = at;
  // A dialogue has come over it since.
  const Control* above = modal_control();
  const bool covered = above && found->control && !found->control->is_inside(*above);
  if (covered || !found->presses) kind = PointerEvent::Kind::cancelled;
  // Fingers give the focus only as they lift: they may have wanted to scroll, and phones bring up a keyboard
  // for a text field that has it.
  const bool taps =
      kind == PointerEvent::Kind::up && found->control && found->control->screen_rect().holds(at);
  if (taps) found->control->grab_focus();
  found = held_by(pointer);
  if (!found) return true;  // whoever heard of the focus has removed it
  const Held held = *found;
  std::erase_if(held_, [=](const Held& one) { return one.pointer == pointer; });
  if (send(held, kind) && taps) tap_ = {held.control, at, 0.0};
  if (pointer == PointerEvent::MOUSE) hover(hit(at));
  return true;
}

void UiRoot::release_all() {
  mouse_gone();
  for (const Held& held : std::exchange(held_, {})) send(held, PointerEvent::Kind::cancelled);
}

void UiRoot::hover(Control* control) {
  if (control == hovered_.get()) return;
  end_tooltip();
  const NodeRef<Control> before = std::exchange(hovered_, NodeRef<Control>(control));
  const NodeRef<Control> now = hovered_;
  if (before) before->on_hover(false);
  if (before) before->hover_changed.emit(false);
  if (now) now->on_hover(true);
  if (now) now->hover_changed.emit(true);
}

// Looks again what lies below the mouse: it may be something else without a move of its own.
void UiRoot::hover_again() {
  if (window_ && window_->pointer_captured()) mouse_gone();
  if (mouse_ && !held_by(PointerEvent::MOUSE)) hover(hit(*mouse_));
}

void UiRoot::mouse_gone() {
  mouse_.reset();
  hover(nullptr);
}

bool UiRoot::wheel(const Vec2f& at, float steps) {
  for (Control* control = hit(at); control; control = control->above_)
    if (control->on_wheel(steps)) return true;
  return false;
}

void UiRoot::forget(const Control& control) {
  const auto below = [&](const NodeRef<Control>& one) { return one && one->is_inside(control); };
  for (;;) {
    const auto found = std::ranges::find_if(held_, [&](const Held& held) { return below(held.control); });
    if (found == held_.end()) break;
    const Held held = *found;
    held_.erase(found);
    send(held, PointerEvent::Kind::cancelled);
  }
  if (below(hovered_)) hover(nullptr);
  if (below(focused_)) focus(nullptr);
}

// --- Keys and focus

// The control that hears keys: nobody while a dialogue lies over the one that has the focus.
Control* UiRoot::key_receiver() {
  if (!focused_ || focused_->going()) return nullptr;
  const Control* scope = modal_control();
  return !scope || focused_->is_inside(*scope) ? focused_.get() : nullptr;
}

bool UiRoot::key(const InputEvent& event) {
  Control* receiver = key_receiver();
  const bool typing = receiver && receiver->takes_text();
  if (!menu_keys && !typing) return false;
  if (receiver && receiver->on_key(event)) return true;
  if (!menu_keys || event.kind != InputEvent::Kind::key || !event.pressed) return false;
  mouse_gone();  // one that only rests there must not light up or explain what the keys scroll below it
  switch (event.code) {
    case Key::page_up:
    case Key::page_down:
      return turn_page(event.code == Key::page_up ? -1 : 1);
    case Key::tab:
      return focus_next(event.shift ? -1 : 1) != nullptr;
    case Key::up:
    case Key::left:
      return focus_next(-1) != nullptr;
    case Key::down:
    case Key::right:
      return focus_next(1) != nullptr;
    default:
      return false;
  }
}

// Turns a page of the list around the focus. Where it stands in none, of the first that has more: long texts
// hold nothing that could take the focus.
bool UiRoot::turn_page(int direction) {
  const Control* receiver = key_receiver();
  if (auto* around = receiver ? receiver->above<Scroll>() : nullptr) {
    if (!around->turn_page(direction)) return false;
    bring_focus_along(*around);
    return true;
  }
  Control* scope = modal_control();
  const std::vector<Scroll*> lists = (scope ? scope : this)->all<Scroll>();
  return std::ranges::any_of(lists,
                             [=](Scroll* list) { return list->on_screen() && list->turn_page(direction); });
}

// Moves the focus into sight: whoever turns pages goes on from what he sees, not from where he was.
void UiRoot::bring_focus_along(Scroll& list) {
  const Rect seen = list.screen_rect();
  const auto whole = [&](const Control* one) {
    const Rect at = one->screen_rect();
    return at.top() >= seen.top() && at.bottom() <= seen.bottom();
  };
  if (focused_ && whole(focused_.get())) return;
  std::vector<Control*> all;
  collect_focusable(list, all);
  const auto next =
      std::ranges::find_if(all, [&](Control* one) { return one->accepts_focus() && whole(one); });
  if (next != all.end()) focus(*next);
}

bool UiRoot::focus(Control* control) {
  if (control && !control->accepts_focus()) return false;
  if (control == focused_.get()) return true;
  const NodeRef<Control> before = std::exchange(focused_, NodeRef<Control>(control));
  const NodeRef<Control> now = focused_;
  const auto tell = [](const NodeRef<Control>& one, bool focused) {
    if (one) one->queue_redraw();
    if (one) one->on_focus(focused);
    if (one) one->focus_changed.emit(focused);
  };
  tell(before, false);
  tell(now, true);
  if (focused_ != now) return false;
  for (Control* above = control ? control->above_ : nullptr; above; above = above->above_)
    if (auto* scroll = dynamic_cast<Scroll*>(above); scroll && scroll->follow_focus)
      scroll->scroll_to(*control);
  if (window_) {
    const Rect place = control ? control->screen_rect() : Rect();
    const Vec2i start(place.at * pixels_a_unit_), size(place.size * pixels_a_unit_);
    window_->type_text(control && control->takes_text(), {start.x, start.y, size.x, size.y});
  }
  focus_moved.emit(control);
  return true;
}

Control* UiRoot::topmost_modal(Control& from) {
  if (!taking_part(from)) return nullptr;
  for (auto child = from.drawn_.rbegin(); child != from.drawn_.rend(); ++child)
    if (Control* found = topmost_modal(**child)) return found;
  return from.modal ? &from : nullptr;
}

void UiRoot::collect_focusable(Control& from, std::vector<Control*>& found) {
  if (!taking_part(from)) return;
  if (from.focus_mode == FocusMode::all) found.push_back(&from);
  for (Control* child : from.controls_) collect_focusable(*child, found);
}

Control* UiRoot::focus_next(int direction) {
  std::vector<Control*> all;
  Control* scope = modal_control();
  collect_focusable(scope ? *scope : *this, all);
  const std::size_t count = all.size(), step = direction < 0 ? count - 1 : 1;
  // The focus goes on from whoever has it, even if that was disabled meanwhile; else from the first on.
  const auto now = static_cast<std::size_t>(std::ranges::find(all, focused_.get()) - all.begin());
  std::size_t next = now < count ? now + step : 0;
  for (std::size_t tried = 0; tried < count; ++tried, next += step) {
    Control* control = all[next % count];
    if (control->accepts_focus()) return focus(control) ? control : nullptr;
  }
  return nullptr;
}

bool UiRoot::meets_control(const Vec2f& at) {
  return hit(at) != nullptr;
}

}  // namespace zrv
