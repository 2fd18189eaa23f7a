// Mounted guns, belt-fed guns, armour to pick up, and grenades that cook in the hand.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "sim/heavy/geometry.h"
#include "sim/wire/snapshot.h"

namespace zrv {

class ZrvMatch;

class ZrvCombatSim {
 public:
  struct Turret {
    Vec3 at{0.0};
    double yaw = 0.0;  // middle of its traverse
    double aim_yaw = 0.0;
    double heat = 0.0;
    bool locked = false;
    int occupant = 0;  // may name a gunner who has left: `seat_taken` tells
    int last_shot = -1000;
    int next_fire = 0;
    bool spawned = false;  // by the practice arsenal; always behind the map's own
    BodyId plate = BodyId::none;
  };
  struct DroppedBelt {
    Vec3 position{0.0};
    WeaponState weapon;
    int owner = 0;
    int regrab = 0;
    int expire = 0;
  };

  explicit ZrvCombatSim(ZrvMatch& match) : world(match) {}

  ZrvMatch& world;
  int event_sequence = 0;
  std::vector<Turret> turrets;
  std::vector<Vec3> belt_spots;
  std::vector<Vec3> armor_spots;
  std::vector<int> belt_ready_at;
  std::vector<int> armor_ready_at;
  std::vector<DroppedBelt> dropped;

  // For the arena that the match has just built.
  void build();
  void step();

  // Turrets.
  int add_turret(const Vec3& at, double yaw, bool spawned);
  void remove_turret(int index);
  int free_turret_near(const ZrvActor& actor) const;
  bool seat_taken(int index) const;
  void interact_press(ZrvActor& actor);
  bool mount(ZrvActor& actor, int index);
  void dismount(ZrvActor& actor);
  void set_aim(int index, double aim);
  // Turns the shields to where their gunners look.
  void follow_gunners();
  void fire_turret(ZrvActor& actor, int view_tick);
  int shielded(const ZrvActor& target, const Vec3& from, int amount) const;
  // What a mounted bot does in place of its own wishes.
  void bot_command(ZrvActor& actor, Command& command);

  // Each fighter's turn in the tick.
  void actor_command(ZrvActor& actor, const Command& command, bool active);
  // "dismount", "mount", "drop" or empty.
  std::string_view prompt_for(const ZrvActor* actor) const;
  void pickups(ZrvActor& actor);
  void give_belt(ZrvActor& actor, const WeaponState& state);
  void drop_belt(ZrvActor& actor, bool place);
  void clear_belt_bonus(ZrvActor& actor);
  void on_death(ZrvActor& actor);
  void on_respawn(ZrvActor& actor);
  // The practice arsenal; refused on a server.
  bool spawn_weapon(std::string_view id, ZrvActor* actor);

  void emit(HeavyEvent::Action action, const ZrvActor* actor, int spot);

  HeavyState snapshot_state() const;
  // Clients.
  void apply_view(const HeavyState& state, int tick);
  void apply_actor_view(ZrvActor& actor, const ActorState& state);

 private:
  void heat_up(int index, ZrvActor& gunner);
  bool pick_up_belt(ZrvActor& actor);
  bool spawn_mounted(ZrvActor& actor);
};

}  // namespace zrv
