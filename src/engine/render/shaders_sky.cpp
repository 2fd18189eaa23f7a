#include "engine/render/shaders.h"

namespace zrv::shaders {

const std::string_view SKY_VERTEX = R"(
out vec3 ray;
uniform mat4 from_clip;
void main() {
  vec2 place = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
  gl_Position = vec4(place, 1.0, 1.0);
  ray = (from_clip * vec4(place, -1.0, 1.0)).xyz;
}
)";

const std::string_view SKY_FRAGMENT = R"(
in vec3 ray;
out vec4 color;
uniform sampler2D heavens;
uniform vec4 clouds;     // light; that of the stars
uniform vec4 to_moon;    // xyz, 1 / radius
uniform vec3 moonlight;
uniform float cloudy;    // 0: an empty sky

void main() {
  vec3 d = normalize(ray);
  vec3 c = sky_color(d, 1.0);
  vec3 seen = textureLod(heavens, d.xz * (0.5 / (1.0 + max(d.y, 0.0))) + 0.5, 0.0).rgb * cloudy;
  float open = 1.0 - 0.8 * seen.g;
  vec3 off = (d - to_moon.xyz) * to_moon.w;
  float square = dot(off, off);
  // The moon is a little past its first quarter, with seas, in a wide shine.
  float lit = clamp(0.75 + off.x + 0.5 * off.y, 0.06, 1.0);
  float seas = 0.8 + 0.2 * sin(off.x * 4.0 + 2.0 * sin(off.y * 3.0 + 1.0)) * cos(off.y * 3.5);
  float disc = clamp((1.0 - square) * 6.0, 0.0, 1.0) * lit * seas;
  // The city's glow hangs in the haze, thick over the roofs, and lies on the clouds.
  float low = exp2(-5.0 * max(d.y, 0.0));
  c = c * (1.0 - 0.4 * seen.g) + clouds.rgb * cloudy * (seen.r * (0.6 + low) + 0.14 + 0.5 * low);
  c += halves(sky_above.zw).rgb * cloudy * 0.7 * low * low;
  c += clouds.w * seen.b * open * (1.0 - 0.8 * low);
  c += moonlight * (disc * open + 0.02 * (0.5 + seen.r) / (1.0 + 0.06 * square));
  c = mix(c, halves(air.zw).rgb, low_half(fog_range.y) * (1.0 - smoothstep(0.0, 0.35, d.y)));
#ifdef REFLECTED
  c = dimmed(c);
#elif defined(DIRECT)
  c = graded(c);
#endif
  color = vec4(c, 1.0);
}
)";

}  // namespace zrv::shaders
