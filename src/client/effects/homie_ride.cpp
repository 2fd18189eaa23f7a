#include "client/effects/homie_ride.h"

#include <algorithm>

namespace zrv {

HomieRide::HomieRide(const CallInCar::Garage& garage, const PlayedMatch& played, CallInVoices& voices,
                     const ZrvActor& homie, const BrandLogo* wrap)
    : Node3D("HomieRide"),
      played_(played),
      voices_(voices),
      called_tick_(homie.spawn_tick),
      owner_(homie.homie_owner),
      side_(played.match().side(homie)),
      lane_(played.match().homie_lane(homie.position())),
      stop_(ZrvMatch::along_route(played.match().arena.map(), homie.position())),
      direction_(stop_ > 0.0 ? -1.0 : 1.0),
      car_(add<CallInCar>(garage, homie.team, wrap)),
      arrival_(car_.add_sound(
          "Arrive",
          garage.services.sounds.load_sound("car_arrive", garage.services.sounds.load_sound("tire_screech")),
          0.0f, {.unit_size = 12.0f, .max_distance = 80.0f})),
      music_(car_.add_sound("Beat", Sounds::looping(garage.services.sounds.load_sound("driveby_beat")), -2.0f,
                            {.unit_size = 10.0f, .max_distance = 70.0f})) {
  hide();
  update(called_tick_);
  car_.add_sound("Engine", car_.engine_sound(), 0.0f, {.unit_size = 8.0f, .max_distance = 60.0f}).play();
}

double HomieRide::way(double phases) {
  constexpr double FROM = 24.0, LEAVES = 1.8;
  if (phases < 1.0) return -FROM * (1.0 - std::max(phases, 0.0)) * (1.0 - std::max(phases, 0.0));
  const double away = std::max(0.0, phases - LEAVES) * 1.6;
  return away * away * 8.0;
}

void HomieRide::arrive() {
  arrival_.play();
  if (const ZrvActor* fighter = played_.fighter(); fighter && fighter->actor_id == owner_)
    voices_.call("homie", "arrive");
  else
    voices_.say("homie", "arrive", car_, side_);
}

bool HomieRide::update(double tick) {
  const double phases = (tick - called_tick_) / ZrvRules::PHONE_TICKS;
  const ZrvMapData& map = played_.match().arena.map();
  car_.drive(ZrvMatch::route_point(map, lane_, stop_ + direction_ * way(phases)),
             ZrvMatch::route_point(map, 0.0, direction_));
  const bool over = tick >= called_tick_ + SHOWN_TICKS;
  show(phases >= 0.0 && !over);
  if (phases >= 1.0 && !std::exchange(stopped_, true)) arrive();
  if (shown() && !music_.voice.playing()) music_.play();
  return !over;
}

}  // namespace zrv
