#include "client/play/first_person/hand_motion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

#include "base/math.h"
#include "base/table.h"

namespace zrv {
namespace {

struct StateRow {
  Vec3f offset;
  float pitch, roll;
  // Of the gun, on top of its place at rest: metres, and how it is turned there (yaw, pitch, roll).
  Vec3f moved, turned;
};
// clang-format off
constexpr Table<HandState, StateRow> STATES{{
    // offset                 pitch  roll    gun moved               turned
    {{0.17f,  -0.05f, 0.04f}, 0.0f,  0.06f,  {0.0f, 0.0f, 0.0f},     {0.03f, 0.0f, 0.0f}},
    {{0.035f, 0.04f,  0.03f}, 0.0f,  0.0f,   {0.0f, 0.0f, 0.0f},     {0.0f, 0.0f, 0.0f}},
    {{0.12f,  -0.04f, 0.0f},  0.06f, 0.1f,   {-0.02f, -0.07f, -0.02f}, {0.18f, 0.2f, -0.4f}},
    {{0.0f,   0.0f,   0.0f},  0.0f,  0.0f,   {0.0f, -0.2f, 0.0f},    {0.3f, -0.3f, 0.0f}},
    {{0.09f,  -0.07f, 0.06f}, -0.12f, 0.3f,  {-0.03f, -0.02f, 0.05f}, {0.75f, -0.15f, 0.1f}},
    {{0.0f,   0.0f,   0.0f},  0.0f,  0.0f,   {0.0f, -0.2f, 0.0f},    {0.3f, -0.3f, 0.0f}},
}};
// clang-format on
constexpr float KICK_RATE = 17.0f;
constexpr Vec3f RIGHT{1, 0, 0}, AHEAD{0, 0, -1};

// Against the body's eye, which stands aside by the state's offset.
Transform wanted_gun(const HandMotion::Frame& frame) {
  const StateRow& state = STATES[frame.state];
  const GunGrip& grip = *frame.grip;
  if (frame.centred) {
    // No hand is free to load them: both go down, and come up again.
    const float down = frame.state == HandState::reload ? 1.0f : 0.0f;
    return {turn(0.04f, state.turned.y + 0.3f * down), {0.16f, grip.rest.y - 0.14f * down, grip.rest.z}};
  }
  if (frame.state == HandState::aim) return Transform(Vec3f(0, -grip.sight, -grip.relief) - state.offset);
  Vec3f place = grip.rest + state.moved - state.offset;
  return {turn(state.turned.x, state.turned.y, state.turned.z), place};
}

}  // namespace

void Spring::push(const Vec3f& furthest, float rate) {
  speed += furthest * rate * std::numbers::e_v<float>;
}

void Spring::step(float rate, double seconds) {
  const auto t = static_cast<float>(seconds);
  const Vec3f push = speed + at * rate;
  const float left = std::exp(-rate * t);
  at = (at + push * t) * left;
  speed = (speed - push * rate * t) * left;
}

Vec3f HandMotion::swing(const Frame& frame) const {
  if (frame.still) return Vec3f(0.0f);
  const float steps = frame.speed > 0.1 ? frame.state == HandState::aim ? 0.15f : 1.0f : 0.0f;
  const Vec3f bob = Vec3f(0.01f * std::sin(stride_), -0.012f * std::abs(std::cos(stride_)), 0.0f) * steps;
  const Vec3f lag(0.05f * sway_.x, 0.04f * sway_.y, 0.0f);
  return bob + lag + Vec3f(0.0f, -0.3f * lowered_, 0.05f * recoil_ * firmness_);
}

void HandMotion::step(const Frame& frame, double seconds) {
  constexpr float LONGEST_SWAY = 0.25f, USUAL = 1.0f / 60.0f;  // radians, seconds
  const auto t = static_cast<float>(seconds);
  recoil_ = std::max(0.0f, recoil_ - 9.0f * t);
  const bool going = dip_ > 0.5f;
  dip_ = std::max(0.0f, dip_ - 3.2f * t);
  down_ = going && dip_ <= 0.5f;
  stride_ += t * std::min(9.0f, 1.9f * static_cast<float>(frame.speed));
  if (last_look_ && !frame.still) {
    Vec2f turned(std::remainder(frame.look.x - last_look_->x, static_cast<float>(TAU)),
                 frame.look.y - last_look_->y);
    turned *= USUAL / std::max(t, 0.001f);  // guns lag as much on slow devices as on fast ones
    if (const float length = glm::length(turned); length > LONGEST_SWAY) turned *= LONGEST_SWAY / length;
    sway_ = glm::mix(sway_, -turned, eased(10.0f, seconds));
  } else {
    sway_ = Vec2f(0.0f);
  }
  last_look_ = frame.look;
  // A gun at the shoulder kicks less, or nobody could aim.
  firmness_ = frame.still ? 0.0f : frame.state == HandState::aim ? 0.3f : 1.0f;
  nudge_ = frame.still ? 0.012f : 0.0f;
  lowered_ = frame.still ? 0.0f : std::sin(std::numbers::pi_v<float> * dip_);
  swing_ = swing(frame);

  const StateRow& state = STATES[frame.state];
  Vec3f offset = state.offset;
  if (frame.centred) offset.x = 0.0f;
  offset_ = glm::mix(offset_, offset, eased(12.0f, seconds));
  roll_ = glm::mix(roll_, state.roll, eased(10.0f, seconds));
  pitch_ = glm::mix(pitch_, state.pitch, eased(10.0f, seconds));
  if (frame.grip) move_gun(frame, seconds);
}

// Heavy guns follow later.
void HandMotion::move_gun(const Frame& frame, double seconds) {
  const Transform wanted = wanted_gun(frame);
  const float part = std::exchange(holds_, true) ? eased(12.0f, seconds) : 1.0f;
  held_ = {glm::mix(held_.origin, wanted.origin, part),
           glm::slerp(held_.rotation(), wanted.rotation(), part)};
  kick_.step(KICK_RATE, seconds);
  const float lag = frame.still ? 0.0f : 0.5f + 2.0f * frame.grip->heft;
  heft_ = {sway_.y * lag, sway_.x * lag, -sway_.x * lag * 0.5f};
}

void HandMotion::jolt() {
  kick_.push({0.05f, -0.02f, 0.04f}, KICK_RATE);
}

bool HandMotion::put_away() {
  if (!down_) dip_ = std::max(dip_, 1.0f - dip_);
  return down_;
}

// Who shoots has his gun up.
void HandMotion::shot(const GunGrip& grip, bool still) {
  recoil_ = 1.0f;
  dip_ = 0.0f;
  if (still) return;
  // The gun climbs to both sides by turns, never the same way twice.
  const float aside = std::sin(static_cast<float>(++shots_) * 2.4f);
  kick_.push(Vec3f(1.0f, 0.25f * aside, 0.5f * aside) * grip.climb * (0.4f + 0.6f * firmness_), KICK_RATE);
}

Transform HandMotion::body(const Vec3f& eye) const {
  const Quat tilted =
      glm::angleAxis(roll_, AHEAD) * glm::angleAxis(pitch_ + 0.05f * recoil_ * firmness_, RIGHT);
  const Mat3 axes = glm::mat3_cast(tilted) * turn(std::numbers::pi_v<float>);
  return {axes, swing_ + offset_ - axes * eye};
}

Transform HandMotion::gun() const {
  const Vec3f tilt = kick_.at + heft_ - Vec3f(0.5f * lowered_, 0.0f, 0.0f);
  return {turn(tilt.y, tilt.x, tilt.z) * held_.basis, held_.origin + Vec3f(0, 0, nudge_ * recoil_)};
}

}  // namespace zrv
