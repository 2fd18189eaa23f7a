#include "client/effects/mounted_guns.h"

#include <algorithm>
#include <cmath>

#include "client/effects/street_sign.h"
#include "client/quality/frame_profile.h"
#include "client/weapons/heavy_models.h"
#include "engine/scene/mesh_node.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

using ZrvWeaponVisuals::HeavyPaint;

constexpr SignLook SIGN{Color::hex(0xffc845), 48.0f, 12.0f, 0.006f, 2.25f, 30.0f};

// Who holds that gun; null when nobody does.
const ZrvActor* gunner_of(const ZrvMatch& match, std::size_t gun) {
  const ZrvActor* actor = match.get_actor(match.combat.turrets[gun].occupant);
  return actor && actor->alive() && actor->mounted == static_cast<int>(gun) ? actor : nullptr;
}

// Hot steel shines by itself and reflects little, or it would look pink.
void glow(Material& steel, int heat, int hottest) {
  constexpr float VISIBLE = 0.35f, BRIGHTNESS = 4.0f, DARKENS = 3.0f;
  const float shines = std::max(0.0f, static_cast<float>(heat) / static_cast<float>(hottest) - VISIBLE);
  steel.emission_energy = shines * BRIGHTNESS;
  const Color& cold = ZrvWeaponVisuals::heavy_material(HeavyPaint::steel)->color;
  steel.color = cold.scaled(std::max(0.0f, 1.0f - shines * DARKENS));
}

}  // namespace

MountedGuns::MountedGuns(const Services& services, const PlayedMatch& played, const ZrvInputRouter& router,
                         const ZrvGunFx& gun_fx)
    : Node3D("MountedGuns"), services_(services), played_(played), router_(router), gun_fx_(gun_fx) {
  keep_count();
}

MountedGuns::Gun MountedGuns::set_up() {
  const MaterialPtr& steel = ZrvWeaponVisuals::heavy_material(HeavyPaint::steel);
  auto [root, yaw, gun, muzzle] = ZrvWeaponVisuals::build_mounted_mg();
  const auto hot = std::make_shared<Material>(*steel);
  hot->emission = {1.0f, 0.32f, 0.08f};
  hot->emission_energy = 0.0f;
  for (MeshNode* part : gun->all<MeshNode>())
    if (part->material == steel) part->material = hot;
  auto& flash = muzzle->adopt(gun_fx_.flash(Cause::mounted));
  Text3D& label = add_street_sign(*root, "▼ MG", SIGN);
  root->cull_radius = 9.0f;  // the flash lights the street
  return {.root = &adopt(std::move(root)),
          .yaw = yaw,
          .gun = gun,
          .label = &label,
          .flash = &flash,
          .steel = hot};
}

void MountedGuns::keep_count() {
  const std::size_t wanted = played_.match().combat.turrets.size();
  while (guns_.size() < wanted) guns_.push_back(set_up());
  for (; guns_.size() > wanted; guns_.pop_back()) guns_.back().root->free_later();
}

void MountedGuns::aim(const Gun& gun, const ZrvCombatSim::Turret& turret, const ZrvActor* gunner) const {
  double yaw = turret.yaw, pitch = 0.0;
  if (gunner && gunner == played_.fighter()) {
    yaw = router_.yaw();
    pitch = router_.pitch();
  } else if (gunner) {
    const InterpolatedPose pose = played_.whereabouts().of(*gunner);
    yaw = pose.yaw;
    pitch = pose.pitch;
  }
  gun.root->set_position(Vec3f(turret.at));
  gun.yaw->set_rotation(static_cast<float>(ZrvHeavy::clamp_yaw(yaw, turret.yaw)));
  gun.gun->set_rotation(0.0f, static_cast<float>(ZrvHeavy::clamp_pitch(pitch)));
}

void MountedGuns::on_frame(double) {
  constexpr int HOTTEST = 50;  // steps
  const auto measured = services_.profile.measure("combat_view");
  const ZrvMatch& match = played_.match();
  const auto& turrets = match.combat.turrets;
  keep_count();
  for (std::size_t i = 0; i < guns_.size(); ++i) {
    Gun& gun = guns_[i];
    const ZrvActor* gunner = gunner_of(match, i);
    aim(gun, turrets[i], gunner);
    gun.label->show(!gunner);
    const int heat = static_cast<int>(std::lround(turrets[i].heat / ZrvHeavy::MOUNTED.overheat * HOTTEST));
    if (std::exchange(gun.heat, heat) != heat) glow(*gun.steel, heat, HOTTEST);
  }
}

void MountedGuns::fire(const ZrvActor& gunner) {
  const auto gun = static_cast<std::size_t>(gunner.mounted);
  if (gunner.mounted >= 0 && gun < guns_.size()) guns_[gun].flash->fire();
}

}  // namespace zrv
