#include "engine/anim/clip.h"

#include <algorithm>
#include <cmath>

namespace zrv {

Vec4f Clip::Track::at(float time) const {
  if (keys.empty()) return kind == Kind::rotation ? Vec4f(0, 0, 0, 1) : Vec4f(0.0f);
  const auto next = std::ranges::upper_bound(times, time);
  if (next == times.begin()) return keys.front();
  if (next == times.end()) return keys.back();
  const auto i = static_cast<std::size_t>(next - times.begin());
  const float part = (time - times[i - 1]) / (times[i] - times[i - 1]);
  const Vec4f& from = keys[i - 1];
  const Vec4f& to = keys[i];
  if (kind != Kind::rotation) return glm::mix(from, to, part);
  return glm::normalize(glm::mix(from, glm::dot(from, to) < 0.0f ? -to : to, part));
}

float Clip::wrapped(float time) const {
  if (length <= 0.0f) return 0.0f;
  if (!loop) return std::clamp(time, 0.0f, length);
  const float rest = std::fmod(time, length);
  return rest < 0.0f ? rest + length : rest;
}

}  // namespace zrv
