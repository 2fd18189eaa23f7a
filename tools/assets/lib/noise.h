// Noise that gives the same values on every run. All coordinates wrap at `period`, so pictures tile.
#pragma once

#include <cstdint>

namespace zrv::assets {

// 0 to 1, one value for each place and seed.
float hash01(int x, int y, std::uint32_t seed);
// A smooth surface from 0 to 1 with one bump for each unit of x and y.
float value_noise(float x, float y, int period, std::uint32_t seed);
// Several layers of value_noise, each half as wide and half as strong, 0 to 1.
float layered_noise(float x, float y, int period, int octaves, std::uint32_t seed);

}  // namespace zrv::assets
