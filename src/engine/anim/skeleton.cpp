#include "engine/anim/skeleton.h"

#include <algorithm>

#include "base/log.h"
#include "engine/scene/mesh.h"

namespace zrv {

int Bones::find(std::string_view name) const {
  const auto at = std::ranges::find(list, name, &Bone::name);
  return at == list.end() ? -1 : static_cast<int>(at - list.begin());
}

int Bones::add(std::string name, int parent, const BonePose& rest) {
  const Transform above = parent < 0 ? Transform() : list[static_cast<std::size_t>(parent)].global_rest;
  list.push_back({std::move(name), parent, rest, above * rest.transform()});
  return static_cast<int>(list.size()) - 1;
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

void Skeleton::skin_matrices(const Skin& skin, std::vector<Transform>& out) const {
  out.resize(skin.bones.size());
  for (std::size_t i = 0; i < skin.bones.size(); ++i) {
    // Nearly always the same order, so no search.
    const bool same = i < bones_->list.size() && bones_->list[i].name == skin.bones[i];
    const int followed = same ? static_cast<int>(i) : bone(skin.bones[i]);
    out[i] = followed < 0 ? Transform() : global_pose(followed) * skin.to_bone[i];
  }
}

}  // namespace zrv
