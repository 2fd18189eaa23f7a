#include "client/people/character_presentation.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "client/people/avatar_look.h"
#include "client/people/body_reflection.h"
#include "client/people/cosmetic_look.h"
#include "client/people/reload_path.h"
#include "client/people/team_cloth.h"
#include "client/quality/frame_profile.h"
#include "client/weapons/throwable_visuals.h"
#include "engine/scene/stage.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr double THROW_WINDUP = 0.28;  // seconds into the throw at which a cooked grenade is held
constexpr float ARMS_LENGTH = 2.6f;    // metres from the feet to the end of a raised gun
constexpr double SPRINTING = ZrvRules::WALK + 0.5;

// Moves `value` towards `goal`, by so much a second.
void approach(float& value, float goal, double a_second, double seconds) {
  const float most = static_cast<float>(a_second * seconds);
  value += std::clamp(goal - value, -most, most);
}

}  // namespace

ZrvCharacterPresentation::ZrvCharacterPresentation(const ZrvMatch& world, const Whereabouts& whereabouts,
                                                   int actor_id, const BodyKit& kit)
    : Node3D("CharacterPresentation"),
      world_(world),
      whereabouts_(whereabouts),
      actor_id_(actor_id),
      kit_(kit),
      shade_(add<MeshNode>("Shade", kit.shade)) {
  shade_.cast_shadow = false;
  hide();  // until its first frame step, which gives it its place
  if (const ZrvActor* actor = world.get_actor(actor_id)) refresh_look(*actor);
}

// Who takes off the last thing that he had put on keeps it on this body: there is nothing to wear instead.
void ZrvCharacterPresentation::refresh_look(const ZrvActor& actor) {
  look_revision_ = actor.look_revision;
  const auto look = ZrvCosmeticLook::compose(world_.content.cosmetics, actor.avatar, actor.look_cosmetics,
                                             actor.team, actor.actor_id);
  if (model_ && !look) return;
  // A summoned homie shows the next body of the pool.
  const int number = actor.actor_id + (actor.homie_owner > 0 ? 1 : 0);
  const std::string base = look ? look->base : std::string(avatar_for(actor.team, number));
  if (base != base_) set_up_model(actor.team, base);
  if (!model_) return;
  if (look)
    ZrvAvatarLook::apply(*model_, skeleton_, *look);
  else
    ZrvAvatarLook::keep_own(*model_);
  const bool sides = ZrvModes::has_teams(world_.mode);
  ZrvAvatarLook::stand_out(*model_, sides ? team_color(actor.team) : Color{0.0f, 0.0f, 0.0f, 0.0f});
}

void ZrvCharacterPresentation::set_up_model(Team team, const std::string& base) {
  gear_.reset();
  animation_.reset();
  if (model_) model_->free_now();
  model_ = skeleton_ = nullptr;
  base_ = base;
  ModelPtr art = kit_.workshop.assets.model("Art/Characters/Rocketbox/" + base + "/" + base + ".fbx");
  if (!art)
    art = kit_.workshop.assets.model("Art/Characters/block_runner_" + std::string(text(team)) + ".glb");
  if (!art) return;
  model_ = &adopt(art->instance());
  skeleton_ = model_->find<Skeleton>("GeneralSkeleton");
  if (!skeleton_) skeleton_ = dynamic_cast<Skeleton*>(model_);
  if (!skeleton_) return;
  add_team_cloth(*model_, *skeleton_, kit_.bandana, team);
  add_body_reflection(*skeleton_, team);
  animation_ = std::make_unique<BodyAnimation>(kit_.clips);
  const auto modify = [this]<class T>(std::shared_ptr<T>& modifier) {
    modifier = std::make_shared<T>();
    skeleton_->add_modifier(modifier);
  };
  modify(legs_);
  modify(tilt_);
  modify(hold_);
  modify(dual_);
  modify(lace_);
  modify(gunner_);
  modify(head_);
  gear_ = std::make_unique<BodyGear>(kit_, *skeleton_, *hold_);
}

// Forgets what happened to the body while nobody saw it, so that it is no news now.
void ZrvCharacterPresentation::set_local_view(bool on) {
  if (std::exchange(local_view_, on) == on || on) return;
  if (const ZrvActor* actor = world_.get_actor(actor_id_)) remember(*actor);
  throw_ = Throw::none;
}

void ZrvCharacterPresentation::remember(const ZrvActor& actor) {
  last_life_ = actor.life_id;
  last_health_ = actor.health;
  last_shot_sequence_ = actor.shot_sequence;
}

