#include "client/world/block_presentation.h"

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "client/world/facade_meshes.h"
#include "client/world/settle_scene.h"
#include "client/world/street_dressing.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"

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
  settle_scene(scene, assets);
  make_materials(assets);
  add_facades(scene);
  add_lettering(scene);
  add_cables(scene);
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
  for (Instances* node : facades.all<Instances>("Slot_paint")) node->set_scale({1.0045f, 1.0f, 1.0045f});
}

// The shops' names, on the signboards of every side.
void ZrvBlockPresentation::add_lettering(Node3D& scene) {
  constexpr std::array SHOPS{"SOUTH SIDE MARKET", "JUNCTION RECORDS", "BLOCK AUTO & TIRE", "CITY LAUNDRY"};
  for (std::size_t house = 0; house < SHOPS.size(); ++house)
    for (const Vec3f& outward : ZrvStreetDressing::OUTWARD) {
      auto& name = scene.add<Text3D>("AuthoredShopLettering", SHOPS[house]);
      const float distance = outward.x == 0.0f ? 4.992f : 5.992f;
      name.transform = Transform(ZrvStreetDressing::CENTERS[house] + Vec3f(0, 0.35f, 0) + outward * distance,
                                 glm::angleAxis(std::atan2(outward.x, outward.z), Vec3f(0, 1, 0)));
      name.font = {.face = Face::display, .size = 48.0f};
      name.pixel_size = 0.009f;
      name.color = Color::hex(0xe9d8a3);
      name.outline.width = 2.0f;
      name.facing = Material::Facing::fixed;
      name.one_sided = true;
    }
}

// Between the poles behind the walls. Lines, since anything round and that thin would be seen as dots.
void ZrvBlockPresentation::add_cables(Node3D& scene) {
  Surface cables;
  cables.lines = true;
  const auto hang = [&](const Vec3f& from, const Vec3f& to, float sag, int points) {
    std::vector<Vec3f> line;
    for (int i = 0; i < points; ++i) {
      const float part = static_cast<float>(i) / static_cast<float>(points - 1);
      line.push_back(glm::mix(from, to, part) -
                     Vec3f(0, sag * std::sin(std::numbers::pi_v<float> * part), 0));
    }
    cables.add_line(line);
  };
  for (const float x : {-52.55f, -51.45f, 51.45f, 52.55f}) hang({x, 11.5f, -38}, {x, 11.5f, 38}, 0.65f, 25);
  for (const float z : {-38.0f, 38.0f}) hang({-52, 11.5f, z}, {52, 11.5f, z}, 1.1f, 33);
  const MaterialPtr dark = plain_material(Color::hex(0x10171f));
  dark->lit = false;
  scene.add<MeshNode>("UtilityCables", std::make_shared<Mesh>(std::move(cables)), dark).cast_shadow = false;
}

}  // namespace zrv
