/*
 * Evaluates the graph from its output backwards: a mixing node asks its inputs for their poses,
 * blends them into its own pose_ and hands that back by reference, so it holds only until the
 * node's next advance. Clips and blend spaces are the leaves and start from a cleared pose, which
 * leaves bones they don't move unset. apply() then writes the set parts to the skeleton. Time
 * lives in the nodes, so a clip that is not asked stands still.
 */
#include "engine/anim/blend_tree.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace zrv {

const Pose& ClipNode::advance(float seconds, const Bones& bones) {
  pose_.clear(bones.list.size());
  if (!clip_) return pose_;
  time_ += seconds;
  clip_.bind(bones);
  clip_.sample(clip_.clip().wrapped(time_), pose_);
  return pose_;
}

// A point without a clip drops out, and its neighbours are mixed across the gap.
BlendSpace::BlendSpace(const std::vector<Point>& ascending) {
  for (const Point& point : ascending)
    if (point.clip) entries_.push_back({point.position, BoundClip(point.clip)});
}

BlendSpace::Place BlendSpace::place() const {
  std::size_t high = 0;
  while (high < entries_.size() && entries_[high].position < position) ++high;
  // Outside the points the nearest one counts alone. Between 0 and 1.6 a position of 0.4 gives
  // part 0.25. Since `from` is below the position and `to` is not, the divisor stays above zero
  // even with two points at one position.
  if (high == 0) return {0, 0, 0.0f};
  if (high == entries_.size()) return {high - 1, high - 1, 0.0f};
  const float from = entries_[high - 1].position, to = entries_[high].position;
  return {high - 1, high, (position - from) / (to - from)};
}

float BlendSpace::length_at(const Place& at) const {
  return std::lerp(entries_[at.low].clip.clip().length, entries_[at.high].clip.clip().length, at.part);
}

float BlendSpace::length() const {
  return entries_.empty() ? 0.0f : length_at(place());
}

void BlendSpace::seek(float time) {
  const float whole = length();
  phase_ = whole > 0.0f ? time / whole : 0.0f;
}

const Pose& BlendSpace::advance(float seconds, const Bones& bones) {
  pose_.clear(bones.list.size());
  if (entries_.empty()) return pose_;
  const Place at = place();
  const float whole = length_at(at);
  // The clips share a phase, not a time: with lengths 1 and 0.6 mixed half and half a step takes
  // 0.8 seconds, so 0.2 seconds move both on by a quarter. floor() also wraps a phase that runs
  // backwards, -0.1 to 0.9.
  if (whole > 0.0f) phase_ += (reverse ? -seconds : seconds) / whole;
  phase_ -= std::floor(phase_);
  const auto sample = [&](std::size_t index, Pose& into) {
    BoundClip& clip = entries_[index].clip;
    clip.bind(bones);
    clip.sample(phase_ * clip.clip().length, into);
  };
  sample(at.low, pose_);
  if (at.part <= 0.0f) return pose_;
  other_.clear(bones.list.size());
  sample(at.high, other_);
  pose_.blend(other_, at.part);
  return pose_;
}

Transition& Transition::input(std::string name, BlendNode& node) {
  inputs_.push_back({std::move(name), &node});
  return *this;
}

void Transition::request(std::string_view name) {
  const auto at = std::ranges::find(inputs_, name, &Input::name);
  assert(at != inputs_.end());
  wanted_ = static_cast<std::size_t>(at - inputs_.begin());
}

void Transition::restart() {
  current_ = wanted_;
  left_ = 0.0f;
  inputs_[current_].node->restart();
}

void Transition::seek(float time) {
  inputs_[wanted_].node->seek(time);
}

