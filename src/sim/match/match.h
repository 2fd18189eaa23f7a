// The world of one match: server and practice step it; on an online client it is a replica that
// `Replica` overwrites from snapshots. Its jobs lie in the files beside this one.
#pragma once

#include <array>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "sim/actor/actor.h"
#include "sim/bots/bots.h"
#include "sim/content.h"
#include "sim/hazards/environment.h"
#include "sim/hazards/fires.h"
#include "sim/hazards/powerups.h"
#include "sim/heavy/combat.h"
#include "sim/heroes/heroes.h"
#include "sim/map/arena.h"
#include "sim/match/grenade_arc.h"
#include "sim/rules/modes.h"
#include "sim/rules/side.h"
#include "sim/wire/result.h"
#include "sim/wire/snapshot.h"

namespace zrv {

// A place kept for a player who has not come yet.
struct ReservedSeat {
  int actor_id = 0;  // 1 to 8
  Team team = Team::red;
  int pad_index = 0;
};

struct DrivebyCar {
  int id = 0;
  Team team = Team::red;
  int owner = 0;
  Side side;
  double lane = 0.0;
  double direction = 1.0;
  int start_tick = 0;
  int end_tick = 0;
};

struct LiveGrenade {
  Throwable kind = Throwable::grenade;
  int id = 0;
  int owner = 0;
  Side side;
  ZrvGrenadeArc::Flight flight;
  int explode_tick = 0;
};

// A list of fighters that needs no memory of its own.
class ActorList {
 public:
  void push_back(ZrvActor* actor) { actors_[count_++] = actor; }
  ZrvActor* const* begin() const { return actors_.data(); }
  ZrvActor* const* end() const { return actors_.data() + count_; }
  bool empty() const { return count_ == 0; }

 private:
  std::array<ZrvActor*, ZrvRules::MAX_ACTORS> actors_;
  std::size_t count_ = 0;
};

// What one ray met first.
struct ShotTrace {
  ZrvActor* target = nullptr;
  double distance = 0.0;
  EnvironmentKind environment_kind = EnvironmentKind::none;
  int environment_id = 0;
};

struct MatchOptions {
  Mode mode = Mode::turf;
  std::string map{ZrvMaps::DEFAULT};
  bool server = false;  // refuses the practice arsenal
};

class ZrvMatch {
 public:
  static constexpr int MAX_GRENADES = 24;

  // `content` outlives the match and must have a default map (see ZrvMaps::load_map).
  ZrvMatch(const Content& content, const MatchOptions& options);
  ~ZrvMatch();
  ZrvMatch(const ZrvMatch&) = delete;
  ZrvMatch& operator=(const ZrvMatch&) = delete;

  // Emitted inside the tick. The receiver may not destroy the match there.
  Signal<MatchResult> finished;
  Signal<ConfirmedEvent> confirmed_event;

  const Content& content;
  const bool server;
  std::string match_id;
  Mode mode = Mode::turf;
  std::string map_id;
  int tick = 0;
  int active_ticks = 0;
  Phase phase = Phase::warmup;
  int red_score = 0;
  int blue_score = 0;
  std::array<ZoneState, 3> zones;
  int seed_value = 1;
  bool warmup_ready = true;
  int eligible_warmup_ticks = 0;
  bool practice_clock = false;
  std::optional<MatchResult> result;

  // The arena comes first: fighters and hazards have bodies in it.
  ZrvArena arena;
  std::vector<std::unique_ptr<ZrvActor>> actors;  // in order of creation, which is the order of their turns
  int next_actor_id = 1;
  int next_homie_id = 100;
  std::map<std::string, ReservedSeat, std::less<>> reserved_humans;   // by player id
  std::map<std::string, std::string, std::less<>> presentation_tags;  // player id to nameplate tag
  std::vector<RosterMember> departed_roster;

  SnitchMap snitch_until;
  std::vector<DrivebyCar> drivebys;
  int call_sequence = 0;
  std::vector<LiveGrenade> grenades_live;
  int next_grenade_id = 1;
  std::array<int, 2> rpg_available_at{};
  int explosion_sequence = 0;
  // Clients only: grenades as they were received.
  std::vector<GrenadeView> grenade_view;
  std::vector<FireAreaView> fire_view;

  ZrvBots bots;
  ZrvCombatSim combat;
  ZrvPowerupSim powerups;
  ZrvFireSim fire_sim;
  ZrvEnvironmentSim environment_sim;
  ZrvHeroSim hero_sim;

