#include "engine/ui/button.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/input/events.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float MARK_GAP = 10.0f;
constexpr float SINK = 2.0f;  // of the text while the button is held
constexpr Vec2f ON_MARK{28.0f, 3.0f};

}  // namespace

Button::Button(std::string name, std::string text, Form form)
    : Control(std::move(name)), text_(std::move(text)), form_(form), toggle_(form == Form::check) {
  focus_mode = FocusMode::all;
  if (form != Form::push) setting_.x = Align::start;
}

std::string_view Button::type_name() const {
  return form_ == Form::check ? "CheckButton" : form_ == Form::option ? "OptionButton" : "Button";
}

std::string_view Button::kind() const {
  return Button::type_name();  // whatever derived classes are called
}

void Button::set_text(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  content_changed();
  text_changed.emit();
}

void Button::set_wrap(Wrap wrap) {
  setting_.wrap = wrap;
  content_changed();
}

void Button::set_text_align(Align x) {
  setting_.x = x;
  queue_redraw();
}

void Button::set_lead(float width) {
  lead_ = width;
  content_changed();
}

// --- Pressing

bool Button::activate() {
  if (disabled_) return false;
  const NodeRef<Button> self(this);
  down.emit();
  if (self) press();
  if (self) up.emit();
  return true;
}

void Button::press() {
  const NodeRef<Button> self(this);
  if (toggle_ && !(on_ && !group_.empty())) set_on(!on_);
  if (self) pressed.emit();
}

void Button::release() {
  if (!held()) return;
  holder_ = PointerEvent::NOBODY;
  queue_redraw();
  up.emit();
}

void Button::set_disabled(bool disabled) {
  if (disabled == disabled_) return;
  disabled_ = disabled;
  queue_redraw();
  if (disabled) release();
}

bool Button::on_pointer(const PointerEvent& event) {
  using Kind = PointerEvent::Kind;
  if (event.kind == Kind::down) {
    // A second finger on a button that is held changes nothing.
    if (disabled_ || held()) return true;
    holder_ = event.pointer;
    inside_ = true;
    queue_redraw();
    down.emit();
    return true;
  }
  if (event.pointer != holder_) return false;
  const bool inside = Rect{{0.0f, 0.0f}, size()}.holds(event.at);
  const bool crossed = inside != std::exchange(inside_, inside);
  if (crossed) queue_redraw();
  if (event.kind == Kind::move) {
    if (crossed && !inside) pointer_left.emit();
    return false;
  }
  const NodeRef<Button> self(this);
  if (event.kind == Kind::up && inside) press();
  if (self) release();
  return true;
}

bool Button::on_key(const InputEvent& event) {
  if (!event.is_key(Key::enter) && !event.is_key(Key::space)) return false;
  if (event.pressed && !event.repeat) activate();
  return true;
}

void Button::on_hover(bool hovered) {
  hovered_ = hovered;
  queue_redraw();
}

// --- Toggles

void Button::set_toggle(bool toggle) {
  toggle_ = toggle;
  queue_redraw();
}

std::vector<NodeRef<Button>> Button::rest_of_group() const {
  std::vector<NodeRef<Button>> rest;
  if (group_.empty()) return rest;
  const Node* top = this;
  while (top->parent()) top = top->parent();
  for (Button* other : top->all<Button>())
    if (other != this && other->group_ == group_ && !other->going()) rest.emplace_back(other);
  return rest;
}

void Button::set_on_quietly(bool on) {
  if (on == on_) return;
  on_ = on;
  queue_redraw();
  if (!on) return;
  for (const NodeRef<Button>& other : rest_of_group()) other->set_on_quietly(false);
}

void Button::set_on(bool on) {
  if (on == on_) return;
  on_ = on;
  queue_redraw();
  const NodeRef<Button> self(this);
  if (on)
    for (const NodeRef<Button>& other : rest_of_group())
      if (other) other->set_on(false);
  if (self) toggled.emit(on);
}

