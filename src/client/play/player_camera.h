// The eye of the one who plays: in his fighter's head, or behind his shoulder. Who falls sees who did it.
#pragma once

#include "client/play/fallen_eye.h"
#include "client/played/played_match.h"
#include "engine/scene/camera.h"

namespace zrv {

class PlayerCamera : public Camera {
 public:
  PlayerCamera() : Camera("Camera") {}

  struct Look {
    double yaw = 0.0;
    double pitch = 0.0;
    bool from_behind = false;  // wished; while aiming and when dead it is the head all the same
  };
  FallenEye fallen;
  bool calm = false;  // nothing moves by itself

  // Once a frame, before anything that shakes it adds to `view_offset`.
  void place(const PlayedMatch& played, const ZrvActor& fighter, Look look, double seconds);

  // The fighter's own body is seen, and not the hands before the eye.
  bool third_person() const { return blend_ > BODY_SHOWN; }

 private:
  static constexpr double BODY_SHOWN = 0.35;

  double eye_height(const ZrvActor& fighter, double seconds);
  Vec3 behind_shoulder(const PlayedMatch& played, const Vec3& eye, const Look& look, double seconds);
  void glide(bool seated, Vec3& eye, Look& look, double seconds);

  double blend_ = 0.0;  // 0: in the head, 1: behind the shoulder
  double aside_ = 0.0;  // metres from his eye towards the shoulder
  double back_ = 0.0;   // and from there
  double eye_ = 0.0;    // metres above his feet
  int followed_ = 0;    // the fighter whose eye height that is
  bool seated_ = false;
  Vec3 last_eye_{0.0};
  double last_yaw_ = 0.0;
  Vec3 behind_{0.0};     // how far it still is from his eye
  double turned_ = 0.0;  // and from his view
};

}  // namespace zrv
