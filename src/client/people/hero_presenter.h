// The heroes that fighters have called in: their figures, and what their attacks look like.
#pragma once

#include <deque>
#include <map>
#include <string>

#include "client/people/hero_aim.h"
#include "client/people/hero_legs.h"
#include "client/people/hero_visuals.h"
#include "client/played/played_match.h"
#include "client/played/smooth_tick.h"
#include "client/services.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/text3d.h"
#include "engine/sound/player.h"

namespace zrv {

struct HeroSummonState;

class ZrvHeroPresenter : public Node3D {
 public:
  // All of it outlives the presenter, which stands in the world's origin. Sets up every hero, which takes a
  // while, so make it before the match begins.
  ZrvHeroPresenter(const Services& services, PlayedMatch& played);

  // What the ring and the attacks are made of.
  static MaterialPtr glow(const Color& color);

 protected:
  void on_frame(double seconds) override;

 private:
  struct View {
    Node3D* root = nullptr;  // null while there is nothing to show him by
    AnimationPlayer* player = nullptr;
    Skeleton* skeleton = nullptr;
    std::shared_ptr<HeroLegs> legs;
    std::shared_ptr<HeroAim> aim;
    const HeroPackage* package = nullptr;
    Text3D* tag = nullptr;
    MeshNode* ring = nullptr;
    SoundPlayer3D* audio = nullptr;
    bool announced = false;
  };
  void add_samples();
  void present(const ConfirmedEvent& event);
  View spawn(const HeroSummonState& state);
  void update(const HeroSummonState& state, View& view, double tick, double seconds);
  void sweep(const View& view);
  void write_tag(const HeroSummonState& state, View& view, double left) const;
  Vec3f muzzle_of(const HeroEvent& event) const;
  void show_attack(const HeroEvent& event, const HeroAbility& ability);

  const Services services_;
  PlayedMatch& played_;
  const ZrvHeroCatalog& catalog_;
  HeroVisuals visuals_;
  std::map<int, View> views_;              // by the summons' ids
  std::deque<NodeRef<MeshNode>> effects_;  // oldest first
  SmoothTick smooth_tick_;
};

}  // namespace zrv
