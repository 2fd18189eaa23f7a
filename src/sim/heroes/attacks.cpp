#include <algorithm>
#include <limits>

#include "sim/heroes/heroes.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double MUZZLE = 1.2;
constexpr double CHEST = 1.0;
constexpr double BOLT_SPEED = 22.0;
constexpr int MOST_JUMPS = 2;

Vec3 chest(const ZrvActor& actor) {
  return actor.position() + UP * CHEST;
}

}  // namespace

void ZrvHeroSim::attack(Summon& summon, ZrvActor& owner, ZrvActor& target, const HeroAbility& ability) {
  const Vec3 origin = summon.body.feet + UP * MUZZLE;
  const Vec3 aim = chest(target);
  world.emit(HeroEvent{owner.actor_id, summon.hero, summon.id, ability.kind, origin, aim});
  switch (ability.kind) {
    case AttackStyle::bolt:
      if (bolts.size() < MAX_BOLTS)
        bolts.push_back({.owner = owner.actor_id,
                         .summon = summon.id,
                         .position = origin,
                         .direction = glm::normalize(aim - origin),
                         .left = ability.range,
                         .damage = ability.damage,
                         .radius = ability.radius});
      break;
    case AttackStyle::blast:
      splash(owner, aim, ability.radius, ability.damage, nullptr);
      break;
    case AttackStyle::chain:
      chain(owner, target, origin, ability);
      break;
    default:
      world.apply_damage(target, ability.damage, &owner, Cause::hero, origin);
  }
}

void ZrvHeroSim::splash(ZrvActor& owner, const Vec3& centre, double radius, int damage,
                        const ZrvActor* spared) {
  for (ZrvActor* actor : world.actor_list()) {
    if (actor == spared || !actor->alive() || !world.hostile(owner, *actor)) continue;
    if (glm::distance(chest(*actor), centre) > radius || !world.arena.visible_between(centre, chest(*actor)))
      continue;
    world.apply_damage(*actor, damage, &owner, Cause::hero, centre);
  }
}

// Jumps from fighter to fighter, each hit once.
void ZrvHeroSim::chain(ZrvActor& owner, ZrvActor& target, const Vec3& origin, const HeroAbility& ability) {
  ActorList hit;
  Vec3 from = origin;
  ZrvActor* next = &target;
  for (int jump = 0; next && jump <= MOST_JUMPS; ++jump) {
    ZrvActor& struck = *next;
    world.apply_damage(struck, ability.damage, &owner, Cause::hero, from);
    hit.push_back(&struck);
    from = chest(struck);
    next = nullptr;
    double nearest = ability.radius;
    for (const auto& actor : world.actors) {
      if (!actor->alive() || !world.hostile(owner, *actor) ||
          std::ranges::find(hit, actor.get()) != hit.end())
        continue;
      const double distance = glm::distance(struck.position(), actor->position());
      if (distance >= nearest || !world.arena.visible_between(from, chest(*actor))) continue;
      next = actor.get();
      nearest = distance;
    }
  }
}

void ZrvHeroSim::step_bolts() {
  for (Bolt& bolt : bolts) {
    ZrvActor* owner = world.get_actor(bolt.owner);
    const bool summoned = std::ranges::find(summons, bolt.summon, &Summon::id) != summons.end();
    if (owner && summoned)
      fly(bolt, *owner);
    else
      bolt.left = 0.0;
  }
  std::erase_if(bolts, [](const Bolt& bolt) { return bolt.left <= 0.0; });
}

// One tick of flight. It ends at the first fighter or wall.
void ZrvHeroSim::fly(Bolt& bolt, ZrvActor& owner) {
  const double reach = std::min(BOLT_SPEED / ZrvRules::HZ, bolt.left);
  const Vec3 start = bolt.position;
  const auto wall = world.arena.world().ray(start, start + bolt.direction * reach, WALK_MASK);
  double nearest = wall ? wall->distance : reach;
  ZrvActor* victim = nullptr;
  for (const auto& actor : world.actors) {
    if (!actor->alive() || !world.hostile(owner, *actor)) continue;
    const double distance = ZrvMatch::ray_capsule_distance(start, bolt.direction, actor->position(),
                                                           ZrvHeavy::hit_top(actor->crouched));
    if (distance <= 0.0 || distance > nearest) continue;
    victim = actor.get();
    nearest = distance;
  }
  bolt.position = start + bolt.direction * nearest;
  bolt.left = victim || wall ? 0.0 : bolt.left - reach;
  if (victim) {
    world.apply_damage(*victim, bolt.damage, &owner, Cause::hero, start);
    splash(owner, bolt.position, bolt.radius, bolt.damage, victim);
  }
}

}  // namespace zrv
