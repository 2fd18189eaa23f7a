// How explosions and rockets look. Each is made whole and moves by itself.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "base/random.h"
#include "engine/resources/assets.h"
#include "engine/scene/material.h"
#include "engine/scene/node3d.h"

namespace zrv {

class ExplosionFx {
 public:
  static constexpr double LIFETIME = 12.0;  // seconds until an explosion's last trace goes

  // `sparks` is what other impacts throw, too.
  ExplosionFx(Assets& assets, MaterialPtr sparks);

  // `floor` is the height of the ground that it scorches, against the explosion's own.
  std::unique_ptr<Node3D> explosion(float size, std::optional<float> floor);

  // Flies along its -z, with a "Trail" of smoke that stays where it was left.
  std::unique_ptr<Node3D> rocket() const;
  // For a rocket that has arrived: only its last puffs are left, and it frees itself with them.
  static void burn_out(Node3D& rocket);

 private:
  void add_fire(Node3D& root, float size);
  void add_burst(Node3D& root, float size) const;

  Random random_{1};
  std::array<MaterialPtr, 4> fireballs_;
  MaterialPtr ring_, smoke_, scorch_, sparks_, debris_, hull_;
};

}  // namespace zrv
