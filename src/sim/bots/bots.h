// The bots of one match. Each tick every living bot gets a command, as a player's hands would give it;
// chance comes from a hash of who and when, so the same match always goes the same way.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "sim/bots/tuning.h"
#include "sim/hazards/fires.h"
#include "sim/heavy/geometry.h"
#include "sim/map/map_data.h"
#include "sim/rules/rules.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

enum class BotState : std::uint8_t { objective, engage, retreat, follow };
enum class CoverPurpose : std::uint8_t { engage, flank, retreat };

// What one bot knows and wants, from its first command of a life to the next life.
struct BotMemory {
  BotMemory(const ZrvActor& actor, int tick);

  int life;
  int target = 0;
  bool visible = false;
  int seen_tick;         // when the target came into sight
  int met_tick = -1000;  // when it became a threat
  int last_seen = -1000;
  std::optional<Vec3> position;  // where the target was last seen: a threat is known
  bool target_hidden = false;
  int next_sense_tick;
  int next_tactic_tick;
  int next_navigation_tick;
  bool ran_think = false;
  BotState state = BotState::objective;
  std::optional<Vec3> move_goal;
  int cover_target = -1;
  int claim = -1;  // the cover point that other bots leave free for this one
  int cover_since = 0;
  int engaged_since = -1;
  bool flanking = false;
  int retreat_until = 0;
  int zone = -1;
  int visited = -1;  // the node of the routes to which he roamed last
  bool want_medkit = false;
  Slot want_slot = Slot::rifle;
  std::optional<Vec3> grenade_at;
  int grenade_until = 0;
  int cook_until = -1;
  std::vector<Vec3> path;
  std::optional<Vec3> planned_for;
  Vec3 last_position;
  int last_progress_tick;
  bool peek = false;
  int phase_until;
  Vec2 aim_offset{0.0};  // yaw, pitch
  int aim_until;
  int burst_until = 0;
  int rest_until = 0;
  double strafe = 1.0;
  int strafe_until;
  double look_yaw = 0.0;  // where he looks while he waits
  int look_until;
  int halted_ticks = 0;  // how long something has been in his way
  int detours = 0;       // how often he has tried to get past it
  Vec3 detour{0.0};
  int detour_until = 0;
  double flames_side = 1.0;  // on which he goes round flames, left or right of him: 1 or -1
  int round_flames_until = -1;
};

class ZrvBots {
 public:
  // Without accepted tuning every bot stands still.
  ZrvBots(ZrvMatch& match, const std::optional<BotTuning>& tuning);

  // Also forgets everything about the last map.
  void use_map(const ZrvMapData& map);
  void set_difficulty(Difficulty value) { difficulty_ = value; }
  Difficulty difficulty() const { return difficulty_; }

  // Once a tick for each living bot. `revealed`: its side sees all enemies. `leader`: whom a homie follows.
  Command command(ZrvActor& actor, int tick, bool revealed, const ZrvActor* leader);
  void forget(int actor_id);
  const BotMemory* memory(int actor_id) const;

  // The way on foot; empty when there is none. Also serves the cover-run assist.
  std::vector<Vec3> plan_route(const Vec3& from, const Vec3& goal, int avoid_node = -1,
                               int goal_node = -1) const;
  // Whether he gets there without looking for a way: room for his shoulders, and a floor all along. On the
  // last steps he brushes past corners.
  bool straight_way(const Vec3& from, const Vec3& to) const;
  const std::vector<ZrvHeavy::HeavySpot>& heavy_weapon_spots() const { return heavy_spots_; }

 private:
  // One bot in one tick.
  struct Turn {
    ZrvActor& actor;
    BotMemory& memory;
    int tick;
    bool revealed;
    const ZrvActor* leader;  // null, or alive
    const BotSkill& skill;

    bool known() const { return memory.position.has_value(); }
    double threat_distance() const;  // infinite when none is known
    bool reacting() const { return tick - memory.seen_tick < skill.reaction_ticks; }
    // Taken by surprise: stands and looks.
    bool startled() const { return memory.visible && tick - memory.met_tick < skill.reaction_ticks; }
    bool in_cover() const;
    bool lobbing() const { return memory.grenade_until > tick && memory.grenade_at; }
    // In [0, 1), always the same for the same bot, salt and bucket.
    double noise(int salt, int bucket) const;
  };

  // --- core.cpp, sense.cpp
  bool waits_for_start() const;
  void track_target(const Turn& turn);
  const ZrvActor* spot_enemy(const Turn& turn) const;
  void sense(const Turn& turn);
  void forget_threat(const Turn& turn);

  // --- tactics.cpp
  void think(const Turn& turn);
  void choose_items(const Turn& turn) const;
  bool leave_fire(const Turn& turn) const;
  void begin_retreat(const Turn& turn);
  bool keep_retreating(const Turn& turn);
  void follow(const Turn& turn);
  bool engage(const Turn& turn);
  void choose_cover(const Turn& turn);
  void consider_grenade(const Turn& turn) const;
  bool lob_lands(const Turn& turn) const;

