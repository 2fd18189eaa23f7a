// The bones of a figure. After the frame steps, when one of them animated it: the stored animated pose, then
// the modifiers in order, then the sockets, then `updated`; what is drawn follows the result.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "engine/scene/node3d.h"

namespace zrv {

struct Skin;
class Skeleton;

// A bone against its parent.
struct BonePose {
  Vec3f position{0.0f};
  Quat rotation = NO_ROTATION;
  Vec3f scale{1.0f};

  BonePose() = default;
  explicit BonePose(const Transform& t) : position(t.origin), rotation(t.rotation()), scale(t.scale()) {}
  Transform transform() const { return {position, rotation, scale}; }
};

// The bones of one figure, shared by all that are built alike. Parents come before their children.
struct Bones {
  struct Bone {
    std::string name;
    int parent = -1;
    BonePose rest;
    Transform global_rest;  // in the skeleton's space
  };
  std::vector<Bone> list;

  int find(std::string_view name) const;  // -1 when absent
  int add(std::string name, int parent, const BonePose& rest);

 private:
  std::map<std::string, int, std::less<>> places_;  // in the list, by name
};

// Changes the pose of a frame after the animation: aims, hides, levels. Starts from the animated pose every
// time.
class PoseModifier {
 public:
  virtual ~PoseModifier() = default;
  virtual void modify(Skeleton& skeleton) = 0;
  bool on = true;
};

class Skeleton : public Node3D {
 public:
  // Skeletons step after everybody else, also after those that animate.
  static constexpr int PRIORITY = 300000;

  Skeleton(std::string name, std::shared_ptr<const Bones> bones);
  Skeleton(const Skeleton& other);  // the pose, but neither modifiers nor listeners

  const Bones& bones() const { return *bones_; }
  int bone(std::string_view name) const { return bones_->find(name); }
  int size() const { return static_cast<int>(pose_.size()); }

  // What animations write. It stays until they write again.
  const BonePose& animated(int bone) const { return animated_[static_cast<std::size_t>(bone)]; }
  void set_animated(int bone, const BonePose& pose);
  void reset();  // to the rest pose

  // The pose of this frame, for modifiers and for those who look.
  const BonePose& pose(int bone) const { return pose_[static_cast<std::size_t>(bone)]; }
  void set_pose(int bone, const BonePose& pose);
  // Where a bone stands in the skeleton's space. Setting keeps the parent and moves the bone; its children
  // follow at once.
  const Transform& global_pose(int bone) const;
  void set_global_pose(int bone, const Transform& global);

  void add_modifier(std::shared_ptr<PoseModifier> modifier) { modifiers_.push_back(std::move(modifier)); }

  // Works out the pose at once, for whoever cannot wait for the end of the frame steps.
  void update();
  Signal<> updated;

  // Takes the skin's mesh into the skeleton's space, one matrix for each of its bones; the identity for bones
  // not found. Good until the pose changes or another skin is asked for.
  const std::vector<Transform>& skin_matrices(const std::shared_ptr<const Skin>& skin) const;

  std::string_view type_name() const override { return "Skeleton"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Skeleton>(); }
  void on_frame(double) override;
  void on_children_changed() override { stale_ = true; }

 private:
  void refresh(int bone) const;

  std::shared_ptr<const Bones> bones_;
  std::vector<BonePose> animated_;
  std::vector<BonePose> pose_;
  mutable std::vector<Transform> global_;
  mutable std::vector<bool> fresh_;  // whether global_ holds; a bone is only fresh when its parents are
  std::vector<std::shared_ptr<PoseModifier>> modifiers_;
  bool stale_ = true;
  // The skin asked for last: which bones it follows, and where they took it.
  mutable std::shared_ptr<const Skin> skin_;
  mutable std::vector<int> followed_;
  mutable std::vector<Transform> matrices_;
  mutable bool skinned_ = false;  // whether the matrices are those of this pose
};

// Follows a bone of the Skeleton above it, after the modifiers. Things held and worn hang below it.
class Socket : public Node3D {
 public:
  Socket(std::string name, std::string followed) : Node3D(std::move(name)), bone(std::move(followed)) {}
  explicit Socket(const std::string& followed) : Socket(followed, followed) {}

  std::string bone;
  std::string_view type_name() const override { return "Socket"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Socket>(); }
  void on_ready() override;
};

}  // namespace zrv
