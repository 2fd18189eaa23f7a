#include "client/play/shot_cues.h"

#include <algorithm>

#include "engine/sound/mixer.h"
#include "engine/sound/sound.h"
#include "sim/heavy/geometry.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

// Pellets are drawn a little wider and farther than they fly, or the eye takes them for a single shot.
constexpr float WIDER = 1.6f, FARTHER = 4.0f;

ZrvImpactFx::Pattern pattern_of(const ZrvActor* shooter) {
  const bool held = shooter && shooter->weapon.id == Slot::close;
  const ModelRow gun = held ? ZrvRules::stats(shooter->weapon) : ZrvRules::row(Model::s_sawed);
  return {.pellets = gun.pellets,
          .cone = static_cast<float>(gun.spread) * WIDER,
          .reach = static_cast<float>(gun.range) + FARTHER};
}

// Whether the shot ended at a wall, and not in the air.
bool meets_wall(const ZrvArena& arena, const Vec3& from, const Vec3& impact) {
  constexpr double AROUND = 0.2;  // metres
  const double distance = glm::distance(from, impact);
  if (distance < AROUND) return true;
  const Vec3 step = (impact - from) * (AROUND / distance);
  return arena.world().ray(impact - step, impact + step, WORLD_LAYER).has_value();
}

}  // namespace

ShotCues::ShotCues(const Services& services, PlayedMatch& played, ZrvLocalFeel& feel,
                   const PlayerCamera& camera, ZrvFirstPersonPresentation& hands, ZrvMatchHud& hud)
    : Node3D("ShotCues"),
      played_(played),
      feel_(feel),
      camera_(camera),
      hands_(hands),
      hud_(hud),
      services_(services),
      audio_(add<ZrvCombatAudio>(services)),
      impacts_(add<ZrvImpactFx>(played.match().arena, services.assets)) {
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) {
    if (const auto* kill = event.as<KillEvent>()) fell_[kill->victim] = event.tick;
    if (const auto* shot = event.as<ShotEvent>()) present_confirmed_cue(*shot, event.tick);
  });
}

void ShotCues::show(const ZrvActor* shooter, const Vec3f& from, const Vec3f& impact, Cause weapon, bool hit) {
  if (!hit && meets_wall(played_.match().arena, Vec3(from), Vec3(impact))) audio_.strike_wall(Vec3(impact));
  if (reduced_motion) return;
  if (weapon == Cause::close)
    impacts_.spray(from, impact, hit, pattern_of(shooter));
  else
    impacts_.shot(from, impact, hit);
}

// A death is told before the shot that brought it. Online the fighter himself falls a moment later.
void ShotCues::confirm_hits(const ShotEvent& shot, int tick) {
  if (shot.hits.empty()) return;
  hud_.hit_confirmed(std::ranges::any_of(shot.hits, [&](int id) {
    const auto fall = fell_.find(id);
    return fall != fell_.end() && fall->second == tick;
  }));
  services_.mixer.play(services_.sounds.load_sound("hitmarker"), {.volume_db = -10.0f});
}

void ShotCues::tell_of_enemy(const ShotEvent& shot) {
  const ZrvActor* own = played_.fighter();
  const ZrvActor* shooter = played_.match().get_actor(shot.actor_id);
  if (!own) return;
  if (shooter && played_.match().hostile(*own, *shooter)) hud_.note_enemy_fire(shot.actor_id);
  if (std::ranges::count(shot.hits, own->actor_id) == 0) return;
  const Vec3 eye(camera_.world_transform().origin);
  hud_.hit_from(shot.origin, eye);
  audio_.play_cue("hit_taken", glm::mix(eye, shot.origin, 0.1));  // from that side
}

void ShotCues::present_confirmed_cue(const ShotEvent& shot, int tick) {
  const bool own = feel_.actor() && shot.actor_id == feel_.actor()->actor_id;
  if (own) confirm_hits(shot, tick);
  if ((own && feel_.confirm_hand(shot, tick)) || played_.long_over(tick)) return;
  if (!own) tell_of_enemy(shot);
  audio_.confirmed_shot(shot);
  if (own && shot.weapon_id <= Cause::special)
    hands_.confirmed_shot(static_cast<Slot>(shot.weapon_id), shot.hand);
  show(played_.match().get_actor(shot.actor_id),
       own ? muzzle(shot.hand, shot.origin, shot.impact) : seen_origin(shot), Vec3f(shot.impact),
       shot.weapon_id, !shot.hits.empty());
}

