// What a body has in its hands: one gun or two, a phone, a grenade. Stands at its skeleton.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "client/people/body_kit.h"
#include "client/people/body_stance.h"
#include "sim/actor/actor.h"

namespace zrv {

class BodyGear {
 public:
  // The hold is a modifier of the skeleton.
  BodyGear(const BodyKit& kit, Skeleton& skeleton, const LongGunHold& hold);
  BodyGear(const BodyGear&) = delete;
  BodyGear& operator=(const BodyGear&) = delete;

  struct Shown {
    bool guns = false, phone = false, throwable = false;
  };
  void update(const ZrvActor& actor, bool dual, const Shown& shown);
  // Flash and shell of the hand that fired; nothing while the guns are hidden.
  void fire(const ZrvActor& actor, const Vec3f& velocity, const Node3D* camera);
  // Metres that the fire of the guns shines now.
  float shines() const;
  // Metres from the grip to the end of the gun in the right hand.
  float stock() const;
  float length() const;  // of that gun
  void move_magazine(const Vec3f& by) const { hands_[Hand::right].gun.move_magazine(by); }

 private:
  struct Grip {
    Socket* socket = nullptr;
    int hand = -1, lower_arm = -1;
    HeldWeapon gun;
  };
  void show_phone(bool shown);
  void show_throwable(Throwable kind, bool shown);
  void place_guns();

  const BodyKit& kit_;
  Skeleton& skeleton_;
  const LongGunHold& hold_;
  Table<Hand, Grip> hands_;
  Node3D* phone_ = nullptr;
  Node3D* throwable_ = nullptr;
  Connection posed_;
};

}  // namespace zrv
