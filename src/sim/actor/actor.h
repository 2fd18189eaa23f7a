// One fighter: a player, a bot or a summoned homie. The match owns and steps it; clients overwrite it
// from snapshots and step only their own.
#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/math.h"
#include "sim/collide/world.h"
#include "sim/rules/cosmetics.h"
#include "sim/rules/rules.h"
#include "sim/rules/tally.h"

namespace zrv {

class ZrvArena;
struct ActorState;

// What a shot came from: the weapon as it is after the shot, and the hand that held it.
struct FiredShot {
  WeaponState weapon;
  Hand hand = Hand::right;
  bool dual = false;
};

class ZrvActor : public Tally {
 public:
  // Adds its body to the arena, which must outlive it.
  ZrvActor(int actor_id, Team team, ZrvArena& arena);
  ~ZrvActor();
  ZrvActor(const ZrvActor&) = delete;
  ZrvActor& operator=(const ZrvActor&) = delete;

  // Identity and seat.
  int actor_id;
  Team team;
  std::string player_id;  // empty for bots and homies
  int replacement_for = 0;
  bool connected = true;
  bool is_bot = false;
  int homie_owner = 0;
  int expire_tick = -1;
  std::string display_name;  // 16 characters at most, or clients refuse the snapshot: see set_name_from_wire
  std::optional<Avatar> avatar;
  GameLoadout loadout;

  // Life and stance. Position and velocity change through `place` and `step` only.
  int health = 100;
  int max_health = 100;
  int armor_max = 0;  // clients: the cap as received, 0 for none
  int life_id = 1;
  int spawn_tick = 0;
  int state_tick = 0;
  int death_tick = -1;
  int protection_until = 60;
  double yaw = 0.0;
  double pitch = 0.0;
  bool crouched = false;
  std::array<bool, 32> crouch_ring{};  // by tick % 32, for hit tests in the past

  // Commands.
  std::int64_t last_sequence = -1;           // applied
  std::int64_t last_received_sequence = -1;  // accepted into the queue
  int last_command_tick = 0;
  std::optional<Command> held_command;

  // Weapons. The held one is a copy: its place in the inventory is stale until the next switch.
  WeaponState weapon = ZrvRules::weapon(Slot::rifle);
  int weapon_slot = 1;
  std::array<WeaponState, 3> inventory{ZrvRules::weapon(Slot::sidearm), ZrvRules::weapon(Slot::rifle),
                                       ZrvRules::weapon(Slot::close)};
  std::optional<WeaponState> special;
  int next_shot_tick = 0;
  int shot_sequence = 0;
  double damage_mult = 1.0;

  // Dual wield.
  int dual_until = 0;
  std::optional<WeaponState> offhand;
  std::array<std::optional<WeaponState>, 4> offhand_inventory;
  ZrvRules::Turns turns;
  Hand shot_hand = Hand::right;

  // Throwables and consumables.
  int free_grenades = 2;
  ConsumableStock stock;
  ConsumableStock used;
  int next_grenade_tick = 0;
  int next_medkit_tick = 0;
  int cook_tick = -1;
  bool grenade_latch = false;

  // Score, call-ins and power-ups.
  struct BroxDamage {
    int tick = 0;
    int life = 0;
  };
  int participated_ticks = 0;
  std::map<int, BroxDamage> brox_damage;  // by attacker
  int shoes_until = 0;
  int lace_until = 0;

  // Heavy weapons.
  int mounted = -1;
  double mount_yaw = 0.0;
  Vec3 mount_at{0.0};
  int mount_tick = -1000;
  int next_mount_tick = 0;
  bool belt_bonus = false;
  bool interact_latch = false;
  int next_interact_tick = 0;

  // Cover: written by the cover rules only.
  int cover_id = -1;
  bool cover_peek = false;
  int cover_until = 0;
  bool cover_crouch = false;

  // Cosmetics. The two views are what a client received for the weapon in hand.
  EquippedCosmetics cosmetics;
  EquippedCosmetics look_cosmetics;
  std::map<std::string, SkinStyle, std::less<>> skin_styles;
  std::string skin_view;
  std::optional<SkinStyle> style_view;
  int look_revision = 0;  // grows whenever name, look or identity cosmetics change

  bool alive() const { return health > 0; }
  const Vec3& position() const { return motion_.feet; }
  const Vec3& velocity() const { return motion_.velocity; }
  bool grounded() const { return motion_.grounded; }
  void place(const Vec3& feet, const Vec3& velocity = Vec3{0.0}, bool on_ground = false);
  ZrvArena& arena() const { return arena_; }
  // Puts the body back into the arena, which was built anew.
  void add_body();
  // Takes the body out. The fighter has left the match, though a loop of this tick may still hold him.
  void leave_arena();

  // False for a slot out of range, and for 3 without a special weapon.
  bool select_weapon(int slot, int tick);
  void select_throwable(Throwable kind);
  // Cooks a throwable for as long as it is `held`. Answers for how many ticks it was in his hand once he lets
  // go, or once it can't wait any longer.
  std::optional<int> cook(bool held, int tick);
  int throwable_count() const { return this->*CARRIED[throwable]; }

  bool dual_active(int tick) const { return dual_until > tick && alive() && mounted < 0; }
  void begin_dual(int tick);
  void end_dual();
  void sync_offhand(int tick);
  std::optional<FiredShot> fire_carried(int tick);
  bool carries_special() const { return special || weapon.id == Slot::special; }
  // Takes the special weapon out of both hands and every store; the rifle comes up when it was held.
  void discard_special();

  void reset_inventory();
  // An unset loadout means every default.
  void apply_loadout(const std::optional<GameLoadout>& values, const ConsumableStock& consumables = {});
  void refill_life();
  // Works out `grenades` anew, after a throw, from what is free, brought and used.
  void count_grenades();

  double speed_mult(int at_tick = -1) const;
  void set_crouched(bool value) { crouched = value && mounted < 0; }
  void earn_rep(int amount) { rep = std::min(ZrvRules::REP_MAX, rep + amount); }

  // One step of movement, view and weapon choice. `movement_only` is the client's prediction. A command out
  // of range for the tick is ignored whole; none at all stands for the idle command.
  void step(const std::optional<Command>& command, int tick, bool movement_only = false);

  // What clients are told of the fighter; name, look and cosmetics only with `identity`.
  ActorState snapshot(const ZrvCosmetics& catalogue, bool identity) const;

  std::string shown_name() const;
  void set_name_from_wire(std::string_view name);
  void set_avatar(const Avatar& value);

  // Raw cosmetics as a profile, an admission or a bot brings them.
  void apply_cosmetics(const Json& raw, const ZrvCosmetics& catalogue);
  void set_look_cosmetics(const EquippedCosmetics& identity);
  std::string held_slot() const;
  std::string held_skin() const;
  SkinStyle held_style() const;
  // Nothing for a slot without a skin; a finish that the skin doesn't have gives the plain one.
  void set_skin_style(const std::string& slot, std::string_view finish, int tier,
                      const ZrvCosmetics& catalogue);

 private:
  Vec3 wish_motion(const Command& command, int tick) const;
  void step_mounted(const Command& command);
  void write_weapons(ActorState& out) const;
  void write_stock(ActorState& out) const;
  void write_looks(ActorState& out, const ZrvCosmetics& catalogue, bool identity) const;

  ZrvArena& arena_;
  Motion motion_;
  BodyId body_ = BodyId::none;
};

}  // namespace zrv
