#include "engine/sound/ears.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace zrv {

namespace {

constexpr float LOUDEST_NEARBY = 1.4125f;  // +3 dB, however close it is
constexpr float FADE_SHARE = 0.2f;
constexpr float CENTRED_WITHIN = 0.5f;  // metres: what is that close has no side
constexpr float TO_ONE_SIDE = 0.7f;     // of the way; a sound in one ear alone seems to be inside it
// Air and houses swallow what is high, the head what comes from its other side or from behind.
constexpr float BRIGHTEST = 20000.0f, DULLEST = 1200.0f;  // hertz
constexpr float DULLER_WITHIN = 30.0f;                    // metres, to a third
constexpr float BY_THE_HEAD = 0.6f, FROM_BEHIND = 0.5f;

float distance_gain(const SoundPlace& place, float distance) {
  const float near = std::min(LOUDEST_NEARBY, place.unit_size / std::max(distance, 0.01f));
  const float left = (place.max_distance - distance) / (place.max_distance * FADE_SHARE);
  return near * std::clamp(left, 0.0f, 1.0f);
}

}  // namespace

Arrival Listener::hear(const SoundPlace& place) const {
  const Vec3f to = place.position - position;
  const float distance = glm::length(to);
  Arrival arrival;
  const Vec3f way = distance < CENTRED_WITHIN ? Vec3f(0.0f) : to / distance;
  const float side = glm::dot(way, right);
  const float behind = std::max(0.0f, glm::dot(way, glm::cross(right, Vec3f(0.0f, 1.0f, 0.0f))));
  // Both ears together get the same power from every side, and each the plain gain straight ahead.
  const float angle = (1.0f + side * TO_ONE_SIDE) * std::numbers::pi_v<float> / 4.0f;
  const float gain = distance_gain(place, distance) * std::numbers::sqrt2_v<float>;
  arrival.gain = {gain * std::cos(angle), gain * std::sin(angle)};
  const float clear = BRIGHTEST * std::exp(-distance / DULLER_WITHIN) * (1.0f - FROM_BEHIND * behind);
  for (const std::size_t ear : {0, 1}) {
    const float away = std::max(0.0f, ear == 0 ? side : -side);
    arrival.highest[ear] = std::max(DULLEST, clear * (1.0f - BY_THE_HEAD * away));
  }
  return arrival;
}

}  // namespace zrv