// Where the player sees his gun end, short of what the shot meets; while he sees his body, where the match
// lets it begin.
Vec3f ShotCues::muzzle(Hand hand, const Vec3& origin, const Vec3& impact) const {
  constexpr float SHORT_OF_IT = 0.35f;
  const MuzzleFlash* flash = hands_.on_screen() ? hands_.muzzle_for_hand(hand) : nullptr;
  if (!flash) return Vec3f(origin);
  const Vec3f from = flash->world_position(), ahead = camera_.forward();
  const float room = glm::dot(Vec3f(impact) - from, ahead) - SHORT_OF_IT;
  return from + ahead * std::min(room, 0.0f);
}

// Online others are drawn where they were a moment ago, and their shots leave the guns that one sees.
Vec3f ShotCues::seen_origin(const ShotEvent& shot) const {
  const ZrvActor* shooter = played_.match().get_actor(shot.actor_id);
  if (!shooter || shot.weapon_id > Cause::special) return Vec3f(shot.origin);
  return Vec3f(shot.origin + played_.whereabouts().of(*shooter).position - shooter->position());
}

// What the shot meets, as things are drawn now.
ShotCues::Aim ShotCues::aim(const ZrvActor& shooter, const Vec3& eye, const Vec3& direction,
                            double reach) const {
  const ZrvMatch& match = played_.match();
  const auto wall = match.arena.world().ray(eye, eye + direction * reach, WORLD_LAYER);
  double nearest = wall ? wall->distance : reach;
  BodyId met = wall ? wall->body : BodyId::none;
  bool hit = false;
  // Online he may stand for a moment after his death was told.
  const auto falls = [&](int id) { return fell_.contains(id) && fell_.at(id) > match.tick; };
  for (const auto& other : match.actors) {
    if (!other->alive() || falls(other->actor_id) || !match.hostile(shooter, *other)) continue;
    const double at = ZrvMatch::ray_capsule_distance(
        eye, direction, played_.whereabouts().of(*other).position, ZrvHeavy::hit_top(other->crouched));
    if (at <= 0.0 || at >= nearest) continue;
    nearest = at;
    hit = true;
  }
  return {eye + direction * nearest, hit, met};
}

// Shots leave below the eye. They are seen to land where the crosshair is, unless they meet something else
// there.
Vec3f ShotCues::seen_impact(const ZrvActor& shooter, const Vec3& from, const Aim& aimed) const {
  const Vec3 eye(camera_.world_position()), way = aimed.impact - from;
  if (!hands_.on_screen()) return Vec3f(aimed.impact);
  if (aimed.hit) return Vec3f(eye + way);
  constexpr double BEYOND = 1.5;  // slopes and floors
  const Aim seen = aim(shooter, eye, glm::normalize(way), glm::length(way) * BEYOND);
  return Vec3f(!seen.hit && seen.wall == aimed.wall ? seen.impact : aimed.impact);
}

Vec3f ShotCues::aimed_at(const ZrvActor& fighter) const {
  constexpr double FAR = 60.0;
  const Vec3 from = fighter.mounted >= 0 ? ZrvHeavy::pivot(fighter.mount_at)
                                         : played_.whereabouts().of(fighter).position +
                                               UP * ZrvHeavy::shot_height(fighter.crouched);
  return Vec3f(aim(fighter, from, Vec3(camera_.forward()), FAR).impact);
}

void ShotCues::present_predicted_shot() {
  const ZrvActor& shooter = *feel_.actor();
  const Hand hand = feel_.last_predicted_hand();
  const WeaponState& weapon = hand == Hand::left && shooter.offhand ? *shooter.offhand : shooter.weapon;
  const Vec3 eye = feel_.render_position() + UP * ZrvHeavy::shot_height(shooter.crouched);
  hands_.confirmed_shot(weapon.id, hand);
  const Aim aimed = aim(shooter, eye, Vec3(camera_.forward()), ZrvRules::stats(weapon).range);
  const Vec3f impact = seen_impact(shooter, eye, aimed), from = muzzle(hand, eye, Vec3(impact));
  audio_.play_cue(text(weapon.id), Vec3(from));
  show(&shooter, from, impact, cause_of(weapon.id), aimed.hit);
  if (aimed.hit) hud_.hit_confirmed();
}

}  // namespace zrv
