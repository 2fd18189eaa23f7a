// The one skeleton that all people share, standing in a T with the palms down: feet on y = 0, facing +z,
// left side at +x. Trunk and legs keep the model's axes; from the shoulders out, +y runs to the fingertips
// and +z out of the palm.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "assets/lib/model.h"

namespace zrv::assets {

struct Bone {
  std::string name;
  int parent = -1;
  glm::vec3 at{0};              // of the joint, in the model
  glm::quat frame{1, 0, 0, 0};  // bone axes in the model
};

const std::vector<Bone>& bones();  // 52, parents first
int bone(std::string_view name);   // the name must exist

// A node "GeneralSkeleton" with the bones below it, and the skin over them. Gives the node of bone 0;
// the others follow it in order.
int add_skeleton(Model& model);

}  // namespace zrv::assets
