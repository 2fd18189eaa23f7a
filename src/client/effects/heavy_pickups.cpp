#include "client/effects/heavy_pickups.h"

#include <algorithm>
#include <utility>

#include "client/effects/armor_vest.h"
#include "client/effects/street_sign.h"
#include "client/quality/frame_profile.h"
#include "client/settings/live_presentation.h"
#include "client/weapons/heavy_models.h"
#include "client/weapons/welded_pieces.h"
#include "engine/resources/assets.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/shapes.h"
#include "engine/scene/stage.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr SignLook BELT_SIGN{Color::hex(0xffc845), 56.0f, 12.0f, 0.007f, 1.9f, 40.0f};
constexpr SignLook ARMOR_SIGN{Color::hex(0x8fc4ff), 56.0f, 12.0f, 0.007f, 1.9f, 40.0f};

constexpr float SIGN_REACHES = 3.0f;  // metres

// What the gun came in: planks, a lid with catches, iron bands and ropes to carry it.
MeshPtr crate() {
  constexpr Color WOOD{0.62f, 0.66f, 0.44f}, IRON{0.2f, 0.21f, 0.2f}, GAP{0.08f, 0.08f, 0.06f},
      MARK{1.0f, 0.78f, 0.27f};
  WeldedPieces pieces;
  const auto box = [&](const Vec3f& size, const Vec3f& at, const Color& paint) {
    pieces.add_box(size, Transform(at), paint);
  };
  box({1.28f, 0.33f, 0.53f}, {0.0f, 0.165f, 0.0f}, WOOD);
  box({1.25f, 0.03f, 0.5f}, {0.0f, 0.34f, 0.0f}, GAP);
  box({1.3f, 0.1f, 0.55f}, {0.0f, 0.395f, 0.0f}, WOOD);
  for (const float up : {0.11f, 0.22f}) box({1.282f, 0.008f, 0.532f}, {0.0f, up, 0.0f}, GAP);
  box({0.4f, 0.09f, 0.534f}, {0.0f, 0.165f, 0.0f}, MARK);
  for (const float side : {-1.0f, 1.0f}) {
    box({0.05f, 0.452f, 0.558f}, {0.44f * side, 0.226f, 0.0f}, IRON);
    box({0.07f, 0.1f, 0.562f}, {0.24f * side, 0.345f, 0.0f}, IRON);
    pieces.add_tube(0.014f, 0.014f, 1.0f,
                    Transform::between({0.675f * side, 0.24f, -0.12f}, {0.675f * side, 0.24f, 0.12f}), IRON);
    for (const float end : {-0.12f, 0.12f}) box({0.05f, 0.04f, 0.03f}, {0.66f * side, 0.24f, end}, IRON);
  }
  MaterialPtr worn = plain_material({}, 0.0f, 0.78f);
  worn->emission = {0.55f, 0.48f, 0.25f};
  worn->emission_energy = 0.35f;
  return pieces.join(worn);
}

// Pickups hover, and the light below them is enough.
void throw_no_shadow(const Node3D& prop) {
  for (MeshNode* part : prop.all<MeshNode>()) part->cast_shadow = false;
}

void light_the_ground(Node3D& root, Assets& assets, float across, const Color& color) {
  auto& glow = root.add<MeshNode>("Glow", quad_mesh(Vec2f(across), true),
                                  glow_material(color, assets.texture("Art/FX/glow.png")));
  glow.set_position({0.0f, 0.04f, 0.0f});
  glow.cast_shadow = false;
}

std::unique_ptr<Node3D> belt_pickup(Assets& assets) {
  static const MeshPtr CRATE = crate();
  auto root = std::make_unique<Node3D>("BeltMgPickup");
  Node3D& gun = root->add<Node3D>("Spinner").adopt(ZrvWeaponVisuals::build_belt_mg());
  gun.set_position({0.0f, 0.95f, 0.0f});
  gun.set_rotation(0.0f, 0.0f, 0.25f);
  gun.set_scale(1.4f);
  throw_no_shadow(gun);
  root->add<MeshNode>("Crate", CRATE);
  light_the_ground(*root, assets, 2.2f, {1.0f, 0.6f, 0.2f, 0.7f});
  root->cull_radius = SIGN_REACHES;
  return root;
}

std::unique_ptr<Node3D> armor_pickup(Assets& assets) {
  auto root = std::make_unique<Node3D>("ArmorPickup");
  Node3D& spinner = root->add<Node3D>("Spinner");
  spinner.set_position({0.0f, 0.65f, 0.0f});
  throw_no_shadow(spinner.adopt(build_vest()));
  light_the_ground(*root, assets, 1.5f, {0.3f, 0.6f, 1.0f, 0.7f});
  root->cull_radius = SIGN_REACHES;
  return root;
}

}  // namespace

HeavyPickups::HeavyPickups(const Services& services, const PlayedMatch& played)
    : Node3D("HeavyPickups"), services_(services), played_(played) {
  lay_out();
}

void HeavyPickups::lay_out() {
  const ZrvCombatSim& combat = played_.match().combat;
  map_ = played_.match().map_id;
  drop_children();
  belts_.clear();
  armor_.clear();
  for (const Vec3& spot : combat.belt_spots) {
    belts_.push_back(&adopt(belt_pickup(services_.assets)));
    belts_.back()->set_position(Vec3f(spot));
    add_street_sign(*belts_.back(), "◆ BELT-FED MG", BELT_SIGN);
  }
  for (const Vec3& spot : combat.armor_spots) {
    armor_.push_back(&adopt(armor_pickup(services_.assets)));
    armor_.back()->set_position(Vec3f(spot));
    add_street_sign(*armor_.back(), "◆ ARMOR", ARMOR_SIGN);
  }
  for (Node3D*& lying : dropped_) lying = &adopt(belt_pickup(services_.assets));
}

void HeavyPickups::on_frame(double seconds) {
  constexpr float BELT_TURNS = 0.9f, ARMOR_TURNS = 1.3f;  // radians a second
  constexpr double BEFORE_EYE = 1.5;                      // metres
  const auto measured = services_.profile.measure("combat_view");
  const ZrvMatch& match = played_.match();
  if (map_ != match.map_id) lay_out();
  const float moved = services_.presentation.ui().reduced_motion ? 0.0f : static_cast<float>(seconds);
  const auto update = [&](const std::vector<Node3D*>& views, const std::vector<int>& ready_at, float turns) {
    for (std::size_t i = 0; i < views.size(); ++i) {
      views[i]->show(match.tick >= ready_at[i]);
      if (views[i]->shown()) views[i]->at<Node3D>("Spinner")->turn_by(turns * moved);
    }
  };
  update(belts_, match.combat.belt_ready_at, BELT_TURNS);
  update(armor_, match.combat.armor_ready_at, ARMOR_TURNS);
  const auto& dropped = match.combat.dropped;
  // A dropped gun lies where its gunner fell, and would fill his view.
  const ZrvActor* fighter = played_.fighter();
  const auto before_eye = [&](const Vec3& at) {
    return fighter && !fighter->alive() && glm::distance(at, fighter->position()) < BEFORE_EYE;
  };
  for (std::size_t i = 0; i < dropped_.size(); ++i) {
    dropped_[i]->show(i < dropped.size() && !before_eye(dropped[i].position));
    if (dropped_[i]->shown()) dropped_[i]->set_position(Vec3f(dropped[i].position));
  }
}

}  // namespace zrv
