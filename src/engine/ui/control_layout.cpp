// Measuring and placing: minimum sizes come from below, places from above.
#include <algorithm>

#include "engine/ui/control.h"
#include "engine/ui/ui_root.h"

namespace zrv {

Vec2f Control::least_size() const {
  if (!ui_ || touch_dp_ == Vec2f(0.0f)) return own_min_;
  return glm::max(own_min_, Vec2f(ui_->touch_units(touch_dp_.x), ui_->touch_units(touch_dp_.y)));
}

float Control::min_width() const {
  if (min_width_ < 0.0f) min_width_ = std::max(least_size().x, content_width());
  return min_width_;
}

float Control::min_height(float width) const {
  width = std::max(width, min_width());
  if (min_height_ < 0.0f || min_height_for_ != width) {
    min_height_ = std::max(least_size().y, content_height(width));
    min_height_for_ = width;
  }
  return min_height_;
}

Vec2f Control::min_size() const {
  return {min_width(), min_height(rect_.size.x)};
}

void Control::stale() {
  for (Control* control = this; control; control = control->above_) control->stale_ = true;
}

void Control::content_changed() {
  redraw_ = true;
  for (Control* control = this; control; control = control->above_) {
    control->min_width_ = control->min_height_ = -1.0f;
    control->stale_ = true;
  }
}

void Control::set_min_size(const Vec2f& size) {
  if (size == own_min_) return;
  own_min_ = size;
  content_changed();
}

void Control::track_touch_target(const Vec2f& floor, const Vec2f& dp) {
  set_min_size(floor);
  touch_dp_ = dp;
  content_changed();
}

void Control::set_align(Align x, Align y) {
  standing_.x = x;
  standing_.y = y;
  content_changed();
}

void Control::expand_x(float share) {
  standing_.share_x = share;
  content_changed();
}

void Control::expand_y(float share) {
  standing_.share_y = share;
  content_changed();
}

void Control::set_rect(const Rect& rect) {
  given_ = rect;
  anchor(Anchor::none, {});
}

// The place is worked out also when nothing about it is new: the contents may have grown, and callers read
// the size at once.
void Control::anchor(Anchor anchor, const Insets& insets) {
  anchor_ = anchor;
  insets_ = insets;
  const Rect before = rect_;
  settle(above_ ? above_->rect_.size : Vec2f(0.0f));
  if (rect_ != before) stale();
}

// Places the control below one that is no container.
void Control::settle(const Vec2f& room) {
  Rect rect = given_;
  if (anchor_ == Anchor::centre) rect.size = {min_width(), min_height(min_width())};
  if (anchor_ == Anchor::full || anchor_ == Anchor::bottom)
    rect = {{insets_.left, insets_.top}, room - insets_.size()};
  rect.size.x = std::max(rect.size.x, min_width());
  const float height = min_height(rect.size.x);
  rect.size.y = anchor_ == Anchor::bottom ? height : std::max(rect.size.y, height);
  if (anchor_ == Anchor::bottom) rect.at.y = room.y - insets_.bottom - height;
  if (anchor_ == Anchor::centre) rect.at = (room - rect.size) * 0.5f;
  put(rect);
}

void Control::put(const Rect& rect) {
  if (rect.size != rect_.size) stale_ = redraw_ = true;
  rect_ = rect;
}

float Control::width_in_slot(const Control& child, float slot) {
  const float least = child.min_width();
  return child.standing_.x == Align::fill ? std::max(slot, least) : least;
}

void Control::place(Control& child, const Rect& slot) {
  const auto along = [](Align align, float at, float room, float least) {
    const float size = align == Align::fill ? std::max(room, least) : least;
    return Vec2f(at + std::max(0.0f, room - size) * spare_before(align), size);
  };
  const Standing& want = child.standing_;
  const Vec2f x = along(want.x, slot.at.x, slot.size.x, child.min_width());
  const Vec2f y = along(want.y, slot.at.y, slot.size.y, child.min_height(x.y));
  child.put({{x.x, y.x}, {x.y, y.y}});
}

void Control::on_layout() {
  for (Control* child : controls_)
    if (taking_part(*child)) child->settle(rect_.size);
}

void Control::arrange() {
  if (!stale_) return;
  stale_ = false;
  on_layout();
  for (Control* child : controls_)
    if (taking_part(*child)) child->arrange();
  if (ui_ && (rect_.size != told_size_ || min_size_changed.heard())) ui_->placed_.emplace_back(this);
}

void Control::layout_now() {
  if (ui_) ui_->check_themes();
  arrange();
}

}  // namespace zrv
