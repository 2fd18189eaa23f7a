#include "assets/street/scene.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <iterator>
#include <set>

#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

// Metres that one picture covers.
float repeat_of(Look look) {
  switch (look) {
    case Look::plain:
      return 3.5f;
    case Look::asphalt:
      return 8;
    case Look::paving:
      return 3;
    case Look::brick:
      return 1.55f;
    case Look::concrete:
      return 2.5f;
    case Look::tar:
      return 4;
    case Look::terrazzo:
      return 4.8f;
    default:
      return 1;
  }
}

// Each triangle gets the plane that it faces most. Only wide stains are seen on what is painted and lies
// flat, and none overhead: no rain washes anything down a ceiling.
void map_by_place(Mesh& mesh, float metres, bool painted) {
  for (Vertex& v : mesh.vertices) {
    const glm::vec3 n = glm::abs(v.normal);
    const glm::vec2 at = n.y >= n.x && n.y >= n.z ? glm::vec2(v.at.x, v.at.z)
                         : n.x >= n.z             ? glm::vec2(v.normal.x > 0 ? -v.at.z : v.at.z, -v.at.y)
                                                  : glm::vec2(v.normal.z > 0 ? v.at.x : -v.at.x, -v.at.y);
    const bool flat = n.y >= n.x && n.y >= n.z;
    v.uv = at / (flat && painted ? 6 * metres : metres);
    if (flat && painted && v.normal.y < 0) v.uv = {0.5f, 0.5f};
  }
}

bool is_thin(const Mesh& mesh) {
  return !mesh.vertices.empty() && mesh.vertices[0].colour.a < 0.5f;
}

// What is thin is widened along its normals, which have to lead away from its middle.
Mesh with_edges(const Mesh& mesh) {
  return shaded(mesh, is_thin(mesh) ? 3.2f : 0.6f);
}

glm::vec3 usual_colour(const Image& picture) {
  constexpr int STEPS = 32;
  glm::vec3 sum{0};
  for (int y = 0; y < STEPS; y++)
    for (int x = 0; x < STEPS; x++)
      sum += to_linear(glm::vec3(picture.get(x * picture.width / STEPS, y * picture.height / STEPS)));
  return sum / float(STEPS * STEPS);
}

}  // namespace

Scene::Scene() : model_(painted_surfaces()) {}

void Scene::add(const std::string& node, Look look, Mesh mesh, const glm::mat4& at, bool own_uv) {
  add_shaded(node, look, with_edges(mesh), at, own_uv);
}

void Scene::add_shaded(const std::string& node, Look look, const Mesh& mesh, const glm::mat4& at,
                       bool own_uv) {
  Mesh added = placed(mesh, at);
  if (own_uv) {
    if (look == Look::rooms) reflection_.add_window(added);
    return append(parts_[node][look], added);
  }
  if (look >= Look::count) {
    const glm::vec2 light = swatch(int(look) - int(Look::count));
    reflection_.add_light(mesh, light, at);
    // What shines throws no shadow, wherever it stands.
    return append(parts_[node == "Things" ? "Street" : node][Look::rooms], with_uv(std::move(added), light));
  }
  if (is_thin(mesh)) return append(parts_[node][look], with_uv(std::move(added), {0.5f, 0.5f}));
  for (Vertex& v : added.vertices) v.colour.a = 1;  // shades of a colour scale it, too
  if (look >= Look::asphalt || look == Look::plain)
    map_by_place(added, repeat_of(look), look == Look::plain);
  else
    added = with_uv(std::move(added), {0, 0});
  append(parts_[node][look], added);
}

void Scene::lamp(std::string name, Light light, glm::vec3 at, glm::quat turn) {
  model_.add(Node{.name = std::move(name), .at = at, .turn = turn, .light = light});
}

void Scene::spill(Light light, glm::vec3 at) {
  spilt_.push_back({.at = at, .light = light});
}

std::vector<Node> Scene::baked_lamps() const {
  std::vector<Node> lamps = spilt_;
  std::ranges::copy_if(model_.nodes, std::back_inserter(lamps), [](const Node& node) {
    return node.light && node.light->kind != Light::Kind::directional && !node.name.starts_with("Neon");
  });
  return lamps;
}