  // For loops that may add or remove fighters on their way.
  ActorList actor_list() const;

  // False for a map that is not registered, and under seated fighters unless it is for show only.
  bool set_map(std::string_view value, bool presentation_only = false);
  void set_mode(Mode value) { mode = value; }

  // --- tick.cpp: one tick of 1/30 s, and the past that shots look back into.
  void step();
  void record_history();

  // --- seats.cpp
  ZrvActor* get_actor(int id) const;
  int core_count() const;
  // Null when there is no seat or no free place to stand, or the player is in already.
  ZrvActor* spawn(std::string_view player_id, Team team, bool bot, int reserved_id = 0);
  ZrvActor* spawn_human(std::string_view player_id, Team team) { return spawn(player_id, team, false); }
  ZrvActor* spawn_reserved_human(std::string_view player_id);
  void expire_reserved_human(std::string_view player_id, bool fill);
  // The bot that took the seat, or null.
  ZrvActor* expire_human(int actor_id, bool fill);
  void fill_bots();
  // Clients: a fighter that a snapshot names, without looking for a place to stand.
  ZrvActor* spawn_view(const ActorState& state);
  void remove_actor(int actor_id);
  // Whoever was removed lives on until here, for loops over a copy of the list that may still hold him.
  void release_departed() { departed_.clear(); }
  static GameLoadout bot_loadout(int actor_id);

  // --- respawn.cpp
  std::vector<Vec3> spawn_points(Team team) const;
  static double spawn_yaw(Team team, const Vec3& at, Mode mode);
  // The yaw with which a fighter appears there, turned as little as it takes not to begin in front of a wall.
  double clear_spawn_yaw(Team team, const Vec3& at) const;
  void respawn(ZrvActor& actor);

  // --- sides
  static Side side_of(const ZrvActor& actor, Mode mode);
  static bool allied(const ZrvActor& a, const ZrvActor& b, Mode mode) {
    return side_of(a, mode) == side_of(b, mode);
  }
  Side side(const ZrvActor& actor) const { return side_of(actor, mode); }
  bool hostile(const ZrvActor& a, const ZrvActor& b) const { return &a != &b && !allied(a, b, mode); }
  // The living one nearest to a place, the first in the list among equals; null when there is none.
  ZrvActor* nearest_enemy(const ZrvActor& of, const Vec3& to) const;

  // --- commands.cpp: true when the command was accepted and waits for its tick.
  bool submit(int actor_id, const Command& command);
  // Nobody steers him now: forgets what he was told and stops him where he is.
  void clear_commands(ZrvActor& actor);

  // --- zones_end.cpp
  std::vector<ActorKills> core_kills() const;
  ZrvModes::TopScores leader_kills() const;
  std::optional<EndDecision> end_decision() const;

  // --- snapshot.cpp. Names, looks and cosmetics come along when their tick lies in (since, tick], and all of
  // them with a negative `since`.
  Snapshot snapshot() const { return snapshot(tick > 0 ? tick - 1 : 0); }
  Snapshot snapshot(int since) const;

  // --- shooting.cpp
  void shoot(ZrvActor& actor, const Command& command);
  ShotTrace trace_shot(const ZrvActor& shooter, const Vec3& origin, const Vec3& direction, double reach,
                       int view_tick) const;
  // How far along the ray it meets the capsule; infinite when it misses.
  static double ray_capsule_distance(const Vec3& origin, const Vec3& direction, const Vec3& feet,
                                     double top = 1.45);
  // The feet at that tick, if the fighter was there; 20 ticks back at most.
  std::optional<Vec3> past_position(const ZrvActor& actor, int at_tick) const;
  // The spread of each shot follows from who fires and how often he has.
  std::uint64_t shot_seed(const ZrvActor& actor) const;
  bool in_history(int at_tick) const { return at_tick <= tick && at_tick > tick - history_size_; }

  // --- damage.cpp. Without an origin, cover looks at where the attacker stands.
  void apply_damage(ZrvActor& target, int amount, ZrvActor* attacker, Cause cause,
                    const std::optional<Vec3>& origin = std::nullopt);

