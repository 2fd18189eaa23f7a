#include "client/weapons/skin_shader.h"

#include <string>

#include "client/weapons/shader_noise.h"

namespace zrv {
namespace {

constexpr const char* NOISE = R"(
float fbm(vec3 p) {
  float sum = 0.0, strength = 0.5;
  for (int i = 0; i < 4; ++i) {
    sum += strength * noise(p);
    p *= 2.07;
    strength *= 0.5;
  }
  return sum;
}
// Two numbers of the nearest stone, and between them how far its edge is.
vec3 stones(vec2 x) {
  vec2 cell = floor(x), nearest = cell;
  float first = 8.0, second = 8.0;
  for (int j = -1; j <= 1; ++j)
    for (int i = -1; i <= 1; ++i) {
      vec2 at = cell + vec2(i, j);
      float far = length(at + vec2(hash(vec3(at, 1.3)), hash(vec3(at, 7.1))) - x);
      if (far < first) {
        second = first;
        first = far;
        nearest = at;
      } else {
        second = min(second, far);
      }
    }
  return vec3(hash(vec3(nearest, 3.7)), second - first, hash(vec3(nearest, 9.2)));
}
)";

constexpr const char* BY_PLACE = R"(
vec3 weights;
vec4 painted(sampler2D map, vec3 p) {
  return texture(map, p.zy) * weights.x + texture(map, p.xz) * weights.y + texture(map, p.xy) * weights.z;
}
vec3 relief(sampler2D map, vec3 p, vec3 n, float strength) {
  vec3 x = texture(map, p.zy).xyz * 2.0 - 1.0, y = texture(map, p.xz).xyz * 2.0 - 1.0,
       z = texture(map, p.xy).xyz * 2.0 - 1.0;
  x = vec3(x.xy * strength + n.zy, abs(x.z) * n.x);
  y = vec3(y.xy * strength + n.xz, abs(y.z) * n.y);
  z = vec3(z.xy * strength + n.xy, abs(z.z) * n.z);
  return normalize(x.zyx * weights.x + y.xzy * weights.y + z * weights.z);
}
float light_of(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }

// Colour, metal, roughness and relief of the paint.
struct Paint {
  vec3 color;
  float metal, rough;
  vec3 relief;
  vec3 glow;
};
)";

constexpr const char* PATTERNS = R"(
vec3 blots(float k, vec3 limits) {
  return k < limits.x ? color_c.rgb : k < limits.y ? color_a.rgb : k < limits.z ? color_b.rgb : color_d.rgb;
}

void set_with_stones(inout Paint s, vec3 q, vec3 n) {
  vec2 plane;
  vec3 a = vec3(1.0, 0.0, 0.0), b = vec3(0.0, 1.0, 0.0);
  if (weights.x > max(weights.y, weights.z)) {
    plane = q.zy;
    a = vec3(0.0, 0.0, 1.0);
  } else if (weights.y > weights.z) {
    plane = q.xz;
    b = vec3(0.0, 0.0, 1.0);
  } else {
    plane = q.xy;
  }
  vec3 v = stones(0.7 * plane);
  s.relief = normalize(n + 0.3 * (a * (v.x - 0.5) + b * (v.z - 0.5)));
  float setting = smoothstep(0.0, 0.035, v.y);
  s.color = mix(color_a.rgb, color_b.rgb, 0.35 * v.x) * tint.rgb * mix(0.85, 1.0, setting);
  float glint = pow(max(0.0, sin(1.3 * time + 50.0 * v.x + 17.0 * v.z)), 120.0) * setting;
  s.glow += color_c.rgb * glint * 2.2 + s.color * 0.18;
  s.rough = mix(0.2, 0.1, setting);
  s.metal = 1.0;
}

void folded(inout Paint s, vec3 q, float mottled) {
  float b = sin(5.5 * (q.z + 9.0 * mottled + 2.0 * sin(0.9 * q.y)));
  float edge = clamp(1.5 * fwidth(b), 0.02, 0.5);
  float t = smoothstep(-edge, edge, b);
  s.color = mix(color_a.rgb, color_b.rgb, t) * (0.9 + 0.2 * light_of(s.color));
  s.rough = mix(0.32, 0.18, t);
  s.metal = 1.0;
}

