// The whole state of a match at one tick: taken from the match, sent as text, read back on the clients.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/json_text.h"
#include "base/math.h"
#include "sim/rules/modes.h"
#include "sim/rules/side.h"
#include "sim/rules/tally.h"
#include "sim/rules/weapons.h"
#include "sim/rules/zones.h"
#include "sim/wire/events.h"

namespace zrv {

// Clients refuse angles beyond pi, which is what pi itself would become in steps of 0.001.
inline double sent_yaw(double yaw) {
  return snap_milli(std::clamp(yaw, -3.141, 3.141));
}

// One fighter. On the wire a value at its default is left out.
struct ActorState : Tally {
  int actor_id = 0;
  int life_id = 1;
  int spawn_tick = 0;
  int tick = 0;
  std::string player_id;
  Team team = Team::red;
  bool is_bot = false;
  Vec3 position{0.0};
  Vec3 velocity{0.0};
  bool grounded = false;
  int health = 0;
  bool alive = false;
  int protection_until = 0;
  double yaw = 0.0;
  double pitch = 0.0;
  int ammo = 0;
  Slot weapon_id = Slot::rifle;
  int weapon_slot = 1;
  int shot_sequence = 0;
  std::int64_t sequence = -1;

  int homie_owner = 0;
  int shoes_until = 0;
  int dual_until = 0;
  int lace_until = 0;

  std::optional<int> offhand_ammo;
  int offhand_reload_until = 0;
  Hand shot_hand = Hand::right;
  int reload_until = 0;
  Model model = Model::none;  // none: the slot's default
  Mag mag = Mag::none;
  int rpg = 0;
  int cv = 0;
  int crouch = 0;
  int mounted = 0;
  int max_health = 100;
  std::optional<int> cook;
  int belt = 0;
  int armor_max = 0;
  std::optional<int> skin;
  int skf = 0;
  // Sent now and then only; a client keeps what it got last.
  std::string name;
  std::string avatar;
  std::string cos;
  std::string equipped_cosmetic_id;
};

struct DrivebyState {
  int id = 0;
  Team team = Team::red;
  int owner = 0;
  double lane = 0.0;
  double direction = 1.0;
  int start_tick = 0;
  int end_tick = 0;
};

struct GrenadeView {
  Throwable k = Throwable::grenade;
  int id = 0;
  Vec3 p{0.0};
  int t = 0;
};

struct HeavyState {
  struct Spawned {
    Vec3 at{0.0};
    double yaw = 0.0;
  };
  std::vector<int> h;  // heat of each turret, negative while locked
  std::vector<int> b;  // belt spots that are ready
  std::vector<int> a;  // armour spots that are ready
  std::vector<Vec3> d;
  std::vector<Spawned> x;
};

struct FireAreaView {
  int id = 0;
  Vec3 p{0.0};
  int t = 0;
  int o = 0;
  Side s;
};

enum class TruckPhase : std::uint8_t { enter, extinguish, board, leave };
constexpr std::array<std::string_view, 4> names_of(TruckPhase) {
  return {"enter", "extinguish", "board", "leave"};
}

struct EnvironmentState {
  struct Barrel {
    int health = 0;
    int fuse = 0;
  };
  struct Person {
    int id = 0;
    Vec3 p{0.0};
    int health = 0;
  };
  struct Truck {
    Vec3 p{0.0};
    double yaw = 0.0;
    TruckPhase phase = TruckPhase::enter;
    int until = 0;
    int target = 0;
    std::vector<Person> people;
  };
  std::vector<Barrel> barrels;
  std::optional<Truck> truck;
};

struct HeroSummonState {
  int id = 0;
  int owner = 0;
  Team team = Team::red;
  std::string hero;
  Vec3 p{0.0};
  Vec3 v{0.0};
  double yaw = 0.0;
  int start = 0;
  int end = 0;
  int attack = 0;
  Vec3 aim{0.0};
};

// Side to the tick until which its enemies are revealed; red and blue always come first.
using SnitchMap = std::vector<std::pair<Side, int>>;
// Actor id to the heroes that he may be given when he has chosen none.
using HeroFallbacks = std::vector<std::pair<int, std::vector<std::string>>>;

struct Snapshot {
  std::string match_id;
  int tick = 0;
  Phase phase = Phase::warmup;
  int active_ticks = 0;
  int red_score = 0;
  int blue_score = 0;
  std::array<ZoneState, 3> zones;
  std::vector<ActorState> actors;
  SnitchMap snitch;
  std::vector<DrivebyState> drivebys;
  std::vector<GrenadeView> grenades;
  std::vector<int> rpg;
  Mode mode = Mode::turf;
  std::string map;
  HeavyState heavy;
  int powerups = 0;
  std::vector<FireAreaView> fires;
  EnvironmentState environment;
  std::vector<HeroSummonState> heroes;
  HeroFallbacks hero_fallbacks;
};

// The members of one object, without its braces, so that a sender can put its own in front.
void write_snapshot(const Snapshot& snapshot, JsonText& out);

// For a snapshot that is too long to send: leaves out what clients can miss best, step by step. False when
// there is nothing more to leave out.
bool shorten(Snapshot& snapshot);

}  // namespace zrv
