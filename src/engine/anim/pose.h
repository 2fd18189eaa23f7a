// Poses on their way from clips to a skeleton.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/anim/clip.h"
#include "engine/anim/skeleton.h"

namespace zrv {

// One value for each bone; those that no clip moves are not set and never win a blend.
struct Pose {
  enum Part : std::uint8_t { POSITION = 1, ROTATION = 2, SCALE = 4 };

  std::vector<BonePose> bones;
  std::vector<std::uint8_t> set;  // Parts

  void clear(std::size_t size);
  bool empty() const;
  // Blends towards `over`, where the mask lets it (null: everywhere). A bone that only one of them sets is
  // taken whole.
  void blend(const Pose& over, float weight, const std::vector<bool>* mask = nullptr);
};

// A clip whose tracks know their places in a Pose.
class BoundClip {
 public:
  BoundClip() = default;
  explicit BoundClip(ClipPtr clip) : clip_(std::move(clip)) {}

  explicit operator bool() const { return clip_ != nullptr; }
  const Clip& clip() const { return *clip_; }

  // Finds the tracks' places by the bones' names, whatever node the tracks name.
  void bind(const Bones& bones);
  void bind(std::vector<int> places) { places_ = std::move(places); }
  void sample(float time, Pose& into) const;

 private:
  ClipPtr clip_;
  const Bones* bones_ = nullptr;
  std::vector<int> places_;  // one for each track; -1: not in this pose
};

}  // namespace zrv
