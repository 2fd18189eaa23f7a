/*
 * Appends parts to a model's lists and answers questions about its node tree, where parts refer to
 * each other by index.
 */
#include "assets/lib/model.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

namespace zrv::assets {
namespace {

template <class T>
int added(std::vector<T>& list, T item) {
  list.push_back(std::move(item));
  return static_cast<int>(list.size()) - 1;
}

}  // namespace

int Model::add(Node node) {
  return added(nodes, std::move(node));
}
int Model::add(Material material) {
  return added(materials, std::move(material));
}
int Model::add(Image image) {
  return added(images, std::move(image));
}

// Where names repeat, the first node wins.
int Model::find(std::string_view node) const {
  const auto found = std::find_if(nodes.begin(), nodes.end(), [&](const Node& n) { return n.name == node; });
  return found == nodes.end() ? -1 : static_cast<int>(found - nodes.begin());
}

// Climbs from the node to its root, multiplying each parent on from the left, so scale acts first
// and place last; -1 gives the identity.
glm::mat4 global_of(const Model& model, int node) {
  glm::mat4 all(1);
  for (; node >= 0; node = model.nodes[static_cast<std::size_t>(node)].parent) {
    const Node& n = model.nodes[static_cast<std::size_t>(node)];
    all =
        glm::translate(glm::mat4(1), n.at) * glm::mat4_cast(n.turn) * glm::scale(glm::mat4(1), n.scale) * all;
  }
  return all;
}

// Counts the full meshes, whatever their `core` says.
std::size_t triangle_count(const Model& model) {
  std::size_t sum = 0;
  for (const Node& node : model.nodes)
    for (const Surface& surface : node.surfaces) sum += surface.mesh.triangle_count();
  return sum;
}

}  // namespace zrv::assets
