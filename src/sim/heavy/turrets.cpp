#include <algorithm>

#include "base/random.h"
#include "sim/heavy/combat.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

using ZrvHeavy::MOUNTED;

constexpr int IDLE_TICKS = 12;
constexpr double AIM_STEP = 0.002;  // smaller turns don't move the plate
constexpr double SEAT_HEIGHT = 1.2;

}  // namespace

void ZrvCombatSim::build() {
  const HeavySpots& spots = world.arena.map().heavy;
  turrets.clear();
  dropped.clear();
  for (const auto& gun : spots.mounted_mg) add_turret(gun.at, gun.yaw, false);
  belt_spots = spots.belt_mg;
  armor_spots = spots.armor;
  belt_ready_at.assign(belt_spots.size(), 0);
  armor_ready_at.assign(armor_spots.size(), 0);
}

int ZrvCombatSim::add_turret(const Vec3& at, double yaw, bool spawned) {
  const BodyId plate = world.arena.world().add({.shape = box_shape(ZrvHeavy::PLATE_SIZE),
                                                .centre = ZrvHeavy::plate_center(at, yaw),
                                                .axes = yaw_axes(yaw),
                                                .layers = PLATE_LAYER,
                                                .fixed = false});
  turrets.push_back({.at = at, .yaw = yaw, .aim_yaw = yaw, .spawned = spawned, .plate = plate});
  return static_cast<int>(turrets.size()) - 1;
}

void ZrvCombatSim::remove_turret(int index) {
  const auto at = turrets.begin() + index;
  world.arena.world().remove(at->plate);
  turrets.erase(at);
  for (const auto& actor : world.actors) {
    if (actor->mounted == index)
      actor->mounted = -1;
    else if (actor->mounted > index)
      --actor->mounted;
  }
}

bool ZrvCombatSim::seat_taken(int index) const {
  return std::ranges::any_of(world.actors, [&](const auto& a) { return a->alive() && a->mounted == index; });
}

int ZrvCombatSim::free_turret_near(const ZrvActor& actor) const {
  for (int i = 0; i < static_cast<int>(turrets.size()); ++i) {
    const Turret& turret = turrets[static_cast<std::size_t>(i)];
    if (turret.occupant != 0 && seat_taken(i)) continue;
    const Vec3 seat = ZrvHeavy::seat(turret.at, turret.yaw);
    if (flat_distance(actor.position(), seat) <= ZrvHeavy::MOUNT_RANGE &&
        std::abs(actor.position().y - seat.y) < SEAT_HEIGHT)
      return i;
  }
  return -1;
}

void ZrvCombatSim::interact_press(ZrvActor& actor) {
  if (!actor.alive()) return;
  if (actor.mounted >= 0) {
    dismount(actor);
    return;
  }
  const int turret = actor.cook_tick < 0 ? free_turret_near(actor) : -1;
  if (turret >= 0)
    mount(actor, turret);
  else if (ZrvHeavy::carrying_belt(actor))
    drop_belt(actor, true);
}

bool ZrvCombatSim::mount(ZrvActor& actor, int index) {
  if (index < 0 || index >= static_cast<int>(turrets.size()) || !actor.alive() || seat_taken(index))
    return false;
  Turret& turret = turrets[static_cast<std::size_t>(index)];
  turret.occupant = actor.actor_id;
  actor.mounted = index;
  actor.mount_yaw = turret.yaw;
  actor.mount_at = turret.at;
  actor.crouched = false;
  actor.mount_tick = world.tick;
  actor.yaw = ZrvHeavy::clamp_yaw(actor.yaw, turret.yaw);
  actor.pitch = ZrvHeavy::clamp_pitch(actor.pitch);
  actor.place(ZrvHeavy::seat(turret.at, actor.yaw), Vec3{0.0}, true);
  emit(HeavyEvent::Action::mount, &actor, index);
  return true;
}

void ZrvCombatSim::dismount(ZrvActor& actor) {
  const int index = actor.mounted;
  actor.mounted = -1;
  if (index >= 0 && index < static_cast<int>(turrets.size()))
    if (Turret& turret = turrets[static_cast<std::size_t>(index)]; turret.occupant == actor.actor_id)
      turret.occupant = 0;
  emit(HeavyEvent::Action::dismount, &actor, index);
}

void ZrvCombatSim::set_aim(int index, double aim) {
  Turret& turret = turrets[static_cast<std::size_t>(index)];
  if (std::abs(wrap_angle(aim - turret.aim_yaw)) < AIM_STEP) return;
  turret.aim_yaw = aim;
  world.arena.world().move(turret.plate, ZrvHeavy::plate_center(turret.at, aim), aim);
}

