#include "client/played/whereabouts.h"

#include "client/played/local_feel.h"
#include "sim/match/match.h"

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

Whereabouts::Whereabouts(const ZrvMatch& match, ZrvLocalFeel* feel, const ZrvRemoteInterpolation* others)
    : match_(match), feel_(feel), others_(others) {}

Whereabouts::~Whereabouts() {
  if (feel_) feel_->bind(nullptr, nullptr);
}

void Whereabouts::tick(const ZrvActor* own, const std::optional<Vec3>& came_from) {
  std::erase_if(steps_, [this](const auto& entry) { return !match_.get_actor(entry.first); });
  for (const auto& actor : match_.actors)
    if (!others_ || actor.get() == own) follow(*actor);
  // Without news he may go no further, however fast he was.
  if (own && came_from == own->position()) steps_.at(own->actor_id).to.velocity = Vec3{0.0};
  if (feel_) feel_->bind(&match_, own);
  if (feel_ && own) feel_->tick(came_from.value_or(steps_.at(own->actor_id).from.position));
  if (match_.phase == Phase::finishing) stand_still();
}

void Whereabouts::follow(const ZrvActor& fighter) {
  const InterpolatedPose now = pose_of(fighter);
  Step& step = steps_.try_emplace(fighter.actor_id, Step{now, now}).first->second;
  step.from = leaps(step.to, now) ? now : step.to;
  step.to = now;
}

void Whereabouts::frame(double seconds, double tick_fraction) {
  fraction_ = tick_fraction;
  if (feel_) feel_->frame(seconds, tick_fraction);
}

void Whereabouts::stand_still() {
  for (auto& [id, step] : steps_) {
    step.to.velocity = Vec3{0.0};
    step.from = step.to;
  }
}

InterpolatedPose Whereabouts::of(const ZrvActor& fighter) const {
  const auto step = steps_.find(fighter.actor_id);
  if (step == steps_.end()) {
    const auto presented = others_ ? others_->presented(fighter.actor_id) : std::nullopt;
    InterpolatedPose pose = presented.value_or(pose_of(fighter));
    if (match_.phase == Phase::finishing) pose.velocity = Vec3{0.0};
    return pose;
  }
  InterpolatedPose pose = between(step->second.from, step->second.to, fraction_);
  if (feel_ && feel_->actor() == &fighter) pose.position = feel_->render_position();
  return pose;
}

}  // namespace zrv
