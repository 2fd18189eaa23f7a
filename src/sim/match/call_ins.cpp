/*
 * Checks, starts and winds up the call-ins that a fighter earns with his streak. `call_in` passes
 * the gate in `can_call_in`, marks the kind as used and sets the phone timer, and then branches to
 * the snitch clock, the homies, the list of cars or the hero. Bots pick a kind through
 * `bot_call_choice`, which asks the same gate. `step_call_ins` carries on what was started: it
 * steps the heroes, drops finished cars, fires volleys and takes away homies whose time or owner
 * is gone.
 */
#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int BOT_CHOICE_TICKS = 15;
constexpr double HOMIE_GAP = 1.4;
constexpr double KERB = 1.8;  // from the lane, away from the middle of the street
constexpr int HOMIE_PROTECTION_TICKS = 30;

}  // namespace

// A side without an entry gets 0, which is never later than the current tick and so reads as no
// snitch running.
int ZrvMatch::snitch_tick(Side of) const {
  for (const auto& [side, until] : snitch_until)
    if (side == of) return until;
  return 0;
}

bool ZrvMatch::revealed_to_enemies(const ZrvActor& actor) const {
  return std::ranges::any_of(
      snitch_until, [&](const auto& entry) { return entry.first != side(actor) && entry.second > tick; });
}

// Homies cannot call anything themselves, and nobody can while his last call is still on the
// phone.
bool ZrvMatch::can_call_in(const ZrvActor* actor, CallIn kind) const {
  if (!actor || !actor->alive() || actor->homie_owner > 0 || tick < actor->phone_until) return false;
  if (!ZrvRules::call_in_ready(actor->streak, actor->streak_used, kind)) return false;
  switch (kind) {
    case CallIn::hero:
      return hero_sim.can_summon(actor);
    case CallIn::driveby:
      return std::ranges::none_of(drivebys, [&](const DrivebyCar& car) { return car_friendly(car, *actor); });
    case CallIn::homies:
      // The whole group must fit, or none may come. Dead homies do not block a new call, but they
      // take up places in `actors` until they are removed.
      return static_cast<int>(actors.size()) + ZrvRules::row(kind).count <= ZrvRules::MAX_ACTORS &&
             std::ranges::none_of(
                 actors, [&](const auto& a) { return a->homie_owner == actor->actor_id && a->alive(); });
    default:
      return true;
  }
}

// Calls of one side add up instead of starting over. With an end at tick 500 and a call that
// starts at 400, the new end is 500 plus the duration; had the old one ended at 300, it would be
// 400 plus the duration.
void ZrvMatch::call_snitch(Side caller, int starts) {
  auto entry = std::ranges::find(snitch_until, caller, &SnitchMap::value_type::first);
  if (entry == snitch_until.end()) entry = snitch_until.insert(entry, {caller, 0});
  entry->second = std::max(entry->second, starts) + ZrvRules::row(CallIn::snitch).duration_ticks;
}

bool ZrvMatch::call_in(ZrvActor& actor, CallIn kind) {
  if (!can_call_in(&actor, kind)) return false;
  const int starts = tick + ZrvRules::PHONE_TICKS;
  actor.streak_used |= ZrvRules::call_in_mask(kind);
  actor.phone_until = starts;
  actor.phone_call = kind;
  // Raised before the branches, because `plan_driveby` takes it as the car's id and the event's id
  // is built from it.
  ++call_sequence;
  switch (kind) {
    case CallIn::snitch:
      call_snitch(side(actor), starts);
      break;
    case CallIn::homies:
      // New fighters may make `actors` reallocate, but `actor` stays valid: the vector holds
      // pointers, not the fighters themselves.
      for (int i = 0; i < ZrvRules::row(kind).count; ++i) spawn_homie(actor, i);
      break;
    case CallIn::driveby:
      drivebys.push_back(plan_driveby(actor, starts));
      break;
    case CallIn::hero:
      hero_sim.summon(actor, starts);
      break;
    case CallIn::none:
      break;
  }
  emit(CallInEvent{kind, actor.team, actor.actor_id, starts});
  return true;
}

CallIn ZrvMatch::bot_call_choice(const ZrvActor& actor) const {
  // Spreads the bots' choices over the ticks: the bot with id 3 looks at ticks 3, 18, 33 and so
  // on.
  if (tick < actor.phone_until || tick % BOT_CHOICE_TICKS != actor.actor_id % BOT_CHOICE_TICKS)
    return CallIn::none;
  constexpr int KINDS = 4;
  for (int i = 0; i < KINDS; ++i) {
    // Each bot starts at another kind and goes round all four: id 5 tries the values 2, 3, 4, 1.
    const auto kind = static_cast<CallIn>(1 + (actor.actor_id + i) % KINDS);
    if (can_call_in(&actor, kind)) return kind;
  }
  return CallIn::none;
}

double ZrvMatch::homie_lane(const Vec3& at) const {
  const ZrvMapData& map = arena.map();
  return map.driveby_lanes[lane_offset(map, at) >= 0.0 ? 1 : 0];
}

Vec3 ZrvMatch::homie_drop_spot(const ZrvActor& owner, int index) const {
  const ZrvMapData& map = arena.map();
  const double lane = homie_lane(owner.position());
  // The sign of the lane, so that the kerb lies further out on both sides: lane 3 gives 4.8 and
  // lane -3 gives -4.8. A lane at 0 has no outer side, and the homies stand on it.
  const double side = lane > 0.0 ? 1.0 : lane < 0.0 ? -1.0 : 0.0;
  // Clamped before the gaps are added, so the homie with index 2 may stand up to 2.8 past the
  // clamp.
  const double along = std::clamp(along_route(map, owner.position()), -map.driveby_clamp, map.driveby_clamp);
  return route_point(map, lane + KERB * side, along + HOMIE_GAP * index);
}

ZrvActor* ZrvMatch::spawn_homie(const ZrvActor& owner, int index) {
  if (static_cast<int>(actors.size()) >= ZrvRules::MAX_ACTORS) return nullptr;
  const Vec3 spot = homie_drop_spot(owner, index);
  ZrvActor& homie = *actors.emplace_back(std::make_unique<ZrvActor>(next_homie_id++, owner.team, arena));
  homie.is_bot = true;
  homie.homie_owner = owner.actor_id;
  homie.yaw = owner.yaw;
  homie.spawn_tick = homie.state_tick = tick;
  const int starts = tick + ZrvRules::PHONE_TICKS;
  homie.expire_tick = ZrvRules::homies_leave(tick);
  // Protection lasts through the phone delay and 30 ticks more.
  homie.protection_until = starts + HOMIE_PROTECTION_TICKS;
  homie.place(spot);
  return &homie;
}

void ZrvMatch::step_call_ins() {
  hero_sim.step();
  const CallInRow& rule = ZrvRules::row(CallIn::driveby);
  // Finished cars go first, so none of them fires on its end tick.
  std::erase_if(drivebys, [&](const DrivebyCar& car) { return tick >= car.end_tick; });
  for (const DrivebyCar& car : drivebys)
    if (tick >= car.start_tick && (tick - car.start_tick) % rule.volley_ticks == 0 &&
        driveby_cruising(car, tick))
      fire_volley(car);
  // Walks a copy of the list, since `remove_actor` changes `actors` on the way.
  for (const ZrvActor* actor : actor_list()) {
    if (actor->homie_owner == 0) continue;
    if (tick < actor->expire_tick && get_actor(actor->homie_owner)) continue;
    bots.forget(actor->actor_id);
    remove_actor(actor->actor_id);
  }
}

}  // namespace zrv
