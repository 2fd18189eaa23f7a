/*
 * Turns a hit into lost armour and health and, when no health is left, into a death with its
 * credit. `apply_damage` takes the amount through cover and then armour, `die` clears what ends
 * with a life, and `credit_kill` shares out kills, streak, rep and score.
 */
#include <algorithm>

#include "sim/actor/cover.h"
#include "sim/match/brox_points.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int DEAD_HOMIE_TICKS = 45;

int scaled(int amount, double factor) {
  return static_cast<int>(std::lround(amount * factor));
}

// Armour takes its share, but no more than is left of it. If it absorbs half, a hit of 40 on 12
// armour loses 12 here and 28 go on to health.
int soaked(const ZrvActor& target, int amount) {
  return std::min(target.armor, scaled(amount, ZrvRules::row(target.loadout.armor).absorb));
}

}  // namespace

// Every factor leaves a whole number: clients and bots reckon with the same steps.
void ZrvMatch::apply_damage(ZrvActor& target, int amount, ZrvActor* attacker, Cause cause,
                            const std::optional<Vec3>& origin) {
  if (!target.alive() || target.protection_until > tick) return;
  if (amount > 0) target.lace_until = 0;
  if (attacker)
    amount = scaled(amount, ZrvCover::damage_scale(target, origin.value_or(attacker->position()), cause));
  const int kept_off = soaked(target, amount);
  target.armor -= kept_off;
  amount -= kept_off;
  if (amount > 0) ZrvBroxPoints::damage(*this, target, attacker, cause);
  target.health = std::max(0, target.health - amount);
  if (!target.alive()) die(target, attacker, cause);
}

void ZrvMatch::die(ZrvActor& target, ZrvActor* attacker, Cause cause) {
  // Comes before the resets below, while the target's streak and shoes are still as they were when
  // he fell.
  ZrvBroxPoints::defeated(*this, target, attacker, cause);
  target.death_tick = tick;
  ++target.deaths;
  target.streak = 0;
  target.streak_used = 0;
  target.phone_until = 0;
  target.phone_call = CallIn::none;
  target.shoes_until = 0;
  target.end_dual();
  target.lace_until = 0;
  combat.on_death(target);
  // Brings the end forward for `step_call_ins`, which then removes the body.
  if (target.homie_owner > 0) target.expire_tick = tick + DEAD_HOMIE_TICKS;
  const bool credited = attacker && hostile(*attacker, target);
  if (credited) credit_kill(target, *attacker, cause);
  // Sent after the credit, so the streak already counts this kill. Without credit, as for a death
  // by one's own hand, the killer is 0.
  emit(KillEvent{.killer = credited ? attacker->actor_id : 0,
                 .victim = target.actor_id,
                 .cause = cause,
                 .streak = attacker ? attacker->streak : 0});
}

void ZrvMatch::credit_kill(ZrvActor& target, ZrvActor& attacker, Cause cause) {
  const bool by_homie = attacker.homie_owner > 0;
  const bool of_homie = target.homie_owner > 0;
  ++attacker.kills;
  // Somebody who is dead when his kill comes in still gets the kill, but no streak. Kills by
  // homies or of homies add none either.
  if (attacker.alive() && !by_homie && !of_homie && points_eligible(cause)) ++attacker.streak;
  // Rep for a homie's kill goes to his owner, and to nobody if the owner has left.
  ZrvActor* owner = by_homie ? get_actor(attacker.homie_owner) : nullptr;
  if (ZrvActor* earner = by_homie ? owner : &attacker)
    earner->earn_rep(cause == Cause::driveby ? ZrvRules::REP_DRIVEBY_KILL : ZrvRules::REP_KILL);
  // A killed homie is worth rep and a kill, but no score.
  if (of_homie) return;
  if (mode == Mode::tdm && phase == Phase::active) ++(attacker.team == Team::red ? red_score : blue_score);
  if (mode == Mode::ffa && owner) ++owner->kills;
}

}  // namespace zrv