// One call for all patterns: devices compile a copy for each, which takes them a fifth of a second.
float mottled_at(vec3 q) {
  if (pattern == 0 || pattern == 4 || pattern == 5 || pattern == 7) return 0.0;
  float fine = pattern == 3 ? 0.3 : pattern == 6 ? 0.2 : pattern == 8 ? 0.18 : pattern == 9 ? 0.4 : 0.35;
  return fbm(fine * (pattern == 2 ? floor(0.9 * q) / 0.9 : q));
}

void draw_pattern(inout Paint s, vec3 q, vec3 n) {
  float l = light_of(s.color), mottled = mottled_at(q);
  if (pattern == 1) {
    s.color = blots(mottled, vec3(0.36, 0.48, 0.60)) * (0.7 + 0.6 * l);
  } else if (pattern == 2) {
    s.color = blots(mottled, vec3(0.38, 0.5, 0.62)) * (0.75 + 0.5 * l);
  } else if (pattern == 3) {
    float k = sin(0.85 * q.z + 5.5 * mottled + 0.6 * q.y);
    s.color = (k > 0.3 ? color_b : k < -0.55 ? color_c : color_a).rgb * (0.75 + 0.5 * l);
  } else if (pattern == 4) {
    set_with_stones(s, q, n);
  } else if (pattern == 5) {
    s.color = mix(s.color, tint.rgb, 0.35);
  } else if (pattern == 6) {
    s.color = color_a.rgb * (0.6 + 0.4 * s.color.r);
    float one = smoothstep(0.93, 1.0, abs(sin(0.55 * q.z + 1.3 * q.y + 2.0 * mottled)));
    float two = smoothstep(0.96, 1.0, abs(sin(0.9 * q.x - 0.4 * q.z)));
    s.glow += (color_b.rgb * one + color_c.rgb * two) * 2.2;
  } else if (pattern == 8) {
    folded(s, q, mottled);
  } else if (pattern == 9) {
    float nacre = sin(dot(s.relief, vec3(7.0, 5.0, -3.0)) + 4.0 * mottled);
    s.color = 0.55 * mix(s.color, tint.rgb, 0.35) + vec3(0.14, 0.07, 0.20) * nacre +
              vec3(0.05, 0.10, 0.03) * (1.0 - abs(nacre));
  }
}
)";

constexpr const char* SHADE = R"(
// Guns lie along the x of their files, patterns and lights run along z.
vec3 along_gun(vec3 v) { return vec3(v.z, v.y, -v.x); }

// How much of the paint is gone: where the metal bends sharply, in broken lines.
float worn_at(vec3 place) {
  float bend = length(fwidth(normalize(normal))) / max(length(fwidth(position)), 0.0001);
  return clamp(wear * smoothstep(18.0, 70.0, bend) * 1.5 * smoothstep(0.25, 0.6, fbm(30.0 * place)), 0.0, 1.0);
}

// Bends that are smaller than a pixel would sparkle: they mirror as widely as they turn.
float calmed(float roughness) {
  vec3 across = dFdx(normal), up = dFdy(normal);
  float square = roughness * roughness;
  return sqrt(sqrt(square * square + min(0.5 * (dot(across, across) + dot(up, up)), 0.2)));
}

