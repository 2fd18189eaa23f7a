#include "engine/render/shaders.h"

namespace zrv::shaders {

const std::string_view SCREEN_VERTEX = R"(
out vec2 place;
uniform bool upside_down;
void main() {
  place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
  gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
  if (upside_down) gl_Position.y = -gl_Position.y;
}
)";

// Shrinks the picture to a half or a quarter: four smooth samples cover sixteen pixels. The first pass picks
// out what is bright.
const std::string_view GLOW_DOWN_FRAGMENT = R"(
in vec2 place;
out vec4 color;
uniform sampler2D source;
uniform vec2 texel;
uniform float threshold;
uniform float gain;
vec3 at(vec2 side) {
  vec3 c = texture(source, place + texel * side).rgb;
#ifdef FIRST
  c = min(c, vec3(24.0));
  float peak = max(c.r, max(c.g, c.b));
  c *= max(peak - threshold, 0.0) / max(peak, 1e-4) * gain;
#endif
  return c;
}
void main() {
  color = vec4((at(vec2(-1.0)) + at(vec2(1.0, -1.0)) + at(vec2(-1.0, 1.0)) + at(vec2(1.0))) * 0.25, 1.0);
}
)";

// Adds this level, widened, to what the coarser ones have gathered.
const std::string_view GLOW_UP_FRAGMENT = R"(
in vec2 place;
out vec4 color;
uniform sampler2D coarser;
uniform vec2 texel;
uniform float weight;
void main() {
  vec3 c = texture(coarser, place + texel * vec2(-1.0, 0.0)).rgb + texture(coarser, place + texel * vec2(1.0, 0.0)).rgb +
           texture(coarser, place + texel * vec2(0.0, -1.0)).rgb + texture(coarser, place + texel * vec2(0.0, 1.0)).rgb;
  color = vec4(c * 0.25 * weight, 1.0);
}
)";

// The glow has few texels. Mixed in straight lines, halos would be squares: a cubic spline of four samples
// makes them round.
const std::string_view GLOW_ROUND_FRAGMENT = R"(
in vec2 place;
out vec4 color;
uniform sampler2D source;
void main() {
  vec2 size = vec2(textureSize(source, 0));
  vec2 texel = place * size - 0.5, f = fract(texel), g = 1.0 - f;
  vec2 before = g * g * g / 6.0 + 2.0 / 3.0 - 0.5 * f * f * (2.0 - f), behind = 1.0 - before;
  vec2 first = (texel - f - 0.5 + (2.0 / 3.0 - 0.5 * f * f * (2.0 - f)) / before) / size;
  vec2 second = (texel - f + 1.5 + f * f * f / 6.0 / behind) / size;
  vec3 c = (texture(source, first).rgb * before.x + texture(source, vec2(second.x, first.y)).rgb * behind.x) * before.y +
           (texture(source, vec2(first.x, second.y)).rgb * before.x + texture(source, second).rgb * behind.x) * behind.y;
  color = vec4(c, 1.0);
}
)";

const std::string_view GRADE = R"(
vec3 film(vec3 c) {
  c = mat3(0.59719, 0.07600, 0.02840, 0.35458, 0.90834, 0.13383, 0.04823, 0.01566, 0.83777) * c;
  c = (c * (c + 0.0245786) - 0.000090537) / (c * (0.983729 * c + 0.4329510) + 0.238081);
  return mat3(1.60475, -0.10208, -0.00327, -0.53108, 1.10813, -0.07276, -0.07367, -0.00605, 1.07602) * c;
}

// From light to what a screen shows.
vec3 graded(vec3 c) {
  // The curve's own scale of brightness, and its value at `white` as the new white.
  c = film(c * grade.x * 1.8) / grade.y;
  c = clamp(c, 0.0, 1.0);
  // The screen's curve from roots, which are much cheaper than powers.
  vec3 r1 = sqrt(c), r2 = sqrt(r1), r3 = sqrt(r2);
  c = max(0.662002687 * r1 + 0.684122060 * r2 - 0.323583601 * r3 - 0.022541147 * c, 0.0);
  // Contrast turns about a dark grey: night scenes keep what lies in their shadows.
  c = mix(vec3(0.2), c, grade.z);
  c = mix(vec3(dot(c, vec3(0.2126, 0.7152, 0.0722))), c, grade.w);
  return clamp(c, 0.0, 1.0);
}
)";

const std::string_view FINISH_FRAGMENT = R"(
in vec2 place;
out vec4 color;
uniform sampler2D source;
uniform sampler2D glow;
uniform float glow_intensity;
uniform bool clear;  // nothing lies behind the scene: colours come mixed with black where it is see-through

void main() {
  // What is drawn here always has the scene's size, so no texels need mixing.
  vec4 texel = texelFetch(source, ivec2(place * vec2(textureSize(source, 0))), 0);
  vec3 c = clear ? texel.rgb / clamp(texel.a, 0.01, 1.0) : texel.rgb;
#ifdef GLOW
  vec3 g = texture(glow, place).rgb * glow_intensity;
  c = max(c + g - min(c, vec3(1.0)) * min(g, vec3(1.0)), vec3(0.0));
#endif
  color = vec4(graded(c), texel.a);
}
)";

const std::string_view FXAA_FRAGMENT = R"(
in vec2 place;
out vec4 color;
uniform sampler2D source;
uniform vec2 texel;
float luma(vec3 c) { return dot(c, vec3(0.299, 0.587, 0.114)); }
void main() {
#ifdef COPY
  color = texture(source, place);
#else
  // Whole texels tell an edge as well as mixed ones, at a third of the cost on software renderers.
  ivec2 at = clamp(ivec2(place / texel), ivec2(1), textureSize(source, 0) - 2);
  float nw = luma(texelFetch(source, at + ivec2(-1, -1), 0).rgb);
  float ne = luma(texelFetch(source, at + ivec2(1, -1), 0).rgb);
  float sw = luma(texelFetch(source, at + ivec2(-1, 1), 0).rgb);
  float se = luma(texelFetch(source, at + ivec2(1, 1), 0).rgb);
  float low = min(min(nw, ne), min(sw, se)), high = max(max(nw, ne), max(sw, se));
  vec2 way = vec2(sw + se - nw - ne, nw + sw - ne - se);
  float shortest = min(abs(way.x), abs(way.y)) + max((nw + ne + sw + se) * 0.03125, 0.0078125);
  way = high - low < max(0.05, high * 0.125) ? vec2(0.0) : clamp(way / shortest, -3.0, 3.0) * texel * 0.25;
  color = 0.5 * (texture(source, place - way) + texture(source, place + way));
#endif
}
)";

}  // namespace zrv::shaders
