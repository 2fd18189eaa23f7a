// The air of a stage: sky, ambient light, fog, and how the finished picture is graded.
#pragma once

#include <array>

#include "engine/color.h"
#include "engine/resources/texture.h"

namespace zrv {

struct Environment {
  // A gradient; also what shiny surfaces mirror.
  struct Sky {
    Color top{0.05f, 0.06f, 0.12f};
    Color horizon{0.25f, 0.22f, 0.28f};
    Color ground_horizon{0.2f, 0.16f, 0.18f};
    Color ground{0.04f, 0.04f, 0.05f};
    float curve = 0.12f;  // small: the horizon's colour stays low
    float ground_curve = 0.05f;
    float energy = 1.0f;
    float ground_energy = 1.0f;
  };
  // Clouds, stars and moon over the gradient.
  struct Heavens {
    // Everything above the horizon, with the zenith in the middle, +x to the right and +z down: red is the
    // light that clouds throw back, green how much they hide, blue the stars. Null: none of it.
    TexturePtr picture;
    Color clouds{0.4f, 0.3f, 0.45f};
    float cloud_energy = 1.0f;
    float star_energy = 1.0f;
    Color moon{0.9f, 0.93f, 1.0f};
    float moon_energy = 0.0f;
    Vec3f to_moon{0.0f, 0.5f, -0.86f};  // a unit vector
    float moon_radius = 0.03f;          // radians
  };
  struct Fog {
    bool on = false;
    Color color{0.3f, 0.3f, 0.4f};
    float energy = 0.7f;     // of its light
    float density = 0.008f;  // a metre; with `end`: how thick it is there, 0 to 1
    float begin = 0.0f;      // metres; used when `end` is above 0
    float end = 0.0f;
    float on_sky = 0.35f;  // 0 to 1
    float aerial = 0.15f;  // how much the sky colours it, 0 to 1
  };
  struct Glow {
    bool on = false;
    float threshold = 1.6f;
    float intensity = 0.55f;
    float strength = 0.95f;
    std::array<float, 7> levels{0.0f, 1.0f, 0.0f, 0.6f, 0.0f, 0.0f, 0.0f};  // finest first
  };

  enum class Background { sky, color, clear };
  Background background = Background::sky;
  Color background_color{0.0f, 0.0f, 0.0f};
  Sky sky;
  Heavens heavens;
  Color ambient_color{0.35f, 0.38f, 0.5f};
  float ambient_energy = 0.4f;
  float reflection_energy = 1.0f;
  // What shiny things mirror in place of the sky's gradient, all around (see make_panorama): the lights of a
  // studio, without which chrome is black. Null: the sky.
  TexturePtr mirrored;
  float mirrored_energy = 1.0f;
  Fog fog;
  Glow glow;
  float exposure = 1.0f;
  float white = 8.0f;
  float contrast = 1.0f;
  float saturation = 1.0f;
};

}  // namespace zrv
