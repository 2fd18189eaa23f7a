#include "client/play/first_person/first_person_presentation.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <string>
#include <vector>

#include "client/people/avatar_look.h"
#include "client/people/cosmetic_look.h"
#include "client/people/reload_path.h"
#include "client/quality/frame_profile.h"
#include "client/weapons/throwable_visuals.h"
#include "client/weapons/weapon_visuals.h"
#include "engine/scene/camera.h"
#include "engine/scene/light.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr float QUARTER = std::numbers::pi_v<float> / 2.0f;
constexpr float GONE = 0.5f;  // on the way to what the free hand does, the gun is out of sight

void throw_no_shadow(const Node3D& node) {
  for (MeshNode* mesh : node.all<MeshNode>()) mesh->cast_shadow = false;
}

// Yaw and pitch.
Vec2f look_of(const Camera* eye) {
  if (!eye) return Vec2f(0.0f);
  const Vec3f ahead = eye->forward();
  return {std::atan2(-ahead.x, -ahead.z), std::asin(std::clamp(ahead.y, -1.0f, 1.0f))};
}

// Bones, with all that hangs on them.
const std::vector<std::string> UNSEEN{"LeftUpperLeg", "RightUpperLeg", "Head"};

// The same mesh without the triangles that follow unseen bones alone: they would be moved for nothing.
MeshPtr without_unseen(const Mesh& body, const Skeleton& skeleton) {
  std::vector<bool> gone;  // parents come before their children
  for (const Bones::Bone& bone : skeleton.bones().list)
    gone.push_back(std::ranges::count(UNSEEN, bone.name) > 0 ||
                   (bone.parent >= 0 && gone[static_cast<std::size_t>(bone.parent)]));
  std::vector<bool> unseen;
  for (const std::string& name : body.skin->bones) {
    const int bone = skeleton.bone(name);
    unseen.push_back(bone >= 0 && gone[static_cast<std::size_t>(bone)]);
  }
  auto rest = std::make_shared<Mesh>();
  rest->name = body.name;
  rest->skin = body.skin;
  rest->surfaces = body.surfaces;
  for (Surface& s : rest->surfaces) {
    const auto is_seen = [&](std::uint32_t vertex) {
      const SkinWeights& w = s.skin[vertex];
      for (std::size_t i = 0; i < 4; ++i)
        if (w.weights[i] > 0.0f && !unseen[w.bones[i]]) return true;
      return false;
    };
    std::vector<std::uint32_t> kept;
    for (std::size_t i = 0; i + 2 < s.indices.size(); i += 3)
      if (is_seen(s.indices[i]) || is_seen(s.indices[i + 1]) || is_seen(s.indices[i + 2]))
        kept.insert(kept.end(), &s.indices[i], &s.indices[i] + 3);
    s.indices = std::move(kept);
    s.details.clear();
  }
  return rest;
}

}  // namespace

ZrvFirstPersonPresentation::ZrvFirstPersonPresentation(const Services& services, const PlayedMatch& played,
                                                       MatchView& view)
    : Node3D("FirstPerson"),
      services_(services),
      played_(played),
      view_(view),
      sounds_(add<HandSounds>(services)) {
  before_all = true;
  // The street's lamps are far apart; black guns must not sink into the night between them, and the blue of
  // the night must not make skin look dead.
  auto& light = add<Light>("HandLight");
  light.set_position({-0.3f, 0.35f, 0.1f});
  light.color = {1.0f, 0.84f, 0.7f};
  light.energy = 0.28f;
  light.range = 1.4f;
  hide();
}

