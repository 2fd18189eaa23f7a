#include "client/people/body_gear.h"

#include <algorithm>

#include "client/people/gun_hands.h"
#include "client/weapons/throwable_visuals.h"
#include "client/weapons/weapon_visuals.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"

namespace zrv {

BodyGear::BodyGear(const BodyKit& kit, Skeleton& skeleton, const LongGunHold& hold)
    : kit_(kit), skeleton_(skeleton), hold_(hold) {
  for (const Hand which : HANDS) {
    const std::string side = which == Hand::right ? "Right" : "Left";
    hands_[which] = {.socket = &skeleton.add<Socket>(side + "Hand"),
                     .hand = skeleton.bone(side + "Hand"),
                     .lower_arm = skeleton.bone(side + "LowerArm")};
  }
  posed_ = skeleton.updated.connect([this] { place_guns(); });
}

void BodyGear::update(const ZrvActor& actor, bool dual, const Shown& shown) {
  const Table<Hand, std::optional<Gear>> gear{
      {gear_of(actor), dual ? std::optional(gear_of(actor)) : std::nullopt}};
  bool changed = false;
  for (const Hand which : HANDS)
    changed |= hands_[which].gun.take(gear[which], actor.kills, *hands_[which].socket, kit_.workshop);
  if (changed) place_guns();  // far bodies may not move for a while
  for (const Grip& hand : hands_)
    if (hand.gun.model) hand.gun.model->show(shown.guns);
  show_phone(shown.phone);
  show_throwable(actor.throwable, shown.throwable);
}

float BodyGear::stock() const {
  constexpr float USUAL = 0.3f;
  if (!hands_[Hand::right].gun.model) return USUAL;
  const auto length = hands_[Hand::right].gun.model->tags.get<float>("length");
  const auto muzzle = hands_[Hand::right].gun.model->tags.get<Vec3f>("muzzle");
  return length && muzzle ? *length + muzzle->z : USUAL;
}

float BodyGear::length() const {
  constexpr float USUAL = 0.85f;
  const Node3D* gun = hands_[Hand::right].gun.model;
  return gun ? gun->tags.get<float>("length").value_or(USUAL) : USUAL;
}

float BodyGear::shines() const {
  float range = 0.0f;
  for (const Grip& hand : hands_)
    if (hand.gun.flash) range = std::max(range, hand.gun.flash->shines());
  return range;
}

void BodyGear::fire(const ZrvActor& actor, const Vec3f& velocity, const Node3D* camera) {
  constexpr float SHELLS_SEEN = 22.0f;  // metres
  const Grip& hand = hands_[hands_[Hand::left].gun.model ? actor.shot_hand : Hand::right];
  if (!hand.gun.model || !hand.gun.model->shown()) return;
  hand.gun.flash->fire();
  const Slot slot = actor.weapon.id;
  if (!camera || (slot != Slot::sidearm && slot != Slot::rifle)) return;
  Transform port = hand.gun.model->world_transform();
  if (glm::distance(camera->world_position(), port.origin) > SHELLS_SEEN) return;
  port.origin = port.point(ZrvWeaponVisuals::ejection_port(slot, *hand.gun.model));
  kit_.workshop.gun_fx.eject(port, cause_of(slot), velocity);
}

void BodyGear::show_phone(bool shown) {
  if (shown && !phone_) {
    const MaterialPtr lit = plain_material({0.05f, 0.05f, 0.06f});
    lit->emission = {0.1f, 0.8f, 0.65f};
    lit->emission_energy = 0.6f;
    phone_ = &hands_[Hand::right].socket->add<MeshNode>("Phone", box_mesh({0.075f, 0.15f, 0.01f}), lit);
    phone_->set_position({0.03f, 0.08f, 0.04f});
  }
  if (phone_) phone_->show(shown);
}

void BodyGear::show_throwable(Throwable kind, bool shown) {
  if (shown && !throwable_) {
    throwable_ = &hands_[Hand::right].socket->adopt(ZrvThrowableVisuals::prop(kind));
    throwable_->set_position({0.0f, 0.08f, 0.03f});
  } else if (!shown && throwable_) {
    throwable_->free_now();
    throwable_ = nullptr;
  }
}

// Guns lie along the forearm, or where both hands hold them.
void BodyGear::place_guns() {
  for (const Grip& hand : hands_)
    if (hand.gun.model)
      ZrvWeaponVisuals::follow_forearm(*hand.gun.model, skeleton_, hand.hand, hand.lower_arm);
  if (hold_.part <= 0.0f || !hands_[Hand::right].gun.model || !skeleton_.tree()) return;
  const Transform held = skeleton_.world_transform() * hold_.gun();
  hands_[Hand::right].gun.model->set_world_transform(
      between(hands_[Hand::right].gun.model->world_transform(), held, hold_.part));
}

}  // namespace zrv
