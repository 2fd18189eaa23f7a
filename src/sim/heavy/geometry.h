// Stances, and the shape of mounted guns: what movement, shooting, cover and the client's checks share.
#pragma once

#include <vector>

#include "base/math.h"
#include "sim/actor/actor.h"
#include "sim/map/map_data.h"

namespace zrv::ZrvHeavy {

struct MountedRow {
  int damage = 30;
  int interval_ticks = 2;
  double spread = 0.011;
  double range = 100.0;
  double heat_per_shot = 4.0;
  double cool_per_tick = 0.8;
  double cool_idle_per_tick = 3.7;
  double overheat = 198.0;
  double recover = 30.0;
  // Degrees, which clamp_pitch turns into radians; the minimum must stay below the maximum.
  double pitch_min_degrees = -25.0;
  double pitch_max_degrees = 30.0;
  // To each side of the middle, so the front covers 140 degrees in all.
  double frontal_degrees = 70.0;
  double shield_absorb = 0.85;
};
struct BeltRow {
  double speed_mult = 0.55;
  // Raises the armour as well as its cap, and the same amount is taken off when the bonus ends.
  int bonus_armor = 50;
  int bonus_health = 25;
  int respawn_ticks = 1800;
  int drop_lifetime_ticks = 900;
  // Counts from the drop and binds only the former owner, who with 60 of 900 ticks has plenty of
  // time left to take it back.
  int regrab_ticks = 60;
};
struct ArmorPickupRow {
  int points = 50;
  int respawn_ticks = 900;
  // The lowest cap, whatever the loadout. It equals `points`, so one pickup fills up a fighter who
  // has no armour.
  int base_cap = 50;
};
// The heights have no default and must be given; a multiplier left out is 1.0 and changes nothing.
struct StanceRow {
  double eye;
  double shot_height;
  double hit_top;
  double speed_mult = 1.0;
  double spread_mult = 1.0;
};

inline constexpr MountedRow MOUNTED;
inline constexpr BeltRow BELT;
inline constexpr ArmorPickupRow ARMOR_PICKUP;
// Against standing, the eye comes down by 0.45, the shot by 0.4 and the top of the hit area by
// 0.5.
inline constexpr StanceRow CROUCH{
    .eye = 1.15, .shot_height = 0.95, .hit_top = 0.95, .speed_mult = 0.55, .spread_mult = 0.7};
inline constexpr StanceRow STAND{.eye = 1.6, .shot_height = 1.35, .hit_top = 1.45};

// Used both ways: `seat` goes back by it, and the arsenal sets a new gun ahead by it.
inline constexpr double SEAT_BACK = 0.9;
inline constexpr double PLATE_AHEAD = 0.35;
inline constexpr Vec3 PLATE_SIZE{1.3, 0.9, 0.08};
// The plate reaches from 0.45 to 1.35, so the pivot at 1.3 is just below its upper edge.
inline constexpr double PLATE_BOTTOM = 0.45;
inline constexpr double PIVOT_HEIGHT = 1.3;
inline constexpr double MUZZLE_REACH = 1.4;
inline constexpr double MOUNT_RANGE = 1.7;
inline constexpr double PICKUP_RANGE = 1.3;
inline constexpr int INTERACT_COOLDOWN_TICKS = 8;
inline constexpr int MAX_HEALTH = 100;
inline constexpr int MAX_SPAWNED_TURRETS = 2;
// One more drop pushes out the oldest.
inline constexpr int MAX_DROPPED = 4;
// A quarter turn to each side of the middle.
inline constexpr double HALF_ARC = PI / 2;

Vec3 seat(const Vec3& at, double yaw);
Vec3 plate_center(const Vec3& at, double yaw);
Vec3 pivot(const Vec3& at);
Vec3 muzzle(const Vec3& at, double yaw, double pitch);
double clamp_yaw(double yaw, double center);
double clamp_pitch(double pitch);
// Whether something at `from` is in front of the gun's shield.
bool frontal(const Vec3& turret_at, double turret_yaw, const Vec3& from);

bool carrying_belt(const ZrvActor& actor);
int armor_cap(const ZrvActor& actor);
double eye_height(const ZrvActor& actor);
// Goes by the stance alone, unlike eye_height, which counts a mounted fighter as standing.
constexpr double shot_height(bool crouched) {
  return (crouched ? CROUCH : STAND).shot_height;
}
constexpr double hit_top(bool crouched) {
  return (crouched ? CROUCH : STAND).hit_top;
}

// A place on the map that bots and markers care about.
struct HeavySpot {
  enum class Kind : std::uint8_t { mounted_mg, belt_mg, armor };
  Kind kind = Kind::mounted_mg;
  int index = 0;  // among those of its kind
  Vec3 position{0.0};
  // This and `seat` are filled in for mounted guns only and stay zero for the other kinds.
  double yaw = 0.0;
  Vec3 seat{0.0};
};
std::vector<HeavySpot> heavy_weapon_spots(const HeavySpots& spots);

}  // namespace zrv::ZrvHeavy
