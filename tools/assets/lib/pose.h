// Where the nodes of a model are at a moment of one of its clips, and the skinned triangles there.
#pragma once

#include <glm/mat4x4.hpp>
#include <vector>

#include "assets/lib/model.h"

namespace zrv::assets {

struct Pose {
  std::vector<glm::mat4> nodes;  // in the model, one for each node
};

Pose rest_pose(const Model& model);
// The pose at a moment of the clip, which loops. Nodes are matched by name, so a clip may come from another
// model.
Pose clip_pose(const Model& model, const Model& clips, std::string_view clip, float seconds);

// A surface's mesh where the pose puts it.
Mesh posed(const Model& model, const Pose& pose, std::size_t node, const Surface& surface);

}  // namespace zrv::assets
