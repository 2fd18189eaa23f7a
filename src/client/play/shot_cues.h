// Shows every gunshot once: the player's own in the frame in which he fires, all others when they are
// confirmed. The HUD hears who hit whom.
#pragma once

#include <unordered_map>

#include "client/effects/combat_audio.h"
#include "client/effects/impact_fx.h"
#include "client/hud/match_hud.h"
#include "client/play/first_person/first_person_presentation.h"
#include "client/play/player_camera.h"
#include "client/played/local_feel.h"
#include "client/played/played_match.h"

namespace zrv {

class ShotCues : public Node3D {
 public:
  // All of it outlives the cues. They stand in the world's origin.
  ShotCues(const Services& services, PlayedMatch& played, ZrvLocalFeel& feel, const PlayerCamera& camera,
           ZrvFirstPersonPresentation& hands, ZrvMatchHud& hud);

  bool reduced_motion = false;  // no tracers and no impacts

  // The player fires now, in the direction of the camera.
  void present_predicted_shot();
  // What his next shot meets, as things are drawn now.
  Vec3f aimed_at(const ZrvActor& fighter) const;
  ZrvImpactFx& impacts() { return impacts_; }

 private:
  void present_confirmed_cue(const ShotEvent& shot, int tick);
  void confirm_hits(const ShotEvent& shot, int tick);
  void tell_of_enemy(const ShotEvent& shot);
  void show(const ZrvActor* shooter, const Vec3f& from, const Vec3f& impact, Cause weapon, bool hit);
  Vec3f muzzle(Hand hand, const Vec3& origin, const Vec3& impact) const;
  Vec3f seen_origin(const ShotEvent& shot) const;
  struct Aim {
    Vec3 impact{0.0};
    bool hit = false;            // a fighter
    BodyId wall = BodyId::none;  // or what stands behind him
  };
  Aim aim(const ZrvActor& shooter, const Vec3& eye, const Vec3& direction, double reach) const;
  Vec3f seen_impact(const ZrvActor& shooter, const Vec3& from, const Aim& aimed) const;

  PlayedMatch& played_;
  ZrvLocalFeel& feel_;
  const PlayerCamera& camera_;
  ZrvFirstPersonPresentation& hands_;
  ZrvMatchHud& hud_;
  const Services services_;
  ZrvCombatAudio& audio_;
  ZrvImpactFx& impacts_;
  std::unordered_map<int, int> fell_;  // in which tick, by victim
};

}  // namespace zrv