void ZrvFirstPersonPresentation::configure(const ZrvActor& fighter) {
  fighter_ = fighter.actor_id;
  look_revision_ = fighter.look_revision;
  posed_ = {};
  if (body_) body_->free_later();
  body_ = nullptr;
  skeleton_ = nullptr;
  guns_ = {};
  thrown_ = nullptr;
  phone_ = nullptr;
  const auto look = ZrvCosmeticLook::compose(played_.match().content.cosmetics, fighter.avatar,
                                             fighter.look_cosmetics, fighter.team, fighter.actor_id);
  const std::string base(look ? std::string_view(look->base) : avatar_for(fighter.team, fighter.actor_id));
  const ModelPtr art = services_.assets.model("Art/Characters/Rocketbox/" + base + "/" + base + ".fbx");
  if (!art) return;
  body_ = &adopt(art->instance());
  body_->set_name("FirstPersonRig");
  skeleton_ = body_->find<Skeleton>("GeneralSkeleton");
  if (!skeleton_) return;
  head_ = skeleton_->bone("Head");
  hands_ = {{skeleton_->bone("RightHand"), skeleton_->bone("LeftHand")}};
  dress();
  if (look) ZrvAvatarLook::apply(*body_, nullptr, *look);
  for (MeshNode* mesh : body_->all<MeshNode>())
    if (mesh->mesh->skin) mesh->mesh = without_unseen(*mesh->mesh, *skeleton_);
  animate();
  phone_ = &skeleton_->add<ZrvPhoneScreen>(services_.clock);  // now, or the first call would stop a frame
  phone_->hide();
}

// What touches the eye dissolves, and his own head isn't seen.
void ZrvFirstPersonPresentation::dress() {
  constexpr Vec2f NEAR_FADE{0.1f, 0.13f};
  std::map<MaterialPtr, MaterialPtr> faded;
  for (MeshNode* mesh : body_->all<MeshNode>()) {
    mesh->cast_shadow = false;
    mesh->extra_margin = 1.0f;
    for (std::size_t i = 0; i < mesh->mesh->surfaces.size(); ++i) {
      const MaterialPtr own = mesh->active_material(i);
      if (!own) continue;
      MaterialPtr& worn = faded[own];
      if (!worn) {
        worn = std::make_shared<Material>(*own);
        worn->near_fade = NEAR_FADE;
      }
      mesh->set_surface_material(i, worn);
    }
  }
  skeleton_->add_modifier(std::make_shared<ZrvBoneHider>(UNSEEN));
}

void ZrvFirstPersonPresentation::animate() {
  moves_ = std::make_unique<Moves>();
  BlendTree& tree = moves_->tree;
  auto& state = tree.add<Transition>(0.18f);
  state.input("hold", tree.add<ClipNode>(find_clip(*view_.clips(), "Pistol_Aim_Neutral")))
      .input("phone", tree.add<ClipNode>(find_clip(*view_.clips(), "Phone_Text")));
  tree.set_output(state);
  moves_->state = &state;
  hold_ = std::make_shared<GunHold>();
  skeleton_->add_modifier(hold_);
  posed_ = skeleton_->updated.connect([this] { place_guns(); });
}

void ZrvFirstPersonPresentation::take_gun(Hand hand, const std::optional<Gear>& gear, int kills) {
  HeldWeapon& gun = guns_[hand];
  if (!gun.take(gear, kills, *skeleton_, view_.workshop()) || !gear) return;
  throw_no_shadow(*gun.model);
  // The butt lies at the shoulder, beside the eye.
  if (Node3D* butt = gun.model->find<Node3D>("Butt")) butt->hide();
}

void ZrvFirstPersonPresentation::take_guns(const ZrvActor& fighter) {
  const Gear gear = gear_of(fighter);
  weapon_ = fighter.weapon;
  take_gun(Hand::right, gear, fighter.kills);
  const bool dual = fighter.dual_active(played_.match().tick);
  take_gun(Hand::left, dual ? std::optional(gear) : std::nullopt, fighter.kills);
}

