// The members of a snapshot and of all records in it.
#pragma once

#include "sim/rules/constants.h"
#include "sim/rules/numbers.h"
#include "sim/wire/fields.h"
#include "sim/wire/snapshot.h"

namespace zrv {

template <class Wire>
void fields(Wire& wire, Of<Wire, ZoneState>& zone) {
  wire("owner", zone.owner);
  wire("capturing_team", zone.capturing_team);
  wire("capture_ticks", zone.capture_ticks, {0, ZrvRules::CAPTURE_TICKS});
  wire("contested", zone.contested);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, ActorState>& a) {
  constexpr Range STOCK{0, 1000};
  constexpr Range SCORE{0, 500};
  wire("actor_id", a.actor_id, ID);
  wire("life_id", a.life_id, ID);
  wire("spawn_tick", a.spawn_tick);
  wire("tick", a.tick);
  wire.optional("player_id", a.player_id);
  wire("team", a.team, RED_OR_BLUE);
  wire("is_bot", a.is_bot);
  wire("position", a.position);
  wire("velocity", a.velocity);
  wire("grounded", a.grounded);
  wire("health", a.health, {0, 125});
  wire("alive", a.alive);
  wire("protection_until", a.protection_until);
  wire("yaw", a.yaw);
  wire("pitch", a.pitch);
  wire("ammo", a.ammo);
  wire("weapon_id", a.weapon_id);
  wire("weapon_slot", a.weapon_slot, {0, 3});
  wire("shot_sequence", a.shot_sequence);
  wire("sequence", a.sequence, {-1, ZrvRules::MAX_WHOLE});
  wire.optional("kills", a.kills);
  wire.optional("deaths", a.deaths);

  wire.sparse("rep", a.rep, 0);
  wire.sparse("streak", a.streak, 0);
  wire.sparse("streak_used", a.streak_used, 0, {0, 15});
  wire.sparse("phone_until", a.phone_until, 0);
  wire.sparse("homie_owner", a.homie_owner, 0);
  wire.sparse("shoes_until", a.shoes_until, 0);
  wire.sparse("dual_until", a.dual_until, 0);
  wire.sparse("lace_until", a.lace_until, 0);
  wire.sparse("brox_kills", a.brox_kills, 0, SCORE);
  wire.sparse("brox_assists", a.brox_assists, 0, SCORE);
  wire.sparse("firefighter_defeats", a.firefighter_defeats, 0, SCORE);
  wire.sparse("captures", a.captures, 0, SCORE);

  wire.sparse("offhand_ammo", a.offhand_ammo);
  wire.sparse("offhand_reload_until", a.offhand_reload_until, 0);
  wire.sparse("shot_hand", a.shot_hand, Hand::right, PLACES<Hand>);
  wire.sparse("phone_call", a.phone_call, CallIn::none);
  wire.sparse("hero_id", a.hero_id, {1});
  wire.sparse("reload_until", a.reload_until, 0);
  wire.sparse("model", a.model, Model::none, {0, static_cast<int>(Model::none) - 1});
  wire.sparse("mag", a.mag, Mag::none, {0, static_cast<int>(Mag::none) - 1});
  wire.sparse("armor", a.armor, 0, STOCK);
  wire.sparse("grenades", a.grenades, 2, {0, 5});
  wire.sparse("molotovs", a.molotovs, 2, {0, 2});
  wire.sparse("throwable", a.throwable, Throwable::grenade, PLACES<Throwable>);
  wire.sparse("medkits", a.medkits, 0, STOCK);
  wire.sparse("view_mode", a.view_mode, ViewMode::first_person, STOCK);
  wire.sparse("rpg", a.rpg, 0, STOCK);
  wire.sparse("cv", a.cv, 0);
  wire.sparse("crouch", a.crouch, 0, STOCK);
  wire.sparse("mounted", a.mounted, 0, STOCK);
  wire.sparse("max_health", a.max_health, 100, STOCK);
  wire.sparse("cook", a.cook);
  wire.sparse("belt", a.belt, 0, STOCK);
  wire.sparse("armor_max", a.armor_max, 0, STOCK);
  wire.sparse("skin", a.skin);
  wire.sparse("skf", a.skf, 0, {1});
  wire.sparse("name", a.name, {1});
  wire.sparse("avatar", a.avatar, {1});
  wire.sparse("cos", a.cos, {1});
  wire.sparse("equipped_cosmetic_id", a.equipped_cosmetic_id, {1});
}

template <class Wire>
void fields(Wire& wire, Of<Wire, DrivebyState>& car) {
  wire("id", car.id, ID);
  wire("team", car.team, RED_OR_BLUE);
  wire("owner", car.owner);
  wire("lane", car.lane);
  wire("direction", car.direction);
  wire("start_tick", car.start_tick);
  wire("end_tick", car.end_tick);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, GrenadeView>& grenade) {
  wire.optional("k", grenade.k, PLACES<Throwable>);
  wire("id", grenade.id, ID);
  wire("p", grenade.p);
  wire("t", grenade.t);
}

template <class Wire>
void columns(Wire& wire, Of<Wire, HeavyState::Spawned>& turret) {
  wire.column(turret.at.x);
  wire.column(turret.at.y);
  wire.column(turret.at.z);
  wire.column(turret.yaw);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, HeavyState>& heavy) {
  constexpr Range ENTRY{-1000, 1000};
  wire("h", heavy.h, {0, 16}, ENTRY);
  wire("b", heavy.b, {0, 16}, ENTRY);
  wire("a", heavy.a, {0, 16}, ENTRY);
  wire.sparse("d", heavy.d, {0, 4});
  wire.sparse("x", heavy.x, {0, 4});
}

template <class Wire>
void fields(Wire& wire, Of<Wire, FireAreaView>& fire) {
  wire("id", fire.id, ID);
  wire("p", fire.p);
  wire("t", fire.t);
  wire("o", fire.o);
  wire("s", fire.s);
}

template <class Wire>
void columns(Wire& wire, Of<Wire, EnvironmentState::Barrel>& barrel) {
  wire.column(barrel.health, {0, 80});
  wire.column(barrel.fuse);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, EnvironmentState::Person>& person) {
  wire("id", person.id, ID);
  wire("p", person.p);
  wire("health", person.health, {0, 100});
}

template <class Wire>
void fields(Wire& wire, Of<Wire, EnvironmentState::Truck>& truck) {
  wire("p", truck.p);
  wire("yaw", truck.yaw);
  wire("phase", truck.phase);
  wire("until", truck.until);
  wire("target", truck.target, ID);
  wire("people", truck.people, {0, 2});
}

template <class Wire>
void fields(Wire& wire, Of<Wire, EnvironmentState>& environment) {
  wire("barrels", environment.barrels, {4, 4});
  wire("truck", environment.truck);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, HeroSummonState>& hero) {
  wire.members(11);
  wire("id", hero.id, ID);
  wire("owner", hero.owner, ID);
  wire("team", hero.team, RED_OR_BLUE);
  wire("hero", hero.hero);
  wire("p", hero.p);
  wire("v", hero.v);
  wire("yaw", hero.yaw);
  wire("start", hero.start);
  wire("end", hero.end);
  wire("attack", hero.attack);
  wire("aim", hero.aim);
}

template <class Wire>
void fields(Wire& wire, Of<Wire, Snapshot>& s) {
  wire("match_id", s.match_id);
  wire("tick", s.tick);
  wire("phase", s.phase);
  wire("active_ticks", s.active_ticks);
  wire("red_score", s.red_score);
  wire("blue_score", s.blue_score);
  wire("zones", s.zones);
  wire("actors", s.actors, {0, ZrvRules::MAX_ACTORS});
  wire.optional("snitch", s.snitch, {0, 64});
  wire.optional("drivebys", s.drivebys, {0, 16});
  wire.optional("grenades", s.grenades, {0, 24});
  wire.optional("rpg", s.rpg, {0, 2}, FLAG);
  wire.optional("mode", s.mode);
  wire.optional("map", s.map, {1});
  wire.optional("heavy", s.heavy);
  wire.optional("powerups", s.powerups, {0, 15});
  wire.optional("fires", s.fires, {0, 16});
  wire.optional("environment", s.environment);
  wire.optional("heroes", s.heroes, {0, 8});
  wire.optional("hero_fallbacks", s.hero_fallbacks, {0, ZrvRules::MAX_ACTORS}, {0, 6});
}

}  // namespace zrv
