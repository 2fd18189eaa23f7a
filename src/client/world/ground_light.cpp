#include "client/world/ground_light.h"

#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"

namespace zrv {

void lay_ground_light(Node3D& scene) {
  auto* cover = scene.find<MeshNode>("GroundLight");
  if (!cover) return;
  const Material& light = *cover->active_material(0);
  const Box3 place = cover->bounds();
  const Vec3f size = place.size();
  for (const char* name : {"Ground", "Markings"}) {
    auto* lying = scene.find<MeshNode>(name);
    for (std::size_t i = 0; lying && i < lying->mesh->surfaces.size(); ++i) {
      auto lit = std::make_shared<Material>(*lying->active_material(i));
      lit->baked_light = light.emission_texture;
      lit->baked_energy = light.emission_energy;
      lit->baked_place = {place.low.x, place.low.z, 1.0f / size.x, 1.0f / size.z};
      lying->set_surface_material(i, std::move(lit));
    }
  }
  for (Light* lamp : scene.all<Light>())
    lamp->baked = lamp->kind != Light::Kind::sun && !lamp->name().starts_with("Neon");
  cover->free_now();
}

}  // namespace zrv
