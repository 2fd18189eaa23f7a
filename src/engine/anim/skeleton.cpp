#include "engine/anim/skeleton.h"

#include <algorithm>

#include "base/log.h"
#include "engine/scene/mesh.h"

namespace zrv {

int Bones::find(std::string_view name) const {
  const auto at = places_.find(name);
  return at == places_.end() ? -1 : at->second;
}

int Bones::add(std::string name, int parent, const BonePose& rest) {
  const Transform above = parent < 0 ? Transform() : list[static_cast<std::size_t>(parent)].global_rest;
  const int place = static_cast<int>(list.size());
  places_.emplace(name, place);  // the first of a name
  list.push_back({std::move(name), parent, rest, above * rest.transform()});
  return place;
}

Skeleton::Skeleton(std::string name, std::shared_ptr<const Bones> bones)
    : Node3D(std::move(name)),
      bones_(std::move(bones)),
      global_(bones_->list.size()),
      fresh_(bones_->list.size()) {
  set_priority(PRIORITY);
  reset();
  pose_ = animated_;
}

Skeleton::Skeleton(const Skeleton& other)
    : Node3D(other),
      bones_(other.bones_),
      animated_(other.animated_),
      pose_(other.pose_),
      global_(other.global_.size()),
      fresh_(other.fresh_.size()) {}

void Skeleton::reset() {
  animated_.clear();
  for (const Bones::Bone& bone : bones_->list) animated_.push_back(bone.rest);
  stale_ = true;
}

void Skeleton::set_animated(int bone, const BonePose& pose) {
  animated_[static_cast<std::size_t>(bone)] = pose;
  stale_ = true;
}

void Skeleton::set_pose(int bone, const BonePose& pose) {
  pose_[static_cast<std::size_t>(bone)] = pose;
  // Children read their parent's place, so all below are out of date. They stand behind it in the list.
  std::fill(fresh_.begin() + bone, fresh_.end(), false);
  skinned_ = false;
}

void Skeleton::refresh(int bone) const {
  const auto i = static_cast<std::size_t>(bone);
  if (fresh_[i]) return;
  const int parent = bones_->list[i].parent;
  if (parent >= 0) refresh(parent);
  const Transform local = pose_[i].transform();
  global_[i] = parent < 0 ? local : global_[static_cast<std::size_t>(parent)] * local;
  fresh_[i] = true;
}

const Transform& Skeleton::global_pose(int bone) const {
  refresh(bone);
  return global_[static_cast<std::size_t>(bone)];
}

void Skeleton::set_global_pose(int bone, const Transform& global) {
  const int parent = bones_->list[static_cast<std::size_t>(bone)].parent;
  set_pose(bone, BonePose(parent < 0 ? global : global_pose(parent).inverse() * global));
}

void Skeleton::on_frame(double) {
  if (stale_) update();
}

void Skeleton::update() {
  stale_ = false;
  pose_ = animated_;
  std::fill(fresh_.begin(), fresh_.end(), false);
  skinned_ = false;
  for (const auto& modifier : modifiers_)
    if (modifier->on) modifier->modify(*this);
  for (const auto& child : children())
    if (auto* socket = dynamic_cast<Socket*>(child.get()))
      if (const int followed = bone(socket->bone); followed >= 0) socket->transform = global_pose(followed);
  updated.emit();
}

void Socket::on_ready() {
  const auto* skeleton = dynamic_cast<const Skeleton*>(parent());
  if (!skeleton || skeleton->bone(bone) < 0) log_error("no bone " + bone + " for " + name());
}

const std::vector<Transform>& Skeleton::skin_matrices(const std::shared_ptr<const Skin>& skin) const {
  if (skin_ != skin) {
    skin_ = skin;
    followed_.clear();
    for (const std::string& name : skin->bones) followed_.push_back(bone(name));
  } else if (skinned_) {
    return matrices_;
  }
  matrices_.resize(followed_.size());
  for (std::size_t i = 0; i < followed_.size(); ++i)
    matrices_[i] = followed_[i] < 0 ? Transform() : global_pose(followed_[i]) * skin->to_bone[i];
  skinned_ = true;
  return matrices_;
}

}  // namespace zrv
