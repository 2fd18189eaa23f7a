#include "client/people/avatar_shader.h"

#include <string>

#include "client/weapons/shader_noise.h"

namespace zrv {
namespace {

// Heights are those of a body at rest, in metres. `light` is that of the body's own picture.
constexpr const char* PAINT = R"(
float light_of(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }

// How much of a texel passes for skin: by its hue, and roughly by its light.
float skin_hue(vec3 c) {
  float sum = max(c.r + c.g + c.b, 0.001), own = max(dot(source_skin.rgb, vec3(1.0)), 0.001);
  return 1.0 - smoothstep(0.04, 0.08, distance(c / sum, source_skin.rgb / own));
}
float skin_part(vec3 c) {
  return skin_hue(c) * (1.0 - smoothstep(0.22, 0.38, abs(dot(c - source_skin.rgb, vec3(1.0))) / 3.0));
}

vec3 camouflaged(vec3 cloth, vec3 p) {
  float v = 0.6 * noise(9.0 * p) + 0.4 * noise(21.0 * p);
  return v < 0.4 ? cloth * 0.55 : v < 0.58 ? cloth : mix(cloth, to_linear(vec3(0.42, 0.40, 0.28)), 0.5);
}

vec3 striped(vec3 cloth, vec3 p) {
  float away = abs(abs(p.x) - 0.17 + 0.03 * p.y) - 0.012;
  return mix(cloth, to_linear(vec3(0.95)), 0.9 * (1.0 - smoothstep(0.0, 0.012, away)));
}

// Trims that are lighter or darker than the cloth stay so.
vec3 in_folds(vec3 cloth, float light, float usual) { return cloth * clamp(0.35 + 0.65 * light / usual, 0.2, 1.5); }

// The picture of what all bodies' cloth shows from close by: folds, seams, and apart from them a print.
vec2 on_cloth() { return vec2(abs(rest_position.x) / 0.8, 1.0 - rest_position.y / 1.6); }

// Tops have it on the chest or on the back, where their picture of colours says so.
float print_here() {
  vec2 at = vec2(rest_position.x * (rest_normal.z > 0.0 ? 1.0 : -1.0), 1.205 - rest_position.y) / 0.226;
  float printed = step(0.875, uv.y) * step(max(abs(at.x), abs(at.y)), 0.5);
  return printed * (1.0 - texture(folds, vec2(0.625, 0.575) + 0.65 * at).b);
}

vec3 sewn(vec3 cloth, vec2 folded) {
  cloth = mix(cloth, light_of(cloth) > 0.3 ? vec3(0.02) : vec3(0.75, 0.72, 0.64), 0.9 * print_here());
  float side = smoothstep(0.0012, 0.0028, abs(rest_position.z + 0.004));  // along flanks and sleeves
  return cloth * mix(0.62, 1.12, folded.x) * mix(0.6, 1.0, min(folded.y, side));
}

// Light falls on folds as on the hills that they are.
vec3 over_folds(vec3 n, float high) {
  vec3 dx = dFdx(position), dy = dFdy(position), a = cross(dy, n), b = cross(n, dx);
  float area = dot(dx, a);
  return normalize(abs(area) * n - sign(area) * 0.006 * (dFdx(high) * a + dFdy(high) * b));
}

vec3 dressed(vec3 c, float light, vec3 bare, vec2 folded) {
  vec3 p = rest_position;
  bool upper = p.y >= 0.84, painted = part == 0;
  vec3 cloth = upper ? top.rgb : bottom.rgb;
  if (cloth_pattern == 1) cloth = camouflaged(cloth, p);
  if (cloth_pattern == 2) cloth = striped(cloth, p);
  cloth = painted ? in_folds(cloth, light, upper ? source_light.y : source_light.z) : c;
  cloth = mix(sewn(cloth, folded), painted ? bare : c, skin_part(c));
  vec3 shoe = use_shoes == 1 ? shoes.rgb * clamp(0.3 + 1.4 * light, 0.2, 1.4) : c;
  return mix(shoe, cloth, smoothstep(0.08, 0.13, p.y));
}

// Strands run down from the crown. They can't be told apart from far away.
vec3 combed(vec3 hair) {
  float near_by = 1.0 - smoothstep(3.0, 7.0, far_off);
  if (near_by <= 0.0) return hair;
  vec3 p = rest_position;
  float strand = noise(vec3(420.0, 26.0, 420.0) * p), lock = noise(vec3(95.0, 11.0, 95.0) * p + 7.0);
  return hair * mix(1.0, 0.45 + 0.6 * strand + 0.45 * lock, near_by);
}

// 1 in an oval of the face, which all heads have at one place.
float in_oval(vec2 middle, vec2 radii) {
  vec2 away = (vec2(abs(rest_position.x), rest_position.y) - middle) / radii;
  return step(0.0, rest_normal.z) * (1.0 - smoothstep(0.9, 1.1, length(away)));
}

// Eyes keep the colours of the body's own picture, and lips differ from the skin as they do there. Brows and the
// scalp take the colour of the hair.
vec3 faced(vec3 c, float light, vec3 bare) {
  vec3 n = rest_normal;
  float usual = light_of(source_skin.rgb), of_skin = light / usual, hue = skin_hue(c);
  vec3 brows = hair.rgb * clamp(light / source_light.x, 0.35, 1.8);
  // The rim of a brow is no darker than the skin, or fair brows would have an outline.
  vec3 browed = mix(brows, skin.rgb * clamp(of_skin, 0.85, 1.6), smoothstep(0.25, 0.5, of_skin));
  vec3 face = mix(bare, browed, in_oval(vec2(0.031, 1.712), vec2(0.026, 0.015)));
  vec3 lips = skin.rgb * pow(clamp(c / max(source_skin.rgb, vec3(0.01)), 0.0, 1.0), vec3(1.5));
  face = mix(face, lips, in_oval(vec2(0.0, 1.623), vec2(0.029, 0.012)));
  float lid = hue * smoothstep(0.1, 0.3, of_skin) * (1.0 - in_oval(vec2(0.0312, 1.6903), vec2(0.0066)));
  // Their white is dimmer in a dark face, where it would glow.
  vec3 eye = c * mix(0.5, 0.9, min(light_of(skin.rgb) / usual, 1.0));
  face = mix(face, mix(eye, bare, lid), in_oval(vec2(0.0313, 1.690), vec2(0.0195, 0.0115)));
  float scalp = smoothstep(head_height + 0.06, head_height + 0.13, rest_position.y) *
                max(smoothstep(0.2, 0.7, n.y), smoothstep(0.1, 0.65, -n.z));
  bool nose = rest_position.z > 0.05 && rest_position.y < 1.7;  // it faces upwards, too
  if (scalp <= 0.0 || nose) return face;
  return mix(face, combed(hair.rgb * clamp(of_skin, 0.35, 1.8)), scalp);
}

// Shoulders and back are in the side's colour, as bright by night as by day.
void in_colors(inout Surface s, inout vec3 c, float folded) {
  vec3 p = rest_position;
  float yoke = smoothstep(1.30, 1.31, p.y - 0.25 * max(p.z, 0.0)) * step(abs(p.x), 0.33);
  float back = step(p.z, -0.02) * smoothstep(0.98, 0.99, p.y) * step(abs(p.x), 0.15);
  float worn = team.a * max(yoke, back) * (1.0 - skin_part(s.albedo));
  vec3 cloth = mix(team.rgb * team.rgb, vec3(0.8), 0.9 * print_here()) * mix(0.8, 1.2, folded);
  c = mix(c, cloth, worn);
  s.emission += 0.1 * worn * cloth;
}

// From far away nobody is as dark as the wall behind him.
void stand_out(inout Surface s) {
  float away = smoothstep(9.0, 26.0, far_off), rim = 1.0 - abs(dot(s.normal, view));
  s.emission += away * standing_out * (0.12 * s.albedo + 0.35 * rim * rim * vec3(0.85, 0.93, 1.0));
}

void shade(inout Surface s) {
  vec3 c = s.albedo;
  float light = light_of(c);
  vec3 bare = skin.rgb * clamp(light / light_of(source_skin.rgb), 0.25, 1.6);
  if (part == 0 || part == 3) {  // 3: in the body's own colours
    vec2 folded = texture(folds, on_cloth()).rg;
    s.normal = over_folds(s.normal, folded.x * (1.0 - skin_part(c)));
    c = dressed(c, light, bare, folded);
    in_colors(s, c, folded.x);
  } else if (part == 1)
    c = faced(c, light, bare);
  else if (uv.y < 0.5)
    c = combed(hair.rgb * clamp(light / source_light.x, 0.3, 1.8));
  else  // the lower half of the picture is for caps
    c = in_folds(top.rgb, light, 0.3);
  s.albedo = clamp(c, 0.0, 1.0);
  stand_out(s);
}
)";

}  // namespace

const std::shared_ptr<const Shader>& avatar_shader() {
  static const auto SHADER =
      std::make_shared<const Shader>(Shader{.name = "avatar",
                                            .code = std::string(SHADER_NOISE) + PAINT,
                                            .values = {{"part", 0},
                                                       {"skin", Color{}},
                                                       {"hair", Color{}},
                                                       {"top", Color{}},
                                                       {"bottom", Color{}},
                                                       {"shoes", Color{}},
                                                       {"use_shoes", 0},
                                                       {"cloth_pattern", 0},
                                                       {"folds", TexturePtr()},
                                                       {"team", Color{0.0f, 0.0f, 0.0f, 0.0f}},
                                                       {"standing_out", 0.0f},
                                                       {"source_skin", Color{}},
                                                       {"source_light", Vec3f(0.3f)},
                                                       {"head_height", 1.55f}},
                                            .shiny = false});
  return SHADER;
}

}  // namespace zrv
