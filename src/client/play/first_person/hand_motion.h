// How hands and what they hold move before the eye: with steps, turns of the view, shots and changes of
// weapon.
#pragma once

#include <cstdint>
#include <optional>

#include "client/weapons/gun_grips.h"
#include "engine/transform.h"

namespace zrv {

enum class HandState : std::uint8_t { ready, aim, reload, phone, sprint, thrown };
constexpr std::size_t rows_of(HandState) {
  return static_cast<std::size_t>(HandState::thrown) + 1;
}

// What is left of a push; comes back without swinging over.
struct Spring {
  Vec3f at{0.0f}, speed{0.0f};

  // `furthest` is where a push from rest goes.
  void push(const Vec3f& furthest, float rate);
  void step(float rate, double seconds);
};

class HandMotion {
 public:
  struct Frame {
    HandState state = HandState::ready;
    double speed = 0.0;  // metres a second over the ground
    Vec2f look{0.0f};    // yaw, pitch; of the eye, which is ahead of the match
    const GunGrip* grip = nullptr;
    bool centred = false;  // a gun in each hand
    bool still = false;    // reduced motion
  };
  void step(const Frame& frame, double seconds);

  void shot(const GunGrip& grip, bool still);
  void jolt();  // the other hand works at the gun
  // Each frame while another weapon waits. True once the last one is down; the next comes up by itself.
  bool put_away();
  void raise() { dip_ = 0.5f; }  // from below

  // Of the body against the camera, when its eye is there in its own space.
  Transform body(const Vec3f& eye) const;
  // Of the gun against the eye.
  Transform gun() const;

 private:
  Vec3f swing(const Frame& frame) const;
  void move_gun(const Frame& frame, double seconds);

  float recoil_ = 0.0f;   // 1 at once, then down to 0
  float dip_ = 0.0f;      // the same; lowest in the middle
  bool down_ = false;     // right now
  float lowered_ = 0.0f;  // 0 to 1
  float stride_ = 0.0f;
  Vec2f sway_{0.0f};
  std::optional<Vec2f> last_look_;
  Vec3f offset_{0.17f, -0.05f, 0.04f};
  float roll_ = 0.07f, pitch_ = 0.0f;
  Vec3f swing_{0.0f};
  Transform held_;  // the gun's pose, still on its way to that of the state
  bool holds_ = false;
  Spring kick_;            // pitch, yaw, roll
  Vec3f heft_{0.0f};       // the same, from what the view does
  float firmness_ = 1.0f;  // how much of a kick the hands let through
  float nudge_ = 0.0f;     // metres that the gun alone answers a shot when all else is still
  int shots_ = 0;
};

}  // namespace zrv
