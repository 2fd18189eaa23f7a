#include "engine/scene/mesh_node.h"

#include <algorithm>

namespace zrv {

MaterialPtr MeshNode::active_material(std::size_t surface) const {
  if (material) return material;
  if (surface < surface_materials.size() && surface_materials[surface]) return surface_materials[surface];
  return mesh && surface < mesh->surfaces.size() ? mesh->surfaces[surface].material : nullptr;
}

void MeshNode::set_surface_material(std::size_t surface, MaterialPtr worn) {
  if (surface_materials.size() <= surface) surface_materials.resize(surface + 1);
  surface_materials[surface] = std::move(worn);
}

std::size_t Instances::shown_count() const {
  return visible_count < 0 ? instances.size()
                           : std::min(instances.size(), static_cast<std::size_t>(visible_count));
}

Box3 Instances::bounds() const {
  Box3 all;
  if (!mesh) return all;
  for (std::size_t i = 0; i < shown_count(); ++i) all.add(instances[i].transform.box(mesh->bounds()));
  return all;
}

Box3 bounds_below(const Node& node, const Node& ancestor) {
  Box3 all;
  if (const auto* seen = dynamic_cast<const Visual*>(&node))
    all.add(seen->transform_in(ancestor).box(seen->bounds()));
  for (const auto& child : node.children()) all.add(bounds_below(*child, ancestor));
  return all;
}

}  // namespace zrv
