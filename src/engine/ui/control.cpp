#include "engine/ui/control.h"

#include <algorithm>

#include "engine/ui/ui_root.h"

namespace zrv {

void Control::on_children_changed() {
  const std::vector<Control*> before = std::exchange(controls_, {});
  for (Control* child : before) child->above_ = nullptr;
  for (const auto& node : children()) {
    auto* child = dynamic_cast<Control*>(node.get());
    if (!child) continue;
    child->above_ = this;
    controls_.push_back(child);
    if (child->ui_ != ui_) child->join(ui_);
  }
  sort_drawn();
  content_changed();
  // At most one has left, and still lives. Whoever hears now that its press was dropped may change the
  // children once more, so this comes last.
  const auto gone = std::ranges::find_if(before, [](const Control* child) { return !child->above_; });
  if (gone == before.end()) return;
  (*gone)->join(nullptr);
  if (ui_) ui_->forget(**gone);
}

void Control::join(UiRoot* ui) {
  ui_ = ui;
  min_width_ = min_height_ = -1.0f;
  stale_ = redraw_ = true;
  for (Control* child : controls_) child->join(ui);
}

void Control::sort_drawn() {
  drawn_ = controls_;
  std::ranges::stable_sort(drawn_, {}, [](const Control* child) { return child->z_; });
}

void Control::set_z(int z) {
  z_ = z;
  if (above_) above_->sort_drawn();
}

void Control::on_shown(bool shown) {
  if (above_) above_->content_changed();
  const NodeRef<Control> self(this);
  if (!shown && ui_) ui_->forget(*this);
  if (self) shown_changed.emit(shown);
}

// --- Where it stands on the canvas.

Control::Frame Control::frame_in(const Frame& parent) const {
  const Vec2f kept = pivot * rect_.size * (1.0f - scale);
  return {parent.at + (rect_.at + kept) * parent.size, parent.size * scale};
}

Control::Frame Control::frame() const {
  return frame_in(above_ ? above_->frame() : Frame{});
}

Rect Control::screen_rect() const {
  const Frame at = frame();
  return {at.at, rect_.size * at.size};
}

Vec2f Control::from_screen(const Vec2f& point) const {
  const Frame at = frame();
  return at.size > 0.0f ? (point - at.at) / at.size : Vec2f(-1.0f);
}

// The topmost control at `at`, which is on the canvas, in the order in which they are drawn.
Control* Control::hit(const Vec2f& at) {
  if (!taking_part(*this) || scale <= 0.0f) return nullptr;
  const Vec2f own = from_screen(at);
  const bool inside = Rect{{0.0f, 0.0f}, rect_.size}.holds(own);
  if (clip && !inside) return nullptr;
  if (filter != Filter::ignore_all)
    for (auto child = drawn_.rbegin(); child != drawn_.rend(); ++child)
      if (Control* found = (*child)->hit(at)) return found;
  return inside && meets(own) ? this : nullptr;
}

// --- Focus and drawing.

bool Control::accepts_focus() const {
  return focus_mode != FocusMode::none && ui_ && on_screen();
}

bool Control::has_focus() const {
  return ui_ && ui_->focused() == this;
}

bool Control::grab_focus() {
  return accepts_focus() && ui_->focus(this);
}

void Control::on_draw(Canvas& canvas) {
  if (paint) paint(canvas);
}

void Control::record(float pixels_a_unit) {
  const int atlas = ui_->fonts().atlas_generation();
  if (!redraw_ && drawn_scale_ == pixels_a_unit && drawn_atlas_ == atlas) return;
  redraw_ = false;
  drawn_scale_ = pixels_a_unit;
  drawn_atlas_ = atlas;
  drawing_.clear();
  Canvas canvas(drawing_, ui_->fonts(), pixels_a_unit);
  on_draw(canvas);
  if (has_focus()) canvas.box(style(Look::focus), {{0.0f, 0.0f}, rect_.size});
}

}  // namespace zrv
