#include "engine/render/shaders.h"

namespace zrv::shaders {

const std::string_view SCENE = R"(
layout(std140) uniform Frame {
  mat4 view_projection;
  mat4 shadow_matrix[2];
  vec4 eye;             // xyz, running time in seconds
  vec4 eye_forward;     // xyz, distance of the shadow's split
  vec4 to_sun;          // xyz, distance where shadows end; 0: none
  vec4 sun_light;
  vec4 ambient;         // light from everywhere, energy of reflections
  vec4 sky_top;         // rgb, 1 / curve
  vec4 sky_horizon;     // rgb, energy of the picture that shiny things mirror
  vec4 sky_ground_horizon;  // rgb, 1 / curve of the ground
  vec4 sky_ground;
  vec4 fog;             // rgb, density
  vec4 fog_range;       // begin, 1 / (end - begin) or 0, share on the sky, share of the sky's colour
  vec4 grid;            // least x and z, 1 / cell
  vec4 grade;           // exposure, white, contrast, saturation
};

// `sharp` 0 gives the sky as a rough surface mirrors it.
vec3 sky_color(vec3 d, float sharp) {
  bool up = d.y >= 0.0;
  float curve = 1.0 + (up ? sky_top.w : sky_ground_horizon.w) * sharp;
  float low = exp2(-1.6 * curve * abs(d.y));
  return up ? mix(sky_top.rgb, sky_horizon.rgb, low) : mix(sky_ground.rgb, sky_ground_horizon.rgb, low);
}

vec3 to_linear(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }
)";

const std::string_view SURFACE_VERTEX = R"(
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec4 in_normal;
layout(location = 2) in vec2 in_uv;
layout(location = 3) in vec4 in_color;
#ifdef SKINNED
layout(location = 4) in uvec4 in_bones;
layout(location = 5) in vec4 in_weights;
layout(std140) uniform Pose { vec4 bone_rows[192]; };
#endif
layout(location = 6) in vec4 in_row0;
layout(location = 7) in vec4 in_row1;
layout(location = 8) in vec4 in_row2;
layout(location = 9) in vec4 in_tint;
layout(location = 10) in vec4 in_surface;
layout(location = 11) in vec4 in_emission;
layout(location = 12) in vec4 in_value;

uniform vec4 uv_place;  // scale, offset
#ifdef DEPTH_ONLY
uniform mat4 depth_matrix;
#ifdef CUT
out vec2 uv;
#endif
#else
out vec3 position;
out vec3 normal;
out vec2 uv;
out vec4 base_color;
flat out vec4 finish;
flat out vec3 emission;
#ifdef RESTING
out vec3 rest_position;
out vec3 rest_normal;
#endif
#ifdef CUSTOM
out mat3 rest_to_world;
flat out vec4 instance_value;
#endif
#endif

void main() {
  vec4 at = vec4(in_position, 1.0);
  vec3 n = in_normal.xyz;
#ifdef SKINNED
  ivec4 b = ivec4(in_bones) * 3;
  vec4 r0 = bone_rows[b.x] * in_weights.x + bone_rows[b.y] * in_weights.y;
  vec4 r1 = bone_rows[b.x + 1] * in_weights.x + bone_rows[b.y + 1] * in_weights.y;
  vec4 r2 = bone_rows[b.x + 2] * in_weights.x + bone_rows[b.y + 2] * in_weights.y;
  r0 += bone_rows[b.z] * in_weights.z + bone_rows[b.w] * in_weights.w;
  r1 += bone_rows[b.z + 1] * in_weights.z + bone_rows[b.w + 1] * in_weights.w;
  r2 += bone_rows[b.z + 2] * in_weights.z + bone_rows[b.w + 2] * in_weights.w;
  at = vec4(dot(r0, at), dot(r1, at), dot(r2, at), 1.0);
  n = vec3(dot(r0.xyz, n), dot(r1.xyz, n), dot(r2.xyz, n));
#endif
  vec3 world = vec3(dot(in_row0, at), dot(in_row1, at), dot(in_row2, at));
#ifdef DEPTH_ONLY
  gl_Position = depth_matrix * vec4(world, 1.0);
#ifdef CUT
  uv = in_uv * uv_place.xy + uv_place.zw;
#endif
#else
  gl_Position = view_projection * vec4(world, 1.0);
  position = world;
  // The cofactors turn normals rightly for any stretching.
  normal = vec3(dot(cross(in_row1.xyz, in_row2.xyz), n), dot(cross(in_row2.xyz, in_row0.xyz), n),
                dot(cross(in_row0.xyz, in_row1.xyz), n)) * in_surface.w;
  // Out of the range of small numbers before it is interpolated.
  normal = normalize(normal * 1e4);
  uv = in_uv * uv_place.xy + uv_place.zw;
  base_color = in_tint * mix(vec4(1.0), vec4(to_linear(in_color.rgb), in_color.a), in_emission.w);
  finish = in_surface;
  emission = in_emission.rgb;
#ifdef RESTING
  rest_position = in_position;
  rest_normal = in_normal.xyz;
#endif
#ifdef CUSTOM
  rest_to_world = transpose(mat3(in_row0.xyz, in_row1.xyz, in_row2.xyz));
#ifdef SKINNED
  rest_to_world = rest_to_world * transpose(mat3(r0.xyz, r1.xyz, r2.xyz));
#endif
  instance_value = in_value;
#endif
#endif
}
)";

