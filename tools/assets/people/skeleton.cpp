/*
 * Builds the one bone list that all people's models are skinned to, and copies it into a model as
 * nodes and a skin. Two tables of joint positions become bones on the first call to bones(); later
 * calls share that list, also when the tailor shapes hands around the finger joints. A bone's
 * index is its place in the list, so the order of the table rows decides the order of nodes and
 * skin joints too.
 */
#include "assets/people/skeleton.h"

#include <algorithm>
#include <cassert>

namespace zrv::assets {
namespace {

// The parent is looked up among the bones made so far, so a row must stand below its parent's row.
// An empty parent marks the root bone.
struct Row {
  const char* name;
  const char* parent;
  glm::vec3 at;
};

// clang-format off
constexpr Row TRUNK[] = {
    {"Hips",       "",           {0, 0.95f, 0}},
    {"Spine",      "Hips",       {0, 1.05f, 0}},
    {"Chest",      "Spine",      {0, 1.17f, 0}},
    {"UpperChest", "Chest",      {0, 1.30f, 0}},
    {"Neck",       "UpperChest", {0, 1.48f, 0}},
    {"Head",       "Neck",       {0, 1.59f, 0}},
};

// The left side; names get their side in front, the right side has -x. "*" marks a parent without side.
constexpr Row SIDE[] = {
    {"Shoulder",           "*UpperChest",        {0.035f, 1.43f, 0}},
    {"UpperArm",           "Shoulder",           {0.185f, 1.43f, 0}},
    {"LowerArm",           "UpperArm",           {0.465f, 1.43f, 0}},
    {"Hand",               "LowerArm",           {0.715f, 1.43f, 0}},
    {"ThumbMetacarpal",    "Hand",               {0.735f, 1.420f, 0.026f}},
    {"ThumbProximal",      "ThumbMetacarpal",    {0.765f, 1.412f, 0.050f}},
    {"ThumbDistal",        "ThumbProximal",      {0.795f, 1.410f, 0.062f}},
    {"IndexProximal",      "Hand",               {0.805f, 1.430f, 0.030f}},
    {"IndexIntermediate",  "IndexProximal",      {0.845f, 1.430f, 0.031f}},
    {"IndexDistal",        "IndexIntermediate",  {0.870f, 1.430f, 0.031f}},
    {"MiddleProximal",     "Hand",               {0.808f, 1.432f, 0.010f}},
    {"MiddleIntermediate", "MiddleProximal",     {0.852f, 1.432f, 0.010f}},
    {"MiddleDistal",       "MiddleIntermediate", {0.880f, 1.432f, 0.010f}},
    {"RingProximal",       "Hand",               {0.804f, 1.430f, -0.010f}},
    {"RingIntermediate",   "RingProximal",       {0.845f, 1.430f, -0.011f}},
    {"RingDistal",         "RingIntermediate",   {0.871f, 1.430f, -0.011f}},
    {"LittleProximal",     "Hand",               {0.796f, 1.426f, -0.029f}},
    {"LittleIntermediate", "LittleProximal",     {0.827f, 1.426f, -0.031f}},
    {"LittleDistal",       "LittleIntermediate", {0.847f, 1.426f, -0.031f}},
    {"UpperLeg",           "*Hips",              {0.09f, 0.92f, 0}},
    {"LowerLeg",           "UpperLeg",           {0.09f, 0.50f, 0}},
    // Ankle and toes are level, as the sole is: a pose that levels the one levels the other.
    {"Foot",               "LowerLeg",           {0.09f, 0.09f, -0.015f}},
    {"Toes",               "Foot",               {0.09f, 0.09f, 0.115f}},
};
// clang-format on

int index_in(const std::vector<Bone>& list, std::string_view name) {
  const auto found = std::find_if(list.begin(), list.end(), [&](const Bone& b) { return b.name == name; });
  // Names must match exactly, side included: the result is only an index if the name was found.
  assert(found != list.end());
  return static_cast<int>(found - list.begin());
}

// The axes of an arm's bones: +y to the fingertips, +z to the ground, which is the palm's side.
glm::quat arm_frame(float side) {
  // The cross product is -z of the model on the left and +z on the right. That keeps both sets of
  // axes right-handed, as a rotation needs.
  const glm::vec3 y(side, 0, 0), z(0, -1, 0);
  return glm::quat_cast(glm::mat3(glm::cross(y, z), y, z));
}

std::vector<Bone> made() {
  std::vector<Bone> list;
  for (const Row& row : TRUNK)
    list.push_back({row.name, *row.parent ? index_in(list, row.parent) : -1, row.at, {1, 0, 0, 0}});
  // After the six trunk bones, the left side fills 6 to 28 and the right side 29 to 51.
  for (const float side : {1.0f, -1.0f}) {
    const std::string prefix = side > 0 ? "Left" : "Right";
    for (const Row& row : SIDE) {
      const std::string parent = *row.parent == '*' ? row.parent + 1 : prefix + row.parent;
      // Height tells legs from arms: the highest leg joint is at 0.92, the lowest arm joint at
      // 1.41.
      const bool leg = row.at.y < 1;
      list.push_back({prefix + row.name,
                      index_in(list, parent),
                      {row.at.x * side, row.at.y, row.at.z},
                      leg ? glm::quat(1, 0, 0, 0) : arm_frame(side)});
    }
  }
  return list;
}

}  // namespace

const std::vector<Bone>& bones() {
  // Made on first use and safe to reach from the threads that build people side by side.
  static const std::vector<Bone> list = made();
  return list;
}

int bone(std::string_view name) {
  return index_in(bones(), name);
}

int add_skeleton(Model& model) {
  const int root = model.add(Node{.name = "GeneralSkeleton"});
  Skin skin{.name = "GeneralSkeleton"};
  for (const Bone& b : bones()) {
    const Bone* parent = b.parent < 0 ? nullptr : &bones()[static_cast<std::size_t>(b.parent)];
    const glm::quat back = parent ? glm::inverse(parent->frame) : glm::quat(1, 0, 0, 0);
    Node node{.name = b.name};
    node.parent = parent ? root + 1 + b.parent : root;
    // Offsets are stored in the parent's axes: from upper to lower arm is 0.28 along x in the
    // model, which becomes (0, 0.28, 0) on either side.
    node.at = back * (b.at - (parent ? parent->at : glm::vec3(0)));
    node.turn = glm::normalize(back * b.frame);
    // Joints are added in bone order, so a joint's number in the skin equals the bone's index.
    skin.joints.push_back(model.add(std::move(node)));
  }
  model.skins.push_back(std::move(skin));
  return root + 1;
}

}  // namespace zrv::assets
