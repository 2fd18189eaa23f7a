#include "client/hud/bar.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "client/menu/colors.h"

namespace zrv::ZrvHudWidgets {
namespace {

constexpr float GHOST_PER_SECOND = 0.6f;
constexpr Color AMBER = Color::hex(0xffb13d);
constexpr Color LAST = Color::hex(0xff4040);

}  // namespace

Bar::Bar(std::string name, const Color& fill) : Control(std::move(name)), fill_(fill) {
  filter = Filter::ignore;
}

void Bar::set_value(float value) {
  value = std::clamp(value, 0.0f, 1.0f);
  if (value == value_) return;
  if (value > value_) ghost_ = value;
  value_ = value;
  queue_redraw();
}

void Bar::drain() {
  ghost_ = 1.0f;
  queue_redraw();
}

void Bar::settle() {
  ghost_ = value_;
  queue_redraw();
}

void Bar::set_label(std::string label) {
  if (label == label_) return;
  label_ = std::move(label);
  queue_redraw();
}

void Bar::on_frame(double seconds) {
  if (ghost_ <= value_) return;
  ghost_ = std::max(value_, ghost_ - GHOST_PER_SECOND * static_cast<float>(seconds));
  queue_redraw();
}

void Bar::on_draw(Canvas& canvas) {
  canvas.box(pill_style({0.0f, 0.0f, 0.0f, 0.5f}, size().y * 0.5f), {{}, size()});
  const Rect inner = Rect{{}, size()}.grown(-3.0f);
  const auto fill = [&](float width, const Color& color) {
    canvas.box({.fill = color, .radius = 999.0f}, {inner.at, {width, inner.size.y}});
  };
  if (ghost_ > value_) fill(std::max(inner.size.y, inner.size.x * ghost_), Color{1.0f, 1.0f, 1.0f, 0.55f});
  const Color color = value_ > 0.35f ? fill_ : value_ > 0.2f ? AMBER : LAST;
  if (value_ > 0.0f) fill(std::max(inner.size.y, inner.size.x * value_), color);
  if (label_.empty()) return;
  canvas.text({10.0f, 0.74f * size().y}, label_, Font{}.sized(std::floor(0.62f * size().y)), Color{},
              {Color{0.0f, 0.0f, 0.0f, 0.85f}, 4.0f});
}

}  // namespace zrv::ZrvHudWidgets