const std::string_view SURFACE_FRAGMENT = R"(
in vec3 position;
in vec3 normal;
in vec2 uv;
in vec4 base_color;
flat in vec4 finish;
flat in vec3 emission;
#ifdef RESTING
in vec3 rest_position;
in vec3 rest_normal;
#endif
#ifdef CUSTOM
in mat3 rest_to_world;
flat in vec4 instance_value;
#endif
out vec4 color;

uniform sampler2D albedo_map;
uniform sampler2D normal_map;
uniform sampler2D roughness_map;
uniform sampler2D emission_map;
uniform float bump_strength;
uniform vec2 triplanar_scale;
uniform vec2 near_fade;
uniform sampler2D panorama;

uniform highp usampler2D lamp_grid;
uniform sampler2DShadow shadow_map;
layout(std140) uniform Lamps {
  vec4 lamp_place[64];  // xyz, range
  vec4 lamp_light[64];  // rgb, cosine of the cone; -1: all around
  vec4 lamp_aim[64];    // direction
};

struct Surface {
  vec3 albedo;
  float alpha;
  float metallic;
  float roughness;
  float clear_coat;
  float coat_roughness;
  float occlusion;  // 0 in deep folds: no light from the surroundings
  vec3 normal;
  vec3 emission;
};

vec3 view;
float time;

// Normal maps without stored tangents: the uv's own directions on the surface.
vec3 bumped(vec3 n, vec3 texel) {
  vec3 dx = dFdx(position), dy = dFdy(position);
  vec2 tx = dFdx(uv), ty = dFdy(uv);
  vec3 across = cross(dy, n), along = cross(n, dx);
  vec3 t = across * tx.x + along * ty.x, b = across * tx.y + along * ty.y;
  float size = inversesqrt(max(max(dot(t, t), dot(b, b)), 1e-20));
  vec2 slope = (texel.xy * 2.0 - 1.0) * bump_strength;
  return normalize(n + (t * slope.x + b * slope.y) * size);
}

#ifdef CUSTOM
vec3 to_world(vec3 direction) { return normalize(rest_to_world * direction); }
#endif

// What lies that way; rough surfaces see it blurred.
vec3 mirrored_light(vec3 d, float roughness) {
#ifdef PANORAMA
  vec2 at = vec2(atan(d.x, -d.z) * 0.1591549 + 0.5, acos(clamp(d.y, -0.98, 0.98)) * 0.3183099);
  float levels = log2(float(textureSize(panorama, 0).y));
  return to_linear(textureLod(panorama, at, levels * roughness * (1.7 - 0.7 * roughness) - 1.0).rgb) * sky_horizon.w;
#else
  return sky_color(d, 1.0 - roughness);
#endif
}

float shadow() {
#ifdef SHADOWS
  float depth = dot(position - eye.xyz, eye_forward.xyz);
  if (depth >= to_sun.w) return 1.0;
  bool far_map = depth > eye_forward.w;
  vec4 p = shadow_matrix[far_map ? 1 : 0] * vec4(position + normal * (far_map ? 0.06 : 0.02), 1.0);
  vec3 at = p.xyz * 0.5 + 0.5;
  float lit = texture(shadow_map, vec3((clamp(at.x, 0.002, 0.998) + (far_map ? 1.0 : 0.0)) * 0.5, at.y, at.z));
  return mix(lit, 1.0, smoothstep(0.85, 1.0, depth / to_sun.w));
#else
  return 1.0;
#endif
}