// Another weapon comes up once the last one is down, unless nobody sees it. So does a second one.
bool ZrvFirstPersonPresentation::keeps_gun(const ZrvActor& fighter) {
  const bool both = guns_[Hand::left].gear.has_value();
  const bool other = guns_[Hand::right].gear && (switches || guns_[Hand::right].gear != gear_of(fighter) ||
                                                 both != fighter.dual_active(played_.match().tick));
  return other && on_screen() && !motion_.put_away();
}

HandState ZrvFirstPersonPresentation::state_of(const ZrvActor& fighter, double speed, int tick,
                                               double seconds) {
  constexpr double RUN = ZrvRules::WALK + 0.5;
  if (fighter.phone_until > tick && fighter.phone_call != CallIn::none) {
    throwing_.drop();  // the match has thrown it
    return HandState::phone;
  }
  const bool cooking = fighter.alive() && (throw_hold || fighter.cook_tick >= 0);
  if (throwing_.update(cooking, seconds)) return HandState::thrown;
  if (loads || fighter.weapon.reload_until_tick > tick) return HandState::reload;
  if (speed > RUN && fighter.grounded()) return HandState::sprint;
  return aiming ? HandState::aim : HandState::ready;
}

void ZrvFirstPersonPresentation::use_free_hand(const ZrvActor& fighter, HandState state, double tick,
                                               double seconds) {
  const bool phoning = state == HandState::phone, busy = phoning || state == HandState::thrown;
  const auto progress = static_cast<float>(phone_progress(fighter, tick));
  if (busy) hold_->free = phoning ? phone_hand(progress) : throwing_.hand();
  hold_->free_part = static_cast<float>(move_toward(hold_->free_part, busy ? 1.0 : 0.0, seconds * 9.0));

  if (thrown_ && !throwing_.holds()) thrown_->free_now();
  if (!throwing_.holds()) thrown_ = nullptr;
  if (!thrown_ && throwing_.holds()) {
    thrown_ = &skeleton_->adopt(ZrvThrowableVisuals::prop(fighter.throwable));
    throw_no_shadow(*thrown_);
  }
  phone_->show(phoning);
  phone_->show_call(fighter.phone_call, progress);
}

// What was put away for a throw or a call comes up again from below.
void ZrvFirstPersonPresentation::show_guns(bool shown) {
  for (const HeldWeapon& gun : guns_) {
    if (!gun.model) continue;
    if (shown && !gun.model->shown()) motion_.raise();
    gun.model->show(shown);
  }
}

void ZrvFirstPersonPresentation::on_frame(double seconds) {
  const auto measured = services_.profile.measure("first_person");
  const ZrvActor* fighter = played_.fighter();
  if (fighter && (fighter->actor_id != fighter_ || fighter->look_revision != look_revision_))
    configure(*fighter);
  const bool free = fighter && fighter->alive() && fighter->mounted < 0;
  if (!std::exchange(free_, free) && free) motion_.raise();
  show(free && skeleton_ && !suppressed);
  if (!fighter || !skeleton_) return;

  const int tick = played_.match().tick;
  const double smooth_tick = smooth_tick_.frame(tick, seconds);
  if (!keeps_gun(*fighter)) take_guns(*fighter);
  const bool dual = guns_[Hand::left].gear.has_value();

  const Vec3 velocity = played_.whereabouts().of(*fighter).velocity;
  const double speed = std::hypot(velocity.x, velocity.z);
  const HandState state = state_of(*fighter, speed, tick, seconds);
  sounds_.walk(*fighter, speed, seconds);
  sounds_.phone(*fighter, tick);
  const std::optional<int> loaded = sounds_.reload(*fighter, tick);
  if (loaded && !reduced_motion) motion_.jolt();
  if (loaded == 0 && fighter->weapon.id == Slot::close)
    for (const float side : {0.4f, -0.4f}) eject(*fighter, Hand::right, side);
  use_free_hand(*fighter, state, smooth_tick, seconds);
  show_guns(hold_->free_part < GONE);

  const GunGrip& grip = grip_of(weapon_);
  motion_.step({.state = state,
                .speed = speed,
                .look = look_of(view_.camera()),
                .grip = &grip,
                .centred = dual,
                .still = reduced_motion},
               seconds);
  moves_->state->request(state == HandState::phone ? "phone" : "hold");
  moves_->tree.advance(seconds, *skeleton_);

  const Vec3f eye = head_ < 0 ? Vec3f(0.0f) : skeleton_->global_pose(head_).origin;
  body_->transform = motion_.body(eye);
  hold_->grip = &grip;
  hold_->eye = eye;
  hold_->rest = motion_.gun();
  hold_->both = dual;
  const LoadingHand loading = loading_hand(weapon_, smooth_tick);
  hold_->left_at = loading.at;
  guns_[Hand::right].move_magazine(loading.magazine);
}

