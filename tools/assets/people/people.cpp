#include <glm/gtc/matrix_transform.hpp>
#include <string>

#include "assets/groups.h"
#include "assets/lib/shapes.h"
#include "assets/people/skeleton.h"

namespace zrv::assets {
namespace {

// Half widths of the block around each bone; bones that are not listed are fingers.
glm::vec3 half_size(std::string_view name) {
  if (name == "Head") return {0.08f, 0.115f, 0.1f};
  if (name == "Neck") return {0.05f, 0.06f, 0.05f};
  if (name.ends_with("Chest") || name == "Spine" || name == "Hips") return {0.16f, 0.075f, 0.1f};
  if (name.ends_with("Leg")) return {0.07f, 0.21f, 0.07f};
  if (name.ends_with("Foot") || name.ends_with("Toes")) return {0.045f, 0.045f, 0.07f};
  if (name.ends_with("Arm")) return {0.045f, 0.13f, 0.045f};
  if (name.ends_with("Hand")) return {0.04f, 0.045f, 0.015f};
  return {0.008f, 0.015f, 0.008f};
}

// The block hangs below leg joints and stands above all others.
Mesh block(const Bone& b, std::uint8_t index) {
  const glm::vec3 half = half_size(b.name);
  const bool down = b.name.ends_with("Leg");
  Mesh mesh = shaded(bevelled_box(half * 2.0f, 0.01f), 0.6f);
  glm::vec3 middle(0, down ? -half.y : half.y, 0);
  if (b.name.ends_with("Foot") || b.name.ends_with("Toes")) middle = {0, -0.045f, 0.03f};
  mesh = placed(std::move(mesh), glm::translate(glm::mat4(1), b.at) * glm::mat4_cast(b.frame) *
                                     glm::translate(glm::mat4(1), middle));
  for (Vertex& v : mesh.vertices) v.joints = {index}, v.weights = {1, 0, 0, 0};
  return mesh;
}

Model person(const std::string& name) {
  Model model;
  add_skeleton(model);
  Surface body{.mesh = {},
               .material = model.add(Material{.name = name + "_body", .colour = {0.1f, 0.15f, 0.3f, 1}})};
  Surface head{.mesh = {},
               .material = model.add(Material{.name = name + "_head", .colour = {0.73f, 0.45f, 0.3f, 1}})};
  for (std::size_t i = 0; i < bones().size(); ++i)
    append((bones()[i].name == "Head" ? head : body).mesh, block(bones()[i], static_cast<std::uint8_t>(i)));
  Node node{.name = name};
  node.surfaces = {std::move(body), std::move(head)};
  node.skin = 0;
  model.add(std::move(node));
  return model;
}

constexpr const char* BODIES[] = {
    "Male_Adult_04", "Male_Adult_06", "Male_Adult_09",   "Male_Adult_10",   "Male_Adult_12",
    "Male_Adult_17", "Male_Adult_18", "Female_Adult_01", "Female_Adult_04",
};

}  // namespace

void make_people(Output& out) {
  for (const std::string name : BODIES)
    out.write("Art/Characters/Rocketbox/" + name + "/" + name + ".glb", person(name));
}

}  // namespace zrv::assets
