#include "engine/anim/pose.h"

#include <algorithm>

namespace zrv {

void Pose::clear(std::size_t size) {
  bones.assign(size, {});
  set.assign(size, 0);
}

bool Pose::empty() const {
  return std::ranges::none_of(set, [](std::uint8_t parts) { return parts != 0; });
}

void Pose::blend(const Pose& over, float weight, const std::vector<bool>* mask) {
  if (weight <= 0.0f) return;
  for (std::size_t i = 0; i < set.size(); ++i) {
    if (mask && !(*mask)[i]) continue;
    const auto part = [&](Part which) {
      return (over.set[i] & which) == 0 ? 0.0f : (set[i] & which) == 0 ? 1.0f : weight;
    };
    BonePose& own = bones[i];
    const BonePose& other = over.bones[i];
    if (const float w = part(POSITION); w > 0.0f) own.position = glm::mix(own.position, other.position, w);
    if (const float w = part(SCALE); w > 0.0f) own.scale = glm::mix(own.scale, other.scale, w);
    if (const float w = part(ROTATION); w >= 1.0f)
      own.rotation = other.rotation;
    else if (w > 0.0f) {
      const Quat near = glm::dot(own.rotation, other.rotation) < 0.0f ? -other.rotation : other.rotation;
      own.rotation = glm::normalize(own.rotation * (1.0f - w) + near * w);
    }
    set[i] |= over.set[i];
  }
}

void BoundClip::bind(const Bones& bones) {
  if (&bones == bones_) return;
  bones_ = &bones;
  places_.clear();
  for (const Clip::Track& track : clip_->tracks)
    places_.push_back(track.bone.empty() ? -1 : bones.find(track.bone));
}

void BoundClip::sample(float time, Pose& into) const {
  for (std::size_t i = 0; i < places_.size(); ++i) {
    if (places_[i] < 0) continue;
    const auto bone = static_cast<std::size_t>(places_[i]);
    const Clip::Track& track = clip_->tracks[i];
    const Vec4f key = track.at(time);
    switch (track.kind) {
      case Clip::Track::Kind::position:
        into.bones[bone].position = Vec3f(key);
        into.set[bone] |= Pose::POSITION;
        break;
      case Clip::Track::Kind::rotation:
        into.bones[bone].rotation = rotation_of(key);
        into.set[bone] |= Pose::ROTATION;
        break;
      case Clip::Track::Kind::scale:
        into.bones[bone].scale = Vec3f(key);
        into.set[bone] |= Pose::SCALE;
        break;
    }
  }
}

}  // namespace zrv
