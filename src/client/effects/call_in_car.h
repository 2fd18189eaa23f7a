// The car that call-ins come in: a driver, two people with rifles who lean out of its windows, and a
// sponsor's logo on its doors. Drives along its -z.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "client/menu/brands.h"
#include "client/people/body_stance.h"
#include "client/services.h"
#include "client/weapons/gun_fx.h"
#include "engine/anim/clip.h"
#include "engine/scene/particles.h"
#include "engine/sound/player.h"
#include "sim/collide/shapes.h"
#include "sim/rules/constants.h"

namespace zrv {

class CallInCar : public Node3D {
 public:
  static constexpr float LENGTH = 4.8f;

  // What cars are made with. All of it outlives them.
  struct Garage {
    const Services& services;
    ZrvGunFx& gun_fx;
    std::shared_ptr<const ClipLibrary> clips;
  };
  // `wrap` may be null.
  CallInCar(const Garage& garage, Team team, const BrandLogo* wrap);

  // Moves the car to another place on the ground, its nose along `ahead`.
  void drive(const Vec3& to, const Vec3& ahead);
  // Rocks the body to the beat, in radians; the wheels stay on the ground.
  void bounce(float beat);
  // Brings the body back to rest, a little in each frame.
  void settle();
  // Each rifle turns towards the nearest of these places on its side, a little in each frame.
  void aim(const std::vector<Vec3f>& targets, float seconds);
  // A solid box around the car and the piece of road that it reaches next.
  Body room() const;
  // Smoke from the rear tyres.
  void skid();

  // A place to sound from; silent until it plays.
  SoundPlayer3D& add_sound(const char* name, SoundPtr sound, float volume_db, const SoundPlace& place);
  SoundPtr engine_sound() const;

  // Fires both rifles once. `told` hears of each where its barrel ends, -z along it.
  void fire(bool with_shells, const std::function<void(const Transform& muzzle)>& told);

  std::string_view type_name() const override { return "CallInCar"; }

 protected:
  void on_frame(double seconds) override;

 private:
  struct Gunner {
    Node3D* person = nullptr;
    Node3D* gun = nullptr;  // null where a model is missing
    MuzzleFlash* flash = nullptr;
    std::shared_ptr<LongGunHold> hold;
  };
  Node3D* add_person(std::string_view body, const Vec3f& at, float yaw, const char* clip);
  Gunner add_gunner(std::string_view body, const Vec3f& at);
  void add_lights();
  void add_wrap(const BrandLogo& logo);

  const Garage garage_;
  Node3D& body_;  // all but the wheels
  std::vector<Node3D*> axles_;
  std::array<Gunner, 2> gunners_;
  Particles& smoke_;
};

}  // namespace zrv
