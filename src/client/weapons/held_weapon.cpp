#include "client/weapons/held_weapon.h"

#include "client/weapons/weapon_visuals.h"

namespace zrv {

Gear gear_of(const ZrvActor& actor) {
  return {actor.weapon.id, actor.weapon.model, actor.weapon.mag, actor.held_skin(), actor.held_style()};
}

bool HeldWeapon::take(const std::optional<Gear>& wanted, int kills, Node3D& parent,
                      const Workshop& workshop) {
  if (wanted == gear) {
    const bool counts = gear && !gear->skin.empty() && gear->style.tier >= ZrvCosmetics::MAX_TIER;
    if (counts) ZrvWeaponSkins::update_plate(*model, true, kills);
    return false;
  }
  if (model) model->free_now();
  *this = {.gear = wanted};
  if (!gear) return true;
  model = &parent.adopt(ZrvWeaponVisuals::instantiate(workshop.assets, gear->slot, gear->model, gear->mag));
  magazine = model->find<Node3D>(gear->mag == Mag::none ? "Magazine" : "Mag");
  workshop.skins.apply(*model, gear->skin, gear->style, kills);  // before what must not wear it
  flash = &model->adopt(workshop.gun_fx.flash(cause_of(gear->slot)));
  flash->set_position(ZrvWeaponVisuals::muzzle_offset(gear->slot, *model));
  return true;
}

void HeldWeapon::move_magazine(const Vec3f& by) const {
  if (!magazine) return;
  const Transform in_gun = dynamic_cast<Node3D*>(magazine->parent())->transform_in(*model);
  magazine->set_position(in_gun.inverse().direction(by));
}

}  // namespace zrv