void ZrvFirstPersonPresentation::place_guns() {
  for (const Hand hand : HANDS)
    if (guns_[hand].model && hands_[hand] >= 0)
      guns_[hand].model->transform = GunHold::gun_in(*skeleton_, hands_[hand], hand == Hand::left);
  if (hands_[Hand::right] < 0) return;
  const Transform& hand = skeleton_->global_pose(hands_[Hand::right]);
  if (thrown_) thrown_->transform = hand * Transform(turn(0.0f, 0.0f, -QUARTER), {0, 0.08f, 0.03f});
  // The phone stands upright before the eye, whatever the hand does.
  if (phone_)
    phone_->transform =
        hold_->from_eye() * Transform(turn(0.12f, -0.25f), hold_->free.palm + Vec3f(-0.02f, 0.065f, 0.0f));
}

const MuzzleFlash* ZrvFirstPersonPresentation::muzzle_for_hand(Hand hand) const {
  return guns_[hand].flash;
}

void ZrvFirstPersonPresentation::eject(const ZrvActor& fighter, Hand hand, float sideways) {
  const HeldWeapon& gun = guns_[hand];
  if (!gun.model || suppressed || reduced_motion) return;
  Transform port = gun.model->world_transform();
  port.origin = port.point(ZrvWeaponVisuals::ejection_port(fighter.weapon.id, *gun.model));
  // Shells that fly up, as others see them, would fly through the view: those of a shot leave to the right
  // and down, those of a reload straight down.
  constexpr float DOWN = 2.0f * QUARTER, ASIDE = DOWN / 3.0f;
  port.basis = port.basis * turn(0.0f, 0.0f, sideways < 1.0f ? DOWN : -ASIDE);
  view_.gun_fx().eject(port, cause_of(fighter.weapon.id), Vec3f(fighter.velocity()), sideways);
}

void ZrvFirstPersonPresentation::flash(Hand hand) {
  const HeldWeapon& gun = guns_[hand];
  if (reduced_motion || suppressed || !gun.flash) return;
  // Before the sights a whole flash would hide whom he shoots at.
  gun.flash->set_scale(aiming ? 0.4f : 1.0f);
  gun.flash->fire();
}

void ZrvFirstPersonPresentation::confirmed_shot(Slot role, Hand hand) {
  const ZrvActor* fighter = played_.fighter();
  if (!fighter || !skeleton_ || fighter->weapon.id != role) return;
  if (throwing_.cut_short()) {
    hold_->free_part = 0.0f;
    show_guns(true);
  }
  motion_.shot(grip_of(fighter->weapon), reduced_motion);
  take_guns(*fighter);
  place_guns();  // one taken for this shot has to fire where it is held
  flash(hand);
  // Shotguns let go of their shells when they are loaded.
  if (role != Slot::close) eject(*fighter, hand, 1.0f);
}

void ZrvFirstPersonPresentation::rocket_left(Hand hand) {
  if (weapon_.model != Model::rpg) return;
  motion_.shot(grip_of(weapon_), reduced_motion);
  flash(hand);
}

}  // namespace zrv
