#include "assets/clips/clips.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "assets/groups.h"
#include "assets/lib/shapes.h"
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
  Clip clip{.name = movement.name, .loop = movement.loop};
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

namespace {

// A model of the skeleton itself: a slim wedge for each bone, from its joint to the next.
Model rig_model() {
  Model model;
  add_skeleton(model);
  Mesh mesh;
  for (std::size_t i = 0; i < bones().size(); ++i) {
    const int parent = bones()[i].parent;
    if (parent < 0) continue;
    const glm::vec3 from = bones()[static_cast<std::size_t>(parent)].at, to = bones()[i].at;
    const float size = std::min(0.02f, glm::distance(from, to) * 0.15f);
    Mesh wedge = shaded(pipe(std::array{from, glm::mix(from, to, 0.2f), to}, size, 4), 0.5f);
    for (Vertex& v : wedge.vertices) {
      if (glm::distance(v.at, to) < size * 1.5f) v.at = glm::mix(v.at, to, 0.9f);
      v.joints = {static_cast<std::uint8_t>(parent)}, v.weights = {1, 0, 0, 0};
    }
    append(mesh, wedge);
  }
  Node node{.name = "Bones"};
  node.surfaces.push_back(
      {.mesh = shaded(mesh, 0.5f),
       .material = model.add(Material{.name = "bones", .colour = {0.6f, 0.6f, 0.62f, 1}})});
  node.skin = 0;
  model.add(std::move(node));
  return model;
}

}  // namespace

void make_clips(Output& out) {
  out.write("Art/Animations/UAL2.glb", rig_model());
  for (const Movement& m : movements()) out.write("Art/Animations/Clips/" + m.name + ".glb", clip_model(m));
}

}  // namespace zrv::assets
