#include "engine/render/shaders.h"

namespace zrv::shaders {

// Software renderers look up each word of a uniform for each pixel by itself, which costs as much as twenty
// sums. Hence numbers that need no more come as the upper halves of floats, two to a word.
const std::string_view SCENE = R"(
layout(std140) uniform Frame {
  mat4 view_projection;
  mat4 shadow_matrix[2];
  vec4 eye;             // xyz, running time in seconds
  vec4 grade;           // exposure, white, contrast, saturation
  // Four numbers in each pair of words.
  uvec4 sky_above;      // top, 1 / curve; horizon, energy of the picture that shiny things mirror
  uvec4 sky_below;      // the same of the ground
  uvec4 sun;            // direction to it, distance where shadows end or 0; light
  uvec4 air;            // ambient light, energy of reflections; fog, density
  uvec2 fog_range;      // begin, 1 / (end - begin) or 0, share on the sky; half of what is seen a metre away
  uvec2 grid;           // least x and z
  uvec2 eye_forward;    // xyz, distance of the shadow's split
};

float low_half(uint word) { return uintBitsToFloat(word << 16); }
float high_half(uint word) { return uintBitsToFloat(word & 0xffff0000u); }
vec4 halves(uvec2 words) {
  return vec4(low_half(words.x), high_half(words.x), low_half(words.y), high_half(words.y));
}
uint halves_of(float low, float high) {
  return (floatBitsToUint(low) + 0x8000u) >> 16 | ((floatBitsToUint(high) + 0x8000u) & 0xffff0000u);
}
// Two whole numbers.
vec2 counts(uint word) { return vec2(float(word & 0xffffu), float(word >> 16)); }

// `sharp` 0 gives the sky as a rough surface mirrors it.
vec3 sky_color(vec3 d, float sharp) {
  uvec4 side = d.y >= 0.0 ? sky_above : sky_below;
  vec4 far_end = halves(side.xy);
  float low = exp2(-1.6 * (1.0 + far_end.w * sharp) * abs(d.y));
  return mix(far_end.rgb, halves(side.zw).rgb, low);
}

vec3 to_linear(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }

// Light as the bytes of reflections hold it, up to 4.
vec3 dimmed(vec3 light) { return sqrt(light * 0.25); }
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
// There are as few outputs as can be: software renderers write each of them down for each triangle.
out vec4 position_and_u;
out vec4 normal_and_v;
out vec4 base_color;
flat out uvec4 finish;  // halves: metallic, roughness, clear coat, 1 when solid, whatever its alpha; emission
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
  // The cofactors turn normals rightly for any stretching.
  vec3 normal = vec3(dot(cross(in_row1.xyz, in_row2.xyz), n), dot(cross(in_row2.xyz, in_row0.xyz), n),
                dot(cross(in_row0.xyz, in_row1.xyz), n)) * in_surface.w;
  // The normal leaves the range of small numbers before it is interpolated.
  normal = normalize(normal * 1e4);
#ifndef SKINNED
  // Wires and neon tubes, solid without alpha, stay a pixel wide: thinner lines would break into dashes.
  world += normal * ((1.0 - in_color.a) * (abs(in_surface.w) - 1.0) * high_half(fog_range.y) * distance(world, eye.xyz));
#endif
  gl_Position = view_projection * vec4(world, 1.0);
  vec2 uv = in_uv * uv_place.xy + uv_place.zw;
  position_and_u = vec4(world, uv.x);
  normal_and_v = vec4(normal, uv.y);
  base_color = in_tint * mix(vec4(1.0), vec4(to_linear(in_color.rgb), in_color.a), in_emission.w);
  finish = uvec4(halves_of(in_surface.x, in_surface.y), halves_of(in_surface.z, abs(in_surface.w) - 1.0),
                 halves_of(in_emission.r, in_emission.g), halves_of(in_emission.b, 0.0));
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
in vec4 position_and_u;
in vec4 normal_and_v;
in vec4 base_color;
flat in uvec4 finish;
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
uniform sampler2D baked_map;
uniform vec4 baked_place;
uniform float baked_energy;

uniform highp usampler2D lamp_grid;
uniform sampler2DShadow shadow_map;
layout(std140) uniform Lamps {
  uvec4 lamp_light[64];  // counts of x and z; count of y, half of 1 / range; halves of rgb, sharpness of the cone
  uvec4 lamp_aim[64];    // counts of the direction and the cosine of the cone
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

vec3 position;
vec3 normal;
vec2 uv;
vec3 view;      // to the eye
float far_off;  // metres from it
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

// The light that comes from there; rough surfaces see it blurred.
vec3 mirrored_light(vec3 d, float roughness) {
#ifdef PANORAMA
  vec2 at = vec2(atan(d.x, -d.z) * 0.1591549 + 0.5, acos(clamp(d.y, -0.98, 0.98)) * 0.3183099);
  float levels = log2(float(textureSize(panorama, 0).y));
  return to_linear(textureLod(panorama, at, levels * roughness * (1.7 - 0.7 * roughness) - 1.0).rgb) * high_half(sky_above.w);
#else
  // The blurred horizon is no edge: it would be seen on every wall, at the height of the eye.
  vec3 other_side = halves((d.y >= 0.0 ? sky_below : sky_above).zw).rgb;
  return mix(sky_color(d, 1.0 - roughness), other_side, max(0.5 - abs(d.y) / max(roughness, 0.01), 0.0));
#endif
}

#ifdef BAKED
uniform sampler2D reflection_map;  // the street upside down, where the picture shows the ground
uniform vec2 picture_texel;

vec3 in_water(vec2 at) {
  vec3 c = texture(reflection_map, at).rgb;
  return c * c;
}

// Ripples bend what wet ground mirrors; its grain smears it towards the eye.
vec3 mirrored_street(vec3 n, float roughness) {
  vec2 ahead = normalize(halves(eye_forward).xz + vec2(1e-4));
  vec2 at = gl_FragCoord.xy * picture_texel;
  at += vec2(dot(n.xz, vec2(-ahead.y, ahead.x)) * 0.06, dot(n.xz, ahead) * 0.14 + (roughness - 0.3) * 0.2);
  vec2 apart = vec2(0.0, roughness * 0.09);
#ifdef NORMAL_MAP
  return in_water(at - 1.5 * apart) + in_water(at - 0.5 * apart) + in_water(at + 0.5 * apart) + in_water(at + 1.5 * apart);
#else
  return in_water(at) * 1.6 + (in_water(at - 1.2 * apart) + in_water(at + 1.2 * apart)) * 1.2;
#endif
}
#endif

// How much of the sun arrives.
float shadow() {
#ifdef SHADOWS
  vec4 ahead = halves(eye_forward);
  float depth = dot(position - eye.xyz, ahead.xyz);
  bool far_map = depth > ahead.w;
  vec4 p = shadow_matrix[far_map ? 1 : 0] * vec4(position + normal * (far_map ? 0.06 : 0.02), 1.0);
  vec3 at = p.xyz * 0.5 + 0.5;
  float lit = texture(shadow_map, vec3((clamp(at.x, 0.002, 0.998) + (far_map ? 1.0 : 0.0)) * 0.5, at.y, at.z));
  return mix(lit, 1.0, smoothstep(0.85, 1.0, depth / high_half(sun.y)));
#else
  return 1.0;
#endif
}

// What a highlight needs of the roughness.
vec2 gloss_of(float roughness) {
  float a = roughness * roughness;
  return vec2(a * a, 2.0 * a * a / (2.0 * roughness + 1.0));
}

// GGX with the usual shortened geometry term, from the cosines between normal, light and view.
float highlight(float nl, float nv, float lv, vec2 gloss) {
  float between = max(2.0 + 2.0 * lv, 0.01);  // the square of light + view
  float nh = max(nl + nv, 0.0);
  float d = nh * nh * (gloss.x - 1.0) + between;
  return min(gloss.y * between / (d * d), 60.0) * nl;
}

vec3 lit(Surface s) {
  vec3 n = s.normal;
  float nv = dot(n, view);
  vec3 f0 = mix(vec3(0.04), s.albedo, s.metallic);
  vec3 diffuse = s.albedo * (1.0 - s.metallic);
  vec2 gloss = gloss_of(s.roughness);

  // What a shiny surface mirrors of the sky; rough ones see it blurred.
  vec4 r = s.roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
  float grazing = 1.0 - clamp(nv, 0.0, 1.0);
  float third = grazing * grazing * grazing;
  float edge = min(r.x * r.x, third * third) * r.x + r.y;
  vec3 mirrored = f0 * (-1.04 * edge + r.z) + (1.04 * edge + r.w);
  vec4 ambient = halves(air.xy);
#ifdef BAKED
  // Water takes the colour of what it lies on, and gives back the street's lights.
  float film = 1.0 - smoothstep(0.10, 0.42, s.roughness);
  diffuse *= 1.0 - 0.55 * film;
  vec3 sky = mirrored_street(n, s.roughness) * ambient.w * (1.6 + 1.2 * film);
  vec4 baked = texture(baked_map, clamp((position.xz - baked_place.xy) * baked_place.zw, 0.001, 0.999));
  s.occlusion *= baked.a;
#else
  vec3 sky = mirrored_light(reflect(-view, n), s.roughness) * ambient.w;
#endif
  vec3 sum = (diffuse * ambient.rgb * (0.75 + 0.25 * n.y) + sky * mirrored) * s.occlusion;
#if defined(SKINNED) && !defined(NEAR_FADE)
  // People stand out from the night: more of the light around them, and an edge that dark clothes have, too.
  // The player's own hands, which fade before his eye, needn't.
  sum += ambient.rgb * (0.5 * diffuse + 0.12 * third);
#endif

  vec3 to_sun = halves(sun.xy).xyz;
  float facing = max(dot(n, to_sun), 0.0);
  vec3 sunlight = halves(sun.zw).rgb;
#ifdef SHADOWS
  if (facing > 0.0 || s.clear_coat > 0.0) sunlight *= shadow();
#endif
  sum += sunlight * (diffuse * facing + f0 * highlight(facing, nv, dot(to_sun, view), gloss));

  vec2 plan = position.xz - vec2(low_half(grid.x), high_half(grid.x));
  uvec4 lamps = texelFetch(lamp_grid, ivec2(clamp(plan * 0.25, 0.0, 39.0)), 0);
#ifdef BAKED
  sum += sunlight * diffuse * facing * (baked.a - 1.0) + diffuse * to_linear(baked.rgb) * baked_energy;
  uvec2 ids = uvec2(lamps.b, 0u);
#else
  uvec2 ids = lamps.rg;
#endif
  while (ids.x != 0u) {
    uint i = (ids.x & 255u) - 1u;
    uvec4 light = lamp_light[i];
    uvec4 aim = lamp_aim[i];
    vec4 tint = halves(light.zw);
    vec2 aside = counts(light.x) * 0.005 - 80.0 - plan;
    vec3 away = vec3(aside.x, float(light.y & 0xffffu) * 0.005 - 80.0 - position.y, aside.y);
    float per_range = high_half(light.y);
    float square = max(dot(away, away), 0.01);
    float over = inversesqrt(square);
    vec3 to_lamp = away * over;
    float reach = square * per_range * per_range;
    float fade = max(1.0 - reach * reach, 0.0);
    vec4 ray = vec4(counts(aim.x), counts(aim.y)) / 32768.0 - 1.0;
    float cone = clamp((-dot(to_lamp, ray.xyz) - ray.w) * tint.w, 0.0, 1.0);
    float strength = fade * fade * over * cone * cone * (3.0 - 2.0 * cone);
    // Light wraps round a little, so that the side away from a lamp keeps its shape.
    float nl = dot(n, to_lamp);
    vec3 part = diffuse * max(nl * 0.85 + 0.15, 0.0);
#ifdef LAMP_HIGHLIGHTS
    part += f0 * highlight(max(nl, 0.0), nv, dot(to_lamp, view), gloss);
#endif
    sum += tint.rgb * strength * part;
    ids = uvec2(ids.x >> 8 | ids.y << 24, ids.y >> 8);
    // Software renderers leave only at a round's end: the check above alone would cost them an empty one.
    if (ids.x == 0u) break;
  }
#ifdef COATED
  // The coat is smooth where the surface below has grain.
  vec3 smooth_normal = normalize(gl_FrontFacing ? normal : -normal);
  float coat_nv = dot(smooth_normal, view);
  float coat = s.clear_coat * (0.04 + 0.96 * pow(1.0 - clamp(coat_nv, 0.0, 1.0), 5.0));
  sum = sum * (1.0 - coat) + mirrored_light(reflect(-view, smooth_normal), s.coat_roughness) * ambient.w * coat;
  float coat_facing = max(dot(smooth_normal, to_sun), 0.0);
  sum += sunlight * 0.04 * s.clear_coat *
         highlight(coat_facing, coat_nv, dot(to_sun, view), gloss_of(max(s.coat_roughness, 0.08)));
#endif
  return sum;
}

vec3 in_fog(vec3 c) {
  vec2 range = vec2(low_half(fog_range.x), high_half(fog_range.x));
  vec4 fog = halves(air.zw);
  float thick = range.y > 0.0 ? smoothstep(0.0, 1.0, (far_off - range.x) * range.y) * fog.a
                              : 1.0 - exp2(-far_off * fog.a);
#ifdef ADDED
  return c * (1.0 - thick);
#else
  return mix(c, fog.rgb, thick);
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
  position = position_and_u.xyz;
  normal = normal_and_v.xyz;
  uv = vec2(position_and_u.w, normal_and_v.w);
  time = eye.w;
  view = eye.xyz - position;
  float square = dot(view, view), over = inversesqrt(square);
  far_off = square * over;
  view *= over;
  Surface s;
  s.albedo = base_color.rgb;
  s.alpha = base_color.a;
  vec4 made = halves(finish.xy);
  s.metallic = made.x;
  s.roughness = made.y;
  s.clear_coat = made.z;
  s.coat_roughness = 0.08;
  s.occlusion = 1.0;
  s.normal = normalize(normal);
  if (!gl_FrontFacing) s.normal = -s.normal;
  s.emission = halves(finish.zw).rgb;
#ifdef TRIPLANAR_WORLD
  vec3 w = abs(s.normal);
  vec3 p = vec3(position.x, -position.y, position.z) * triplanar_scale.x;
  plane_at = w.y > max(w.x, w.z) ? p.xz : w.x > w.z ? p.zy : p.xy;
#define FETCH(map) texture(map, plane_at)
#elif defined(TRIPLANAR)
  // Not 0: between corners that face opposite ways no plane is faced at all.
  vec3 w = max(abs(rest_normal) - 0.3, 1e-4);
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
  float near_part = clamp((far_off - near_fade.x) / max(near_fade.y - near_fade.x, 1e-4), 0.0, 1.0);
#if defined(ADDED) || defined(MIXED)
  s.alpha *= near_part;
#else
  if (near_part < fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))))) discard;
#endif
#endif
#ifdef CUSTOM
  shade(s);
#endif
  s.roughness = clamp(s.roughness, 0.08, 1.0);
#ifdef UNLIT
  vec3 sum = s.albedo + s.emission;
#elif defined(REFLECTED)
  // Reflections get a share of lamplight, without looking for the lamps.
  vec3 sum = s.albedo * (halves(air.xy).rgb * 1.6 + vec3(0.45, 0.34, 0.24)) + s.emission;
#else
  vec3 sum = lit(s) + s.emission;
#endif
  sum = in_fog(sum);
#ifdef REFLECTED
  sum = dimmed(sum);
#elif defined(DIRECT)
  sum = graded(sum);
#endif
  // What is no number becomes 0 here: the glow would make a white square of it.
  color = vec4(clamp(sum, vec3(0.0), vec3(200.0)), max(s.alpha, made.w));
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

}  // namespace zrv::shaders
