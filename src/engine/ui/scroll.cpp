#include "engine/ui/scroll.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zrv {
namespace {

constexpr int WHEEL_STEP = 60;
constexpr float PAGE = 0.9f;  // of the height
constexpr float LEAST_THUMB = 32.0f;
constexpr float WIDEST_THUMB = 12.0f;  // what is seen of a bar that is wide for fingers
constexpr float DEAD_ZONE = 14.0f;     // that a finger may tremble without moving the content

}  // namespace

Scroll::Scroll(std::string name) : Control(std::move(name)) {
  clip = true;
  filter = Filter::pass;
}

void Scroll::set_bar_width(float width) {
  if (width == bar_width_) return;
  bar_width_ = width;
  content_changed();
}

float Scroll::content_width() const {
  float widest = 0.0f;
  for (const Control* child : controls())
    if (taking_part(*child)) widest = std::max(widest, child->min_width());
  return widest + bar_width_;
}

float Scroll::needed_height(float width) const {
  float highest = 0.0f;
  for (const Control* child : controls())
    if (taking_part(*child)) highest = std::max(highest, child->min_height(width_in_slot(*child, width)));
  return std::ceil(highest);
}

void Scroll::on_layout() {
  length_ = needed_height(size().x);
  bar_shown_ = clip = length_ > size().y + 0.5f;  // what fits needs no draw call of its own
  if (bar_shown_) length_ = needed_height(size().x - bar_width_);
  laid_out_ = true;
  const int before = offset_;
  put_content();
  if (target_ && target_->is_inside(*this)) {
    for (Control* child : controls()) child->layout_now();
    float wanted = static_cast<float>(offset_);
    const float top = from_screen(target_->screen_rect().at).y + wanted, bottom = top + target_->size().y;
    wanted = target_top_ ? top - *target_top_ : std::min(std::max(wanted, bottom - size().y), top);
    offset_ = static_cast<int>(std::round(wanted));
    put_content();
  }
  if (offset_ != before && tree()) call_later([this] { scrolled.emit(); });
}

void Scroll::put_content() {
  const int most = std::max(0, static_cast<int>(std::ceil(length_ - size().y)));
  offset_ = std::clamp(offset_, 0, most);
  const Rect slot{{0.0f, -static_cast<float>(offset_)},
                  {size().x - (bar_shown_ ? bar_width_ : 0.0f), std::max(length_, size().y)}};
  for (Control* child : controls())
    if (taking_part(*child)) place(*child, slot);
  queue_redraw();
}

void Scroll::set_offset(int offset) {
  target_ = {};
  if (offset == offset_) return;
  const int before = std::exchange(offset_, std::max(0, offset));
  if (!laid_out_) return;
  put_content();
  if (offset_ != before) scrolled.emit();
}

void Scroll::scroll_to(Control& below) {
  target_ = NodeRef<Control>(below);
  target_top_.reset();
  content_changed();
}

void Scroll::hold_at(Control& below, float top) {
  scroll_to(below);
  target_top_ = top;
}

bool Scroll::turn_page(int direction) {
  const int before = offset_;
  set_offset(offset_ + direction * static_cast<int>(size().y * PAGE));
  return offset_ != before;
}

// --- The bar

Rect Scroll::thumb() const {
  const float height = size().y;
  const float long_side =
      std::clamp(height * height / std::max(length_, 1.0f), std::min(LEAST_THUMB, height), height);
  const float way = std::max(1.0f, length_ - height);
  const float width = std::min(bar_width_, WIDEST_THUMB) * 0.5f;
  return {{size().x - width, (height - long_side) * static_cast<float>(offset_) / way}, {width, long_side}};
}

bool Scroll::meets(const Vec2f& at) const {
  return !lets_through(over_bar(at) ? bar_filter : filter);
}

bool Scroll::grab(const PointerEvent& event) {
  const bool by_bar = over_bar(event.at), by_finger = event.pointer != PointerEvent::MOUSE;
  if (holder_ != PointerEvent::NOBODY || !bar_shown_ || !(by_bar || by_finger)) return false;
  holder_ = event.pointer;
  by_bar_ = moving_ = by_bar;
  const Rect grabbed = thumb();
  const bool on_thumb = event.at.y >= grabbed.top() && event.at.y < grabbed.bottom();
  if (!by_bar_)
    grip_ = event.at.y + static_cast<float>(offset_);
  else
    grip_ = on_thumb ? event.at.y - grabbed.top() : grabbed.size.y * 0.5f;
  return true;
}

bool Scroll::on_pointer(const PointerEvent& event) {
  using Kind = PointerEvent::Kind;
  if (event.kind == Kind::down && !grab(event)) return false;
  if (event.pointer != holder_) return true;
  if (event.kind == Kind::up || event.kind == Kind::cancelled) {
    holder_ = PointerEvent::NOBODY;
    return true;
  }
  if (!moving_ && std::abs(grip_ - event.at.y - static_cast<float>(offset_)) < DEAD_ZONE) return true;
  moving_ = true;
  const float way = std::max(1.0f, size().y - thumb().size.y);
  const float offset = by_bar_ ? (event.at.y - grip_) / way * (length_ - size().y) : grip_ - event.at.y;
  set_offset(static_cast<int>(std::round(offset)));
  return true;
}

bool Scroll::takes_over(const Vec2f& way) const {
  return bar_shown_ && std::abs(way.y) >= DEAD_ZONE;
}

bool Scroll::on_wheel(float steps) {
  if (!bar_shown_) return false;
  set_offset(offset_ - static_cast<int>(std::round(steps * WHEEL_STEP)));
  return true;
}

void Scroll::on_draw(Canvas& canvas) {
  Control::on_draw(canvas);
  if (!bar_shown_) return;
  const Rect moving = thumb();
  StyleBox box = style();
  canvas.box(box, {{moving.left(), 0.0f}, {moving.size.x, size().y}});
  box.fill = text_color();
  canvas.box(box, moving);
}

}  // namespace zrv
