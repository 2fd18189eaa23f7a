/*
 * Hashes whole grid points into fixed values, blends them smoothly and stacks the result in layers
 * that still tile.
 */
#include "assets/lib/noise.h"

#include <cmath>

namespace zrv::assets {

float hash01(int x, int y, std::uint32_t seed) {
  std::uint32_t h = seed * 0x9E3779B9u ^ static_cast<std::uint32_t>(x) * 0x85EBCA6Bu ^
                    static_cast<std::uint32_t>(y) * 0xC2B2AE35u;
  h = (h ^ (h >> 15)) * 0x2C1B3C6Du;
  h = (h ^ (h >> 12)) * 0x297A2D39u;
  // 24 bits are what a float holds exactly, so the result stays below 1.
  return static_cast<float>((h ^ (h >> 15)) >> 8) / 16777216.0f;
}

float value_noise(float x, float y, int period, std::uint32_t seed) {
  const float fx = std::floor(x), fy = std::floor(y);
  // A remainder can be negative: with period 4, -1 becomes 3 and 4 becomes 0. The period must be
  // above zero.
  const auto wrap = [&](float v) { return (static_cast<int>(v) % period + period) % period; };
  const auto smooth = [](float t) { return t * t * (3 - 2 * t); };
  const int x0 = wrap(fx), y0 = wrap(fy), x1 = wrap(fx + 1), y1 = wrap(fy + 1);
  const float u = smooth(x - fx), v = smooth(y - fy);
  const float low = std::lerp(hash01(x0, y0, seed), hash01(x1, y0, seed), u);
  const float high = std::lerp(hash01(x0, y1, seed), hash01(x1, y1, seed), u);
  return std::lerp(low, high, v);
}

float layered_noise(float x, float y, int period, int octaves, std::uint32_t seed) {
  float sum = 0, strength = 1, all = 0;
  for (int i = 0; i < octaves; ++i) {
    sum += strength * value_noise(x, y, period, seed + static_cast<std::uint32_t>(i));
    all += strength;
    strength /= 2;
    // The period grows with the coordinates, or finer layers would repeat inside the picture.
    x *= 2, y *= 2, period *= 2;
  }
  return sum / all;
}

}  // namespace zrv::assets