// GGX with the usual shortened geometry term.
float highlight(vec3 n, vec3 to_light, float facing, float roughness) {
  vec3 h = normalize(to_light + view);
  float nh = max(dot(n, h), 0.0), lh = max(dot(to_light, h), 0.05);
  float a = roughness * roughness, a2 = a * a;
  float d = nh * nh * (a2 - 1.0) + 1.0;
  return min(a2 / (d * d * lh * lh * (4.0 * roughness + 2.0)), 60.0) * facing;
}

vec3 lit(Surface s) {
  vec3 n = s.normal;
  float nv = clamp(dot(n, view), 0.0, 1.0);
  vec3 f0 = mix(vec3(0.04), s.albedo, s.metallic);
  vec3 diffuse = s.albedo * (1.0 - s.metallic);

  // What a shiny surface mirrors of the sky; rough ones see it blurred.
  vec4 r = s.roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
  float edge = min(r.x * r.x, exp2(-9.28 * nv)) * r.x + r.y;
  vec3 mirrored = f0 * (-1.04 * edge + r.z) + (1.04 * edge + r.w);
  vec3 sky = mirrored_light(reflect(-view, n), s.roughness) * ambient.w;
  vec3 sum = (diffuse * ambient.rgb * (0.75 + 0.25 * n.y) + sky * mirrored) * s.occlusion;

  float facing = max(dot(n, to_sun.xyz), 0.0);
  if (facing > 0.0) {
    float shown = shadow();
    sum += sun_light.rgb * shown * (diffuse * facing + f0 * highlight(n, to_sun.xyz, facing, s.roughness));
  }

  ivec2 cell = ivec2(clamp((position.xz - grid.xy) * grid.z, vec2(0.0), vec2(39.0)));
  uvec2 ids = texelFetch(lamp_grid, cell, 0).rg;
  for (int slot = 0; slot < LAMPS_A_CELL; ++slot) {
    uint id = (slot < 4 ? ids.x >> uint(8 * slot) : ids.y >> uint(8 * slot - 32)) & 255u;
    if (id == 0u) break;
    int i = int(id) - 1;
    vec3 away = lamp_place[i].xyz - position;
    float square = max(dot(away, away), 0.01);
    float reach = square / (lamp_place[i].w * lamp_place[i].w);
    if (reach >= 1.0) continue;
    float over = inversesqrt(square);
    vec3 to_lamp = away * over;
    float fade = 1.0 - reach * reach;
    float strength = fade * fade * over;
    float cone = lamp_light[i].w;
    if (cone > -1.0) strength *= smoothstep(cone, mix(cone, 1.0, 0.35), dot(-to_lamp, lamp_aim[i].xyz));
    // Light wraps round a little, so that the side away from a lamp keeps its shape.
    float nl = dot(n, to_lamp);
    float face = max(nl, 0.0);
    vec3 part = diffuse * max(nl * 0.85 + 0.15, 0.0);
#ifdef LAMP_HIGHLIGHTS
    if (face > 0.0) part += f0 * highlight(n, to_lamp, face, s.roughness);
#endif
    sum += lamp_light[i].rgb * strength * part;
  }
#ifdef COATED
  // The coat is smooth where the surface below has grain.
  vec3 smooth_normal = normalize(gl_FrontFacing ? normal : -normal);
  float coat = s.clear_coat * (0.04 + 0.96 * pow(1.0 - clamp(dot(smooth_normal, view), 0.0, 1.0), 5.0));
  sum = sum * (1.0 - coat) + mirrored_light(reflect(-view, smooth_normal), s.coat_roughness) * ambient.w * coat;
  float coat_facing = max(dot(smooth_normal, to_sun.xyz), 0.0);
  if (coat_facing > 0.0)
    sum += sun_light.rgb * shadow() * 0.04 * s.clear_coat *
           highlight(smooth_normal, to_sun.xyz, coat_facing, max(s.coat_roughness, 0.08));
#endif
  return sum;
}

vec3 in_fog(vec3 c) {
  vec3 to_place = position - eye.xyz;
  float far_off = length(to_place);
  float thick = fog_range.y > 0.0 ? smoothstep(0.0, 1.0, (far_off - fog_range.x) * fog_range.y) * fog.a
                                  : 1.0 - exp(-far_off * fog.a);
#ifdef ADDED
  return c * (1.0 - thick);
#else
  return mix(c, mix(fog.rgb, sky_color(to_place / far_off, 0.3), fog_range.w), thick);
#endif
}
)";

