#include "client/effects/call_in_presenter.h"

#include <algorithm>

#include "client/quality/frame_profile.h"
#include "engine/anim/player.h"

namespace zrv {

ZrvCallInPresenter::ZrvCallInPresenter(const Services& services, const PlayedMatch& played,
                                       const Helpers& helpers)
    : Node3D("CallIns"),
      services_(services),
      played_(played),
      garage_{services, helpers.gun_fx, helpers.clips},
      impacts_(helpers.impacts),
      voices_(played, helpers.narrator),
      snitches_(add<SnitchMarks>(services, played, voices_)) {
  keep_ready();
}

// Never seen: the renderer makes ready what stands below the view before the match begins, and sounds are
// read.
void ZrvCallInPresenter::keep_ready() {
  services_.sounds.load_sound("car_arrive");
  for (const Team team : {Team::red, Team::blue}) {
    auto& sample = add<DrivebyView>(garage_, DrivebyView::Around{played_, voices_, impacts_},
                                    DrivebyCar{.team = team}, services_.brands.car_wrap(0));
    for (AnimationPlayer* player : sample.all<AnimationPlayer>()) player->pause();
  }
}

// Cars wear the sponsors' logos by turns; blue ones are one place further on.
const BrandLogo* ZrvCallInPresenter::next_wrap(Team team) {
  return services_.brands.car_wrap(++wrap_turn_ + (team == Team::red ? 0 : 1));
}

void ZrvCallInPresenter::update_cars(double tick, float seconds) {
  const auto& driving = played_.match().drivebys;
  for (const DrivebyCar& car : driving) {
    DrivebyView*& view = cars_[car.id];
    if (!view)
      view = &add<DrivebyView>(garage_, DrivebyView::Around{played_, voices_, impacts_}, car,
                               next_wrap(car.team));
    view->update(tick, seconds);
  }
  std::erase_if(cars_, [&](const auto& entry) {
    if (std::ranges::find(driving, entry.first, &DrivebyCar::id) != driving.end()) return false;
    entry.second->go();
    return true;
  });
}

void ZrvCallInPresenter::update_rides(double tick) {
  for (const auto& actor : played_.match().actors) {
    if (actor->homie_owner == 0 || tick >= actor->spawn_tick + HomieRide::SHOWN_TICKS) continue;
    HomieRide*& ride = rides_[{actor->homie_owner, actor->spawn_tick}];
    if (!ride) ride = &add<HomieRide>(garage_, played_, voices_, *actor, next_wrap(actor->team));
  }
  std::erase_if(rides_, [&](const auto& entry) {
    if (entry.second->update(tick)) return false;
    entry.second->free_later();
    return true;
  });
}

CollisionWorld ZrvCallInPresenter::cars() const {
  CollisionWorld solid;
  for (const auto& ride : children())
    if (ride->shown())
      for (const CallInCar* car : ride->all<CallInCar>()) solid.add(car->room());
  return solid;
}

void ZrvCallInPresenter::on_frame(double seconds) {
  const auto measured = services_.profile.measure("call_ins");
  const ZrvActor* own = played_.fighter();
  if (!own) return;
  const double tick = smooth_tick_.frame(played_.match().tick, seconds);
  update_cars(tick, static_cast<float>(seconds));
  update_rides(tick);
  snitches_.update(*own, tick);
}

}  // namespace zrv
