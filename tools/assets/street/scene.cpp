#include "assets/street/scene.h"

#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

// Metres that one picture covers.
float repeat_of(Look look) {
  switch (look) {
    case Look::asphalt:
      return 12;
    case Look::brick:
      return 1.55f;
    case Look::concrete:
      return 2.5f;
    case Look::tar:
      return 4;
    default:
      return 1;
  }
}

// Each triangle gets the plane that it faces most.
void map_by_place(Mesh& mesh, float metres) {
  for (Vertex& v : mesh.vertices) {
    const glm::vec3 n = glm::abs(v.normal);
    const glm::vec2 at = n.y >= n.x && n.y >= n.z ? glm::vec2(v.at.x, v.at.z)
                         : n.x >= n.z             ? glm::vec2(v.normal.x > 0 ? -v.at.z : v.at.z, -v.at.y)
                                                  : glm::vec2(v.normal.z > 0 ? v.at.x : -v.at.x, -v.at.y);
    v.uv = at / metres;
  }
}

}  // namespace

Scene::Scene() {
  paint_surfaces(model_);
}

void Scene::add(const std::string& node, Look look, Mesh mesh, const glm::mat4& at, bool own_uv) {
  mesh = placed(shaded(mesh, 0.6f), at);
  const bool pictured = look >= Look::asphalt && look < Look::warm;
  if (!pictured) mesh = with_uv(std::move(mesh), {0, 0});
  if (pictured && !own_uv) map_by_place(mesh, repeat_of(look));
  append(parts_[node][look], mesh);
}

void Scene::lamp(std::string name, Light light, glm::vec3 at, glm::quat turn) {
  model_.add(Node{.name = std::move(name), .at = at, .turn = turn, .light = light});
}

void Scene::add_single(std::string name, std::vector<Mesh> surfaces, Look wear, glm::vec3 at) {
  Node node{.name = std::move(name), .at = at, .material = int(wear)};
  for (Mesh& mesh : surfaces) node.surfaces.push_back({shaded(mesh, 0.6f), int(wear)});
  model_.add(std::move(node));
}

Model Scene::finished() && {
  for (auto& [name, looks] : parts_) {
    Node node{.name = name};
    for (auto& [look, mesh] : looks) node.surfaces.push_back({std::move(mesh), int(look)});
    model_.add(std::move(node));
  }
  return std::move(model_);
}

glm::vec4 tint(std::uint32_t rgb, float shade) {
  return {to_linear(hex(rgb)) * shade, 1};
}

glm::mat4 moved_to(glm::vec3 at, float yaw) {
  return glm::rotate(glm::translate(glm::mat4(1), at), yaw, glm::vec3(0, 1, 0));
}

}  // namespace zrv::assets