void ZrvCharacterPresentation::on_frame(double seconds) {
  const ZrvFrameProfile::Measured measured(kit_.profile, "characters");
  const ZrvActor* actor = world_.get_actor(actor_id_);
  const bool gunner = actor && actor->alive() && actor->mounted >= 0;
  show(actor && (gunner || !local_view_) && !fills_view(*actor));
  if (!shown()) return;
  if (actor->look_revision != look_revision_) refresh_look(*actor);
  if (!model_) return;
  const InterpolatedPose pose = gunner ? seat_gunner(*actor) : whereabouts_.of(*actor);
  if (head_)
    head_->hidden_bones = local_view_ ? std::vector<std::string>{"Head"} : std::vector<std::string>{};
  transform.origin = Vec3f(pose.position);
  set_rotation(static_cast<float>(pose.yaw + PI));
  lie(*actor, seconds);
  // Homies are still in their car while the phone call lasts.
  model_->show(actor->homie_owner <= 0 || world_.tick >= actor->spawn_tick + ZrvRules::PHONE_TICKS);
  lay_shade();
  if (animation_) animate(*actor, pose, seconds);
  cull_radius = ARMS_LENGTH + (gear_ ? gear_->shines() : 0.0f);
  update_xray(*actor);
}

// Whether somebody runs through the player's head.
bool ZrvCharacterPresentation::fills_view(const ZrvActor& actor) const {
  constexpr double CLOSE = 0.8, TALL = 2.2;
  const Camera* camera = camera_of(*this);
  if (!camera || actor_id_ == kit_.viewer_id || !actor.alive()) return false;
  const Vec3 way = Vec3(camera->world_position()) - whereabouts_.of(actor).position;
  return std::hypot(way.x, way.z) < CLOSE && way.y > 0.0 && way.y < TALL;
}

// The player's own hands stay at the gun, which follows his view at once.
InterpolatedPose ZrvCharacterPresentation::seat_gunner(const ZrvActor& actor) {
  InterpolatedPose pose = whereabouts_.of(actor);
  if (const Camera* camera = camera_of(*this); camera && actor_id_ == kit_.viewer_id) {
    const Vec3 view(camera->forward());
    pose.yaw = std::atan2(-view.x, -view.z);
    pose.pitch = std::asin(std::clamp(view.y, -1.0, 1.0));
    pose.position = ZrvHeavy::seat(actor.mount_at, pose.yaw);
    // While his eye is still on the way there he would see his own back.
    constexpr double NEAR = 0.02;
    const Vec3 eye(camera->world_transform().origin);
    if (local_view_) show(std::hypot(eye.x - pose.position.x, eye.z - pose.position.z) < NEAR);
  }
  if (gunner_) gunner_->pitch = static_cast<float>(ZrvHeavy::clamp_pitch(pose.pitch));
  return pose;
}

void ZrvCharacterPresentation::animate(const ZrvActor& actor, const InterpolatedPose& pose, double seconds) {
  constexpr double MIXES = 7.0;  // a second
  BodyAnimation& a = *animation_;
  const double speed = std::hypot(pose.velocity.x, pose.velocity.z);
  tick_ = smooth_tick_.frame(world_.tick, seconds);
  const Doing now = doing(actor, speed, seconds);
  const bool reborn = actor.life_id != last_life_;
  // Who looks out of it would see his own neck.
  if (!reborn && actor.health < last_health_ && now.alive && !local_view_) a.hit.fire();
  a.life.request(now.alive ? "alive" : "dead");
  if (reborn) a.life.restart();  // nobody rises from where he fell
  a.stance.request((actor.crouched || now.lacing) && actor.mounted < 0 ? "crouch" : "stand");
  a.upper.request(now.arms);
  approach(a.mix.amount, now.lacing || (now.sprinting && now.arms == "aim") ? 0.0f : 1.0f, MIXES, seconds);

  stand(pose, now, seconds);
  set_feet(actor, seconds);
  gear_->update(actor, now.dual,
                {.guns = now.holds_guns() && actor.mounted < 0,
                 .phone = now.alive && now.arms == "phone",
                 .throwable = throw_ == Throw::cooking ||
                              (throw_ == Throw::released && released_ < ZrvThrowableVisuals::IN_HAND)});
  take_up(actor, now, seconds);
  aim(actor, pose.pitch, seconds);
  if (actor.shot_sequence != last_shot_sequence_ && last_shot_sequence_ >= 0 && now.alive) {
    a.shoot.fire();
    hold_->kick = 1.0f;
    gear_->fire(actor, Vec3f(pose.velocity), camera_of(*this));
  }
  remember(actor);
  const double wait =
      local_view_ || reborn ? 0.0 : animation_interval(camera_of(*this), transform.origin, model_->shown());
  a.advance(seconds, wait, *skeleton_);
}

