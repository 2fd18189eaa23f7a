#include "assets/clips/clips.h"

#include <cmath>

#include "assets/groups.h"
#include "assets/people/skeleton.h"

namespace zrv::assets {

const std::vector<Movement>& movements() {
  static const std::vector<Movement> all = [] {
    std::vector<Movement> list = gaits();
    for (Movement& m : gestures()) list.push_back(std::move(m));
    return list;
  }();
  return all;
}

Model clip_model(const Movement& movement) {
  Model model;
  const int first = add_skeleton(model);
  model.skins.clear();
  Clip clip{.name = movement.name};
  for (std::size_t i = 0; i < bones().size(); ++i)
    clip.tracks.push_back({.node = first + static_cast<int>(i)});
  // A last key beyond the end would make loops stutter, so the keys are spread evenly over the length.
  const int steps = static_cast<int>(std::lround(movement.seconds * 30));
  clip.rate = static_cast<float>(steps) / movement.seconds;
  for (int i = 0; i <= steps; ++i) {
    const Solved pose = solved(movement.at(static_cast<float>(i) / clip.rate));
    for (std::size_t b = 0; b < clip.tracks.size(); ++b) {
      std::vector<glm::quat>& turns = clip.tracks[b].turns;
      const glm::quat turn = pose.turns[b];
      turns.push_back(!turns.empty() && glm::dot(turns.back(), turn) < 0 ? -turn : turn);
    }
    clip.tracks[0].places.push_back(pose.hips);
  }
  model.clips.push_back(std::move(clip));
  return model;
}

void make_clips(Output& out) {
  for (const Movement& m : movements()) out.write("Art/Animations/Clips/" + m.name + ".glb", clip_model(m));
}

}  // namespace zrv::assets
