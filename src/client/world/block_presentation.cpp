#include "client/world/block_presentation.h"

#include <array>

#include "client/world/facade_meshes.h"
#include "client/world/street_dressing.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

MaterialPtr textured(Assets& assets, const std::string& set, const Color& color, float scale) {
  const std::string path = "Art/Block01/Textures/" + set;
  auto m = plain_material(color, 0.0f, 0.9f);
  m->texture = assets.texture(path + "_Diffuse.jpg");
  m->normal_texture = assets.texture(path + "_nor_gl.jpg");
  m->normal_strength = 0.35f;
  m->roughness_texture = assets.texture(path + "_Rough.jpg");
  m->triplanar = Material::Triplanar::world;
  m->uv_scale = Vec2f(scale);
  return m;
}

struct Plain {
  const char* name;
  std::uint32_t color;
  float roughness, metallic;
};
constexpr std::array<Plain, 5> PLAIN{{{"steel", 0x263039, 0.4f, 0.6f},
                                      {"trim", 0xc1b89c, 0.85f, 0.0f},
                                      {"glass", 0x203c4b, 0.2f, 0.3f},
                                      {"paint", 0xcdb66f, 0.8f, 0.0f},
                                      {"roof", 0x656b74, 0.86f, 0.08f}}};

}  // namespace

ZrvBlockPresentation::ZrvBlockPresentation(Node3D& scene, Assets& assets) {
  // What lies on the ground, hangs flat on a wall or stands beyond the walls throws no shadow that anybody
  // sees.
  for (const char* name :
       {"Ground", "Markings", "Skyline", "Batch_brands", "Neon_PAWN", "Street", "PlainHouses"})
    if (auto* flat = scene.find<MeshNode>(name)) flat->cast_shadow = false;
  make_materials(assets);
  add_facades(scene);
}

void ZrvBlockPresentation::make_materials(Assets& assets) {
  materials["brick"] = textured(assets, "red_brick_03", Color{}, 0.65f);
  materials["concrete"] = textured(assets, "concrete_wall_006", Color::hex(0x829099), 0.8f);
  for (const Plain& p : PLAIN)
    materials[p.name] = plain_material(Color::hex(p.color), p.metallic, p.roughness);
  const auto white_copy = [this](const char* name, const char* of) {
    auto copy = std::make_shared<Material>(*materials[of]);
    copy->color = {};
    materials[name] = copy;
    return copy;
  };
  white_copy("facade_brick", "brick");
  white_copy("facade_trim", "concrete");
  white_copy("facade_paint", "paint");
  const MaterialPtr dark = white_copy("facade_dark", "glass");
  dark->roughness = 0.4f;
  dark->metallic = 0.12f;
  dark->texture = authored_glazing();
  dark->emission = Color::hex(0xb58b55);
  dark->emission_energy = 0.1f;
}

void ZrvBlockPresentation::add_facades(Node3D& scene) {
  ZrvStreetDressing dressing;
  dressing.build(QualityTier::medium);
  Node3D& facades = scene.adopt(dressing.bake_scene()->instance());
  for (Instances* node : facades.all<Instances>("Slot_*"))
    node->material = materials["facade_" + node->name().substr(5)];
  // Sills and boards lie in the plane of the bricks and would flicker: 2 cm outwards.
  for (Instances* node : facades.all<Instances>("Slot_paint")) node->set_scale({1.003f, 1.0f, 1.003f});
}

}  // namespace zrv