  // --- pick_cover.cpp
  // Claims the point and makes it the goal; -1 gives up cover and goal.
  void take_cover(BotMemory& memory, int spot) const;
  bool claimed_by_other(const ZrvActor& actor, int spot) const;
  bool cover_shields(int spot, const Vec3& threat) const;
  bool is_mate(const ZrvActor& actor, const ZrvActor& other) const;
  bool teammate_engaged(const ZrvActor& actor, const Vec3& threat) const;
  const ZrvFireSim::Area* fire_at(const ZrvActor& actor, const Vec3& at) const;
  bool occupied(const ZrvActor& actor, const Vec3& at) const;
  std::optional<double> cover_score(const Turn& turn, int spot, CoverPurpose purpose) const;
  int pick_cover(const Turn& turn, CoverPurpose purpose) const;
  int cover_beside(const ZrvActor& actor, const Vec3& place) const;
  Vec3 peek_position(int spot, const Vec3& threat) const;
  Vec3 retreat_point(const ZrvActor& actor, const Vec3& threat) const;

  // --- objectives.cpp
  const Vec3& zone_at(int zone) const { return map_->zones[static_cast<std::size_t>(zone)].at; }
  bool minds_zones(const Turn& turn) const;
  void pursue_objective(const Turn& turn);
  void guard_zone(const Turn& turn, const Vec3& goal);
  Vec3 wander_spot(const Turn& turn) const;
  Vec3 objective_goal(const Turn& turn);
  bool takes_zone(const Turn& turn) const;
  int assign_zone(const Turn& turn);
  double zone_score(const Turn& turn, int zone) const;
  bool defense_interrupt(const ZrvActor& actor, int assigned) const;
  int pick_zone_cover(const ZrvActor& actor, int zone, bool edge) const;
  Vec3 roam_goal(const Turn& turn) const;

  // --- heavy_goals.cpp
  std::optional<Vec3> heavy_weapon_goal(const Turn& turn) const;
  bool seat_claimed(const ZrvActor& actor, const Vec3& seat) const;
  bool wants_mount(const Turn& turn) const;

  // --- navigate.cpp, routes.cpp
  void navigate(const Turn& turn);
  void accept_cover(const Turn& turn) const;
  void plan(const Turn& turn);
  std::vector<Vec3> usual_way(const Turn& turn, const Vec3& goal, int goal_node) const;
  std::vector<Vec3> way_out(const Vec3& from) const;
  bool cut_corner(const Turn& turn);
  static void pass_waypoints(const Turn& turn);
  static bool reached(const Vec3& at, const Vec3& point, double radius);
  bool at_edge(const Vec3& at, const Vec3& move) const;
  int reachable(const Vec3& place, std::span<const int> nodes) const;
  int node_before(const Vec3& goal, const Vec3& from) const;
  int node_after(const Vec3& from, int goal_node, int avoid_node) const;
  int near_entry(int start, const Vec3& goal, int entry) const;

  // --- motor.cpp, aim.cpp
  struct Haste {
    double degrees;  // at most, a second
    double share;    // of a small turn, in a tick
  };
  static constexpr Haste WALKING{200.0, 0.2};
  static constexpr Haste WAITING{140.0, 0.2};
  struct View {
    double yaw;
    double pitch;
    Haste haste;
  };
  void motor(const Turn& turn, Command& command);
  Vec3 way_ahead(const Turn& turn);
  bool holds_still(const Turn& turn) const;
  bool caught_by_cover(const Turn& turn, const Vec3& move) const;
  Vec3 past_obstacle(const Turn& turn, const Vec3& move) const;
  Vec3 around_flames(const Turn& turn, const Vec3& move) const;
  View choose_view(const Turn& turn, Vec3& move) const;
  static bool expects_target(const Turn& turn);
  static double yaw_ahead(const Turn& turn, const Vec3& move);
  static void turn_view(const ZrvActor& actor, const View& wanted, Command& command);
  void lob(const Turn& turn, const View& wanted, Command& command) const;
  void fight_from_cover(const Turn& turn, bool can_shoot, Command& command) const;
  void fight_in_open(const Turn& turn, bool can_shoot, Command& command) const;
  Vec3 strafe(const Turn& turn, const Vec3& way) const;
  bool wants_sprint(const Turn& turn, const Vec3& move) const;
  void handle_items(const Turn& turn, Command& command) const;
  void refresh_aim_error(const Turn& turn) const;
  bool burst_ready(const Turn& turn) const;
  double pitch_to_target(const Turn& turn) const;
  double glance(const Turn& turn) const;

  struct ZoneAssignment {
    int zone = -1;
    int until = 0;
  };

  ZrvMatch& match_;
  const std::optional<BotTuning>& tuning_;
  const ZrvMapData* map_ = nullptr;
  std::vector<ZrvHeavy::HeavySpot> heavy_spots_;
  Difficulty difficulty_ = Difficulty::normal;
  std::map<int, BotMemory> memory_;            // by actor id
  std::map<int, ZoneAssignment> assignments_;  // by actor id
};

}  // namespace zrv
