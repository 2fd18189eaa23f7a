#include "engine/scene/visual.h"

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

Bounds Instances::bounds() const {
  Bounds all;
  if (!mesh) return all;
  const auto shown_count = visible_count < 0 ? instances.size() : static_cast<std::size_t>(visible_count);
  for (std::size_t i = 0; i < std::min(shown_count, instances.size()); ++i)
    all.add(instances[i].transform.box(mesh->bounds()));
  return all;
}

Bounds bounds_below(const Node& node, const Node& ancestor) {
  Bounds all;
  if (const auto* visual = dynamic_cast<const Visual*>(&node))
    all.add(visual->transform_in(ancestor).box(visual->bounds()));
  for (const auto& child : node.children()) all.add(bounds_below(*child, ancestor));
  return all;
}

}  // namespace zrv
