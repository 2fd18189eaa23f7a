// The call-ins of a match in the street: cars that shoot, cars that bring homies, and what snitches tell.
// Heroes have a presenter of their own.
#pragma once

#include <map>
#include <utility>

#include "client/effects/driveby_view.h"
#include "client/effects/homie_ride.h"
#include "client/effects/snitch_marks.h"
#include "client/played/smooth_tick.h"

namespace zrv {

class ZrvCallInPresenter : public Node3D {
 public:
  struct Helpers {
    ZrvGunFx& gun_fx;
    ZrvImpactFx& impacts;
    std::shared_ptr<const ClipLibrary> clips;
    ZrvNarrator& narrator;
  };
  // All of it outlives the node, which stands in the world's origin.
  ZrvCallInPresenter(const Services& services, const PlayedMatch& played, const Helpers& helpers);

  // The cars in the street as solid boxes. The match itself lets everybody walk through them.
  CollisionWorld cars() const;

 protected:
  void on_frame(double seconds) override;

 private:
  void keep_ready();
  const BrandLogo* next_wrap(Team team);
  void update_cars(double tick, float seconds);
  void update_rides(double tick);

  const Services services_;
  const PlayedMatch& played_;
  const CallInCar::Garage garage_;
  ZrvImpactFx& impacts_;
  CallInVoices voices_;
  SnitchMarks& snitches_;
  std::map<int, DrivebyView*> cars_;                 // by the car's id
  std::map<std::pair<int, int>, HomieRide*> rides_;  // by whose homies come, and when he called them
  SmoothTick smooth_tick_;
  int wrap_turn_ = 0;
};

}  // namespace zrv