ZrvCharacterPresentation::Doing ZrvCharacterPresentation::doing(const ZrvActor& actor, double speed,
                                                                double seconds) {
  constexpr double STILL = 0.15;  // m/s
  const int tick = world_.tick;
  const bool phoning = actor.phone_until > tick && actor.phone_call != CallIn::none;
  Doing now{.alive = actor.alive(), .sprinting = speed > SPRINTING};
  now.lacing = actor.lace_until > tick && now.alive && speed < STILL && actor.mounted < 0 && !phoning &&
               actor.cook_tick < 0;
  const double laced = 1.0 - (actor.lace_until - tick_) / ZrvPowerupSim::LACE_TICKS;
  if (now.lacing) lace_->progress = static_cast<float>(std::clamp(laced, 0.0, 1.0));
  if (update_throw(actor, seconds))
    now.arms = "throw";
  else if (phoning)
    now.arms = "phone";
  else if (actor.weapon.reload_until_tick > tick)
    now.arms = "reload";
  now.dual = actor.dual_active(tick);
  return now;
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
    release_left_ = std::max(0.25, static_cast<double>(animation_->throw_speed.length()) - THROW_WINDUP);
    released_ = 0.0;
  } else if (throw_ == Throw::released) {
    release_left_ -= seconds;
    released_ += seconds;
    // Who shoots has his gun in his hands.
    const bool shoots = actor.shot_sequence != last_shot_sequence_;
    if (release_left_ <= 0.0 || !actor.alive() || shoots) throw_ = Throw::none;
  }
  return throw_ != Throw::none;
}

void ZrvCharacterPresentation::stand(const InterpolatedPose& pose, const Doing& now, double seconds) {
  constexpr float IN_PLACE = 1.2f;  // m/s: how feet move that step without getting anywhere
  constexpr double SETTLES = 12.0;  // a second: the match starts and stops people within a tick, legs can't
  const Vec3f way = glm::transpose(transform.basis) * Vec3f(pose.velocity);
  gait_ = now.alive ? gait_for({way.x, way.z}, gait_) : Gait{.steps = true};
  const bool steps = legs_->follow(gait_, static_cast<float>(pose.yaw), seconds);
  const float speed = std::max(glm::length(Vec2f(way.x, way.z)), steps && !gait_.steps ? IN_PLACE : 0.0f);
  BodyAnimation& a = *animation_;
  a.loco.position = std::lerp(speed, a.loco.position, static_cast<float>(std::exp(-SETTLES * seconds)));
  a.crouch_loco.position = a.loco.position;
  a.loco.reverse = a.crouch_loco.reverse = gait_.backwards;
}

void ZrvCharacterPresentation::lie(const ZrvActor& actor, double seconds) {
  if (actor.alive()) return fallen_.reset();
  if (!fallen_) fallen_.emplace(world_.arena.world(), Vec3(transform.origin), forward(actor.yaw));
  transform = transform * fallen_->after(seconds);
}

// Puts each foot on its own step of a stair, and draws both up in a jump.
void ZrvCharacterPresentation::set_feet(const ZrvActor& actor, double seconds) {
  constexpr double REACH = 0.35, FOLLOWS = 2.5, JUMPS = 6.0;  // metres, m/s, a second
  approach(legs_->flying, actor.alive() && !actor.grounded() ? 1.0f : 0.0f, JUMPS, seconds);
  const bool stands = actor.alive() && actor.grounded();
  const Transform& body = skeleton_->world_transform();
  for (std::size_t i = 0; i < 2; ++i) {
    const int foot = skeleton_->bone(i == 0 ? "LeftFoot" : "RightFoot");
    Vec3 at(foot < 0 ? transform.origin : body.point(skeleton_->global_pose(foot).origin));
    at.y = transform.origin.y;
    const auto floor = world_.arena.world().ray(at + UP * REACH, at - UP * REACH, WORLD_LAYER);
    approach(legs_->ground[i], stands && floor ? static_cast<float>(floor->point.y - at.y) : 0.0f, FOLLOWS,
             seconds);
  }
}

