// One drive-by as it is seen and heard: it rolls in to its own music, shoots out of both windows and speeds
// off.
#pragma once

#include <string>

#include "client/effects/call_in_car.h"
#include "client/effects/call_in_voices.h"
#include "client/effects/impact_fx.h"
#include "engine/scene/text3d.h"
#include "engine/sound/player.h"
#include "sim/match/match.h"

namespace zrv {

class DrivebyView : public Node3D {
 public:
  // All of it outlives the view.
  struct Around {
    const PlayedMatch& played;
    CallInVoices& voices;
    ZrvImpactFx& impacts;
  };
  // `car` is as the match lists it. The view stands in the world's origin.
  DrivebyView(const CallInCar::Garage& garage, const Around& around, const DrivebyCar& car,
              const BrandLogo* wrap);

  // Each frame, at a moment between the match's ticks.
  void update(double tick, float seconds);
  // The match's car is gone. The view frees itself when its driver has finished what he says.
  void go();

 private:
  void add_sounds();
  void add_labels(bool friendly);
  void drive(double tick, bool cruising);
  void sound(bool cruising);
  void aim(float seconds);
  void shoot(double tick);
  void volley();
  void say(std::string_view prefix);

  const Services services_;
  const Around around_;
  const DrivebyCar ride_;
  CallInCar& car_;
  SoundPlayer3D *engine_ = nullptr, *music_ = nullptr, *guns_ = nullptr, *screech_ = nullptr;
  Text3D* bubble_ = nullptr;
  Random random_{1};
  std::int64_t bubble_until_ms_ = 0;
  int last_volley_ = 0;  // by its number since the start, seen or not
  int volleys_ = 0;
  bool called_ = false, entered_ = false, exited_ = false;
};

}  // namespace zrv
