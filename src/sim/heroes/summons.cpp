#include <algorithm>

#include "sim/heroes/heroes.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int CHOICE_TICKS = 6;
constexpr int PLAN_TICKS = 15;
constexpr double EYE = 1.2;
constexpr double CHEST = 1.0;
constexpr double CLOSE_COMBAT = 2.0;
constexpr double DASH_REACH = 2.5;
constexpr double NEAR_SHARE = 0.7;  // of its reach: so near a hero stands and attacks
constexpr double WAYPOINT_RANGE = 1.0;
constexpr double GOAL_SHIFT = 1.5;
constexpr double ARRIVED = 0.3;
constexpr double HELD_UP = 0.2;  // of his speed: with less he runs straight against something
constexpr int ASIDE_TICKS = 12;
constexpr double JUMP_HEIGHT = 0.6;
constexpr double TERMINAL_SPEED = -20.0;

}  // namespace

void ZrvHeroSim::step() {
  std::erase_if(summons, [&](const Summon& s) { return world.tick >= s.end || !world.get_actor(s.owner); });
  for (Summon& summon : summons)
    if (world.tick >= summon.start) step_summon(summon, *world.get_actor(summon.owner));
  step_bolts();
}

void ZrvHeroSim::step_summon(Summon& summon, ZrvActor& owner) {
  const HeroAbility& ability = *world.content.heroes.ability(summon.hero);
  ZrvActor* target = world.get_actor(summon.target);
  if (!target || !target->alive() || world.tick % CHOICE_TICKS == summon.id % CHOICE_TICKS)
    target = world.nearest_enemy(owner, summon.body.feet);
  summon.target = target ? target->actor_id : 0;

  const Vec3 goal = target ? target->position() : owner.position();
  const double distance = glm::distance(summon.body.feet, goal);
  const bool visible =
      target && world.arena.visible_between(summon.body.feet + UP * EYE, target->position() + UP * CHEST);
  const bool close_combat = ability.kind == AttackStyle::dash || ability.kind == AttackStyle::melee;
  const bool near = distance < (close_combat ? CLOSE_COMBAT : NEAR_SHARE * ability.range);
  move(summon, goal, visible && near ? 0.0 : ability.speed);
  if (!target) return;

  summon.aim = target->position() + UP * CHEST;
  const Vec3 to = target->position() - summon.body.feet;
  summon.yaw = std::atan2(-to.x, -to.z);
  const double reach =
      ability.kind == AttackStyle::dash ? std::min(ability.range, DASH_REACH) : ability.range;
  if (world.tick < summon.next_attack || !visible || distance > reach) return;
  summon.next_attack = world.tick + ability.interval_ticks;
  summon.attack = world.tick;
  attack(summon, owner, *target, ability);
}

// The next point of the way around an obstacle; nothing while no way is known.
std::optional<Vec3> ZrvHeroSim::next_waypoint(Summon& summon, const Vec3& goal) const {
  std::vector<Vec3>& path = summon.path;
  const Vec3& at = summon.body.feet;
  // A way that still leads there is kept: a new one may start behind him, and he would go to and fro.
  const bool good = !path.empty() && glm::distance(path.back(), goal) < GOAL_SHIFT &&
                    world.arena.visible_between(at + UP * CHEST, path.front() + UP * CHEST);
  if (!good && (summon.path_tick < 0 || world.tick - summon.path_tick >= PLAN_TICKS)) {
    summon.path_tick = world.tick;
    path = world.bots.plan_route(at, goal);
    if (!path.empty()) path.push_back(goal);  // the enemy may stand behind a last corner
  }
  while (summon.body.grounded && path.size() > 1 && world.bots.straight_way(at, path[1]))
    path.erase(path.begin());
  const auto ahead = std::ranges::find_if(
      path, [&](const Vec3& point) { return glm::distance(point, at) > WAYPOINT_RANGE; });
  path.erase(path.begin(), ahead);
  return path.empty() ? std::nullopt : std::optional(path.front());
}

void ZrvHeroSim::move(Summon& summon, const Vec3& goal, double speed) {
  Motion& body = summon.body;
  Vec3 destination = goal;
  // A hero in a jump keeps his way: from up there others look open that aren't from the floor.
  const bool on_his_way = !body.grounded && !summon.path.empty();
  if (speed > 0.0 && (on_his_way || !world.bots.straight_way(body.feet, goal)))
    destination = next_waypoint(summon, goal).value_or(body.feet);
  else
    summon.path.clear();
  const Vec3 to{destination.x - body.feet.x, 0.0, destination.z - body.feet.z};
  const double distance = glm::length(to);
  Vec3 level = distance > ARRIVED ? to * (speed / distance) : Vec3{0.0};
  if (world.tick < summon.aside_until) level = glm::cross(level, summon.aside);
  double vertical = std::max(TERMINAL_SPEED, body.velocity.y + ZrvRules::GRAVITY / ZrvRules::HZ);
  // Who stands to shoot at somebody above him doesn't hop.
  if (body.grounded)
    vertical = speed > 0.0 && destination.y > body.feet.y + JUMP_HEIGHT ? ZrvRules::JUMP : 0.0;
  body.velocity = {level.x, vertical, level.z};
  const Motion before = body;
  body = world.arena.world().slide(body, ZrvRules::TICK_SECONDS);
  // A barrel or the edge of a roof, which he gets past on one side or the other.
  const double went = flat_distance(before.feet, body.feet) * ZrvRules::HZ;
  if (world.tick < summon.aside_until || !before.grounded || went >= HELD_UP * glm::length(level)) return;
  summon.aside_until = world.tick + ASIDE_TICKS;
  summon.aside = -summon.aside;
}

}  // namespace zrv