// Whether a wall is so close that a long gun at the shoulder would stick in it, and be seen behind it.
bool ZrvCharacterPresentation::faces_wall(const ZrvActor& actor) const {
  constexpr double ASIDE = 0.17, SPARE = 0.12;  // metres: of the shoulder; before the gun comes up again
  const Vec3 chest = Vec3(transform.origin) + UP * ZrvHeavy::shot_height(actor.crouched);
  const Vec3 ahead = forward(actor.yaw), aside = glm::cross(ahead, UP) * ASIDE;
  const double reach = gear_->length() + (hold_->walled > 0.0f ? SPARE : 0.0);
  return world_.arena.world().blocked(chest, chest + aside + ahead * reach, WORLD_LAYER);
}

// Arms and trunk are on their way to what he does now. Who is new has done it all along.
void ZrvCharacterPresentation::take_up(const ZrvActor& actor, const Doing& now, double seconds) {
  constexpr double RAISES = 6.0, BENDS = 3.5, AT_ONCE = 1.0;  // a second; seconds
  if (!hold_->grip || actor.life_id != last_life_) seconds = AT_ONCE;
  const auto take = [seconds](float& part, bool wanted) {
    approach(part, wanted ? 1.0f : 0.0f, RAISES, seconds);
  };
  const bool aims = now.arms == "aim", loads = now.arms == "reload", mounted = actor.mounted >= 0;
  const bool armed = now.holds_guns() && !mounted;
  take(aims_, armed && aims && !now.sprinting);
  // Long guns are held with both hands, also while they are loaded.
  take(hold_->part, armed && !now.dual && grip_of(actor.weapon).support != GunGrip::Support::cup);
  const bool walled = armed && (aims || loads) && faces_wall(actor);
  take(hold_->walled, walled);
  take(hold_->running, walled || (aims && now.sprinting));
  take(hold_->loading, loads);
  take(dual_->wielding, armed && now.dual);
  approach(lace_->part, now.lacing ? 1.0f : 0.0f, BENDS, seconds);
  take(gunner_->part, mounted && now.alive);
}

// What he holds follows his view.
void ZrvCharacterPresentation::aim(const ZrvActor& actor, double pitch, double seconds) {
  constexpr double RECOVERS = 8.0, FLINCHES = 9.0;  // a second
  constexpr float HIT_DIP = 0.3f;                   // radians
  approach(flinch_, animation_->hit.active() ? 1.0f : 0.0f, FLINCHES, seconds);
  tilt_->pitch = aims_ * static_cast<float>(pitch);
  hold_->pitch = tilt_->pitch - HIT_DIP * flinch_;  // the barrel of a long gun

  const GunGrip& grip = grip_of(actor.weapon);
  const LoadingHand hand = loading_hand(actor.weapon, tick_);
  hold_->grip = &grip;
  hold_->stock = gear_->stock();
  hold_->left_at = hand.at;
  gear_->move_magazine(hold_->part > 0.0f ? hand.magazine : Vec3f(0.0f));
  approach(hold_->kick, 0.0f, RECOVERS, seconds);
}

// Lays his shade on the floor below him, also below a jump. It fades as he rises.
void ZrvCharacterPresentation::lay_shade() {
  constexpr double FROM = 0.4, HIGHEST = 3.0;  // metres
  constexpr float ABOVE_GROUND = 0.02f;
  const Vec3 feet(transform.origin);
  const auto floor = world_.arena.world().ray(feet + UP * FROM, feet - UP * HIGHEST, WORLD_LAYER);
  shade_.show(floor && model_->shown());
  if (!floor) return;
  const Vec3f up = glm::transpose(transform.basis) * Vec3f(floor->normal);
  const float drop = static_cast<float>(feet.y - floor->point.y);
  shade_.transform = Transform(Vec3f(0, ABOVE_GROUND - drop, 0), Quat(Vec3f(0, 1, 0), up));
  shade_.transparency = std::clamp(drop / static_cast<float>(HIGHEST), 0.0f, 1.0f);
}

// Enemies glow through walls while the viewer's side has them revealed, but for their muzzles' fire and
// whatever else one sees through. All wear the glow from the start, so that the device knows it before it is
// seen.
void ZrvCharacterPresentation::update_xray(const ZrvActor& actor) {
  const ZrvActor* viewer = world_.get_actor(kit_.viewer_id);
  const bool wanted =
      viewer && actor.alive() && world_.hostile(*viewer, actor) && world_.revealed_for(*viewer);
  if (!wanted && !xray_) return;
  xray_ = wanted;
  // Again in every frame: he may have taken up another gun.
  for (MeshNode* mesh : model_->all<MeshNode>()) {
    const MaterialPtr worn = mesh->active_material(0);
    mesh->overlay = worn && worn->see_through() ? nullptr : kit_.xray;
    mesh->overlay_shown = wanted;
  }
}

}  // namespace zrv
