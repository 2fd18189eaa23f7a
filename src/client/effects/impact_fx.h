// What is seen of gunshots: a glowing rod that races from the muzzle to where the shot ends, and there sparks
// and dust, or blood.
#pragma once

#include <array>
#include <vector>

#include "base/random.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/node3d.h"
#include "sim/map/arena.h"

namespace zrv {

class ZrvImpactFx : public Node3D {
 public:
  // What one shot may spend on particles.
  static constexpr int WORLD_SPARK_COUNT = 8, WORLD_DUST_COUNT = 5;
  static constexpr int PLAYER_SPRAY_COUNT = 6, PLAYER_MIST_COUNT = 4;
  static constexpr int WORLD_IMPACT_PARTICLE_BUDGET = WORLD_SPARK_COUNT + WORLD_DUST_COUNT;
  static constexpr int PLAYER_IMPACT_PARTICLE_BUDGET = PLAYER_SPRAY_COUNT + PLAYER_MIST_COUNT;
  static constexpr float PARTICLE_REACH = 45.0f;  // metres from the camera; farther impacts are only heard

  // Pellets stop at the arena's walls. Stands in the world's origin.
  ZrvImpactFx(const ZrvArena& arena, Assets& assets);

  void shot(const Vec3f& origin, const Vec3f& impact, bool hit_player);

  // How a shotgun spreads: `cone` is the radius of its pattern at one metre.
  struct Pattern {
    int pellets = 8;
    float cone = 0.09f;
    float reach = 16.0f;
  };
  void spray(const Vec3f& origin, const Vec3f& impact, bool hit_player, const Pattern& pattern);

  // Unlit and facing the camera; explosions throw the same sparks.
  const MaterialPtr& spark_material() const { return spark_; }
  // True also without a camera.
  static bool near_camera(const Node& node, const Vec3f& at, float limit);

 protected:
  void on_frame(double seconds) override;

 private:
  struct Layer;
  struct Rod;
  struct Flight {
    Vec3f from{0.0f}, to{0.0f};
    Mat3 axes{1.0f};  // along the way, sized
    float seconds = 0.0f;
    float passed = -1.0f;  // below 0: not seen yet
  };

  void fly(const Rod& rod, const Vec3f& origin, const Vec3f& direction, float distance);
  void show_rods();
  void burst(const Layer& layer, const Vec3f& at, const Vec3f& direction);
  void pellet(const Vec3f& origin, const Vec3f& direction, float reach, const Vec3f* fighter);

  const ZrvArena& arena_;
  Random random_{1};
  MaterialPtr spark_, dust_, blood_;
  Instances& rods_;
  std::vector<Flight> flights_;
};

}  // namespace zrv