  // --- throwables.cpp, explosions.cpp, pickups.cpp
  bool throw_grenade(ZrvActor& actor, int cooked = 0, bool dropped = false);
  void step_grenades();
  std::vector<GrenadeView> grenade_states() const;
  void explode(const Vec3& centre, double radius, int damage, ZrvActor* owner, Side owner_side, Cause cause);
  void fire_rocket(ZrvActor& actor, const Vec3& origin, int view_tick, Hand hand = Hand::right);
  bool use_medkit(ZrvActor& actor);
  void check_rpg_pickup(ZrvActor& actor);
  std::vector<int> rpg_spots_ready() const;
  // The practice arsenal: without a fighter, the first human.
  bool spawn_weapon(std::string_view id, ZrvActor* actor = nullptr);

  // --- call_ins.cpp
  int snitch_tick(Side of) const;
  bool revealed_for(const ZrvActor& actor) const { return snitch_tick(side(actor)) > tick; }
  bool revealed_to_enemies(const ZrvActor& actor) const;
  bool can_call_in(const ZrvActor* actor, CallIn kind) const;
  bool call_in(ZrvActor& actor, CallIn kind);
  CallIn bot_call_choice(const ZrvActor& actor) const;
  void step_call_ins();
  ZrvActor* spawn_homie(const ZrvActor& owner, int index);
  // The lane of homies' cars on the side of the street where `at` lies.
  double homie_lane(const Vec3& at) const;
  Vec3 homie_drop_spot(const ZrvActor& owner, int index) const;

  // --- driveby.cpp
  bool car_friendly(const DrivebyCar& car, const ZrvActor& actor) const { return car.side == side(actor); }
  // Coordinates across and along the map's street, and the ground point that has them.
  static double lane_offset(const ZrvMapData& map, const Vec3& at);
  static double along_route(const ZrvMapData& map, const Vec3& at);
  static Vec3 route_point(const ZrvMapData& map, double lane, double along);
  static double driveby_distance(double seconds);
  static Vec3 driveby_position(const ZrvMapData& map, const DrivebyCar& car, double at_tick);
  static bool driveby_cruising(const DrivebyCar& car, double at_tick);
  DrivebyCar plan_driveby(const ZrvActor& caller, int starts) const;

  // --- events.cpp: fills in match, tick and id, and tells everybody.
  void emit(EventDetails details);

 private:
  // A place to appear is taken while somebody is this close.
  static constexpr double PAD_RADIUS = 1.0;

  // Where everybody was, newest at tick % size.
  struct PastActor {
    int actor_id = 0;
    int life_id = 0;
    Vec3 position{0.0};
  };
  struct PastTick {
    int count = 0;
    std::array<PastActor, ZrvRules::MAX_ACTORS> actors;
  };
  struct QueuedCommand {
    int actor_id = 0;
    int tick = 0;
    Command command;
  };
  // How far the ids of a fighter's events have come.
  struct EventCounts {
    int life_id = 0;
    int shot_sequence = 0;
  };
  const PastActor* past(const ZrvActor& actor, int at_tick) const;

  void furnish_arena();
  bool has_seat(std::string_view player_id, Team team) const;
  std::optional<Vec3> free_pad(Team team) const;
  std::optional<double> pad_score(const ZrvActor& actor, const Vec3& pad) const;
  int participation_seconds(const ZrvActor& actor) const;
  std::vector<RosterMember> roster() const;
  void step_warmup();
  void step_actor(ZrvActor& actor);
  Command bot_command(ZrvActor& actor);
  Command human_command(ZrvActor& actor);
  std::optional<Command> take_command(int actor_id, int at_tick);
  void erase_commands(int actor_id);
  void step_zones();
  void finish(const EndDecision& decision);
  void call_snitch(Side caller, int starts);
  void fire_volley(const DrivebyCar& car);
  Vec3 muzzle(const ZrvActor& actor, const FiredShot& shot) const;
  void fire_pellets(ZrvActor& actor, const Command& command, const FiredShot& shot, const Vec3& origin,
                    int view_tick);
  void drop_spent_rpg(ZrvActor& actor);
  void die(ZrvActor& target, ZrvActor* attacker, Cause cause);
  void credit_kill(ZrvActor& target, ZrvActor& attacker, Cause cause);

  std::vector<QueuedCommand> commands_;
  std::array<PastTick, ZrvRules::REWIND_TICKS + 1> history_;
  int history_size_ = 0;
  std::vector<std::unique_ptr<ZrvActor>> departed_;
  std::map<int, EventCounts> departed_counts_;  // by actor id, for the next one in that seat
};

}  // namespace zrv
