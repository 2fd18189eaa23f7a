#include "engine/ui/slider.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/input/events.h"

namespace zrv {
namespace {

constexpr float KNOB = 11.0f;  // radius
constexpr float TRACK = 6.0f;
constexpr float DEAD_ZONE = 8.0f;

}  // namespace

Slider::Slider(std::string name, const Range& range)
    : Control(std::move(name)), range_(range), value_(range.low) {
  focus_mode = FocusMode::all;
}

double Slider::snapped(double value) const {
  if (!std::isfinite(value)) return value_;
  if (range_.step > 0.0) value = range_.low + std::round((value - range_.low) / range_.step) * range_.step;
  return std::clamp(value, range_.low, std::max(range_.low, range_.high));
}

void Slider::set_value_quietly(double value) {
  value = snapped(value);
  if (value == value_) return;
  value_ = value;
  queue_redraw();
}

void Slider::set_value(double value) {
  const double before = value_;
  set_value_quietly(value);
  if (value_ != before) changed.emit(value_);
}

void Slider::set_editable(bool editable) {
  editable_ = editable;
  holder_ = PointerEvent::NOBODY;
  queue_redraw();
}

bool Slider::on_pointer(const PointerEvent& event) {
  using Kind = PointerEvent::Kind;
  if (event.kind == Kind::down && editable_ && holder_ == PointerEvent::NOBODY) {
    holder_ = event.pointer;
    start_ = event.at.x;
    following_ = event.pointer == PointerEvent::MOUSE;
  }
  if (event.pointer != holder_) return false;
  // A finger may only want to scroll the page: the knob waits until it moves sideways, or lifts.
  if (event.kind == Kind::move && std::abs(event.at.x - start_) > DEAD_ZONE) following_ = true;
  const bool tapped = event.kind == Kind::up && !following_;
  if (event.kind == Kind::up || event.kind == Kind::cancelled) holder_ = PointerEvent::NOBODY;
  if (event.kind == Kind::cancelled || !(following_ || tapped)) return false;
  const float way = std::max(1.0f, size().x - 2.0f * KNOB);
  set_value(range_.low + (range_.high - range_.low) * static_cast<double>((event.at.x - KNOB) / way));
  return true;
}

bool Slider::on_key(const InputEvent& event) {
  if (!editable_ || (!event.is_key(Key::left) && !event.is_key(Key::right))) return false;
  const double step = range_.step > 0.0 ? range_.step : (range_.high - range_.low) / 100.0;
  if (event.pressed) set_value(value_ + (event.is_key(Key::left) ? -step : step));
  return true;
}

void Slider::on_draw(Canvas& canvas) {
  const double span = range_.high - range_.low;
  const float part = span > 0.0 ? static_cast<float>((value_ - range_.low) / span) : 0.0f;
  const float middle = size().y * 0.5f, knob = KNOB + part * (size().x - 2.0f * KNOB);
  const Color& color = text_color(editable_ ? Look::normal : Look::disabled);
  StyleBox track = style();
  canvas.box(track, {{0.0f, middle - TRACK * 0.5f}, {size().x, TRACK}});
  track.fill = color;
  canvas.box(track, {{0.0f, middle - TRACK * 0.5f}, {knob, TRACK}});
  canvas.box({.fill = color, .border = Color::hex(0x111317), .border_width = 2.0f, .radius = KNOB},
             {{knob - KNOB, middle - KNOB}, Vec2f(2.0f * KNOB)});
  Control::on_draw(canvas);
}

ProgressBar::ProgressBar(std::string name) : Control(std::move(name)) {
  filter = Filter::ignore;
}

void ProgressBar::set_value(float value) {
  value = std::clamp(value, 0.0f, 100.0f);
  if (value == value_) return;
  value_ = value;
  queue_redraw();
}

void ProgressBar::on_draw(Canvas& canvas) {
  StyleBox box = style();
  canvas.box(box, {{0.0f, 0.0f}, size()});
  box.fill = text_color();
  if (value_ > 0.0f) canvas.box(box, {{0.0f, 0.0f}, {size().x * value_ * 0.01f, size().y}});
  Control::on_draw(canvas);
}

}  // namespace zrv
