#include "client/effects/street_pickups.h"

#include "client/effects/street_sign.h"
#include "client/quality/frame_profile.h"
#include "client/settings/live_presentation.h"
#include "client/weapons/powerup_visuals.h"
#include "client/weapons/weapon_visuals.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

std::unique_ptr<Node3D> stash(Assets& assets) {
  static const MaterialPtr CRATE = plain_material({0.26f, 0.3f, 0.2f}, 0.2f, 0.7f);
  auto root = std::make_unique<Node3D>("RpgStash");
  auto& holder = root->add<Node3D>("Prop");
  holder.set_position({0.0f, 0.7f, 0.0f});
  holder.adopt(ZrvWeaponVisuals::instantiate(assets, Slot::special, Model::rpg))
      .set_rotation(0.0f, 0.0f, 0.3f);
  root->add<MeshNode>("Crate", box_mesh({1.2f, 0.5f, 0.6f}), CRATE).set_position({0.0f, 0.25f, 0.0f});
  auto& light = root->add<Light>("Light");
  light.color = {1.0f, 0.55f, 0.15f};
  light.energy = 2.5f;
  light.range = 6.0f;
  light.set_position({0.0f, 1.2f, 0.0f});
  add_street_sign(*root, "◆ RPG",
                  {.color = Color::hex(0xffc845),
                   .size = 64.0f,
                   .outline = 14.0f,
                   .pixel_size = 0.008f,
                   .height = 2.2f,
                   .readable = 200.0f});
  return root;
}

}  // namespace

StreetPickups::StreetPickups(const Services& services, const PlayedMatch& played)
    : Node3D("Pickups"), services_(services), played_(played) {
  lay_out();
}

void StreetPickups::lay_out() {
  const ZrvMatch& match = played_.match();
  map_ = match.map_id;
  drop_children();
  powerups_.clear();
  stashes_.clear();
  for (const PowerupSpot& spot : match.powerups.spots) {
    powerups_.push_back(&adopt(ZrvPowerupVisuals::build(services_.assets, spot.kind)));
    powerups_.back()->set_position(Vec3f(spot.at));
  }
  for (const Vec3& spot : match.arena.map().rpg_spots) {
    stashes_.push_back(&adopt(stash(services_.assets)));
    stashes_.back()->set_position(Vec3f(spot));
  }
}

void StreetPickups::on_frame(double seconds) {
  constexpr float POWERUP_TURNS = 0.65f, LAUNCHER_TURNS = 1.2f;  // radians a second
  constexpr float READABLE = 7.0f;                               // metres
  const auto measured = services_.profile.measure("explosives");
  const ZrvMatch& match = played_.match();
  if (map_ != match.map_id) lay_out();
  const float moved = services_.presentation.ui().reduced_motion ? 0.0f : static_cast<float>(seconds);
  const ZrvActor* fighter = played_.fighter();
  for (std::size_t i = 0; i < powerups_.size(); ++i) {
    Node3D& prop = *powerups_[i];
    prop.show((match.powerups.taken_mask & (1 << i)) == 0);
    const bool near = fighter && glm::distance(Vec3f(played_.whereabouts().of(*fighter).position),
                                               prop.transform.origin) < READABLE;
    prop.at("Tag")->show(near);
    if (prop.shown()) prop.at<Node3D>("Prop")->turn_by(POWERUP_TURNS * moved);
  }
  for (std::size_t i = 0; i < stashes_.size(); ++i) {
    stashes_[i]->show(match.tick >= match.rpg_available_at[i]);
    if (stashes_[i]->shown()) stashes_[i]->at<Node3D>("Prop")->turn_by(LAUNCHER_TURNS * moved);
  }
}

}  // namespace zrv
