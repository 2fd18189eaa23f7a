// The machine guns that stand on the street: they turn with who fires them, and glow when they get hot.
#pragma once

#include <vector>

#include "client/input/input_router.h"
#include "client/played/played_match.h"
#include "client/services.h"
#include "client/weapons/gun_fx.h"
#include "sim/heavy/combat.h"

namespace zrv {

class MountedGuns : public Node3D {
 public:
  // All of it outlives the node, which stands in the world's origin. The player's gun follows his view at
  // once.
  MountedGuns(const Services& services, const PlayedMatch& played, const ZrvInputRouter& router,
              const ZrvGunFx& gun_fx);

  // A shot of the gun that the fighter holds.
  void fire(const ZrvActor& gunner);

 protected:
  void on_frame(double seconds) override;

 private:
  struct Gun {
    Node3D *root, *yaw, *gun, *label;
    MuzzleFlash* flash;
    MaterialPtr steel;  // its own, which glows
    int heat = -1;      // as last shown, in steps
  };
  void keep_count();
  Gun set_up();
  void aim(const Gun& gun, const ZrvCombatSim::Turret& turret, const ZrvActor* gunner) const;

  const Services services_;
  const PlayedMatch& played_;
  const ZrvInputRouter& router_;
  const ZrvGunFx& gun_fx_;
  std::vector<Gun> guns_;  // in the order of the match's turrets
};

}  // namespace zrv
