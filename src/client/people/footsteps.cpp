#include "client/people/footsteps.h"

#include <cmath>

#include "engine/sound/sound.h"
#include "sim/match/match.h"

namespace zrv {

bool Stride::step(bool grounded, double speed, double seconds) {
  constexpr double STEP = 1.5, LONG_STEP = 1.9, SLOWEST = 0.6;
  if (!grounded || speed < SLOWEST) return false;
  walked_ += speed * seconds;
  if (walked_ < (speed > ZrvRules::WALK + 0.5 ? LONG_STEP : STEP)) return false;
  walked_ = 0.0;
  return true;
}

Footsteps::Footsteps(const Services& services, const PlayedMatch& played)
    : Node3D("Footsteps"), services_(services), played_(played) {}

void Footsteps::play(Feet& feet, const Vec3f& at) {
  if (!feet.sound)
    feet.sound = &add<SoundPlayer3D>("Steps", services_.mixer, nullptr,
                                     VoiceSettings{.volume_db = -6.0f, .place = SoundPlace{{}, 3.0f, 22.0f}});
  feet.sound->voice.sound = services_.sounds.load_take("footstep", random_);
  feet.sound->set_position(at);
  feet.sound->voice.settings.pitch = static_cast<float>(random_.real(0.85, 1.15));
  feet.sound->play();
}

void Footsteps::on_frame(double seconds) {
  const ZrvMatch& match = played_.match();
  std::erase_if(feet_, [&](const auto& entry) {
    if (match.get_actor(entry.first)) return false;
    if (entry.second.sound) entry.second.sound->free_later();
    return true;
  });
  for (const auto& actor : match.actors) {
    if (actor.get() == played_.fighter() || !actor->alive()) continue;
    const InterpolatedPose pose = played_.whereabouts().of(*actor);
    Feet& feet = feet_[actor->actor_id];
    if (feet.stride.step(actor->grounded(), std::hypot(pose.velocity.x, pose.velocity.z), seconds))
      play(feet, Vec3f(pose.position));
  }
}

}  // namespace zrv
