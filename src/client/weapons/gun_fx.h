// What guns throw out: fire, smoke and empty shells.
#pragma once

#include <deque>
#include <memory>

#include "base/signal.h"
#include "client/weapons/muzzle_flash.h"
#include "engine/resources/assets.h"
#include "sim/map/arena.h"
#include "sim/rules/cause.h"

namespace zrv {

class ZrvGunFx : public Node3D {
 public:
  static constexpr std::size_t MAX_CASINGS = 28;

  // Shells fall onto the arena's floors. Stands in the world's origin.
  ZrvGunFx(Assets& assets, const ZrvArena& arena);

  // Makes a flash for the muzzle of a weapon's model, its -z along the barrel.
  std::unique_ptr<MuzzleFlash> flash(Cause gun, bool with_smoke = true) const;

  // Throws a shell out of the port, whose +x is the gun's right: `sideways` below 0 throws to the left.
  // `inherit` is the shooter's velocity. The oldest shell makes room.
  void eject(const Transform& port, Cause gun, const Vec3f& inherit = Vec3f(0.0f), float sideways = 1.0f);
  std::size_t casings() const { return casings_.size(); }

  // Where a shell hits the floor for the first time.
  Signal<Vec3f> clinked;

 protected:
  void on_frame(double seconds) override;

 private:
  struct Casing {
    Instances* kind;
    Transform at;
    Vec3f velocity, spin;  // metres and radians a second
    float floor;
    int bounces = 0;
    float age = 0.0f;
  };
  bool move(Casing& casing, float seconds);
  void bounce(Casing& casing);
  void show_casings();

  const ZrvArena& arena_;
  FlashPaint paint_;
  Random random_{1};
  std::vector<Instances*> kinds_;  // in the order of the table of casings
  std::deque<Casing> casings_;     // oldest first
};

}  // namespace zrv
