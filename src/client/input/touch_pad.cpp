#include "client/input/touch_pad.h"

#include <algorithm>
#include <utility>

#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr float FULL_WAY = 0.33f;  // of the shorter side
constexpr float MARGIN = 18.0f;    // around the base at rest

constexpr Color DARK = Color::hex(0x0b0d12);
constexpr Color LIGHT = Color::hex(0xf2f4f8);

}  // namespace

ZrvTouchPad::ZrvTouchPad(std::string name) : Control(std::move(name)) {
  filter = Filter::ignore;
}

void ZrvTouchPad::on_ready() {
  hear(ui()->noticed, [this](WindowNotice notice) {
    if (notice == WindowNotice::focus_lost || notice == WindowNotice::paused) clear();
  });
}

void ZrvTouchPad::clear() {
  follow(NOBODY, Vec2f(0.0f));
}

void ZrvTouchPad::follow(int pointer, const Vec2f& axis) {
  pointer_ = pointer;
  axis_ = axis;
  queue_redraw();
  axis_changed.emit(axis_);
}

bool ZrvTouchPad::reaches(const Vec2f& at) const {
  if (screen_rect().holds(at)) return true;
  return screen_rect().grown(ui()->touch_units(THUMB_WIDTH)).holds(at) && !ui()->meets_control(at);
}

bool ZrvTouchPad::on_input(const InputEvent& event) {
  const bool followed = pointer_ != NOBODY && event.device == pointer_;
  if (!enabled || !on_screen()) {
    if (pointer_ != NOBODY) clear();
    return false;
  }
  if (event.kind == InputEvent::Kind::drag && followed) {
    const Vec2f way = (event.position - origin_) / (FULL_WAY * std::min(size().x, size().y));
    follow(pointer_, way / std::max(1.0f, glm::length(way)));
    return true;
  }
  if (event.kind != InputEvent::Kind::touch) return false;
  if (followed && !event.pressed) {
    clear();
    return true;
  }
  if (pointer_ != NOBODY || !event.pressed || !reaches(event.position)) return false;
  origin_ = event.position;
  follow(event.device, Vec2f(0.0f));
  return true;
}

void ZrvTouchPad::on_draw(Canvas& canvas) {
  const bool held = pointer_ != NOBODY;
  const float radius = std::min(0.32f * size().y, 92.0f);
  const Vec2f rest(radius + MARGIN, size().y - radius - MARGIN);
  const Vec2f base = held ? from_screen(origin_) : rest;
  canvas.disc(base, radius, DARK.alpha(held ? 0.55f : 0.28f));
  canvas.ring(base, radius, LIGHT.alpha(held ? 0.35f : 0.2f), 2.0f);
  const Vec2f knob = base + axis_ * (0.6f * radius);
  canvas.disc(knob, 0.38f * radius, LIGHT.alpha(held ? 0.85f : 0.35f));
  canvas.ring(knob, 0.38f * radius, DARK.alpha(0.35f), 2.0f);
}

}  // namespace zrv
