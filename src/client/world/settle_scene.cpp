#include "client/world/settle_scene.h"

#include "client/world/ground_light.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/reflected.h"
#include "engine/scene/shapes.h"

namespace zrv {
namespace {

// Cones of light in the damp air, all in one draw call.
void add_haze(Node3D& scene, Assets& assets) {
  constexpr float HIGHEST = 9.0f, LOWEST = 3.0f;  // metres; other lamps light no street
  MaterialPtr air = glow_material({1.0f, 1.0f, 1.0f}, assets.texture("Art/FX/lamp_haze.png"));
  air->facing = Material::Facing::camera_upright;
  air->priority = -1;
  air->near_fade = {0.6f, 3.0f};
  auto& haze = scene.add<Instances>("LampHaze", quad_mesh(Vec2f(1.0f)), std::move(air));
  haze.cast_shadow = false;
  for (const Light* lamp : scene.all<Light>("Lamp*")) {
    const Vec3f at = lamp->transform.origin;
    if (at.y < LOWEST || at.y > HIGHEST) continue;
    const float high = 0.85f * at.y;
    haze.instances.push_back(
        {Transform(at + Vec3f(0.0f, 0.35f - high / 2, 0.0f), NO_ROTATION, {0.9f * high, high, 1.0f}),
         lamp->color.alpha(0.016f * lamp->energy)});
  }
}

// Signs and the windows of far houses; for all else the scene brings its own shapes.
void reflect_in_ground(Node3D& scene) {
  for (const char* name : {"Towers", "Batch_brands"})
    for (MeshNode* shown : scene.all<MeshNode>(name)) set_reflected(*shown, Reflected::lights);
  if (auto* shapes = scene.find<MeshNode>("Reflection")) {
    set_reflected(*shapes, Reflected::shape);
    shapes->cast_shadow = false;
  }
}

// Whoever fights in a fountain must see through its jets.
void clear_water(Node3D& scene) {
  for (MeshNode* node : scene.all<MeshNode>("Street"))
    for (const Surface& surface : node->mesh->surfaces)
      if (surface.material && surface.material->name == "spray") surface.material->near_fade = {0.5f, 5.0f};
}

}  // namespace

void settle_scene(Node3D& scene, Assets& assets) {
  // What lies on the ground, hangs flat on a wall or stands beyond the walls throws no shadow that anybody
  // sees.
  for (const char* name : {"Ground", "Markings", "Skyline", "Towers", "Batch_brands", "Neon_*", "Street"})
    for (MeshNode* flat : scene.all<MeshNode>(name)) flat->cast_shadow = false;
  clear_water(scene);
  lay_ground_light(scene);
  reflect_in_ground(scene);
  add_haze(scene, assets);
}

}  // namespace zrv
