// A weapon in somebody's hand, with its skin and the fire at its muzzle.
#pragma once

#include <optional>
#include <string>

#include "client/weapons/gun_fx.h"
#include "client/weapons/weapon_skins.h"
#include "sim/actor/actor.h"

namespace zrv {

// All that decides how it looks.
struct Gear {
  Slot slot = Slot::rifle;
  Model model = Model::none;
  Mag mag = Mag::none;
  std::string skin;
  SkinStyle style;
  bool operator==(const Gear&) const = default;
};
Gear gear_of(const ZrvActor& actor);

struct HeldWeapon {
  // What weapons are made with. All of it outlives them.
  struct Workshop {
    Assets& assets;
    ZrvGunFx& gun_fx;
    ZrvWeaponSkins& skins;
  };

  // Each frame: makes another model below `parent` when the gear has changed, which is true then.
  bool take(const std::optional<Gear>& wanted, int kills, Node3D& parent, const Workshop& workshop);

  // Moves the magazine out of its place, in the weapon's space, on guns that have one.
  void move_magazine(const Vec3f& by) const;

  std::optional<Gear> gear;
  Node3D* model = nullptr;  // null without gear
  MuzzleFlash* flash = nullptr;
  Node3D* magazine = nullptr;
};

}  // namespace zrv
