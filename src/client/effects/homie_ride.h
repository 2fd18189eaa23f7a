// The car that brings two homies: it comes while their friend is on the phone, stops where they get out, and
// drives on.
#pragma once

#include "client/effects/call_in_car.h"
#include "client/effects/call_in_voices.h"
#include "sim/match/match.h"

namespace zrv {

class HomieRide : public Node3D {
 public:
  static constexpr int SHOWN_TICKS = ZrvRules::PHONE_TICKS * 21 / 5;  // from the call to its end

  // Both outlive the ride, which stands in the world's origin.
  HomieRide(const CallInCar::Garage& garage, const PlayedMatch& played, CallInVoices& voices,
            const ZrvActor& homie, const BrandLogo* wrap);

  // Each frame, at a moment between the match's ticks. False when it is gone for good.
  bool update(double tick);

  // Metres past the stop, below 0 before it; `phases` are lengths of a phone call since it began.
  static double way(double phases);

 private:
  void arrive();

  const PlayedMatch& played_;
  CallInVoices& voices_;
  const int called_tick_, owner_;
  const Side side_;
  const double lane_, stop_, direction_;
  CallInCar& car_;
  SoundPlayer3D &arrival_, &music_;
  bool stopped_ = false;
};

}  // namespace zrv
