#include "client/effects/combat_view.h"

#include <algorithm>
#include <array>

#include "base/table.h"
#include "client/effects/heavy_pickups.h"
#include "client/effects/throw_preview.h"
#include "client/settings/live_presentation.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr Color GOLD = Color::hex(0xffc845), ORANGE = Color::hex(0xff7a1a), BLUE = Color::hex(0x8fc4ff);

struct Cue {
  const char* sound;
  float volume_db;
};
constexpr Table<HeavyEvent::Action, Cue> HEAVY_CUES{{{"turret_mount", 0.0f},
                                                     {"reload_out", -4.0f},
                                                     {"turret_mount", -1.0f},
                                                     {"reload_out", -2.0f},
                                                     {"armor_pickup", 0.0f},
                                                     {"mg_overheat", 2.0f}}};

}  // namespace

ZrvCombatView::ZrvCombatView(const Services& services, PlayedMatch& played, const Around& around)
    : Node3D("CombatView"),
      services_(services),
      played_(played),
      around_(around),
      guns_(add<MountedGuns>(services, played, around.router, around.gun_fx)),
      bursts_(add<GunBursts>(services)) {
  add<HeavyPickups>(services, played);
  add<ThrowPreview>(played, around.router);
  hear(played.confirmed_event(), [this](const ConfirmedEvent& event) { present(event); });
}

void ZrvCombatView::sound(const std::string& id, const Vec3& at, float volume_db) {
  play_once(*this, id, services_.mixer, services_.sounds.load_sound(id), Vec3f(at),
            {.volume_db = volume_db, .place = SoundPlace{.unit_size = 5.0f, .max_distance = 45.0f}});
}

void ZrvCombatView::present(const ConfirmedEvent& event) {
  constexpr double HAND = 1.4;
  if (const auto* heavy = event.as<HeavyEvent>()) return on_heavy(*heavy);
  if (played_.long_over(event.tick)) return;
  if (const auto* shot = event.as<ShotEvent>()) {
    on_shot(*shot);
  } else if (const auto* thrown = event.as<ThrowEvent>()) {
    if (const ZrvActor* thrower = played_.match().get_actor(thrown->actor_id))
      sound("grenade_throw", thrower->position() + UP * HAND, -2.0f);
  } else if (const auto* explosion = event.as<ExplosionEvent>()) {
    on_explosion(*explosion);
  }
}

void ZrvCombatView::on_shot(const ShotEvent& shot) {
  const ZrvActor* own = played_.fighter();
  if (own && own->alive() && std::ranges::count(shot.hits, own->actor_id) > 0) received_hit_shake_ = 1.0f;
  if (shot.weapon_id == Cause::special)
    bursts_.burst(shot.actor_id, {"belt_mg_fire", 0.0f, 0.86f}, Vec3f(shot.origin));
  if (shot.weapon_id != Cause::mounted) return;
  bursts_.burst(shot.actor_id, {"mounted_mg_fire", 2.0f, 0.74f}, Vec3f(shot.origin));
  const ZrvActor* gunner = played_.match().get_actor(shot.actor_id);
  if (!gunner) return;
  guns_.fire(*gunner);
  if (gunner == own) mounted_shake_ = 1.0f;
}

// What explodes close by is marked like a hit.
void ZrvCombatView::on_explosion(const ExplosionEvent& explosion) {
  constexpr double CLOSE = ZrvRules::GRENADE_RADIUS + 1.0, CHEST = 0.9;
  const ZrvActor* own = played_.fighter();
  if (own && own->alive() && glm::distance(explosion.position, own->position() + UP * CHEST) <= CLOSE)
    around_.hud.hit_from(explosion.position, Vec3(around_.camera.world_position()));
}

Vec3 ZrvCombatView::place_of(const HeavyEvent& event) const {
  constexpr double CHEST = 1.2;
  const auto& turrets = played_.match().combat.turrets;
  const auto spot = static_cast<std::size_t>(event.spot);
  if (event.action == HeavyEvent::Action::overheat && spot < turrets.size())
    return ZrvHeavy::pivot(turrets[spot].at);
  const ZrvActor* actor = played_.match().get_actor(event.actor_id);
  return actor ? actor->position() + UP * CHEST : Vec3(0.0);
}

void ZrvCombatView::on_heavy(const HeavyEvent& event) {
  const Cue& cue = HEAVY_CUES[event.action];
  sound(cue.sound, place_of(event), cue.volume_db);
  const ZrvActor* own = played_.fighter();
  const ZrvActor* actor = played_.match().get_actor(event.actor_id);
  if (own && actor == own)
    on_own(event);
  else if (own && actor && event.action == HeavyEvent::Action::belt && played_.match().hostile(*own, *actor))
    around_.hud.show_banner("ENEMY HAS THE BELT-FED", ORANGE);
}

void ZrvCombatView::on_own(const HeavyEvent& event) {
  switch (event.action) {
    case HeavyEvent::Action::mount:
      return around_.hud.show_banner("MOUNTED GUN · WATCH THE HEAT", GOLD);
    case HeavyEvent::Action::belt:
      around_.router.select_weapon(SPECIAL_SLOT);
      around_.narrator.say("heavy_pickup");
      return around_.hud.show_banner("BELT-FED MG · +50 ARMOR +25 HP", GOLD);
    case HeavyEvent::Action::drop:
      if (around_.router.weapon_slot() == SPECIAL_SLOT) around_.router.select_weapon(RIFLE_SLOT);
      return;
    case HeavyEvent::Action::armor:
      return around_.hud.show_banner("ARMOR UP", BLUE);
    case HeavyEvent::Action::overheat:
      return around_.hud.announce("OVERHEATED · LET IT COOL", 1.6, true);
    case HeavyEvent::Action::dismount:
      return;
  }
}

// The player hears his armour break. He hears nothing when a new life begins, or when the belt gun takes
// along the armour that it had brought.
void ZrvCombatView::watch_armor(const ZrvActor& fighter) {
  const bool given_back = std::exchange(watched_max_health_, fighter.max_health) > fighter.max_health;
  if (std::exchange(watched_life_, fighter.life_id) != fighter.life_id || given_back)
    watched_armor_ = fighter.armor;
  const bool had = std::exchange(watched_armor_, fighter.armor) > 0;
  if (had && fighter.armor == 0 && fighter.alive())
    services_.mixer.play(services_.sounds.load_sound("armor_break"), {.volume_db = 2.0f});
}

void ZrvCombatView::shake(float seconds) {
  constexpr float MOUNTED_CALMS = 6.0f, MOUNTED_METRES = 0.012f;
  constexpr float HIT_CALMS = 14.0f, HIT_METRES = 0.009f;
  mounted_shake_ = std::max(0.0f, mounted_shake_ - MOUNTED_CALMS * seconds);
  received_hit_shake_ = std::max(0.0f, received_hit_shake_ - HIT_CALMS * seconds);
  const float metres = std::max(mounted_shake_ * MOUNTED_METRES, received_hit_shake_ * HIT_METRES);
  if (metres <= 0.0f || services_.presentation.ui().reduced_motion) return;
  const auto pick = [this] { return static_cast<float>(random_.real(-1.0, 1.0)); };
  around_.camera.view_offset += Vec2f(pick(), pick()) * metres;
}

void ZrvCombatView::on_frame(double seconds) {
  const ZrvActor* fighter = played_.fighter();
  if (!fighter) return;  // nobody places the camera anew
  watch_armor(*fighter);
  shake(static_cast<float>(seconds));
}

}  // namespace zrv
