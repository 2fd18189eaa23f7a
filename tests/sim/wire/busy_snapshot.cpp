/*
 * Makes two snapshots for the wire tests, an ordinary one and one with nearly everything filled
 * in, and writes either as a packet's text. A Maker invents the fighters and places from a random
 * source with a fixed seed, so each run gives the same values. The busy snapshot starts as the
 * usual one and then has its lists replaced or filled up.
 */
#include "tests/sim/wire/busy_snapshot.h"

#include <cstdio>

#include "base/random.h"
#include "sim/heroes/catalog.h"

namespace zrv {

namespace {

// Other ticks are set relative to this one, so timers stay running or over as meant if it changes.
constexpr int TICK = 123456;

// Each place and angle is drawn from the one source in turn, so adding, dropping or moving a call
// changes all values after it.
class Maker {
 public:
  // Braces make the three draws happen from left to right; in a plain function call their order
  // would be open.
  Vec3 point() { return snap_milli(Vec3{random_.real(-48, 48), random_.real(0, 9), random_.real(-34, 34)}); }
  Vec3 mark() { return snap_centi(point()); }
  double angle() { return std::round(random_.real(-3.1, 3.1) * 10000.0) / 10000.0; }

  ActorState fighter(int id, bool bot) {
    ActorState a{.actor_id = id, .life_id = 12, .spawn_tick = TICK - 1700, .tick = TICK, .is_bot = bot};
    // 24 characters of prefix, 12 digits and the closing zero make 37.
    char player[37];
    std::snprintf(player, sizeof player, "6f1c2a34-9b1d-4c55-8e21-%012d", id);
    if (!bot) a.player_id = player;
    a.team = id % 2 ? Team::red : Team::blue;
    a.position = point();
    a.velocity = point() * 0.1;
    // A tenth of a point in thousandths has a fourth decimal, so it is snapped again. The pitch
    // below is rounded twice for the same reason.
    a.velocity = snap_milli(a.velocity);
    a.health = 87;
    a.alive = a.grounded = true;
    a.protection_until = TICK - 1640;
    a.yaw = angle();
    a.pitch = angle() / 4;
    a.pitch = std::round(a.pitch * 10000.0) / 10000.0;
    a.ammo = 17;
    a.shot_sequence = 1234;
    a.sequence = 123450;
    a.kills = 14;
    a.deaths = 11;
    a.rep = 1450;
    a.streak = 2;
    return a;
  }

  // With every member that can stand there.
  ActorState busy_fighter(int id, bool bot) {
    ActorState a = fighter(id, bot);
    a.streak_used = 15;
    a.phone_until = TICK + 50;
    // Bots from 100 on belong to the first fighters: 100 to 1, 103 to 4.
    if (id >= 100) a.homie_owner = id - 99;
    a.shoes_until = a.dual_until = TICK + 1700;
    a.lace_until = TICK + 40;
    a.brox_kills = a.brox_assists = a.captures = 12;
    a.firefighter_defeats = 2;
    a.offhand_ammo = 20;
    a.offhand_reload_until = a.reload_until = TICK + 40;
    a.shot_hand = Hand::left;
    a.phone_call = CallIn::driveby;
    a.hero_id = "switchyard";
    a.model = Model::r_scar;
    a.mag = Mag::mag_taped_rifle;
    a.armor = 100;
    a.grenades = 5;
    a.molotovs = 1;
    a.throwable = Throwable::molotov;
    a.view_mode = ViewMode::third_person;
    a.medkits = a.rpg = a.crouch = a.belt = 1;
    a.cv = 513;
    a.mounted = 2;
    a.max_health = 125;
    a.cook = TICK - 40;
    a.armor_max = 150;
    a.skin = 0;
    a.skf = 9;
    // Exactly 16 characters, the length that bot names may not exceed either.
    a.name = "Sixteen letters!";
    a.avatar = "8|c68642|1a1a1a|6|2|2b4c7e|1a1a1a|3";
    a.cos = "-1|-1|-1|-1";
    if (!bot) a.equipped_cosmetic_id = "block_regular";
    return a;
  }

