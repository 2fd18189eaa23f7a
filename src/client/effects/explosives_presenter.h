// What flies, burns and explodes in a match: grenades, bottles, rockets, fires, and the shock that the player
// feels of them.
#pragma once

#include <string>
#include <unordered_map>

#include "client/effects/explosion_fx.h"
#include "client/played/played_match.h"
#include "client/played/smooth_tick.h"
#include "client/services.h"
#include "engine/scene/camera.h"

namespace zrv {

struct PickupEvent;
struct RocketEvent;
struct SoundPlace;

class ZrvExplosivesPresenter : public Node3D {
 public:
  // All of it outlives the presenter, which stands in the world's origin. Whoever places `camera` does so
  // first in each frame, without an offset.
  ZrvExplosivesPresenter(const Services& services, PlayedMatch& played, Camera& camera, MaterialPtr sparks);

  // 1 is a grenade's size.
  void explosion(const Vec3f& at, float size);
  // 0: calm.
  float camera_shake() const { return camera_shake_; }

 protected:
  void on_frame(double seconds) override;

 private:
  using Views = std::unordered_map<int, Node3D*>;  // by the id of what they show; children of this node

  void present(const ConfirmedEvent& event);
  void launch(const RocketEvent& rocket);
  Vec3 place_of(const PickupEvent& pickup) const;
  void sound(const std::string& id, const Vec3f& at, float volume_db, const SoundPlace& place);
  void show_grenades(float seconds);
  void show_fires();
  void shake(float seconds);

  const Services services_;
  PlayedMatch& played_;
  Camera& camera_;
  ExplosionFx fx_;
  Random random_{1};
  Views grenades_, fires_;
  std::unordered_map<int, SmoothPlace> flights_;  // of the grenades
  SmoothTick smooth_tick_;
  float camera_shake_ = 0.0f;
};

}  // namespace zrv
