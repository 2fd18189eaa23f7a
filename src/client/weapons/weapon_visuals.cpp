#include "client/weapons/weapon_visuals.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "base/table.h"
#include "base/text.h"
#include "client/quality/surface_finish.h"
#include "client/weapons/heavy_models.h"
#include "client/weapons/magazines.h"
#include "engine/scene/mesh_node.h"

namespace zrv {
namespace {

struct Art {
  std::string_view file;
  float length;  // metres, barrel to stock
};

// clang-format off
constexpr Table<Model, Art> MODEL_ART{{
    {"Pistol_1",        0.2f},  {"Pistol_2",     0.27f}, {"SubmachineGun_1",    0.34f},
    {"AssaultRifle_2",  0.88f}, {"AssaultRifle_1", 0.84f}, {"AssaultRifle_4",   0.95f},
    {"Shotgun_SawedOff", 0.6f}, {"Shotgun_1",    1.0f},  {"Shotgun_ShortStock", 0.9f},
    {}, {},  // heavy weapons are built in code
}};
// For models without tags.
constexpr Table<Slot, float> MUZZLE{{0.17f, 0.6f, 0.4f, 0.62f}};
constexpr Table<Slot, Vec3f> PORT{{
    {0.012f, 0.035f, -0.05f}, {0.018f, 0.04f, -0.16f}, {0.0f, 0.03f, -0.04f}, {0.015f, 0.035f, -0.1f},
}};
// clang-format on

bool is_metal(const std::string& name) {
  return lower_case(name).find("metal") != std::string::npos;
}

// A picture for each material that has one, named after it. They lie on guns by place, as finer surfaces do.
TexturePtr grain_of(Assets& assets, const std::string& material) {
  return assets.texture("Art/Weapons/" + lower_case(material) + ".jpg");
}

// The file's own materials are shared by all copies; the tuned ones are too.
void tune(Node3D& model, Assets& assets) {
  constexpr float REPEATS = 8.0f, WOOD_REPEATS = 4.5f;
  for (MeshNode* node : model.all<MeshNode>())
    for (const Surface& surface : node->mesh->surfaces) {
      Material* m = surface.material.get();
      if (!m || m->triplanar == Material::Triplanar::object) continue;
      const bool metal = is_metal(m->name);
      m->roughness = metal ? 0.38f : 0.7f;
      m->metallic = metal ? 0.75f : 0.0f;
      m->texture = m->roughness_texture = grain_of(assets, m->name);
      m->triplanar = m->texture ? Material::Triplanar::object : Material::Triplanar::off;
      m->uv_scale = Vec2f(m->name == "Wood" ? WOOD_REPEATS : REPEATS);
    }
}

// The barrel lies along the file's +x; the file's origin is where the hand holds it.
void add_scaled(Node3D& holder, std::unique_ptr<Node3D> model, float length, Assets& assets) {
  tune(*model, assets);
  surface_finish().apply(*model);
  Node3D& turned = holder.add<Node3D>("Model");
  turned.set_rotation(std::numbers::pi_v<float> / 2.0f);
  turned.adopt(std::move(model));
  turned.set_scale(length / std::max(0.01f, bounds_below(turned, holder).size().z));
  const Box3 box = bounds_below(turned, holder);
  const Vec3f size = box.size();
  holder.tags.set("muzzle", Vec3f(0, box.low.y + 0.72f * size.y, box.low.z));
  holder.tags.set("port", Vec3f(0.012f, box.low.y + 0.7f * size.y, box.low.z + 0.62f * size.z));
  holder.tags.set("length", length);
}

void add_heavy(Node3D& holder, bool belt_mg) {
  holder.adopt(belt_mg ? ZrvWeaponVisuals::build_belt_mg() : ZrvWeaponVisuals::build_rpg());
  holder.tags.set("muzzle", belt_mg ? Vec3f(0, 0.03f, -0.86f) : Vec3f(0, 0.04f, -0.62f));
  holder.tags.set("port", belt_mg ? Vec3f(0.05f, 0.05f, -0.02f) : Vec3f(0, 0.04f, 0.45f));
  if (belt_mg) holder.tags.set("length", 1.2f);
}

}  // namespace

std::unique_ptr<Node3D> ZrvWeaponVisuals::instantiate(Assets& assets, Slot role, Model model, Mag mag) {
  auto holder = std::make_unique<Node3D>("Weapon_" + std::string(text(role)));
  if (role == Slot::special) {
    add_heavy(*holder, model == Model::belt_mg);
    return holder;
  }
  const Model shown = ZrvRules::model_for(role, model);
  const auto& [file, length] = MODEL_ART[shown];
  if (const ModelPtr art = assets.model("Art/Weapons/UGP/" + std::string(file) + ".fbx")) {
    add_scaled(*holder, art->instance(), length, assets);
    if (mag != Mag::none) add_magazine(*holder, shown, mag);
  } else if (const ModelPtr plain = assets.model("Art/Weapons/" + std::string(text(role)) + ".glb")) {
    holder->adopt(plain->instance());
  }
  return holder;
}

Vec3f ZrvWeaponVisuals::muzzle_offset(Slot role, const Node3D& holder) {
  return holder.tags.get<Vec3f>("muzzle").value_or(Vec3f(0.0f, 0.025f, -MUZZLE[role]));
}

Vec3f ZrvWeaponVisuals::ejection_port(Slot role, const Node3D& holder) {
  return holder.tags.get<Vec3f>("port").value_or(PORT[role]);
}

void ZrvWeaponVisuals::follow_forearm(Node3D& weapon, const Skeleton& skeleton, int hand, int lower,
                                      const Vec3f& up) {
  if (hand < 0 || lower < 0 || !weapon.tree() || !skeleton.tree()) return;
  const Transform body = skeleton.world_transform();
  const Vec3f wrist = body.point(skeleton.global_pose(hand).origin);
  const Vec3f elbow = body.point(skeleton.global_pose(lower).origin);
  const Vec3f forearm = wrist - elbow;
  if (glm::length(forearm) < 0.001f) return;
  const bool upright = std::abs(glm::dot(glm::normalize(forearm), up)) > 0.98f;
  Transform placed = Transform::looking(elbow, wrist, upright ? Vec3f(0, 0, -1) : up);
  placed.origin = wrist + placed.basis * Vec3f(0.0f, -0.025f, -0.075f);
  weapon.set_world_transform(placed);
}

}  // namespace zrv
