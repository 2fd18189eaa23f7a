#include "client/people/character_presentation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "client/weapons/weapon_visuals.h"
#include "engine/scene/shapes.h"
#include "engine/scene/stage.h"

namespace zrv {
namespace {

constexpr double THROW_WINDUP = 0.28;  // seconds into the throw at which a cooked grenade is held
constexpr double THROW_LENGTH = 1.0;

// clang-format off
constexpr std::array<std::array<std::string_view, 6>, 2> AVATARS{{
    {"Male_Adult_10", "Male_Adult_06", "Male_Adult_04", "Male_Adult_18", "Female_Adult_01", "Female_Adult_04"},
    {"Male_Adult_17", "Male_Adult_12", "Male_Adult_09", "Male_Adult_18", "Female_Adult_04", "Female_Adult_01"},
}};
// clang-format on

}  // namespace

std::string_view avatar_for(Team team, int actor_id) {
  const auto& pool = AVATARS[team == Team::blue ? 1 : 0];
  return pool[static_cast<std::size_t>(actor_id) % pool.size()];
}

Color team_color(Team team) {
  return team == Team::red ? Color::hex(0xed4054) : Color::hex(0x3b9eff);
}

ZrvCharacterPresentation::ZrvCharacterPresentation(const ZrvMatch& world, const Whereabouts& whereabouts,
                                                   int actor_id, Assets& assets, const ClipLibrary& clips)
    : Node3D("CharacterPresentation"),
      world_(world),
      whereabouts_(whereabouts),
      actor_id_(actor_id),
      assets_(assets) {
  hide();  // until its first frame step, which gives it its place
  const ZrvActor* actor = world.get_actor(actor_id);
  if (!actor) return;
  // A summoned homie shows the next body of the pool.
  const int number = actor_id + (actor->homie_owner > 0 ? 1 : 0);
  set_up_model(actor->team,
               actor->avatar ? std::string_view(actor->avatar->base) : avatar_for(actor->team, number),
               clips);
}

void ZrvCharacterPresentation::set_up_model(Team team, std::string_view base, const ClipLibrary& clips) {
  const std::string name(base);
  ModelPtr art = assets_.model("Art/Characters/Rocketbox/" + name + "/" + name + ".fbx");
  if (!art) art = assets_.model("Art/Characters/block_runner_" + std::string(text(team)) + ".glb");
  if (!art) return;
  model_ = &adopt(art->instance());
  skeleton_ = model_->find<Skeleton>("GeneralSkeleton");
  if (!skeleton_) skeleton_ = dynamic_cast<Skeleton*>(model_);
  if (!skeleton_) return;
  add_team_cloth(team, base);
  animation_ = std::make_unique<BodyAnimation>(clips);
  hand_ = skeleton_->bone("RightHand");
  lower_arm_ = skeleton_->bone("RightLowerArm");
  weapon_socket_ = &skeleton_->add<Socket>("WeaponSocket", "RightHand");
  posed_ = skeleton_->updated.connect([this] { place_weapon(); });
}

void ZrvCharacterPresentation::add_team_cloth(Team team, std::string_view base) {
  auto cloth = plain_material(team_color(team), 0.0f, 0.85f);
  cloth->emission = cloth->color;
  cloth->emission_energy = 0.16f;
  cloth->faces = Material::Faces::both;
  const MaterialPtr trim = plain_material(Color::hex(0xe8edf2), 0.0f, 0.9f);
  const auto piece = [&](const std::string& bone, const std::string& name, MeshPtr mesh, MaterialPtr worn,
                         const Transform& at) {
    auto& made =
        skeleton_->add<Socket>(name + "Socket", bone).add<MeshNode>(name, std::move(mesh), std::move(worn));
    made.transform = at;
    made.tags.set("team_attachment");
  };
  piece("Head", "TeamClothFace", cylinder_mesh(0.085f, 0.105f, 0.11f, 14, false), cloth,
        Transform({0, 0.035f, 0.02f}));
  piece("Head", "TeamClothKnot", prism_mesh({0.17f, 0.12f, 0.02f}), cloth,
        {turn(0, std::numbers::pi_v<float>), {0, -0.04f, 0.1f}});
  // Leans into the pocket with its upper end, or it would hover behind the hips.
  piece("Hips", "TeamClothPocket", quad_mesh({0.09f, 0.2f}), cloth, {turn(0, 0.4f), {0.11f, -0.17f, -0.12f}});
  const float radius = base.starts_with("Female_") ? 0.057f : 0.066f;
  for (const std::string side : {"Left", "Right"}) {
    const int lower = skeleton_->bone(side + "LowerArm");
    if (lower < 0 || skeleton_->bone(side + "UpperArm") < 0) continue;
    const Vec3f along = skeleton_->bones().list[static_cast<std::size_t>(lower)].rest.position;
    if (glm::length(along) < 0.01f) continue;
    const Transform band(along * 0.42f, glm::quat(Vec3f(0, 1, 0), glm::normalize(along)));
    piece(side + "UpperArm", "TeamCuffTrim" + side, cylinder_mesh(radius, radius, 0.12f, 12, false), trim,
          band);
    piece(side + "UpperArm", "TeamArmband" + side,
          cylinder_mesh(radius + 0.002f, radius + 0.002f, 0.09f, 12, false), cloth, band);
  }
}

void ZrvCharacterPresentation::on_frame(double seconds) {
  const ZrvActor* actor = world_.get_actor(actor_id_);
  show(actor && !local_view_);
  if (!actor || !model_) return;
  const InterpolatedPose pose = whereabouts_.of(*actor);
  transform.origin = Vec3f(pose.position);
  set_rotation(static_cast<float>(pose.yaw + PI));
  // Homies are still in their car while the phone call lasts.
  model_->show(actor->homie_owner <= 0 || world_.tick >= actor->spawn_tick + ZrvRules::PHONE_TICKS);
  if (animation_) animate(*actor, std::hypot(pose.velocity.x, pose.velocity.z), seconds);
}

void ZrvCharacterPresentation::animate(const ZrvActor& actor, double speed, double seconds) {
  BodyAnimation& a = *animation_;
  const bool alive = actor.alive();
  if (actor.life_id != last_life_) {
    last_life_ = actor.life_id;
    last_health_ = actor.health;
  }
  if (actor.health < last_health_ && alive) a.hit.fire();
  last_health_ = actor.health;
  a.life.request(alive ? "alive" : "dead");

  const bool crouching = actor.crouched && actor.mounted < 0;
  a.loco.position = a.crouch_loco.position = static_cast<float>(speed);
  a.stance.request(crouching ? "crouch" : "stand");
  const std::string_view state = upper_state(actor, seconds);
  a.upper.request(state);
  a.mix.amount = speed > ZrvRules::WALK + 0.5 && state == "aim" ? 0.0f : 1.0f;
  update_weapon(actor, alive && state != "phone" && state != "throw" && actor.mounted < 0);
  if (actor.shot_sequence != last_shot_sequence_ && last_shot_sequence_ >= 0 && alive) a.shoot.fire();
  last_shot_sequence_ = actor.shot_sequence;

  const double wait = animation_interval(camera_of(*this), transform.origin, shown() && model_->shown());
  a.advance(seconds, wait, *skeleton_);
}

std::string_view ZrvCharacterPresentation::upper_state(const ZrvActor& actor, double seconds) {
  if (update_throw(actor, seconds)) return "throw";
  if (actor.phone_until > world_.tick && actor.phone_call != CallIn::none) return "phone";
  return actor.weapon.reload_until_tick > world_.tick ? "reload" : "aim";
}

// Cooking holds the wind-up; letting go plays the rest of the throw.
bool ZrvCharacterPresentation::update_throw(const ZrvActor& actor, double seconds) {
  const bool cooking = actor.alive() && actor.cook_tick >= 0;
  if (cooking && throw_ != Throw::cooking) {
    throw_ = Throw::cooking;
    animation_->throw_seek.request(static_cast<float>(THROW_WINDUP));
    animation_->throw_speed.scale = 0.0f;
  } else if (!cooking && throw_ == Throw::cooking) {
    throw_ = Throw::released;
    animation_->throw_speed.scale = 1.0f;
    release_left_ = THROW_LENGTH - THROW_WINDUP;
  } else if (throw_ == Throw::released) {
    release_left_ -= seconds;
    if (release_left_ <= 0.0 || !actor.alive()) throw_ = Throw::none;
  }
  return throw_ != Throw::none;
}

void ZrvCharacterPresentation::update_weapon(const ZrvActor& actor, bool shown) {
  const std::pair gear(actor.weapon.id, actor.weapon.model);
  if (gear != gear_) {
    if (weapon_) weapon_->free_now();
    weapon_ = &weapon_socket_->adopt(ZrvWeaponVisuals::instantiate(assets_, gear.first, gear.second));
    gear_ = gear;
    place_weapon();  // far bodies may not move for a while
  }
  weapon_->show(shown);
}

void ZrvCharacterPresentation::place_weapon() {
  if (weapon_) ZrvWeaponVisuals::follow_forearm(*weapon_, *skeleton_, hand_, lower_arm_);
}

}  // namespace zrv
