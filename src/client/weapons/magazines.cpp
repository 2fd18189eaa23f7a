#include "client/weapons/magazines.h"

#include <numbers>

#include "base/table.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/scene/visual.h"
#include "sim/rules/weapons.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;

// clang-format off
// Where drums feed from; on rifles they sit where the gun's own magazine does.
constexpr Table<Model, Vec3f> DRUM_FEEDS{{
    {0, -0.044f, 0.008f},
    {0, -0.061f, 0.012f},
    {0, -0.091f, -0.116f},
    {}, {}, {},
    {}, {}, {},  // shotguns and heavy weapons take none
    {}, {},
}};
// clang-format on

void part(Node3D& root, MeshPtr mesh, const MaterialPtr& worn, const Vec3f& at, float tilt) {
  root.add<MeshNode>("", std::move(mesh), worn).transform = {turn(0.0f, tilt), at};
}

// The place where a bought magazine enters the gun: that of the gun's own one, which is taken out. Pistols
// have it in the grip, where only the lower end of another one is seen.
Vec3f take_out(Node3D& own, const Node3D& holder) {
  constexpr float IN_GRIP = 0.02f, HALF_GRIP = 0.027f;
  const Box3 seat = bounds_below(own, holder);
  own.hide();
  if (seat.high.z > 0.0f) return {0.0f, seat.low.y + IN_GRIP, seat.high.z - HALF_GRIP};
  return {0.0f, seat.high.y, seat.centre().z};
}

}  // namespace

void add_magazine(Node3D& holder, Model model, Mag mag, const Box3& box) {
  static const MaterialPtr BLACK = plain_material({0.07f, 0.07f, 0.08f}, 0.5f, 0.5f);
  static const MaterialPtr TAPE = plain_material({0.95f, 0.78f, 0.12f}, 0.0f, 0.8f);
  const bool pistol = ZrvRules::row(model).slot == Slot::sidearm;
  const Vec3f size = box.size();
  Vec3f well(0, box.low.y + (pistol ? 0.15f * size.y : 0.0f), box.low.z + (pistol ? 0.78f : 0.42f) * size.z);
  const bool feeds_through = mag == Mag::mag_drum_pistol;  // the gun's own magazine
  if (Node3D* own = holder.find<Node3D>("Magazine"); own && !feeds_through) well = take_out(*own, holder);
  auto& root = holder.add<Node3D>("Mag");
  // So far below the well, on a line that is tilted there.
  const auto hang = [&](const Vec3f& shape, const MaterialPtr& worn, float aside, float below, float tilt) {
    part(root, box_mesh(shape), worn, well + turn(0.0f, tilt) * Vec3f(aside, -below, 0.0f), tilt);
  };
  if (mag == Mag::mag_ext_pistol || mag == Mag::mag_ext_rifle) {
    const float length = pistol ? 0.16f : 0.3f;
    hang({0.024f, length, pistol ? 0.045f : 0.06f}, BLACK, 0.0f, length / 2, pistol ? -0.12f : 0.25f);
  } else if (mag == Mag::mag_taped_pistol || mag == Mag::mag_taped_rifle) {
    const float length = pistol ? 0.11f : 0.22f;
    for (const float side : {-0.016f, 0.016f})
      hang({0.022f, length, pistol ? 0.05f : 0.06f}, BLACK, side, length / 2, 0.22f);
    hang({0.07f, 0.03f, 0.07f}, TAPE, 0.0f, 0.45f * length, 0.22f);
  } else {
    const float radius = pistol ? 0.06f : 0.1f;
    if (pistol) well = DRUM_FEEDS[model];
    part(root, cylinder_mesh(radius, radius, 0.055f), BLACK, well - Vec3f(0, radius + 0.02f, 0), QUARTER);
    part(root, box_mesh({0.03f, 0.05f, 0.04f}), BLACK, well - Vec3f(0, 0.02f, 0), 0.0f);
  }
}

}  // namespace zrv
