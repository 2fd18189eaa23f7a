/*
 * Turns a theme's name into a full Environment. A table holds what differs between themes: sky,
 * fog, ambient light, exposure and the strength of clouds, stars and moon. make_environment()
 * looks the row up and adds the values that all themes share, such as glow, contrast and the
 * moon's direction. For reflections it has street_lights() paint a panorama from the sky's
 * colours, with bands of light, windows and lamps added on top.
 */
#include "client/world/themes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "engine/render/linear_color.h"
#include "engine/scene/panorama.h"

namespace zrv {
namespace {

struct Theme {
  std::string_view name;
  std::uint32_t top, horizon, ground_horizon;
  float sky_energy;
  std::uint32_t fog;
  float fog_density;
  std::uint32_t ambient;
  float ambient_energy, exposure;
  std::uint32_t clouds;  // as the city lights them
  float cloud_energy, star_energy, moon_energy;
};

// clang-format off
constexpr std::array<Theme, 7> THEMES{{
//  name             top       horizon   ground    sky   fog       density  ambient   energy  exposure  clouds    energy  stars  moon
    {"night",         0x060a1c, 0x4a2f3a, 0x2a1d24, 1.4f, 0x2a2740, 0.009f,  0x6273a0, 0.85f,  1.05f,    0x6a4a7c, 0.55f,  0.9f,  1.6f},
    {"city_night",    0x070a1a, 0x5a2f4a, 0x2a1d28, 1.5f, 0x2f2a46, 0.008f,  0x6a76a8, 1.2f,   1.15f,    0x7a4470, 0.55f,  0.5f,  1.4f},
    {"dusk",          0x1c2244, 0xc46a48, 0x3a2a2c, 1.1f, 0x5a4a52, 0.006f,  0x7a7290, 0.95f,  1.0f,     0xe08a74, 0.60f,  0.1f,  0.0f},
    {"sodium",        0x0c0e16, 0x7a4a26, 0x2a1d18, 1.3f, 0x3a2c22, 0.009f,  0x74708a, 1.0f,   1.1f,     0x8a5a34, 0.50f,  0.3f,  0.0f},
    {"rooftop_night", 0x0a1028, 0x5a3a5e, 0x241a2a, 1.4f, 0x2a2a3a, 0.006f,  0x6c76a8, 1.05f,  1.1f,     0x6a5490, 0.50f,  1.1f,  1.6f},
    {"indoor",        0x161a22, 0x2a2e36, 0x1a1a1e, 0.8f, 0x2a3038, 0.007f,  0x8c8c9c, 0.9f,   1.1f,     0x2a2e36, 0.00f,  0.0f,  0.0f},
    {"moon",          0x0a1430, 0x3a3e5c, 0x20202c, 1.5f, 0x283048, 0.008f,  0x6c7cab, 1.05f,  1.1f,     0x5c6a9c, 0.45f,  1.2f,  2.2f},
}};
// clang-format on

// What chrome and polished guns mirror in a street: windows and shops all around, lamps overhead. The sky
// alone would leave them black.
TexturePtr street_lights(const Environment::Sky& sky, float brightest) {
  const Vec3f top = to_linear(sky.top), horizon = to_linear(sky.horizon),
              ground = to_linear(sky.ground_horizon);
  constexpr std::array LAMPS{Vec3f(0.3f, 0.8f, 0.5f), Vec3f(-0.6f, 0.6f, -0.5f), Vec3f(0.7f, 0.5f, -0.5f),
                             Vec3f(-0.5f, 0.7f, 0.5f)};
  constexpr Panes COLUMNS{-3.14f, 0.393f, 0.15f, 16}, ROWS{0.12f, 0.24f, 0.11f, 3};
  const auto light = [&](const Vec3f& d) {
    // Ground and sky meet without an edge, which would be seen on every wall, at the height of the eye.
    const Vec3f above = glm::mix(horizon, top, std::clamp(3.0f * d.y, 0.0f, 1.0f));
    // Below d.y = -0.35 only the ground counts and above 0.15 only the sky. At d.y = 0 the step is
    // 0.7 of the way, which smoothstep turns into 0.784, so the horizon's colour makes up 78%.
    Vec3f sum = glm::mix(ground, above, glm::smoothstep(-0.35f, 0.15f, d.y));
    // `low` is a band around the height of the eye: 1 at d.y = 0, 0.55 at 0.1 and 0.09 at 0.2.
    const float turn = std::atan2(d.x, -d.z), low = std::exp(-60.0f * d.y * d.y);
    // `turn` jumps from pi to -pi at +z, so `count` must be a whole number or the lights would
    // break off there in a seam. Cutting the negative half leaves dark gaps, and the product of
    // two counts spaces the lights unevenly.
    const auto lit = [&](float count, float start) { return std::max(0.0f, std::sin(turn * count + start)); };
    sum += Vec3f(1.0f, 0.75f, 0.45f) * low * (0.15f + 1.2f * lit(5, 1) * lit(13, 0));
    sum += Vec3f(0.2f, 0.5f, 1.0f) * low * 0.3f * lit(3, -1);
    sum += Vec3f(1.0f, 0.85f, 0.65f) * brightest * COLUMNS.at(turn) * ROWS.at(std::asin(d.y));
    // The power of 300 keeps a lamp small: its light is halved about 4 degrees from the centre.
    // LAMPS are not of unit length, hence the normalize.
    for (const Vec3f& lamp : LAMPS)
      sum += Vec3f(1.0f, 0.85f, 0.6f) * brightest *
             std::pow(std::max(0.0f, glm::dot(d, glm::normalize(lamp))), 300.0f);
    return sum;
  };
  return make_panorama(light, brightest);
}

}  // namespace

Environment make_environment(Assets& assets, std::string_view theme) {
  const auto found = std::ranges::find(THEMES, theme, &Theme::name);
  // The first row stands in for an unknown name, so "night" has to stay at the top of the table.
  const Theme& t = found == THEMES.end() ? THEMES[0] : *found;
  Environment e;
  e.sky = {.top = Color::hex(t.top),
           .horizon = Color::hex(t.horizon),
           .ground_horizon = Color::hex(t.ground_horizon),
           .ground = Color::hex(0x08080c),
           .curve = 0.12f,
           .ground_curve = 0.05f,
           .energy = t.sky_energy,
           .ground_energy = 0.6f};
  e.heavens = {.picture = assets.texture("Art/Sky/night.png"),
               .clouds = Color::hex(t.clouds),
               .cloud_energy = t.cloud_energy,
               .star_energy = t.star_energy,
               .moon_energy = t.moon_energy,
               .to_moon = glm::normalize(Vec3f(-0.45f, 0.40f, 0.62f))};
  e.mirrored_energy = 8.0f;
  // Needs e.sky, which is filled in above. Only the sky's colours are read, so a theme's
  // sky_energy does not change the reflections.
  e.mirrored = street_lights(e.sky, e.mirrored_energy);
  e.ambient_color = Color::hex(t.ambient);
  e.ambient_energy = t.ambient_energy;
  e.exposure = t.exposure;
  e.white = 8.0f;
  e.glow = {.on = true,
            .threshold = 1.6f,
            .intensity = 0.55f,
            .strength = 0.95f,
            .levels = {0, 1, 0.8f, 0.6f, 0.3f}};
  e.fog = {.on = true,
           .color = Color::hex(t.fog),
           .energy = 0.7f,
           .density = t.fog_density,
           .on_sky = 0.35f,
           .aerial = 0.15f};
  e.contrast = 1.08f;
  e.saturation = 1.12f;
  return e;
}

}  // namespace zrv