void ZrvCombatSim::step() {
  for (Turret& turret : turrets) {
    const bool idle = world.tick - turret.last_shot > IDLE_TICKS;
    turret.heat = std::max(0.0, turret.heat - (idle ? MOUNTED.cool_idle_per_tick : MOUNTED.cool_per_tick));
    if (turret.locked && turret.heat <= MOUNTED.recover) turret.locked = false;
  }
  follow_gunners();
  std::erase_if(dropped, [&](const DroppedBelt& belt) { return world.tick >= belt.expire; });
}

void ZrvCombatSim::follow_gunners() {
  for (int i = 0; i < static_cast<int>(turrets.size()); ++i) {
    Turret& turret = turrets[static_cast<std::size_t>(i)];
    const ZrvActor* gunner = turret.occupant != 0 ? world.get_actor(turret.occupant) : nullptr;
    if (!gunner || !gunner->alive() || gunner->mounted != i) {
      turret.occupant = 0;
      gunner = nullptr;
    }
    set_aim(i, gunner ? ZrvHeavy::clamp_yaw(gunner->yaw, turret.yaw) : turret.yaw);
  }
}

void ZrvCombatSim::heat_up(int index, ZrvActor& gunner) {
  Turret& turret = turrets[static_cast<std::size_t>(index)];
  turret.next_fire = world.tick + MOUNTED.interval_ticks;
  turret.last_shot = world.tick;
  turret.heat += MOUNTED.heat_per_shot;
  if (turret.heat < MOUNTED.overheat) return;
  turret.heat = MOUNTED.overheat;
  turret.locked = true;
  emit(HeavyEvent::Action::overheat, &gunner, index);
}

void ZrvCombatSim::fire_turret(ZrvActor& actor, int view_tick) {
  if (actor.mounted < 0 || actor.mounted >= static_cast<int>(turrets.size())) return;
  const Turret& turret = turrets[static_cast<std::size_t>(actor.mounted)];
  if (turret.locked || world.tick < turret.next_fire) return;
  heat_up(actor.mounted, actor);
  actor.protection_until = 0;
  ++actor.shot_sequence;

  Random random(world.shot_seed(actor));
  const double yaw = ZrvHeavy::clamp_yaw(actor.yaw, turret.yaw);
  const double pitch = ZrvHeavy::clamp_pitch(actor.pitch);
  const double pitch_offset = random.real(-MOUNTED.spread, MOUNTED.spread);
  const double yaw_offset = random.real(-MOUNTED.spread, MOUNTED.spread);
  const Vec3 direction = aim_direction(yaw + yaw_offset, pitch + pitch_offset);
  const Vec3 pivot = ZrvHeavy::pivot(turret.at);
  Vec3 origin = ZrvHeavy::muzzle(turret.at, yaw, pitch);
  // A wall closer than the muzzle stops the shot where the barrel meets it.
  const auto wall = world.arena.world().ray(pivot, origin, WORLD_LAYER);
  if (wall) origin = wall->point;
  const ShotTrace hit =
      wall ? ShotTrace{} : world.trace_shot(actor, origin, direction, MOUNTED.range, view_tick);

  ShotEvent event{.actor_id = actor.actor_id,
                  .shot_sequence = actor.shot_sequence,
                  .weapon_id = Cause::mounted,
                  .origin = snap_milli(origin),
                  .impact = snap_milli(origin + direction * hit.distance)};
  const int damage = static_cast<int>(std::lround(MOUNTED.damage * actor.damage_mult));
  if (!hit.target) {
    world.environment_sim.hit(hit.environment_kind, hit.environment_id, damage, &actor, Cause::mounted);
  } else if (world.hostile(actor, *hit.target) && hit.target->protection_until <= world.tick) {
    event.hits.push_back(hit.target->actor_id);
    world.apply_damage(*hit.target, shielded(*hit.target, origin, damage), &actor, Cause::mounted);
  }
  world.emit(std::move(event));
}

int ZrvCombatSim::shielded(const ZrvActor& target, const Vec3& from, int amount) const {
  if (target.mounted < 0 || target.mounted >= static_cast<int>(turrets.size())) return amount;
  const Turret& turret = turrets[static_cast<std::size_t>(target.mounted)];
  if (!ZrvHeavy::frontal(turret.at, ZrvHeavy::clamp_yaw(target.yaw, turret.yaw), from)) return amount;
  return static_cast<int>(std::lround(amount * (1.0 - MOUNTED.shield_absorb)));
}

void ZrvCombatSim::emit(HeavyEvent::Action action, const ZrvActor* actor, int spot) {
  ++event_sequence;
  world.emit(HeavyEvent{action, actor ? actor->actor_id : 0, spot});
}

}  // namespace zrv