 private:
  Random random_{5};
};

}  // namespace

Snapshot usual_snapshot() {
  Maker maker;
  Snapshot s{.match_id = MATCH_ID, .tick = TICK, .phase = Phase::active, .active_ticks = 8000};
  s.red_score = 87;
  s.blue_score = 91;
  s.zones = {ZoneState{.owner = Team::red}, ZoneState{}, ZoneState{Team::blue, Team::red, 45, false}};
  // Fighters 1 to 3 are people, 4 to 8 are bots.
  for (int id = 1; id <= 8; ++id) s.actors.push_back(maker.fighter(id, id > 3));
  s.snitch = {{Side(Team::red), TICK + 12}, {Side(Team::blue), 0}};
  s.grenades = {{Throwable::grenade, 31, maker.mark(), TICK + 40}};
  s.rpg = {0, 1};
  s.map = "block";
  s.heavy = {.h = {0, 24}, .b = {0, 1}, .a = {0, 2, 3}};
  s.fires = {{7, maker.mark(), TICK + 200, 4, Side(Team::blue)}};
  s.environment.barrels = {{80, 0}, {55, 0}, {0, 0}, {20, TICK + 30}};
  return s;
}

Snapshot busy_snapshot() {
  // This Maker starts from the seed again, so its first fighter stands where the usual snapshot's
  // first one does.
  Maker maker;
  Snapshot s = usual_snapshot();
  s.actors.clear();
  // These eight have to come first and in order: the heroes below find fighter id at place id - 1
  // to take over its team.
  for (int id = 1; id <= 8; ++id) s.actors.push_back(maker.busy_fighter(id, false));
  for (int id = 100; id <= 103; ++id) s.actors.push_back(maker.busy_fighter(id, true));
  s.drivebys = {{1, Team::red, 1, -3, 1, TICK - 30, TICK + 545},
                {2, Team::blue, 2, 3, -1, TICK - 30, TICK + 545}};
  s.grenades.clear();
  // Two kinds in turn, with ids 100 to 123 and a different last tick for each.
  for (int i = 0; i < 24; ++i)
    s.grenades.push_back({static_cast<Throwable>(i % 2), 100 + i, maker.mark(), TICK + i});
  s.heavy.h.assign(16, -198);
  s.heavy.b = s.heavy.a = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
  for (int i = 0; i < 4; ++i) s.heavy.d.push_back(maker.mark());
  s.fires.clear();
  // The fourth value goes round from 1 to 8, the ids of the eight people.
  for (int i = 0; i < 16; ++i)
    s.fires.push_back({100 + i, maker.mark(), TICK + i, 1 + i % 8, Side(Team::red)});
  s.environment.truck = EnvironmentState::Truck{
      .p = maker.point(), .yaw = 1.571, .phase = TruckPhase::extinguish, .until = TICK + 800, .target = 100};
  for (int id = 1; id <= 2; ++id) s.environment.truck->people.push_back({id, maker.point(), 100});
  for (int id = 1; id <= 8; ++id) {
    // The point times 0.0 is a vector of zeros but still draws from the random source, so a plain
    // zero here would shift the places that follow.
    s.heroes.push_back({id, id, s.actors[static_cast<std::size_t>(id) - 1].team, "switchyard", maker.point(),
                        maker.point() * 0.0, 1.234, TICK - 100, TICK + 800, TICK - 5, maker.point()});
    s.hero_fallbacks.emplace_back(id, std::vector<std::string>(ZrvHeroCatalog::ORIGINAL_IDS.begin(),
                                                               ZrvHeroCatalog::ORIGINAL_IDS.end()));
  }
  return s;
}

// write_snapshot() adds its fields to the object that is already open, so "kind" comes first and
// stands beside them, not around them.
std::string packet_text(const Snapshot& snapshot) {
  JsonText text;
  text.begin_object();
  text.field("kind", "snapshot");
  write_snapshot(snapshot, text);
  text.end_object();
  return text.take();
}

}  // namespace zrv