const Pose& Transition::advance(float seconds, const Bones& bones) {
  if (wanted_ != current_) {
    // Has to come before pose_ is overwritten below, while it still is the pose shown last.
    held_ = left_ > 0.0f ? pose_ : Pose();
    previous_ = current_;
    current_ = wanted_;
    left_ = fade_;
    inputs_[current_].node->restart();
  }
  pose_ = inputs_[current_].node->advance(seconds, bones);
  left_ = std::max(0.0f, left_ - seconds);
  // A fade of zero returns here, before the division by fade_. When 0.03 of 0.18 seconds are gone,
  // the old pose still weighs 0.83.
  if (left_ <= 0.0f) return pose_;
  pose_.blend(held_.set.empty() ? inputs_[previous_].node->advance(seconds, bones) : held_, left_ / fade_);
  return pose_;
}

const Pose& TimeSeek::advance(float seconds, const Bones& bones) {
  if (pending_ < 0.0f) return input_.advance(seconds, bones);
  // This frame's seconds are dropped, so the pose is that of the requested time itself. A
  // Transition restarts its new input just before advancing it, which would wipe out a seek made
  // any earlier.
  input_.seek(pending_);
  pending_ = -1.0f;
  return input_.advance(0.0f, bones);
}

const std::vector<bool>* BoneFilter::mask(const Bones& bones) {
  if (names_.empty()) return nullptr;
  // The names are looked up again only when the bones are another object than last time. Names the
  // skeleton lacks are skipped; if it lacks them all, no bone may move.
  if (bones_ != &bones) {
    bones_ = &bones;
    mask_.assign(bones.list.size(), false);
    for (const std::string& name : names_)
      if (const int bone = bones.find(name); bone >= 0) mask_[static_cast<std::size_t>(bone)] = true;
  }
  return &mask_;
}

void Blend::restart() {
  base_.restart();
  over_.restart();
}

void Blend::seek(float time) {
  base_.seek(time);
  over_.seek(time);
}

const Pose& Blend::advance(float seconds, const Bones& bones) {
  pose_ = base_.advance(seconds, bones);
  // Advanced also when it does not count, so that its fades and clips go on.
  const Pose& over = over_.advance(seconds, bones);
  pose_.blend(over, amount, filter_.mask(bones));
  return pose_;
}

void OneShot::restart() {
  base_.restart();
  active_ = fired_ = false;
  weight_ = 0.0f;
}

const Pose& OneShot::advance(float seconds, const Bones& bones) {
  pose_ = base_.advance(seconds, bones);
  if (fired_) {
    fired_ = false;
    active_ = true;
    time_ = 0.0f;
    shot_.restart();
  }
  if (!active_) {
    weight_ = 0.0f;
    return pose_;
  }
  time_ += seconds;
  const float left = shot_.length() - time_;
  if (left <= 0.0f) {
    active_ = false;
    return pose_;
  }
  // The lowest of full weight, fade-in and fade-out wins. With fades of 0.1 and 0.2, a first shot
  // has weight 0.5 after 0.05 seconds and again 0.1 seconds before its end. The floor of 1e-4
  // keeps a fade of zero from dividing by zero.
  weight_ =
      std::min({1.0f, weight_ + seconds / std::max(fades_.in, 1e-4f), left / std::max(fades_.out, 1e-4f)});
  pose_.blend(shot_.advance(seconds, bones), weight_, filter_.mask(bones));
  return pose_;
}

void BlendTree::advance(double seconds, Skeleton& skeleton) {
  if (output_) apply(output_->advance(static_cast<float>(seconds), skeleton.bones()), skeleton);
}

void apply(const Pose& pose, Skeleton& skeleton) {
  for (int i = 0; i < skeleton.size(); ++i) {
    const auto at = static_cast<std::size_t>(i);
    if (pose.set[at] == 0) continue;
    // Starts from the bone's present values, so a clip that only rotates a bone leaves its
    // position and scale alone.
    BonePose bone = skeleton.animated(i);
    if (pose.set[at] & Pose::POSITION) bone.position = pose.bones[at].position;
    if (pose.set[at] & Pose::ROTATION) bone.rotation = pose.bones[at].rotation;
    if (pose.set[at] & Pose::SCALE) bone.scale = pose.bones[at].scale;
    skeleton.set_animated(i, bone);
  }
}

}  // namespace zrv
