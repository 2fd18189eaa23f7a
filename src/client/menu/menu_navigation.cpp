#include "client/menu/menu_navigation.h"

#include <cmath>
#include <cstddef>
#include <numeric>

#include "engine/input/events.h"

namespace zrv {
namespace {

constexpr std::int64_t FIRST_REPEAT_MS = 300, REPEAT_MS = 100;
constexpr float PUSHED = 0.6f, LET_GO = 0.35f;  // apart, so that a stick at the edge doesn't flutter

constexpr Vec2i NOWHERE{0};
constexpr PadButton D_PAD[] = {PadButton::up, PadButton::down, PadButton::left, PadButton::right};
constexpr Vec2i WAYS[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};

int sign(int value) {
  return (value > 0) - (value < 0);
}

void push(int& held, int& spent, float value) {
  const float enough = held != 0 ? LET_GO : PUSHED;
  held = std::abs(value) >= enough ? (value > 0.0f ? 1 : -1) : 0;
  if (held != spent) spent = 0;
}

}  // namespace

Vec2i ZrvMenuNavigation::observe(const InputEvent& event, std::int64_t now_ms) {
  for (std::size_t i = 0; i < std::size(D_PAD); ++i)
    if (event.is_button(D_PAD[i])) buttons_[i] = event.pressed ? WAYS[i] : NOWHERE;
  if (event.kind == InputEvent::Kind::pad_axis) {
    Stick& stick = sticks_[event.device];
    if (event.code == static_cast<int>(PadAxis::left_x)) push(stick.held.x, stick.spent.x, event.value);
    if (event.code == static_cast<int>(PadAxis::left_y)) push(stick.held.y, stick.spent.y, event.value);
  }
  Vec2i sum = std::accumulate(buttons_.begin(), buttons_.end(), NOWHERE);
  for (const auto& [pad, stick] : sticks_) sum += stick.held - stick.spent;
  const Vec2i wanted = sum.y != 0 ? Vec2i(0, sign(sum.y)) : Vec2i(sign(sum.x), 0);
  if (wanted == direction_) return NOWHERE;
  direction_ = wanted;
  next_ms_ = wanted == NOWHERE ? NEVER : now_ms + FIRST_REPEAT_MS;
  return wanted;
}

Vec2i ZrvMenuNavigation::repeat(std::int64_t now_ms) {
  if (next_ms_ == NEVER || now_ms < next_ms_) return NOWHERE;
  next_ms_ = now_ms + REPEAT_MS;
  return direction_;
}

// A button says no more until it is let go. A stick goes on to report where it is.
void ZrvMenuNavigation::clear() {
  buttons_ = {};
  for (auto& [pad, stick] : sticks_) stick.spent = stick.held;
  direction_ = NOWHERE;
  next_ms_ = NEVER;
}

}  // namespace zrv
