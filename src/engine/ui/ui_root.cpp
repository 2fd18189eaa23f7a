#include "engine/ui/ui_root.h"

#include <algorithm>
#include <utility>

#include "engine/scene/scene_tree.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr float DESKTOP_HEIGHT = 720.0f;
constexpr float DPI_OF_A_DP = 160.0f;
constexpr double TOOLTIP_SECONDS = 0.5;
constexpr int TOOLTIP_Z = 1000;
constexpr float WIDEST_TOOLTIP = 480.0f;
// The most layouts in one frame, as controls may answer their new size with changes of their own.
constexpr int MAX_ROUNDS = 4;

// Of what is off: why.
const std::string& tip_of(const Control& control) {
  const auto* button = dynamic_cast<const Button*>(&control);
  const std::string& reason = control.notes.disabled_reason;
  return button && button->disabled() && !reason.empty() ? reason : control.tooltip;
}

}  // namespace

UiRoot::UiRoot(const Fonts& fonts, std::string name) : Control(std::move(name)), fonts_(fonts) {
  ui_ = this;
  filter = Filter::ignore;
}

float Device::density() const {
  return std::max(1.0f, dpi / DPI_OF_A_DP);
}

float Device::pixels_a_unit() const {
  if (handheld) return density();
  return pixels.y > 0 ? static_cast<float>(pixels.y) / DESKTOP_HEIGHT : 1.0f;
}

void UiRoot::show_on(const Device& device, float pixels_a_unit) {
  // A phone that is turned over has its notch on the other side, in a window of the same size.
  const bool new_room = std::exchange(device_, device).safe_area != device.safe_area;
  const float units_a_dp = device.density() / std::max(0.1f, pixels_a_unit);
  // Views of worlds have as many pixels as are seen, also where the canvas keeps its size.
  const bool new_pixels = std::exchange(pixels_a_unit_, pixels_a_unit) != pixels_a_unit;
  if (std::exchange(units_a_dp_, units_a_dp) != units_a_dp || new_pixels || new_room) all_stale();
  set_rect({{0.0f, 0.0f}, Vec2f(device.pixels) / pixels_a_unit});
}

Rect UiRoot::safe_area() const {
  const Rect canvas{{0.0f, 0.0f}, size()};
  const Rect& pixels = device_.safe_area;
  const Rect safe = Rect{pixels.at / pixels_a_unit_, pixels.size / pixels_a_unit_}.meet(canvas);
  return safe.empty() ? canvas : safe;
}

void UiRoot::notice(WindowNotice notice) {
  if (notice == WindowNotice::focus_lost || notice == WindowNotice::paused) release_all();
  noticed.emit(notice);
}

Control& UiRoot::add_layer(std::string name, int z) {
  auto& layer = add<Control>(std::move(name));
  layer.filter = Filter::ignore;
  layer.fill_parent();
  layer.set_z(z);
  return layer;
}

// --- Layout

void UiRoot::tell_placed() {
  const std::vector<NodeRef<Control>> placed = std::exchange(placed_, {});
  for (const NodeRef<Control>& control : placed) {
    if (!control || control->ui_ != this) continue;
    const Vec2f least = control->min_size(), size = control->size();
    const bool new_least = least != std::exchange(control->told_min_, least);
    const bool new_size = size != std::exchange(control->told_size_, size);
    if (new_least) control->min_size_changed.emit();
    if (new_size && control) control->resized.emit();
  }
}

void UiRoot::layout() {
  check_themes();
  const auto unsettled = [this] { return stale_ || !placed_.empty() || (tree() && tree()->has_put_off()); };
  if (!unsettled()) return;
  for (int round = 0; round < MAX_ROUNDS && unsettled(); ++round) {
    if (tree()) tree()->call_put_off();
    arrange();
    tell_placed();
  }
  hover_again();
}

// --- Drawing

std::optional<UiRoot::Shown> UiRoot::place(const Control& control, const Shown& parent) {
  if (!taking_part(control)) return std::nullopt;
  Shown own{control.frame_in(parent.frame), parent.opacity * control.opacity, parent.clip, parent.clipped};
  if (own.opacity <= 0.0f || own.frame.size <= 0.0f) return std::nullopt;
  const Rect area{own.frame.at, control.size() * own.frame.size};
  // A list has scrolled the control out of sight.
  if (own.clipped && !area.grown(8.0f).overlaps(own.clip)) return std::nullopt;
  if (control.clip) {
    own.clip = own.clip.meet(area);
    own.clipped = true;
    if (own.clip.empty()) return std::nullopt;
  }
  return own;
}

// Records all that is seen before anything is drawn: new letters change the atlas.
void UiRoot::record_all(Control& control, const Shown& parent) {
  const std::optional<Shown> own = place(control, parent);
  if (!own) return;
  control.record(pixels_a_unit_);
  for (Control* child : control.drawn_) record_all(*child, *own);
}

void UiRoot::draw_control(CanvasRenderer& renderer, Control& control, const Shown& parent) {
  const std::optional<Shown> placed = place(control, parent);
  if (!placed) return;
  const Shown& own = *placed;
  if (!control.drawing_.runs.empty()) {
    // What is not growing starts on a whole pixel, or its letters and lines would be blurred.
    const Vec2f whole = glm::round(own.frame.at * pixels_a_unit_) / pixels_a_unit_;
    const Vec2f at = own.frame.size == 1.0f ? whole : own.frame.at;
    renderer.add(control.drawing_, {at, own.frame.size, own.opacity, own.clip});
  }
  for (Control* child : control.drawn_) draw_control(renderer, *child, own);
}

int UiRoot::draw(CanvasRenderer& renderer, const TexturePtr& picture) {
  layout();
  const int atlas = fonts_.atlas_generation();
  const Shown window{{}, 1.0f, {{0.0f, 0.0f}, size()}, false};
  record_all(*this, window);
  if (atlas != fonts_.atlas_generation()) record_all(*this, window);
  renderer.begin(device_.pixels, pixels_a_unit_, fonts_.atlas());
  draw_control(renderer, *this, window);
  return renderer.end(picture);
}

// --- The tooltip: a label that comes when the mouse rests and goes when it leaves.

void UiRoot::on_frame(double seconds) {
  rested_ += seconds;
  tap_.seconds += seconds;
  if (tip_ && hovered_ && tip_of(*hovered_) != told_) {
    tip_->free_later();
    tip_ = {};
    return;  // the next frame says it anew
  }
  if (tip_ || !hovered_ || tip_of(*hovered_).empty() || rested_ < TOOLTIP_SECONDS) return;
  told_ = tip_of(*hovered_);
  auto& tip = add<Label>("Tooltip", told_);
  tip.set_variation("Tooltip");
  tip.set_z(TOOLTIP_Z);
  if (const float widest = std::min(WIDEST_TOOLTIP, size().x); tip.min_width() > widest) {
    tip.set_wrap(Wrap::words);
    tip.set_min_size({widest, 0.0f});
  }
  const Vec2f room = glm::max(size() - tip.min_size(), Vec2f(0.0f));
  tip.set_rect({glm::clamp(*mouse_ + Vec2f(12.0f, 18.0f), Vec2f(0.0f), room), Vec2f(0.0f)});
  tip_ = NodeRef<Control>(tip);
}

void UiRoot::end_tooltip() {
  rested_ = 0.0;
  if (tip_) tip_->free_later();
  tip_ = {};
}

}  // namespace zrv
