/*
 * Works out where nodes stand and moves meshes there. Local transforms start from the model's own,
 * a clip overwrites those it has tracks for, and chained() multiplies them down the tree. posed()
 * then takes the resulting Pose, which must come from the same model because it is indexed by node
 * number.
 */
#include "assets/lib/pose.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

namespace zrv::assets {
namespace {

Pose chained(const Model& model, const std::vector<Node>& local) {
  Pose pose;
  for (std::size_t i = 0; i < local.size(); ++i) {
    const Node& n = local[i];
    const glm::mat4 own =
        glm::translate(glm::mat4(1), n.at) * glm::mat4_cast(n.turn) * glm::scale(glm::mat4(1), n.scale);
    const int parent = model.nodes[i].parent;
    // Parents come earlier in the list, so their matrix is already there.
    pose.nodes.push_back(parent < 0 ? own : pose.nodes[static_cast<std::size_t>(parent)] * own);
  }
  return pose;
}

// Nodes without their surfaces: only the places matter here.
std::vector<Node> places(const Model& model) {
  std::vector<Node> out;
  for (const Node& n : model.nodes) {
    Node& place = out.emplace_back();
    place.at = n.at, place.turn = n.turn, place.scale = n.scale;
  }
  return out;
}

}  // namespace

Pose rest_pose(const Model& model) {
  return chained(model, places(model));
}

Pose clip_pose(const Model& model, const Model& clips, std::string_view name, float seconds) {
  std::vector<Node> local = places(model);
  const auto clip = std::ranges::find(clips.clips, name, &Clip::name);
  if (clip == clips.clips.end()) return chained(model, local);
  for (const Track& track : clip->tracks) {
    const int node = model.find(clips.nodes[static_cast<std::size_t>(track.node)].name);
    const std::size_t keys = std::max(track.turns.size(), track.places.size());
    if (node < 0 || keys == 0) continue;
    // The last key closes the loop: 31 keys at rate 30 give last = 30, so 1.5 seconds is key 45,
    // wrapped to 15. A single key skips fmod, which gives NaN for a divisor of 0. `seconds` must
    // not be negative.
    const float last = static_cast<float>(keys - 1),
                at = last > 0 ? std::fmod(seconds * clip->rate, last) : 0;
    const auto a = static_cast<std::size_t>(at), b = std::min(a + 1, keys - 1);
    const float t = at - static_cast<float>(a);
    Node& n = local[static_cast<std::size_t>(node)];
    if (!track.turns.empty()) n.turn = glm::slerp(track.turns[a], track.turns[b], t);
    if (!track.places.empty()) n.at = glm::mix(track.places[a], track.places[b], t);
  }
  return chained(model, local);
}

Mesh posed(const Model& model, const Pose& pose, std::size_t node, const Surface& surface) {
  const int skin = model.nodes[node].skin;
  if (skin < 0) return placed(surface.mesh, pose.nodes[node]);
  std::vector<glm::mat4> bones;
  // Undoes the joint's rest place, then applies the posed one, so a joint that has not moved
  // leaves its vertices where they are.
  for (const int joint : model.skins[static_cast<std::size_t>(skin)].joints)
    bones.push_back(pose.nodes[static_cast<std::size_t>(joint)] * glm::inverse(global_of(model, joint)));
  Mesh out = surface.mesh;
  for (Vertex& v : out.vertices) {
    glm::mat4 sum(0);
    // Weights must add up to 1; with less, the vertex is drawn towards the origin.
    for (std::size_t k = 0; k < 4; ++k) sum += bones[v.joints[k]] * v.weights[static_cast<int>(k)];
    v.at = glm::vec3(sum * glm::vec4(v.at, 1));
    const glm::vec3 n = glm::mat3(sum) * v.normal;
    v.normal = glm::length(n) > 0 ? glm::normalize(n) : n;
  }
  return out;
}

}  // namespace zrv::assets
