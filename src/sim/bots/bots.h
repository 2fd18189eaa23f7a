// The bots of one match. Each tick every living bot gets a command, as a player's hands would give it;
// chance comes from a hash of who and when, so the same match always goes the same way.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "sim/bots/tuning.h"
#include "sim/heavy/geometry.h"
#include "sim/map/map_data.h"
#include "sim/rules/rules.h"

namespace zrv {

class ZrvActor;
class ZrvArena;
class ZrvMatch;

enum class BotState : std::uint8_t { objective, engage, retreat, follow };
enum class CoverPurpose : std::uint8_t { engage, flank, retreat };

// What one bot knows and wants, from its first command of a life to the next life.
struct BotMemory {
  BotMemory(const ZrvActor& actor, int tick);

  int life;
  int target = 0;
  bool visible = false;
  int seen_tick;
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
  int cover_since = 0;
  int engaged_since = -1;
  bool flanking = false;
  int retreat_until = 0;
  int zone = -1;
  bool want_medkit = false;
  int want_slot = 1;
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
};

class ZrvBots {
 public:
  // Without accepted tuning every bot stands still.
  ZrvBots(ZrvMatch& match, const std::optional<BotTuning>& tuning);

  // Forgets everything of the map before.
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
  std::vector<ZrvHeavy::HeavySpot> heavy_weapon_spots() const;

 private:
  // In [0, 1), always the same for the same three numbers.
  static double noise(int actor_id, int salt, int bucket);
  const BotSkill& skill() const { return tuning_->skills[static_cast<std::size_t>(difficulty_)]; }

  void sense(ZrvActor& actor, int tick, BotMemory& memory);
  void forget_threat(ZrvActor& actor, BotMemory& memory);

  // Tactics.
  void think(ZrvActor& actor, int tick, BotMemory& memory, bool revealed, const ZrvActor* leader);
  void engage(ZrvActor& actor, int tick, BotMemory& memory, bool revealed, const ZrvActor* leader);
  void consider_grenade(ZrvActor& actor, int tick, BotMemory& memory, double distance, int bucket);
  void claim(const ZrvActor& actor, int spot);
  void release(const ZrvActor& actor);
  bool claimed_by_other(const ZrvActor& actor, int spot) const;
  bool cover_shields(int spot, const Vec3& threat) const;
  bool teammate_engaged(const ZrvActor& actor, const Vec3& threat) const;
  int pick_cover(const ZrvActor& actor, const BotMemory& memory, const Vec3& threat,
                 CoverPurpose purpose) const;
  Vec3 peek_position(int spot, const Vec3& threat) const;
  Vec3 retreat_point(const ZrvActor& actor, const Vec3& threat) const;

  // Objectives.
  void pursue_objective(ZrvActor& actor, int tick, BotMemory& memory, bool revealed);
  Vec3 objective_goal(const ZrvActor& actor, int tick, BotMemory& memory, bool revealed);
  int assign_zone(const ZrvActor& actor, int tick, int current);
  bool defense_interrupt(const ZrvActor& actor, int assigned) const;
  int pick_zone_cover(const ZrvActor& actor, int zone, bool edge) const;
  Vec3 roam_goal(const ZrvActor& actor, int tick) const;
  std::optional<Vec3> heavy_weapon_goal(const ZrvActor& actor, int tick) const;
  bool seat_claimed(const ZrvActor& actor, const Vec3& seat) const;
  bool wants_mount(const ZrvActor& actor, int tick) const;

  // Hands and feet.
  void navigate(ZrvActor& actor, int tick, BotMemory& memory);
  void motor(ZrvActor& actor, int tick, BotMemory& memory, Command& command, const ZrvActor* leader);

  struct ZoneAssignment {
    int zone = -1;
    int until = 0;
  };

  ZrvMatch& match_;
  const std::optional<BotTuning>& tuning_;
  const ZrvMapData* map_ = nullptr;
  Difficulty difficulty_ = Difficulty::normal;
  std::map<int, BotMemory> memory_;
  std::map<int, int> claims_;  // cover point to bot
  std::map<int, ZoneAssignment> assignments_;
};

}  // namespace zrv
