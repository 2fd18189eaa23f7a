#include "client/people/fallen.h"

#include <algorithm>
#include <cmath>

#include "sim/rules/constants.h"

namespace zrv {
namespace {

constexpr double LENGTH = 1.7;  // metres from a lying body's place to the end of its head

// Metres, upwards from `at`; nothing when there is no floor at hand.
double floor_at(const CollisionWorld& world, const Vec3& at) {
  constexpr double REACH = 0.7;
  const auto floor = world.ray(at + UP * REACH, at - UP * REACH, WORLD_LAYER);
  return floor ? floor->point.y - at.y : 0.0;
}

// How far one can go there.
double room(const CollisionWorld& world, const Vec3& from, const Vec3& way) {
  const auto wall = world.ray(from, from + way, WORLD_LAYER);
  return wall ? wall->distance : glm::length(way);
}

}  // namespace

Fallen::Fallen(const CollisionWorld& world, const Vec3& feet, const Vec3& ahead) {
  constexpr double DEEPEST = 30.0, LOW = 0.4, LEGS = 0.4;
  constexpr float STEEPEST = 0.6f;
  const auto below = world.ray(feet + UP * LOW, feet - UP * DEEPEST, WORLD_LAYER);
  Vec3 ground = below ? below->point : feet;
  drop_ = static_cast<float>(feet.y - ground.y);
  const double lacks = LENGTH - room(world, ground + UP * LOW, -ahead * LENGTH);
  const double push = std::min(lacks, room(world, ground + UP * LOW, ahead * (lacks + LEGS)) - LEGS);
  ground += ahead * std::max(0.0, push);
  ahead_ = static_cast<float>(std::max(0.0, push));
  rise_ = static_cast<float>(floor_at(world, ground));
  const double head = floor_at(world, ground - ahead * LENGTH);
  slope_ = std::clamp(static_cast<float>(std::atan2(head - rise_, LENGTH)), -STEEPEST, STEEPEST);
}

Transform Fallen::after(double seconds) {
  constexpr double LIES = 0.9, SINKS = 0.8, DEPTH = 0.5;  // seconds, metres
  constexpr double SUNK = ZrvRules::RESPAWN_TICKS * ZrvRules::TICK_SECONDS;
  since_ += seconds;
  const auto part = static_cast<float>(std::clamp(since_ / LIES, 0.0, 1.0));
  const float settled = part * part * (3.0f - 2.0f * part);
  const float fell = std::min(drop_, static_cast<float>(-0.5 * ZrvRules::GRAVITY * since_ * since_));
  const auto sunk = static_cast<float>(std::clamp((since_ - SUNK) / SINKS + 1.0, 0.0, 1.0) * DEPTH);
  return {Vec3f(0, rise_ * settled - fell - sunk, ahead_ * settled),
          glm::angleAxis(slope_ * settled, Vec3f(1, 0, 0))};
}

}  // namespace zrv
