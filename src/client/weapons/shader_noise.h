// GLSL for shaders of our own: hash(vec3), a number without order, and noise(vec3), which flows by place;
// both from 0 to 1.
#pragma once

#include <string_view>

namespace zrv {

inline constexpr std::string_view SHADER_NOISE = R"(
float hash(vec3 p) {
  p = fract(0.3183099 * p + 0.1) * 17.0;
  return fract(p.x * p.y * p.z * (p.x + p.y + p.z));
}
float noise(vec3 x) {
  vec3 i = floor(x), f = fract(x);
  f = f * f * (3.0 - 2.0 * f);
  vec2 e = vec2(0.0, 1.0);
  vec4 low = vec4(hash(i), hash(i + e.yxx), hash(i + e.xyx), hash(i + e.yyx));
  vec4 high = vec4(hash(i + e.xxy), hash(i + e.yxy), hash(i + e.xyy), hash(i + e.yyy));
  vec4 z = mix(low, high, f.z);
  vec2 y = mix(z.xy, z.zw, f.y);
  return mix(y.x, y.y, f.x);
}
)";

}  // namespace zrv