void shade(inout Surface s) {
  vec3 n = along_gun(normalize(rest_normal)), place = along_gun(rest_position) * instance_value.x,
       p = tiling * place;
  weights = n * n * n * n;
  weights /= weights.x + weights.y + weights.z;
  vec3 orm = painted(base_orm, p).rgb;
  // Relief fades where a texel covers much of a pixel.
  float near_by = clamp(1.0 - 30.0 * length(fwidth(p)), 0.35, 1.0);
  Paint paint = Paint(to_linear(painted(base_albedo, p).rgb), orm.b, orm.g,
                      relief(base_normal, p, n, normal_strength * finish_normal * near_by), vec3(0.0));
  draw_pattern(paint, 60.0 * pattern_scale * place, n);
  if (pattern_metal >= 0.0) paint.metal = pattern_metal;
  paint.color = mix(paint.color, paint.color * tint.rgb, tint_amount);
  paint.color = mix(paint.color, tint.rgb * (0.82 + 0.36 * light_of(paint.color)), flatten);

  float coated = 1.0;
  if (wear > 0.0) {
    float worn = worn_at(place);
    vec3 bare = painted(wear_orm, 1.6 * p).rgb;
    paint.color = mix(paint.color, to_linear(painted(wear_albedo, 1.6 * p).rgb), worn);
    paint.metal = mix(paint.metal, max(bare.b, 0.85), worn);
    paint.rough = mix(paint.rough, bare.g, worn);
    paint.relief = normalize(mix(paint.relief, relief(wear_normal, 1.6 * p, n, 1.0), worn));
    coated = 1.0 - worn;
  }
  paint.color *= mix(1.0, finish_albedo, coated);
  paint.rough = mix(paint.rough, rough_target, rough_mix * coated);
  paint.metal = max(paint.metal * metal_scale, metal_floor * coated);
  paint.color = mix(paint.color, mix(paint.color, 0.92 * tint.rgb, 0.55), chrome * coated);
  if (accent > 0.0) {
    float line = smoothstep(0.97, 1.0, fract(2.2 * place.z - 0.35 * time)) * smoothstep(0.0, 0.4, abs(n.x));
    float shimmer = 0.5 + 0.5 * sin(1.7 * time + 30.0 * place.z + 12.0 * place.y);
    paint.glow += accent_color.rgb * (3.0 * line + 0.08 * shimmer) * accent;
  }
  s.albedo = clamp(paint.color, 0.0, 1.0);
  s.metallic = clamp(paint.metal, 0.0, 1.0);
  s.roughness = calmed(clamp(paint.rough, 0.02, 1.0));
  s.occlusion = mix(1.0, orm.r, 0.6);
  s.clear_coat = coat * coated;
  s.coat_roughness = calmed(coat_rough);
  s.emission = paint.glow;
  s.normal = to_world(vec3(-paint.relief.z, paint.relief.y, paint.relief.x));
}
)";

}  // namespace

const std::shared_ptr<const Shader>& skin_shader() {
  constexpr Color GREY{0.5f, 0.5f, 0.5f};
  static const auto SHADER =
      std::make_shared<const Shader>(Shader{"weapon skin",
                                            std::string(SHADER_NOISE) + NOISE + BY_PLACE + PATTERNS + SHADE,
                                            {{"base_albedo", TexturePtr()},
                                             {"base_normal", flat_normal()},
                                             {"base_orm", TexturePtr()},
                                             {"wear_albedo", TexturePtr()},
                                             {"wear_normal", flat_normal()},
                                             {"wear_orm", TexturePtr()},
                                             {"pattern", 0},
                                             {"tint", Color{}},
                                             {"tint_amount", 0.0f},
                                             {"flatten", 0.0f},
                                             {"color_a", GREY},
                                             {"color_b", GREY},
                                             {"color_c", GREY},
                                             {"color_d", GREY},
                                             {"pattern_metal", -1.0f},
                                             {"tiling", 7.0f},
                                             {"pattern_scale", 1.0f},
                                             {"normal_strength", 1.0f},
                                             {"finish_normal", 1.0f},
                                             {"finish_albedo", 1.0f},
                                             {"rough_target", 0.4f},
                                             {"rough_mix", 0.0f},
                                             {"metal_scale", 1.0f},
                                             {"metal_floor", 0.0f},
                                             {"coat", 0.0f},
                                             {"coat_rough", 0.1f},
                                             {"chrome", 0.0f},
                                             {"wear", 0.0f},
                                             {"accent", 0.0f},
                                             {"accent_color", Color{1.0f, 0.75f, 0.2f}}}});
  return SHADER;
}

}  // namespace zrv
