// Heavy weapons as the player of a match sees, hears and feels them.
#pragma once

#include <string>

#include "client/effects/gun_bursts.h"
#include "client/effects/mounted_guns.h"
#include "client/hud/match_hud.h"
#include "client/narrator/narrator.h"
#include "engine/scene/camera.h"
#include "sim/wire/events.h"

namespace zrv {

class ZrvCombatView : public Node3D {
 public:
  // What it works with beside the match. All of it outlives the view, which stands in the world's origin.
  // Whoever places `camera` does so first in each frame, without an offset.
  struct Around {
    Camera& camera;
    ZrvInputRouter& router;
    ZrvMatchHud& hud;
    const ZrvGunFx& gun_fx;
    ZrvNarrator& narrator;
  };
  ZrvCombatView(const Services& services, PlayedMatch& played, const Around& around);

 protected:
  void on_frame(double seconds) override;

 private:
  void present(const ConfirmedEvent& event);
  void on_shot(const ShotEvent& shot);
  void on_heavy(const HeavyEvent& event);
  void on_own(const HeavyEvent& event);
  void on_explosion(const ExplosionEvent& explosion);
  Vec3 place_of(const HeavyEvent& event) const;
  void sound(const std::string& id, const Vec3& at, float volume_db);
  void watch_armor(const ZrvActor& fighter);
  void shake(float seconds);

  const Services services_;
  PlayedMatch& played_;
  const Around around_;
  MountedGuns& guns_;
  GunBursts& bursts_;
  Random random_{1};
  float mounted_shake_ = 0.0f, received_hit_shake_ = 0.0f;  // 0: calm, 1: at a shot
  int watched_life_ = -1, watched_armor_ = 0, watched_max_health_ = 0;
};

}  // namespace zrv
