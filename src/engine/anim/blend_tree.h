// Mixes clips into one pose: a graph of small nodes that is advanced as a whole. Build it once, keep
// references to the nodes that have something to set:
//   BlendTree tree;
//   auto& stance = tree.add<Transition>(0.18f);
//   stance.input("stand", tree.add_space({{0, idle}, {1.6f, walk}}));
//   tree.set_output(stance);
//   ...
//   stance.request("crouch");
//   tree.advance(seconds, skeleton);
// A clip that is missing contributes nothing: whatever it is blended with stays as it is.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/pose.h"

namespace zrv {

class BlendNode {
 public:
  virtual ~BlendNode() = default;
  // Everything behind this node begins again.
  virtual void restart() = 0;
  virtual void seek(float time) = 0;
  // Goes on by `seconds` and gives the pose there.
  virtual const Pose& advance(float seconds, const Bones& bones) = 0;
  // The length of the longest clip behind it.
  virtual float length() const = 0;

 protected:
  Pose pose_;
};

class ClipNode : public BlendNode {
 public:
  explicit ClipNode(ClipPtr clip) : clip_(std::move(clip)) {}
  void restart() override { time_ = 0.0f; }
  void seek(float time) override { time_ = time; }
  const Pose& advance(float seconds, const Bones& bones) override;
  float length() const override { return clip_ ? clip_.clip().length : 0.0f; }

 private:
  BoundClip clip_;
  float time_ = 0.0f;
};

// Clips along a line, walking to running: the two around `position` are mixed. They keep one step, so feet
// don't scramble.
class BlendSpace : public BlendNode {
 public:
  struct Point {
    float position;
    ClipPtr clip;
  };
  explicit BlendSpace(const std::vector<Point>& ascending);

  float position = 0.0f;
  bool reverse = false;  // walks backwards

  void restart() override { phase_ = 0.0f; }
  void seek(float time) override;
  const Pose& advance(float seconds, const Bones& bones) override;
  float length() const override;

 private:
  struct Entry {
    float position;
    BoundClip clip;
  };
  // The points around `position` and how much of the second counts.
  struct Place {
    std::size_t low, high;
    float part;
  };
  Place place() const;
  float length_at(const Place& at) const;

  std::vector<Entry> entries_;
  Pose other_;
  float phase_ = 0.0f;  // 0 to 1 through the step
};

// One of several inputs, with a cross-fade. Asking for the one that runs does nothing; another begins at its
// start, while the last one runs on. A change of mind amid a fade sets out from the pose that was shown.
class Transition : public BlendNode {
 public:
  explicit Transition(float fade_seconds) : fade_(fade_seconds) {}
  // The first one is the state at the beginning.
  Transition& input(std::string name, BlendNode& node);
  void request(std::string_view name);
  const std::string& state() const { return inputs_[wanted_].name; }

  void restart() override;
  void seek(float time) override;
  const Pose& advance(float seconds, const Bones& bones) override;
  float length() const override { return inputs_[wanted_].node->length(); }

 private:
  struct Input {
    std::string name;
    BlendNode* node;
  };
  std::vector<Input> inputs_;
  std::size_t wanted_ = 0;
  std::size_t current_ = 0;
  std::size_t previous_ = 0;
  Pose held_;  // shown when a fade was interrupted; empty: `previous_` runs on
  float fade_;
  float left_ = 0.0f;  // seconds of the running cross-fade
};

// Jumps to a time with the next advance. The jump outlives a restart by a Transition further on.
class TimeSeek : public BlendNode {
 public:
  explicit TimeSeek(BlendNode& input) : input_(input) {}
  void request(float time) { pending_ = time; }

  void restart() override { input_.restart(); }
  void seek(float time) override { input_.seek(time); }
  const Pose& advance(float seconds, const Bones& bones) override;
  float length() const override { return input_.length(); }

 private:
  BlendNode& input_;
  float pending_ = -1.0f;
};

class TimeScale : public BlendNode {
 public:
  explicit TimeScale(BlendNode& input) : input_(input) {}
  float scale = 1.0f;  // 0 holds the pose

  void restart() override { input_.restart(); }
  void seek(float time) override { input_.seek(time); }
  const Pose& advance(float seconds, const Bones& bones) override {
    return input_.advance(seconds * scale, bones);
  }
  float length() const override { return input_.length(); }

 private:
  BlendNode& input_;
};

// Which bones a node may move; empty: all.
class BoneFilter {
 public:
  BoneFilter() = default;
  explicit BoneFilter(std::vector<std::string> names) : names_(std::move(names)) {}
  const std::vector<bool>* mask(const Bones& bones);

 private:
  std::vector<std::string> names_;
  const Bones* bones_ = nullptr;
  std::vector<bool> mask_;
};

class Blend : public BlendNode {
 public:
  Blend(BlendNode& base, BlendNode& over, BoneFilter filter = {})
      : base_(base), over_(over), filter_(std::move(filter)) {}
  float amount = 1.0f;

  void restart() override;
  void seek(float time) override;
  const Pose& advance(float seconds, const Bones& bones) override;
  float length() const override { return std::max(base_.length(), over_.length()); }

 private:
  BlendNode& base_;
  BlendNode& over_;
  BoneFilter filter_;
};

// Plays a movement once over the base. Firing again restarts it but goes on from the weight it has, so that
// rapid fire doesn't flicker.
class OneShot : public BlendNode {
 public:
  struct Fades {
    float in, out;
  };
  OneShot(BlendNode& base, BlendNode& shot, Fades fades, BoneFilter filter = {})
      : base_(base), shot_(shot), fades_(fades), filter_(std::move(filter)) {}
  void fire() { fired_ = true; }
  bool active() const { return active_ || fired_; }

  void restart() override;
  void seek(float time) override { base_.seek(time); }
  const Pose& advance(float seconds, const Bones& bones) override;
  float length() const override { return base_.length(); }

 private:
  BlendNode& base_;
  BlendNode& shot_;
  Fades fades_;
  BoneFilter filter_;
  bool fired_ = false;
  bool active_ = false;
  float time_ = 0.0f;
  float weight_ = 0.0f;  // as shown last
};

class BlendTree {
 public:
  template <class T, class... Args>
  T& add(Args&&... args) {
    auto node = std::make_unique<T>(std::forward<Args>(args)...);
    T& added = *node;
    nodes_.push_back(std::move(node));
    return added;
  }
  BlendSpace& add_space(const std::vector<BlendSpace::Point>& ascending) {
    return add<BlendSpace>(ascending);
  }
  void set_output(BlendNode& node) { output_ = &node; }

  // Writes the animated pose of the bones that some clip moves; the others keep theirs.
  void advance(double seconds, Skeleton& skeleton);

 private:
  std::vector<std::unique_ptr<BlendNode>> nodes_;
  BlendNode* output_ = nullptr;
};

// Writes the set parts of the pose to the skeleton's animated pose.
void apply(const Pose& pose, Skeleton& skeleton);

}  // namespace zrv
