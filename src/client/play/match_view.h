// The stage on which a match is seen: its arena, sky and fighters. Follows the match and never changes it.
#pragma once

#include <memory>
#include <unordered_map>

#include "client/people/character_presentation.h"
#include "client/weapons/gun_fx.h"
#include "client/weapons/weapon_skins.h"
#include "engine/scene/stage.h"

namespace zrv {

class MatchView : public Stage {
 public:
  // All of them outlive the view.
  MatchView(const ZrvMatch& world, const Whereabouts& whereabouts, Assets& assets);

  // Tells `profile`, which outlives the view, what the fighters cost.
  void measure_fighters(ZrvFrameProfile& profile) { kit_.profile = &profile; }
  // Whose player looks at the match, and whether out of his eyes: then his body is not drawn.
  void look_as(int actor_id, bool out_of_eyes);

  const std::shared_ptr<ClipLibrary>& clips() const { return clips_; }
  ZrvGunFx& gun_fx() { return gun_fx_; }
  const HeldWeapon::Workshop& workshop() const { return kit_.workshop; }

 protected:
  void on_frame(double seconds) override;

 private:
  const ZrvMatch& world_;
  const Whereabouts& whereabouts_;
  std::shared_ptr<ClipLibrary> clips_;
  ZrvWeaponSkins skins_;
  ZrvGunFx& gun_fx_;
  BodyKit kit_;
  Node3D& fighters_;
  int looks_out_of_ = 0;
  std::unordered_map<int, NodeRef<ZrvCharacterPresentation>> bodies_;  // by the fighter's id
};

}  // namespace zrv
