#include "client/play/free_camera.h"

#include <algorithm>
#include <cmath>

namespace zrv {
namespace {

constexpr float WALK = 6.0f, RUN = 20.0f;  // m/s
constexpr float PER_PIXEL = 0.0025f;       // radians
constexpr float STICK_TURN = 2.5f;         // radians a second
constexpr float LIMIT = 1.5f;

float held(const InputState& input, int forth, int back) {
  return (input.key(forth) ? 1.0f : 0.0f) - (input.key(back) ? 1.0f : 0.0f);
}

// Worn sticks don't rest at zero.
float stick(const InputState& input, PadAxis axis) {
  for (const int pad : input.pads())
    if (const float value = input.pad_axis(pad, axis); std::abs(value) > 0.15f) return value;
  return 0.0f;
}

}  // namespace

void FreeCamera::look(const Vec3f& from, const Vec3f& at) {
  const Vec3f d = glm::normalize(at - from);
  transform.origin = from;
  yaw_ = std::atan2(-d.x, -d.z);
  pitch_ = std::asin(d.y);
  transform.basis = turn(yaw_, pitch_);
}

Vec3f FreeCamera::wish() const {
  const InputState& input = window_.input();
  return {held(input, 'D', 'A') + stick(input, PadAxis::left_x), held(input, Key::space, Key::ctrl),
          held(input, 'S', 'W') + stick(input, PadAxis::left_y)};
}

void FreeCamera::on_frame(double seconds) {
  const float step = static_cast<float>(seconds);
  yaw_ -= stick(window_.input(), PadAxis::right_x) * STICK_TURN * step;
  pitch_ = std::clamp(pitch_ - stick(window_.input(), PadAxis::right_y) * STICK_TURN * step, -LIMIT, LIMIT);
  transform.basis = turn(yaw_, pitch_);
  transform.origin += transform.basis * wish() * (window_.input().key(Key::shift) ? RUN : WALK) * step;
}

bool FreeCamera::on_unhandled_input(const InputEvent& event) {
  if (event.is_button(MouseButton::left) && event.pressed) window_.capture_pointer(true);
  if (event.is_key(Key::escape) && event.pressed) window_.capture_pointer(false);
  if (event.kind != InputEvent::Kind::mouse_motion || !window_.pointer_captured()) return false;
  yaw_ -= event.relative.x * PER_PIXEL;
  pitch_ = std::clamp(pitch_ - event.relative.y * PER_PIXEL, -LIMIT, LIMIT);
  return true;
}

}  // namespace zrv
