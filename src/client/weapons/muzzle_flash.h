// The fire in front of a barrel. Stands at the muzzle of a weapon's model, dark until the first shot.
#pragma once

#include <array>

#include "base/random.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/particles.h"

namespace zrv {

struct FlashRow {
  float star;          // metres across
  float side;          // metres ahead
  float seconds;       // that it is lit
  float energy;        // of its light
  float range = 7.0f;  // metres
  int puffs = 5;       // of smoke
  float smoke = 0.9f;  // seconds
};

// What all flashes are painted with.
struct FlashPaint {
  std::array<MaterialPtr, 3> stars;
  std::array<MaterialPtr, 2> sides;
  MaterialPtr glow, smoke;
};

class MuzzleFlash : public Node3D {
 public:
  MuzzleFlash(const FlashRow& row, const FlashPaint& paint, bool with_smoke);

  // At every shot; begins anew when it is still lit.
  void fire();
  // Metres that its light carries now.
  float shines() const { return fire_.shown() ? row_.range : 0.0f; }
  std::string_view type_name() const override { return "MuzzleFlash"; }

 protected:
  void on_frame(double seconds) override;

 private:
  void light_up(float part);

  const FlashRow row_;
  const FlashPaint paint_;
  Random random_{1};
  Node3D& fire_;  // all but the smoke
  MeshNode& star_;
  std::array<MeshNode*, 2> sides_{};
  MeshNode& glow_;
  Light& light_;
  Particles* smoke_ = nullptr;
  float left_ = 0.0f;   // seconds
  bool fresh_ = false;  // not seen yet
};

}  // namespace zrv
