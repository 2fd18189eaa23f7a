// The heavy weapons, built from boxes and cylinders. Barrels run along -z.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/scene/material.h"
#include "engine/scene/node3d.h"

namespace zrv::ZrvWeaponVisuals {

enum class HeavyPaint : std::uint8_t {
  gun,
  steel,
  olive,
  brass,
  wood,
  rpg_olive,
  rpg_wood,
  rpg_steel,
  warhead,
  gap,  // dark between parts
};
constexpr std::size_t rows_of(HeavyPaint) {
  return static_cast<std::size_t>(HeavyPaint::gap) + 1;
}
// Shared by all that wear it.
const MaterialPtr& heavy_material(HeavyPaint paint);

std::unique_ptr<Node3D> build_rpg();
std::unique_ptr<Node3D> build_belt_mg();

// A machine gun behind its shield, on a tripod that stands in the root's origin.
struct MountedMg {
  std::unique_ptr<Node3D> root;
  Node3D* yaw;     // turns with its shield
  Node3D* gun;     // tilts
  Node3D* muzzle;  // where the barrel ends
};
MountedMg build_mounted_mg();
// Where the gunner's left hand holds the gun, in its space; the right one holds the same on its side.
inline constexpr Vec3f LEFT_HANDLE{-0.09f, -0.02f, 0.42f};

}  // namespace zrv::ZrvWeaponVisuals