void Scene::add_ground_picture(std::string name, Image image, float energy, glm::vec2 corner,
                               glm::vec2 size) {
  const int picture = model_.add(std::move(image));
  const int material = model_.add(Material{.name = name, .glow = glm::vec3(energy), .glow_map = picture});
  Mesh cover = placed(box({size.x, 0, size.y}), moved_to({corner.x + size.x / 2, 0, corner.y + size.y / 2}));
  Node node{.name = std::move(name)};
  node.surfaces.push_back({std::move(cover), material});
  model_.add(std::move(node));
}

void Scene::add_single(std::string name, std::vector<Mesh> surfaces, Look wear, glm::vec3 at) {
  Node node{.name = std::move(name), .at = at, .material = int(wear)};
  for (Mesh& mesh : surfaces) {
    if (wear == Look::neon)
      reflection_.add_light(mesh, swatch(int(Look::pink) - int(Look::count)), moved_to(at));
    node.surfaces.push_back({with_edges(mesh), int(wear)});
  }
  model_.add(std::move(node));
}

// Less light comes to the foot of what stands on the ground.
void Scene::darken_feet() {
  constexpr float HIGH = 1.7f, DARKEST = 0.55f;
  for (auto& [look, mesh] : parts_["Things"])
    for (Vertex& v : mesh.vertices)
      v.colour *= glm::vec4(glm::vec3(glm::mix(DARKEST, 1.0f, std::clamp(v.at.y / HIGH, 0.0f, 1.0f))), 1);
}

// Each map wears only some of the surfaces.
void Scene::leave_unused_pictures() {
  std::vector<Image> images;
  std::vector<int> places(model_.images.size(), -1);
  const auto keep = [&](int& picture) {
    if (picture < 0) return;
    int& place = places[std::size_t(picture)];
    if (place < 0) {
      place = int(images.size());
      images.push_back(std::move(model_.images[std::size_t(picture)]));
    }
    picture = place;
  };
  std::set<int> worn;
  for (const Node& node : model_.nodes)
    for (const Surface& surface : node.surfaces) worn.insert(surface.material);
  for (std::size_t i = 0; i < model_.materials.size(); i++) {
    Material& m = model_.materials[i];
    if (!worn.contains(int(i))) m.albedo = m.normal = m.orm = m.glow_map = -1;
    for (int* picture : {&m.albedo, &m.normal, &m.orm, &m.glow_map}) keep(*picture);
  }
  model_.images = std::move(images);
}

void Scene::add_reflection() {
  std::vector<Reflection::Painted> seen;
  for (const auto& [look, mesh] : parts_["Things"]) {
    const Material& material = model_.materials[std::size_t(look)];
    const glm::vec3 picture =
        material.albedo < 0 ? glm::vec3(1) : usual_colour(model_.images[std::size_t(material.albedo)]);
    seen.push_back({&mesh, picture * glm::vec3(material.colour)});
  }
  Material all = model_.materials[std::size_t(Look::rooms)];
  all.name = "reflection", all.colour = {1, 1, 1, 1};
  Node node{.name = "Reflection"};
  node.surfaces.push_back({reflection_.finished(seen, swatch(DARK)), model_.add(std::move(all))});
  model_.add(std::move(node));
}

Model Scene::finished() && {
  darken_feet();
  add_reflection();
  for (auto& [name, looks] : parts_) {
    Node node{.name = name};
    for (auto& [look, mesh] : looks) node.surfaces.push_back({std::move(mesh), int(look)});
    model_.add(std::move(node));
  }
  leave_unused_pictures();
  model_.small_vertices = true;
  return std::move(model_);
}

glm::vec4 tint(std::uint32_t rgb, float shade) {
  return {to_linear(hex(rgb)) * shade, 1};
}

glm::vec4 thin(std::uint32_t rgb) {
  return {to_linear(hex(rgb)), 0};
}

glm::mat4 moved_to(glm::vec3 at, float yaw) {
  return glm::rotate(glm::translate(glm::mat4(1), at), yaw, glm::vec3(0, 1, 0));
}

}  // namespace zrv::assets
