// What the player sees of his own fighter: arms in his own clothes, and what they hold. Hangs on the camera
// and never changes the match.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "client/play/first_person/gun_hold.h"
#include "client/play/first_person/hand_motion.h"
#include "client/play/first_person/hand_sounds.h"
#include "client/play/match_view.h"
#include "client/played/played_match.h"
#include "client/played/smooth_tick.h"
#include "client/weapons/gun_fx.h"
#include "client/weapons/phone_screen.h"
#include "engine/anim/blend_tree.h"

namespace zrv {

class ZrvFirstPersonPresentation : public Node3D {
 public:
  // All of it outlives the node.
  ZrvFirstPersonPresentation(const Services& services, const PlayedMatch& played, MatchView& view);

  // --- Set in every frame.
  bool aiming = false;
  bool throw_hold = false;  // he holds what he is about to throw
  bool switches = false;    // he wants another weapon; the match may tell later
  bool loads = false;       // he has begun to; the match may tell later
  bool suppressed = false;  // the camera shows his body
  bool reduced_motion = false;

  // His weapon fires, in that hand. Not told for another weapon than the one he holds.
  void confirmed_shot(Slot role, Hand hand = Hand::right);
  // The same for a rocket. Its launcher is gone from the match by then, though not yet from his hands.
  void rocket_left(Hand hand);
  // Null while that hand has no gun.
  const MuzzleFlash* muzzle_for_hand(Hand hand) const;

 protected:
  void on_frame(double seconds) override;

 private:
  struct Moves {
    BlendTree tree;
    Transition* state = nullptr;
  };

  void configure(const ZrvActor& fighter);
  void dress();
  void animate();
  void take_gun(Hand hand, const std::optional<Gear>& gear, int kills);
  void take_guns(const ZrvActor& fighter);
  bool keeps_gun(const ZrvActor& fighter);
  HandState state_of(const ZrvActor& fighter, double speed, int tick, double seconds);
  void use_free_hand(const ZrvActor& fighter, HandState state, double tick, double seconds);
  void show_guns(bool shown);
  void flash(Hand hand);
  void eject(const ZrvActor& fighter, Hand hand, float sideways);
  void place_guns();

  const Services services_;
  const PlayedMatch& played_;
  MatchView& view_;
  HandSounds& sounds_;

  int fighter_ = 0;  // whose hands these are
  int look_revision_ = -1;
  Node3D* body_ = nullptr;
  Skeleton* skeleton_ = nullptr;
  int head_ = -1;
  Table<Hand, int> hands_{{-1, -1}};  // bones
  std::unique_ptr<Moves> moves_;
  std::shared_ptr<GunHold> hold_;
  HandMotion motion_;
  SmoothTick smooth_tick_;
  ThrowingHand throwing_;
  Node3D* thrown_ = nullptr;  // in his hand
  ZrvPhoneScreen* phone_ = nullptr;
  Table<Hand, HeldWeapon> guns_;
  WeaponState weapon_;  // that they show
  bool free_ = true;    // to hold one: alive, and not at a mounted gun
  Connection posed_;
};

}  // namespace zrv
