// What one model file holds: nodes with surfaces, skins, clips and lights, by index into plain lists.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <optional>
#include <string>
#include <vector>

#include "assets/lib/image.h"
#include "assets/lib/mesh.h"

namespace zrv::assets {

struct Material {
  std::string name{};
  glm::vec4 colour{1};  // linear
  float metallic = 0, roughness = 0.9f;
  glm::vec3 glow{0};  // linear; above 1 is written with an emissive strength
  int albedo = -1, normal = -1, orm = -1, glow_map = -1;  // images of the model
  enum class Alpha { opaque, mask, blend } alpha = Alpha::opaque;
  bool double_sided = false;
  bool unlit = false;
};

struct Surface {
  Mesh mesh{};
  int material = 0;
  std::size_t core = 0;  // so many triangles, the first, are enough from afar; 0: all matter
};

struct Light {
  enum class Kind { point, spot, directional } kind = Kind::point;
  glm::vec3 colour{1};
  float intensity = 1;  // candela; lux for directional
  float range = 0;      // 0: without end
  float inner = 0, outer = 0.785f;
};

struct Node {
  std::string name{};
  int parent = -1;  // an earlier node
  glm::vec3 at{0};
  glm::quat turn{1, 0, 0, 0};
  glm::vec3 scale{1};
  std::vector<Surface> surfaces{};
  int skin = -1;
  int material = -1;  // worn by the whole node in place of its surfaces' own
  std::optional<Light> light{};
};

struct Skin {
  std::string name{};
  std::vector<int> joints{};  // nodes; their places in the model are the rest pose
};

struct Track {
  int node = 0;
  std::vector<glm::quat> turns{};  // one for each key, or none
  std::vector<glm::vec3> places{};
};

struct Clip {
  std::string name{};
  float rate = 30;  // keys a second, the first at 0
  std::vector<Track> tracks{};
  bool loop = false;
};

struct Model {
  std::vector<Node> nodes;
  std::vector<Material> materials;
  std::vector<Image> images;
  std::vector<Skin> skins;
  std::vector<Clip> clips;
  // A byte for each axis of a normal and two for a place in a picture that does not repeat: enough for flat
  // sides, and a quarter of the file less.
  bool small_vertices = false;

  int add(Node node);
  int add(Material material);
  int add(Image image);
  int find(std::string_view node) const;  // -1 when absent
};

glm::mat4 global_of(const Model& model, int node);
std::size_t triangle_count(const Model& model);

}  // namespace zrv::assets
