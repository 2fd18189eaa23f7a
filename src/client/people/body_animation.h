// The blend tree of a fighter's body, and the rate at which it is advanced.
#pragma once

#include "engine/anim/blend_tree.h"
#include "engine/scene/camera.h"

namespace zrv {

class BodyAnimation {
  BlendTree tree_;  // before the references into it

 public:
  static constexpr double UNSEEN = 0.2;  // seconds between two advances when nobody looks

  explicit BodyAnimation(const ClipLibrary& clips);
  BodyAnimation(const BodyAnimation&) = delete;
  BodyAnimation& operator=(const BodyAnimation&) = delete;

  BlendSpace& loco;  // position: speed in m/s
  BlendSpace& crouch_loco;
  Transition& stance;  // "stand", "crouch"
  TimeSeek& throw_seek;
  TimeScale& throw_speed;
  Transition& upper;  // "aim", "reload", "phone", "throw"
  Blend& mix;         // how much `upper` has of the upper body
  OneShot& shoot;
  OneShot& hit;
  Transition& life;  // "alive", "dead"

  // Adds up the time, and advances by all of it once `interval` has passed.
  void advance(double seconds, double interval, Skeleton& skeleton);

 private:
  double waited_ = UNSEEN;  // so the first pose comes at once
};

// Seconds between two advances: none when near, more with the distance, most when out of sight.
double animation_interval(const Camera* camera, const Vec3f& feet, bool shown);

}  // namespace zrv
