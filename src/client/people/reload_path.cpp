#include "client/people/reload_path.h"

#include <algorithm>
#include <array>

#include "sim/rules/weapons.h"

namespace zrv {
namespace {

constexpr double TAKEN = 0.13, SEATED = 0.45;  // while the hand has the magazine
constexpr Vec3f POCKET{-0.14f, -0.42f, 0.02f}, PULL{0.0f, 0.0f, 0.06f};

struct Key {
  double at;
  Vec3f place;
};

}  // namespace

double reload_progress(const WeaponState& weapon, double tick) {
  const int length = std::max(ZrvRules::stats(weapon).reload_ticks, 1);
  return std::clamp(1.0 - (weapon.reload_until_tick - tick) / length, 0.0, 1.0);
}

LoadingHand loading_hand(const GunGrip& grip, double progress) {
  const std::array<Key, 10> way{{{0.0, grip.held_at},
                                 {TAKEN, grip.magazine},
                                 {0.28, POCKET},
                                 {0.33, POCKET},
                                 {SEATED, grip.magazine},
                                 {0.52, grip.magazine},
                                 {0.68, grip.charged_at},
                                 {0.75, grip.charged_at + PULL},
                                 {0.80, grip.charged_at},
                                 {1.0, grip.held_at}}};
  const double t = std::clamp(progress, 0.0, 1.0);
  const auto* to = std::ranges::find_if(way, [t](const Key& key) { return t <= key.at; });
  if (to == way.begin()) return {grip.held_at};
  const Key& from = *(to - 1);
  const auto part = static_cast<float>((t - from.at) / (to->at - from.at));
  const Vec3f at = glm::mix(from.place, to->place, part * part * (3.0f - 2.0f * part));
  return {at, t > TAKEN && t < SEATED ? at - grip.magazine : Vec3f(0.0f)};
}

LoadingHand loading_hand(const WeaponState& weapon, double tick) {
  const GunGrip& grip = grip_of(weapon);
  if (weapon.reload_until_tick <= tick) return {grip.held_at};
  return loading_hand(grip, reload_progress(weapon, tick));
}

}  // namespace zrv