// --- Appearance

Look::State Button::state() const {
  if (disabled_) return Look::disabled;
  if ((held() && inside_) || (on_ && form_ == Form::push)) return Look::pressed;
  return hovered_ ? Look::hover : Look::normal;
}

// The box or the arrow beside the text.
float Button::mark_width() const {
  return form_ == Form::push ? 0.0f : std::round(font().size * 1.1f);
}

float Button::beside_text() const {
  return form_ == Form::push ? lead_ : mark_width() + MARK_GAP;
}

// With its text in so much room, or as much as its longest word needs.
float Button::width_for(float room) const {
  float widest = 0.0f;
  if (ui())
    for (const TextLine& line : ui()->fonts().lines(font(), text_, room, setting_.wrap))
      widest = std::max(widest, line.width);
  return std::ceil(widest) + 2.0f * style().margin.x + beside_text();
}

float Button::content_height(float width) const {
  const Vec2f margin = style().margin;
  if (!ui() || (text_.empty() && form_ == Form::push)) return 2.0f * margin.y;
  const float room = width - 2.0f * margin.x - beside_text();
  const auto lines = ui()->fonts().lines(font(), text_, room, setting_.wrap).size();
  return ui()->fonts().line_height(font()) * static_cast<float>(std::max<std::size_t>(lines, 1)) +
         2.0f * margin.y;
}

void Button::draw_check(Canvas& canvas, const Vec2f& centre, const Color& color) const {
  const float mark = mark_width();
  const StyleBox box{
      .fill = color.alpha(on_ ? color.a : 0.0f), .border = color, .border_width = 2.0f, .radius = 4.0f};
  canvas.box(box, {centre - mark * 0.5f, Vec2f(mark)});
  const Vec2f tick[] = {centre + mark * Vec2f(-0.26f, 0.02f), centre + mark * Vec2f(-0.07f, 0.21f),
                        centre + mark * Vec2f(0.27f, -0.2f)};
  if (on_) canvas.polyline(tick, Color::hex(0x111317), mark * 0.13f);
}

// A short line below the text.
void Button::draw_on_mark(Canvas& canvas, const Color& color) const {
  const Vec2f mark{std::min(size().x * 0.4f, ON_MARK.x), ON_MARK.y};
  const Vec2f at{(size().x - mark.x) * 0.5f, size().y - style().border_width - 2.0f * mark.y};
  canvas.box({.fill = color, .radius = mark.y}, {at, mark});
}

void Button::draw_arrow(Canvas& canvas, const Vec2f& centre, const Color& color) const {
  const float mark = mark_width();
  const Vec2f arrow[] = {centre + mark * Vec2f(-0.3f, -0.15f), centre + mark * Vec2f(0.0f, 0.17f),
                         centre + mark * Vec2f(0.3f, -0.15f)};
  canvas.polyline(arrow, color, mark * 0.13f);
}

void Button::on_draw(Canvas& canvas) {
  const StyleBox& box = style(state());
  const Color& color = text_color(state());
  const float mark = mark_width();
  canvas.box(box, {{0.0f, 0.0f}, size()});
  Rect area{box.margin, size() - 2.0f * box.margin};
  if (form_ == Form::push && on_ && box.fill.a > 0.0f) draw_on_mark(canvas, color);
  if (held() && inside_) area.at.y += SINK;
  if (form_ == Form::check) draw_check(canvas, {area.left() + mark * 0.5f, area.centre().y}, color);
  if (form_ == Form::option) draw_arrow(canvas, {area.right() - mark * 0.5f, area.centre().y}, color);
  if (form_ != Form::option) area.at.x += beside_text();
  area.size.x -= beside_text();
  draw_text(canvas, area, text_, {font(), color, outline()}, setting_);
  Control::on_draw(canvas);
}

}  // namespace zrv
