#include "client/link/whereabouts.h"

#include "client/link/live_match.h"
#include "client/link/local_feel.h"

namespace zrv {

namespace {

InterpolatedPose pose_of(const ZrvActor& fighter) {
  return {.tick = fighter.state_tick,
          .life_id = fighter.life_id,
          .position = fighter.position(),
          .velocity = fighter.alive() ? fighter.velocity() : Vec3{0.0},
          .yaw = fighter.yaw,
          .pitch = fighter.pitch};
}

bool leaps(const InterpolatedPose& from, const InterpolatedPose& to) {
  return from.life_id != to.life_id ||
         glm::distance(from.position, to.position) > ZrvLocalFeel::SNAP_DISTANCE;
}

}  // namespace

Whereabouts::Whereabouts(const ZrvMatch& match, ZrvLocalFeel* feel)
    : match_(match), live_(nullptr), feel_(feel) {}

Whereabouts::Whereabouts(LiveMatch& live, ZrvLocalFeel* feel)
    : match_(live.world), live_(&live), feel_(feel) {}

Whereabouts::~Whereabouts() {
  if (feel_) feel_->bind(nullptr, nullptr);
}

void Whereabouts::tick(const ZrvActor* own) {
  std::erase_if(steps_, [this](const auto& entry) { return !match_.get_actor(entry.first); });
  for (const auto& actor : match_.actors)
    if (!live_ || actor.get() == own) follow(*actor);
  if (!feel_) return;
  feel_->bind(&match_, own);
  if (own) feel_->tick(live_ ? live_->came_from() : steps_.at(own->actor_id).from.position);
}

void Whereabouts::follow(const ZrvActor& fighter) {
  const InterpolatedPose now = pose_of(fighter);
  Step& step = steps_.try_emplace(fighter.actor_id, Step{now, now}).first->second;
  step.from = leaps(step.to, now) ? now : step.to;
  step.to = now;
}

void Whereabouts::frame(double seconds, double tick_fraction) {
  fraction_ = tick_fraction;
  if (live_) remote_tick_ = live_->presentation_tick();
  if (feel_) feel_->frame(seconds, tick_fraction);
}

InterpolatedPose Whereabouts::of(const ZrvActor& fighter) const {
  const auto step = steps_.find(fighter.actor_id);
  if (step != steps_.end()) {
    InterpolatedPose pose = between(step->second.from, step->second.to, fraction_);
    if (feel_ && feel_->actor() == &fighter) pose.position = feel_->render_position();
    return pose;
  }
  std::optional<InterpolatedPose> pose;
  if (live_ && remote_tick_ >= 0.0)
    pose = live_->interpolation().sample(fighter.actor_id, remote_tick_,
                                         ZrvRemoteInterpolation::EXTRAPOLATE_TICKS);
  return pose.value_or(pose_of(fighter));
}

}  // namespace zrv
