/*
 * Works out where the parts of a mounted gun are and what it can aim at, along with armour limits,
 * eye heights and the list of heavy spots. Nothing is stored: results follow from the arguments
 * and the constants in the header.
 */
#include "sim/heavy/geometry.h"

#include <algorithm>

namespace zrv::ZrvHeavy {

namespace {

constexpr double DEGREE = PI / 180.0;

}  // namespace

Vec3 seat(const Vec3& at, double yaw) {
  return at - forward(yaw) * SEAT_BACK;
}

// The middle of the plate is at 0.45 + 0.9 / 2 = 0.9 above the base.
Vec3 plate_center(const Vec3& at, double yaw) {
  return at + forward(yaw) * PLATE_AHEAD + UP * (PLATE_BOTTOM + PLATE_SIZE.y / 2);
}

Vec3 pivot(const Vec3& at) {
  return at + UP * PIVOT_HEIGHT;
}

Vec3 muzzle(const Vec3& at, double yaw, double pitch) {
  return pivot(at) + aim_direction(yaw, pitch) * MUZZLE_REACH;
}

// The difference is wrapped before it is clamped, so the arc works across the half turn. In
// degrees, yaw -60 about centre 170 differs by -230, which wraps to 130, clamps to 90 and ends at
// 260, or -100.
double clamp_yaw(double yaw, double center) {
  return wrap_angle(center + std::clamp(wrap_angle(yaw - center), -HALF_ARC, HALF_ARC));
}

double clamp_pitch(double pitch) {
  return std::clamp(pitch, MOUNTED.pitch_min_degrees * DEGREE, MOUNTED.pitch_max_degrees * DEGREE);
}

// Height is ignored. A point right above or below the gun has no direction, so it counts as not in
// front, which also avoids dividing by zero.
bool frontal(const Vec3& turret_at, double turret_yaw, const Vec3& from) {
  const Vec3 to{from.x - turret_at.x, 0.0, from.z - turret_at.z};
  const double length = glm::length(to);
  return length >= 0.01 &&
         glm::dot(to / length, forward(turret_yaw)) >= std::cos(MOUNTED.frontal_degrees * DEGREE);
}

bool carrying_belt(const ZrvActor& actor) {
  return actor.weapon.model == Model::belt_mg || (actor.special && actor.special->model == Model::belt_mg);
}

// A vest of 25 points still allows 50, and 100 with the belt bonus.
int armor_cap(const ZrvActor& actor) {
  return std::max(ZrvRules::row(actor.loadout.armor).points, ARMOR_PICKUP.base_cap) +
         (actor.belt_bonus ? BELT.bonus_armor : 0);
}

double eye_height(const ZrvActor& actor) {
  return (actor.crouched && actor.mounted < 0 ? CROUCH : STAND).eye;
}

std::vector<HeavySpot> heavy_weapon_spots(const HeavySpots& spots) {
  std::vector<HeavySpot> result;
  // The index restarts at 0 when the kind changes, so each kind must be added in one run. The
  // reference returned is good only until the next add.
  const auto add = [&](HeavySpot::Kind kind, const Vec3& position) -> HeavySpot& {
    const int index = !result.empty() && result.back().kind == kind ? result.back().index + 1 : 0;
    return result.emplace_back(HeavySpot{.kind = kind, .index = index, .position = position});
  };
  for (const auto& gun : spots.mounted_mg) {
    HeavySpot& spot = add(HeavySpot::Kind::mounted_mg, gun.at);
    spot.yaw = gun.yaw;
    spot.seat = seat(gun.at, gun.yaw);
  }
  for (const Vec3& at : spots.belt_mg) add(HeavySpot::Kind::belt_mg, at);
  for (const Vec3& at : spots.armor) add(HeavySpot::Kind::armor, at);
  return result;
}

}  // namespace zrv::ZrvHeavy
