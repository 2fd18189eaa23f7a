#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double WALL_GAP = 0.08;

// Where the throwable leaves the hand, but never behind a wall that the thrower leans on.
Vec3 release_point(const ZrvActor& actor, const CollisionWorld& world) {
  const Vec3 hand = ZrvGrenadeArc::hand(actor.position(), actor.yaw, actor.crouched);
  const Vec3 chest =
      actor.position() + UP * (actor.crouched ? ZrvGrenadeArc::HAND_UP_CROUCHED : ZrvGrenadeArc::HAND_UP);
  const auto wall = world.ray(chest, hand, WORLD_LAYER);
  return wall ? wall->point + glm::normalize(chest - hand) * WALL_GAP : hand;
}

void spend_throwable(ZrvActor& actor) {
  if (actor.throwable != Throwable::grenade) {
    --(actor.*CARRIED[actor.throwable]);
    return;
  }
  if (actor.free_grenades > 0)
    --actor.free_grenades;
  else
    ++actor.used.grenade;
  actor.count_grenades();
}

}  // namespace

bool ZrvMatch::throw_grenade(ZrvActor& actor, int cooked, bool dropped) {
  if ((!actor.alive() && !dropped) || actor.throwable_count() <= 0 || grenades_live.size() >= MAX_GRENADES)
    return false;
  if (!dropped && tick < actor.next_grenade_tick) return false;
  const Throwable kind = actor.throwable;
  spend_throwable(actor);
  actor.next_grenade_tick = tick + ZrvRules::GRENADE_COOLDOWN_TICKS;
  const Vec3 velocity =
      dropped ? actor.velocity() * 0.5 : ZrvGrenadeArc::launch(actor.yaw, actor.pitch, actor.velocity());
  const int fuse = std::max(0, ZrvRules::GRENADE_FUSE_TICKS - (ZrvRules::row(kind).cooks ? cooked : 0));
  grenades_live.push_back({.kind = kind,
                           .id = next_grenade_id++,
                           .owner = actor.actor_id,
                           .side = side(actor),
                           .flight = {release_point(actor, arena.world()), velocity},
                           .explode_tick = tick + fuse});
  emit(ThrowEvent{kind, actor.actor_id, grenades_live.back().id});
  return true;
}

void ZrvMatch::step_grenades() {
  // An explosion may make a dying fighter drop another one, which moves from the next tick on.
  std::size_t count = grenades_live.size();
  for (std::size_t i = 0; i < count;) {
    const bool touched = ZrvGrenadeArc::step(grenades_live[i].flight, arena.world());
    const LiveGrenade grenade = grenades_live[i];
    const bool due = tick >= grenade.explode_tick;
    if (!due && !(ZrvRules::row(grenade.kind).breaks && touched)) {
      ++i;
      continue;
    }
    grenades_live.erase(grenades_live.begin() + static_cast<std::ptrdiff_t>(i));
    --count;
    switch (grenade.kind) {
      case Throwable::grenade:
        explode(grenade.flight.position, ZrvRules::GRENADE_RADIUS, ZrvRules::GRENADE_DAMAGE,
                get_actor(grenade.owner), grenade.side, Cause::grenade);
        break;
      case Throwable::molotov:
        if (touched) fire_sim.ignite(grenade.flight.position, grenade.owner, grenade.side);
        break;
    }
  }
}

std::vector<GrenadeView> ZrvMatch::grenade_states() const {
  std::vector<GrenadeView> views;
  for (const LiveGrenade& g : grenades_live)
    views.push_back({.k = g.kind, .id = g.id, .p = snap_centi(g.flight.position), .t = g.explode_tick});
  return views;
}

}  // namespace zrv
