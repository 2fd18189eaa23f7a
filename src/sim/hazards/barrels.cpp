/*
 * Sets up the barrels of a match and carries them from damage through the fuse to the explosion.
 * Hits, blasts, fire and burnt-down fuses all go through damage_barrel, which queues a blast when
 * health reaches 0. work_off_blasts empties that queue one by one, so a chain of barrels does not
 * recurse. Firefighters take hits, blasts and fire through the same entry points, and step also
 * drives the truck.
 */
#include <algorithm>

#include "sim/hazards/environment.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double RADIUS = 0.38;
constexpr double HEIGHT = 1.0;
constexpr int FUSE_HEALTH = 20;
constexpr int FUSE_TICKS = 60;
constexpr double BARREL_MIDDLE = 0.5;
constexpr double PERSON_MIDDLE = 0.9;

// What an explosion does at that distance; nothing out of reach.
int blast_damage(int damage, double distance, double radius) {
  // Falls evenly with distance and drops fractions: damage 100 and radius 5 give 50 at 2.5. The
  // edge itself still gives 1.
  return distance > radius ? 0 : std::max(1, static_cast<int>(damage * (1.0 - distance / radius)));
}

}  // namespace

void ZrvEnvironmentSim::build() {
  barrels.clear();
  blasts_.clear();
  blasting_ = false;
  truck.reset();
  firefighters.clear();
  next_dispatch = 0;
  next_firefighter_ = 1;
  // Drawn from the match seed, so the same seed repeats the same sequence.
  random_ = Random(static_cast<std::uint64_t>(world.seed_value) + 157);
  for (const Vec3& at : world.arena.map().environment.barrels) {
    // The index is also the body's environment_id, which lets hit() find the barrel without a
    // search. Barrels must therefore keep their places in the list.
    const int index = static_cast<int>(barrels.size());
    const BodyId body = world.arena.world().add({.shape = cylinder_shape(RADIUS, HEIGHT),
                                                 .centre = at + UP * (HEIGHT / 2),
                                                 .layers = ENVIRONMENT_LAYER,
                                                 .fixed = false,
                                                 .environment_kind = EnvironmentKind::barrel,
                                                 .environment_id = index});
    barrels.push_back({.position = at, .body = body});
  }
}

void ZrvEnvironmentSim::step() {
  for (int i = 0; i < static_cast<int>(barrels.size()); ++i) {
    const Barrel& barrel = barrels[static_cast<std::size_t>(i)];
    // A fuse of 0 means not lit. A burnt-down fuse works as damage credited to whoever is stored
    // as owner.
    if (barrel.health > 0 && barrel.fuse != 0 && world.tick >= barrel.fuse)
      damage_barrel(i, BARREL_HEALTH, world.get_actor(barrel.owner));
  }
  if (truck) step_truck();
}

void ZrvEnvironmentSim::hit(EnvironmentKind kind, int id, int amount, ZrvActor* owner, Cause cause) {
  if (kind == EnvironmentKind::barrel) damage_barrel(id, amount, owner);
  if (kind == EnvironmentKind::firefighter) damage_firefighter(id, amount, owner, cause);
}

void ZrvEnvironmentSim::damage_barrel(int index, int amount, ZrvActor* owner) {
  // An amount of 0 must change nothing, since blast() passes it for barrels out of reach and it
  // would otherwise replace the owner.
  if (index < 0 || index >= static_cast<int>(barrels.size()) || amount <= 0) return;
  Barrel& barrel = barrels[static_cast<std::size_t>(index)];
  // Keeps a barrel from being queued twice.
  if (barrel.health == 0) return;
  barrel.health = std::max(0, barrel.health - amount);
  // The last one to damage the barrel is credited with the explosion; damage without an owner
  // clears the credit.
  barrel.owner = owner ? owner->actor_id : 0;
  barrel.side = owner ? world.side(*owner) : Side();
  // Only the first drop to 20 or less lights the fuse, and later hits do not restart it. Lit at
  // tick 100, it burns down at tick 160.
  if (barrel.health <= FUSE_HEALTH && barrel.fuse == 0) barrel.fuse = world.tick + FUSE_TICKS;
  if (barrel.health > 0) return;
  blasts_.push_back({index, barrel.owner, barrel.side});
  work_off_blasts();
}

// Barrels that blow each other up take their turns here instead of nesting.
void ZrvEnvironmentSim::work_off_blasts() {
  // A call from within an explosion returns here, and the loop already running takes up the new
  // entry.
  if (blasting_) return;
  blasting_ = true;
  for (std::size_t i = 0; i < blasts_.size(); ++i) {
    // Copied, and the loop goes by index, because an explosion may add to blasts_ and move its
    // contents.
    const Blast blast = blasts_[i];
    Barrel& barrel = barrels[static_cast<std::size_t>(blast.barrel)];
    if (barrel.exploded) continue;
    barrel.exploded = true;
    barrel.fuse = 0;
    // On no layer the body blocks neither shots nor sight, and this comes before the explosion so
    // that the wreck does not shield others. The body itself stays in the world.
    world.arena.world().set_layers(barrel.body, 0);
    const Vec3 at = barrel.position;
    world.explode(at + UP * 0.4, ZrvRules::GRENADE_RADIUS, ZrvRules::GRENADE_DAMAGE,
                  world.get_actor(blast.owner), blast.side, Cause::barrel);
    world.fire_sim.ignite(at, blast.owner, blast.side);
  }
  blasts_.clear();
  blasting_ = false;
}

void ZrvEnvironmentSim::blast(const Vec3& at, double radius, int damage, ZrvActor* owner, Cause cause) {
  const auto reaches = [&](const Vec3& middle) {
    // Distance counts to the middle of the target, not to its surface. Without a clear line from
    // just above the blast the amount is 0.
    const int amount = blast_damage(damage, glm::distance(middle, at), radius);
    return amount > 0 && world.arena.visible_between(at + UP * 0.2, middle) ? amount : 0;
  };
  for (int i = 0; i < static_cast<int>(barrels.size()); ++i)
    if (const Barrel& barrel = barrels[static_cast<std::size_t>(i)]; barrel.health > 0)
      damage_barrel(i, reaches(barrel.position + UP * BARREL_MIDDLE), owner);
  for (const Firefighter& person : firefighters)
    if (person.health > 0)
      damage_firefighter(person.id, reaches(person.position + UP * PERSON_MIDDLE), owner, cause);
}

void ZrvEnvironmentSim::burn(const ZrvFireSim::Area& area, int amount) {
  ZrvActor* owner = world.get_actor(area.owner);
  const auto reaches = [&](const Vec3& base, double middle) {
    // Distance runs from base to base, while sight goes to the middle. Unlike a blast, fire does
    // the same amount anywhere within its radius.
    return glm::distance(base, area.position) <= ZrvFireSim::RADIUS &&
           world.arena.visible_between(area.position + UP * 0.2, base + UP * middle);
  };
  // Exploded barrels need no check here, as damage_barrel passes over those without health.
  for (int i = 0; i < static_cast<int>(barrels.size()); ++i)
    if (reaches(barrels[static_cast<std::size_t>(i)].position, BARREL_MIDDLE))
      damage_barrel(i, amount, owner);
  for (const Firefighter& person : firefighters)
    if (reaches(person.position, PERSON_MIDDLE)) damage_firefighter(person.id, amount, owner, Cause::molotov);
}

}  // namespace zrv
