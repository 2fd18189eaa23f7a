#include "client/weapons/powerup_visuals.h"

#include <array>
#include <span>
#include <vector>

#include "client/weapons/weapon_visuals.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/scene/text3d.h"

namespace zrv {
namespace {

// A cut through a shoe, square to its length.
struct Station {
  float z, half_width, height;
};
constexpr std::array<Station, 6> SHOE{{
    {-0.17f, 0.018f, 0.025f},
    {-0.145f, 0.055f, 0.04f},
    {-0.07f, 0.063f, 0.065f},
    {0.045f, 0.052f, 0.105f},
    {0.13f, 0.048f, 0.095f},
    {0.145f, 0.035f, 0.07f},
}};
// Flat below, round above.
constexpr std::array<Vec2f, 7> CUT{
    {{0, 1}, {0.75f, 0.95f}, {1, 0.5f}, {1, 0}, {-1, 0}, {-1, 0.5f}, {-0.75f, 0.95f}}};

MeshPtr loft(std::span<const Station> stations) {
  Surface surface;
  const auto corner = [&](std::size_t station, std::size_t i) {
    const Station& s = stations[station];
    const Vec2f& at = CUT[i % CUT.size()];
    return Vertex{.position = {at.x * s.half_width, at.y * s.height, s.z}};
  };
  const std::size_t last = stations.size() - 1;
  for (std::size_t s = 0; s < last; ++s)
    for (std::size_t i = 0; i < CUT.size(); ++i) {
      surface.add_triangle(corner(s, i), corner(s + 1, i), corner(s, i + 1));
      surface.add_triangle(corner(s, i + 1), corner(s + 1, i), corner(s + 1, i + 1));
    }
  for (std::size_t i = 1; i + 1 < CUT.size(); ++i) {
    surface.add_triangle(corner(0, 0), corner(0, i), corner(0, i + 1));
    surface.add_triangle(corner(last, 0), corner(last, i + 1), corner(last, i));
  }
  surface.make_normals();
  return std::make_shared<Mesh>(std::move(surface));
}

void rod(Node3D& root, const Vec3f& a, const Vec3f& b, float radius, const MaterialPtr& worn) {
  root.add<MeshNode>("", cylinder_mesh(radius, radius, 1.0f, 8), worn).transform = Transform::between(a, b);
}

std::unique_ptr<Node3D> sneaker() {
  static const MaterialPtr RUBBER = plain_material(Color::hex(0xe6e9df), 0.0f, 0.9f);
  static const MaterialPtr FABRIC = plain_material(Color::hex(0x34423e), 0.0f, 0.9f);
  static const MaterialPtr TRIM = plain_material(Color::hex(0xb8ef5d), 0.0f, 0.55f);
  static const MeshPtr UPPER = loft(SHOE);
  static const MeshPtr SOLE = [] {
    std::array<Station, SHOE.size()> sole = SHOE;
    for (Station& station : sole) station = {station.z, station.half_width + 0.005f, 0.025f};
    return loft(sole);
  }();
  auto shoe = std::make_unique<Node3D>("Sneaker");
  shoe->add<MeshNode>("Sole", SOLE, RUBBER);
  shoe->add<MeshNode>("Upper", UPPER, FABRIC).set_position({0, 0.018f, 0});
  shoe->add<MeshNode>("Tab", box_mesh({0.025f, 0.055f, 0.012f}), TRIM).set_position({0, 0.105f, 0.125f});
  for (int i = 0; i < 4; ++i) {
    const float z = -0.055f + 0.025f * static_cast<float>(i), y = 0.083f + 0.008f * static_cast<float>(i);
    for (const float side : {-0.028f, 0.028f})
      rod(*shoe, {side, y, z}, {-side, y + 0.006f, z + 0.021f}, 0.0025f, RUBBER);
  }
  for (const float side : {-1.0f, 1.0f})
    rod(*shoe, {0.056f * side, 0.038f, -0.085f}, {0.05f * side, 0.07f, 0.075f}, 0.007f, TRIM);
  return shoe;
}

}  // namespace

std::unique_ptr<Node3D> ZrvPowerupVisuals::build(Assets& assets, Powerup kind) {
  const bool shoes = kind == Powerup::shoes;
  auto root = std::make_unique<Node3D>(shoes ? "RunningShoes" : "DualWield");
  auto& prop = root->add<Node3D>("Prop");
  prop.set_position({0, 0.18f, 0});
  for (const float side : {-1.0f, 1.0f}) {
    Node3D& one =
        prop.adopt(shoes ? sneaker() : ZrvWeaponVisuals::instantiate(assets, Slot::sidearm, Model::p_auto));
    one.set_position(shoes ? Vec3f(0.085f * side, 0, 0) : Vec3f(0.13f * side, 0.12f, 0));
    one.set_rotation((shoes ? 0.12f : 0.25f) * side, 0.0f, shoes ? 0.0f : -0.18f * side);
  }
  auto& tag = root->add<Text3D>("Tag", shoes ? "RUNNING SHOES" : "DUAL WIELD");
  tag.set_position({0, 0.65f, 0});
  tag.font.size = 36.0f;
  tag.pixel_size = 0.003f;
  tag.color = shoes ? Color::hex(0xc7fa68) : Color::hex(0x6bdfff);
  tag.outline.width = 8.0f;
  return root;
}

}  // namespace zrv
