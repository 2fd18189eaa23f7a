#include "client/weapons/magazines.h"

#include <cmath>
#include <numbers>

#include "base/table.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "sim/rules/weapons.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;

// clang-format off
// Where a magazine leaves the gun, from the hand that holds it, and how far it leans ahead a metre below.
struct Well { float down, ahead, lean; };
constexpr Table<Model, Well> WELLS{{
    {0.057f, -0.030f, -0.24f},
    {0.080f, -0.036f, -0.27f},
    {0.040f,  0.117f,  0.00f},
    {0.005f,  0.155f,  0.25f},
    {0.030f,  0.141f,  0.10f},
    {0.025f,  0.157f,  0.07f},
    {}, {}, {},  // shotguns and heavy weapons take none
    {}, {},
}};
// clang-format on

void part(Node3D& root, MeshPtr mesh, const MaterialPtr& worn, const Vec3f& at, float tilt) {
  root.add<MeshNode>("", std::move(mesh), worn).transform = {turn(0.0f, tilt), at};
}

}  // namespace

void add_magazine(Node3D& holder, Model model, Mag mag) {
  static const MaterialPtr STEEL =
      plain_material({0.15f, 0.16f, 0.18f}, 0.4f, 0.45f);  // seen in the dark, too
  static const MaterialPtr TAPE = plain_material({0.95f, 0.78f, 0.12f}, 0.0f, 0.8f);
  constexpr float INSIDE = 0.03f;  // so much of it the gun hides
  if (Node3D* own = holder.find<Node3D>("Magazine")) own->hide();
  auto& root = holder.add<Node3D>("Mag");
  const bool pistol = ZrvRules::row(model).slot == Slot::sidearm;
  const Well& well = WELLS[model];
  const float tilt = std::atan(well.lean), thick = pistol ? 0.02f : 0.024f, deep = pistol ? 0.034f : 0.056f;
  const Vec3f mouth(0.0f, -well.down, -well.ahead);
  const auto below = [&](float length) { return mouth + turn(0.0f, tilt) * Vec3f(0.0f, -length, 0.0f); };
  const auto box = [&](float length, const Vec3f& middle) {
    part(root, box_mesh({thick, length, deep}), STEEL, middle, tilt);
  };
  if (mag == Mag::mag_ext_pistol || mag == Mag::mag_ext_rifle) {
    const float length = pistol ? 0.16f : 0.3f;
    box(length, below(length / 2 - INSIDE));
  } else if (mag == Mag::mag_taped_pistol || mag == Mag::mag_taped_rifle) {
    // One is in the gun, the other hangs beside it.
    const float length = pistol ? 0.11f : 0.22f;
    const Vec3f beside(thick + 0.002f, 0.0f, 0.0f);
    box(length, below(length / 2 - INSIDE));
    box(length, below(length / 2 + 0.01f) + beside);
    part(root, box_mesh({2.0f * thick + 0.01f, 0.03f, deep + 0.008f}), TAPE,
         below(length / 2 - 0.01f) + beside * 0.5f, tilt);
  } else {
    const float radius = pistol ? 0.06f : 0.1f;
    part(root, cylinder_mesh(radius, radius, 0.055f), STEEL, mouth - Vec3f(0, radius + 0.01f, 0), QUARTER);
    part(root, box_mesh({thick, 0.06f, deep}), STEEL, mouth, tilt);
  }
}

}  // namespace zrv
