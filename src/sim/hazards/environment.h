// What stands on the map and can be shot: exploding barrels, and the fire engine with its crew.
#pragma once

#include <optional>
#include <vector>

#include "base/random.h"
#include "sim/collide/world.h"
#include "sim/hazards/fires.h"
#include "sim/rules/cause.h"

namespace zrv {

class ZrvActor;

class ZrvEnvironmentSim {
 public:
  static constexpr int BARREL_HEALTH = 80;
  static constexpr int COOLDOWN = 2700;
  static constexpr double SPEED = 12.0;
  static constexpr double HOSE_RANGE = 20.0;

  struct Barrel {
    Vec3 position{0.0};
    int health = BARREL_HEALTH;
    int fuse = 0;  // the tick at which it blows by itself, 0 for none
    int owner = 0;
    Side side;
    bool exploded = false;
    BodyId body = BodyId::none;
  };
  struct Truck {
    Vec3 position{0.0};
    Vec3 entry{0.0};
    Vec3 exit{0.0};
    Vec3 stop{0.0};
    int target = 0;
    TruckPhase phase = TruckPhase::enter;
    int since = 0;
    int until = 0;
    double yaw = 0.0;
    BodyId body = BodyId::none;
  };
  struct Firefighter {
    int id = 0;
    Vec3 position{0.0};
    int health = 100;
    BodyId body = BodyId::none;
  };

  explicit ZrvEnvironmentSim(ZrvMatch& match) : world(match) {}

  ZrvMatch& world;
  std::vector<Barrel> barrels;
  std::optional<Truck> truck;
  std::vector<Firefighter> firefighters;
  int next_dispatch = 0;
  double dispatch_chance = 0.25;

  // For the arena that the match has just built.
  void build();
  void step();

  // A shot, a mounted gun or a direct rocket that met one of our bodies.
  void hit(EnvironmentKind kind, int id, int amount, ZrvActor* owner, Cause cause);
  void blast(const Vec3& at, double radius, int damage, ZrvActor* owner, Cause cause);
  void burn(const ZrvFireSim::Area& area, int amount);
  void damage_barrel(int index, int amount, ZrvActor* owner);
  void damage_firefighter(int id, int amount, ZrvActor* owner, Cause cause);
  void consider_fire(const ZrvFireSim::Area& area);

  EnvironmentState snapshot() const;
  void apply_view(const EnvironmentState& state);

 private:
  struct Blast {
    int barrel;
    int owner;
    Side side;
  };
  void work_off_blasts();
  void step_truck();
  void enter_phase(TruckPhase phase);
  bool drive(const Vec3& destination);
  void arrive();
  BodyId add_truck_body(const Truck& engine);
  void move_truck_body();
  void add_firefighter(int id, const Vec3& at, int health);
  void remove_truck();
  void remove_firefighters();

  std::vector<Blast> blasts_;
  bool blasting_ = false;
  int next_firefighter_ = 1;
  Random random_{0};
};

}  // namespace zrv