const std::string_view SURFACE_MAIN = R"(
#ifdef TRIPLANAR_WORLD
// Walls and floors are flat: the plane that they face is enough.
vec2 plane_at;
#elif defined(TRIPLANAR)
vec3 plane_weights;
vec3 plane_at;
vec4 by_place(sampler2D map) {
  return texture(map, plane_at.zy) * plane_weights.x + texture(map, plane_at.xz) * plane_weights.y +
         texture(map, plane_at.xy) * plane_weights.z;
}
#endif

void main() {
  time = eye.w;
  view = normalize(eye.xyz - position);
  Surface s;
  s.albedo = base_color.rgb;
  s.alpha = base_color.a;
  s.metallic = finish.x;
  s.roughness = finish.y;
  s.clear_coat = finish.z;
  s.coat_roughness = 0.08;
  s.occlusion = 1.0;
  s.normal = normalize(normal);
  if (!gl_FrontFacing) s.normal = -s.normal;
  s.emission = emission;
#ifdef TRIPLANAR_WORLD
  vec3 w = abs(s.normal);
  vec3 p = vec3(position.x, -position.y, position.z) * triplanar_scale.x;
  plane_at = w.y > max(w.x, w.z) ? p.xz : w.x > w.z ? p.zy : p.xy;
#define FETCH(map) texture(map, plane_at)
#elif defined(TRIPLANAR)
  vec3 w = max(abs(rest_normal) - 0.3, 0.0);
  plane_weights = w / (w.x + w.y + w.z);
  plane_at = rest_position * triplanar_scale.x;
#define FETCH(map) by_place(map)
#else
#define FETCH(map) texture(map, uv)
#endif
#ifdef TEXTURE
  vec4 texel = FETCH(albedo_map);
  s.albedo *= to_linear(texel.rgb);
  s.alpha *= texel.a;
#endif
#ifdef CUT
  if (s.alpha < 0.45) discard;
#endif
#ifdef ROUGHNESS_MAP
  s.roughness *= FETCH(roughness_map).g;
#endif
#ifdef EMISSION_MAP
  s.emission *= to_linear(FETCH(emission_map).rgb);
#endif
#ifdef NORMAL_MAP
#ifdef TRIPLANAR
  vec2 slope = (FETCH(normal_map).xy * 2.0 - 1.0) * bump_strength;
  vec3 side = normalize(vec3(s.normal.z, 0.0, -s.normal.x) + vec3(1e-4, 0.0, 0.0));
  s.normal = normalize(s.normal + side * slope.x + cross(s.normal, side) * slope.y);
#else
  s.normal = bumped(s.normal, texture(normal_map, uv).rgb);
#endif
#endif
#ifdef NEAR_FADE
  float near_part = clamp((distance(eye.xyz, position) - near_fade.x) / max(near_fade.y - near_fade.x, 1e-4), 0.0, 1.0);
  if (near_part < fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))))) discard;
#endif
#ifdef CUSTOM
  shade(s);
#endif
  s.roughness = clamp(s.roughness, 0.08, 1.0);
#ifdef UNLIT
  vec3 sum = s.albedo + s.emission;
#else
  vec3 sum = lit(s) + s.emission;
#endif
  sum = in_fog(sum);
#ifdef DIRECT
  sum = graded(sum);
#endif
#ifdef BLENDED
  color = vec4(min(sum, vec3(200.0)), s.alpha);
#else
  color = vec4(min(sum, vec3(200.0)), 1.0);
#endif
}
)";

const std::string_view DEPTH_FRAGMENT = R"(
#ifdef CUT
in vec2 uv;
uniform sampler2D albedo_map;
#endif
void main() {
#ifdef CUT
  if (texture(albedo_map, uv).a < 0.45) discard;
#endif
}
)";

const std::string_view SKY_FRAGMENT = R"(
in vec2 place;
out vec4 color;
uniform mat4 from_clip;
void main() {
  vec4 far_point = from_clip * vec4(place * 2.0 - 1.0, 1.0, 1.0);
  vec3 d = normalize(far_point.xyz / far_point.w - eye.xyz);
  vec3 c = sky_color(d, 1.0);
  c = mix(c, fog.rgb, fog_range.z * (1.0 - smoothstep(0.0, 0.35, d.y)));
#ifdef DIRECT
  c = graded(c);
#endif
  color = vec4(c, 1.0);
}
)";

}  // namespace zrv::shaders
