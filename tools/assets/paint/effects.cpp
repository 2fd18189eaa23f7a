// Light, fire and smoke for flashes and blasts: white pictures whose alpha carries the shape. Who draws them
// gives the colour.
#include <algorithm>
#include <cmath>
#include <string>

#include "assets/lib/noise.h"
#include "assets/paint/pictures.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;

// `alpha` gets x and y from -1 to 1, y upwards.
template <class Alpha>
Image glowing(int width, int height, Alpha alpha) {
  Image image(width, height);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) {
      const float u = (float(x) + 0.5f) / float(width) * 2 - 1, v = 1 - (float(y) + 0.5f) / float(height) * 2;
      image.set(x, y, {1, 1, 1, std::clamp(alpha(u, v), 0.0f, 1.0f)});
    }
  return image;
}

float glow(float x, float y) {
  const float r = std::hypot(x, y);
  return r >= 1 ? 0 : (1 - r) * (1 - r);
}

float ring(float x, float y) {
  const float r = std::hypot(x, y);
  const float rim = std::exp(-std::pow((r - 0.85f) / (r > 0.85f ? 0.035f : 0.09f), 2.0f));
  return rim + 0.12f * std::max(0.0f, r * r * (r < 0.85f ? 1.0f : 0.0f));
}

// Light that a lamp throws into damp air, from the middle of the upper edge downwards.
float haze(float x, float y) {
  const float down = (1 - y) / 2, across = std::abs(x) / (0.10f + 0.85f * down);
  const float beam = across >= 1 ? 0 : (1 - across * across) * (1 - across * across);
  return beam * std::pow(1 - down, 1.6f) * std::min(1.0f, down * 12) + 0.6f * glow(x * 2.4f, (y - 0.84f) * 3);
}

float puff(float x, float y) {
  // The edge is drawn by the clouds themselves, so that no circle shows.
  const float u = x * 0.5f + 0.5f, v = y * 0.5f + 0.5f;
  const float cloud = layered_noise(u * 5, v * 5, 5, 4, 41), fine = layered_noise(u * 14, v * 14, 14, 3, 43);
  const float r = std::hypot(x, y) + 0.75f * (0.5f - cloud);
  const float body = std::clamp((0.80f - r) / 0.55f, 0.0f, 1.0f);
  const float rim = std::clamp((0.98f - std::hypot(x, y)) / 0.2f, 0.0f, 1.0f);
  return body * body * (3 - 2 * body) * (0.62f + 0.5f * fine) * rim;
}

// Gas that bursts out between the slots of a muzzle.
struct Star {
  std::uint32_t seed;
  int spikes;

  float operator()(float x, float y) const {
    const float r = std::hypot(x, y), angle = std::atan2(y, x);
    float flame = 0;
    for (int i = 0; i < spikes; i++) {
      const float at = 2 * PI * (float(i) + 0.5f * (hash01(i, 1, seed) - 0.5f)) / float(spikes);
      const float reach = 0.55f + 0.43f * hash01(i, 2, seed), width = 0.16f + 0.12f * hash01(i, 3, seed);
      const float off = std::abs(std::remainder(angle - at, 2 * PI));
      const float along = 1 - r / reach;
      if (along > 0)
        flame = std::max(flame,
                         std::pow(along, 0.7f) * std::exp(-std::pow(off / (width * (0.35f + along)), 2.0f)));
    }
    const float core = std::exp(-std::pow(r / 0.26f, 2.0f));
    return std::max(flame * 1.25f, core) * std::clamp((1 - r) / 0.1f, 0.0f, 1.0f);
  }
};

// A tongue of fire that leaves the muzzle at the left edge.
struct Tongue {
  std::uint32_t seed;

  float operator()(float x, float y) const {
    const float along = x * 0.5f + 0.5f;
    const float lick = layered_noise(along * 6, (y + 1) * 2, 16, 3, seed) - 0.5f;
    const float width =
        0.62f * std::pow(along + 0.02f, 0.45f) * std::pow(std::max(0.0f, 1 - along), 0.75f) * 1.5f;
    const float across = std::abs(y + 0.35f * lick * along) / std::max(width, 1e-3f);
    const float body = std::clamp(1.15f - across, 0.0f, 1.0f);
    const float tip = std::clamp((1 - along - 0.35f * (lick + 0.3f)) / 0.3f, 0.0f, 1.0f);
    return body * body * 1.3f * tip * std::clamp((along - 0.008f) / 0.04f, 0.0f, 1.0f) *
           std::clamp((1 - std::abs(y)) / 0.15f, 0.0f, 1.0f);
  }
};

}  // namespace

void paint_effects(Output& out) {
  const std::string folder = "Art/FX/";
  out.write(folder + "glow.png", png(glowing(128, 128, glow)));
  out.write(folder + "lamp_haze.png", png(glowing(128, 128, haze)));
  out.write(folder + "ping_ring.png", png(glowing(256, 256, ring)));
  out.write(folder + "smoke_puff.png", png(glowing(128, 128, puff)));
  constexpr int SPIKES[] = {5, 6, 7};
  for (int i = 0; i < 3; i++)
    out.write(folder + "muzzle_star_" + std::to_string(i) + ".png",
              png(glowing(128, 128, Star{51u + std::uint32_t(i), SPIKES[i]})));
  for (int i = 0; i < 2; i++)
    out.write(folder + "muzzle_side_" + std::to_string(i) + ".png",
              png(glowing(256, 128, Tongue{61u + std::uint32_t(i)})));
}

}  // namespace zrv::assets
