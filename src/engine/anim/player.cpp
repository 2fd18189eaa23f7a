#include "engine/anim/player.h"

#include <algorithm>

namespace zrv {

AnimationPlayer::AnimationPlayer(std::string name, Node* animated) : Node(std::move(name)), root_(animated) {
  set_priority(PRIORITY);
}

// A copy moves its own surroundings and plays nothing yet.
AnimationPlayer::AnimationPlayer(const AnimationPlayer& other)
    : Node(other), speed(other.speed), libraries_(other.libraries_) {}

void AnimationPlayer::add_library(std::string name, std::shared_ptr<const ClipLibrary> clips) {
  libraries_.push_back({std::move(name), std::move(clips)});
}

ClipPtr AnimationPlayer::clip(std::string_view name) const {
  for (const Library& library : libraries_) {
    std::string_view own = name;
    if (!library.name.empty()) {
      if (!own.starts_with(library.name) || own.size() <= library.name.size() ||
          own[library.name.size()] != '/')
        continue;
      own.remove_prefix(library.name.size() + 1);
    }
    if (const auto at = library.clips->find(own); at != library.clips->end()) return at->second;
  }
  return nullptr;
}

std::vector<std::string> AnimationPlayer::clip_names() const {
  std::vector<std::string> names;
  for (const Library& library : libraries_)
    for (const auto& [name, clip] : *library.clips)
      names.push_back(library.name.empty() ? name : library.name + "/" + name);
  return names;
}

int AnimationPlayer::target_of(const Clip::Track& track) {
  Node* root = root_ ? root_.get() : parent();
  if (!root) return -1;
  auto* node = track.node.empty() ? dynamic_cast<Node3D*>(root) : root->at<Node3D>(track.node);
  // Shared clips name the skeleton as it stood in their own file.
  if (!node) node = root->find<Node3D>(std::string_view(track.node).substr(track.node.rfind('/') + 1));
  if (!node) return -1;
  int bone = -1;
  if (!track.bone.empty()) {
    const auto* skeleton = dynamic_cast<const Skeleton*>(node);
    bone = skeleton ? skeleton->bone(track.bone) : -1;
    if (bone < 0) return -1;
  }
  const auto at =
      std::ranges::find_if(targets_, [&](const Target& t) { return t.node.get() == node && t.bone == bone; });
  if (at != targets_.end()) return static_cast<int>(at - targets_.begin());
  targets_.push_back({NodeRef<Node3D>(node), bone});
  return static_cast<int>(targets_.size()) - 1;
}

void AnimationPlayer::bind(BoundClip& clip) {
  std::vector<int> places;
  for (const Clip::Track& track : clip.clip().tracks) places.push_back(target_of(track));
  clip.bind(std::move(places));
}

BonePose AnimationPlayer::value_of(const Target& target) const {
  if (!target.node) return {};
  if (target.bone < 0) return BonePose(target.node->transform);
  return static_cast<const Skeleton&>(*target.node).animated(target.bone);
}

bool AnimationPlayer::play(std::string_view name, float fade) {
  ClipPtr next = clip(name);
  if (!next) return false;
  current_ = name;
  bound_ = BoundClip(std::move(next));
  bind(bound_);
  from_.clear(targets_.size());
  for (std::size_t i = 0; i < targets_.size(); ++i) {
    from_.bones[i] = value_of(targets_[i]);
    from_.set[i] = Pose::POSITION | Pose::ROTATION | Pose::SCALE;
  }
  fade_ = fade_left_ = fade;
  time_ = 0.0f;
  playing_ = true;
  paused_ = false;
  show();
  return true;
}

void AnimationPlayer::stop() {
  playing_ = false;
}

void AnimationPlayer::seek(float time) {
  time_ = time;
  if (bound_) show();
}

void AnimationPlayer::advance(double seconds) {
  if (!playing()) return;
  const float step = static_cast<float>(seconds) * speed;
  time_ += step;
  fade_left_ = std::max(0.0f, fade_left_ - step);
  show();
  if (bound_.clip().loop || time_ < bound_.clip().length) return;
  playing_ = false;
  const std::string ended = current_;  // receivers may play the next
  finished.emit(ended);
}

void AnimationPlayer::show() {
  pose_.clear(targets_.size());
  bound_.sample(bound_.clip().wrapped(time_), pose_);
  for (std::size_t i = 0; i < targets_.size(); ++i) {
    if (pose_.set[i] == 0 || !targets_[i].node) continue;
    BonePose value = value_of(targets_[i]);
    if (pose_.set[i] & Pose::POSITION) value.position = pose_.bones[i].position;
    if (pose_.set[i] & Pose::ROTATION) value.rotation = pose_.bones[i].rotation;
    if (pose_.set[i] & Pose::SCALE) value.scale = pose_.bones[i].scale;
    pose_.bones[i] = value;
  }
  if (fade_left_ > 0.0f) pose_.blend(from_, fade_left_ / fade_);
  for (std::size_t i = 0; i < targets_.size(); ++i) {
    const Target& target = targets_[i];
    if (pose_.set[i] == 0 || !target.node) continue;
    if (target.bone >= 0)
      static_cast<Skeleton&>(*target.node).set_animated(target.bone, pose_.bones[i]);
    else
      target.node->transform = pose_.bones[i].transform();
  }
}

}  // namespace zrv
