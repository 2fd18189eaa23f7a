#include "client/people/hero_suit.h"

#include <memory>
#include <string>

#include "client/people/body_surfaces.h"
#include "client/weapons/shader_noise.h"

namespace zrv {
namespace {

// A place in a picture says nothing here, so the model's first number there tells how rough the stuff is
// (lights at 0, then metal, enamel, leather and cloth), the second what share the hero's colour has in it; of
// lights, how much they flicker. Corners hold the roots of their colours: dark ones would be lost in a byte.
constexpr const char* SUIT = R"(
const float LIGHT = 0.05, METAL = 0.45, ENAMEL = 0.56, CLOTH = 0.80;

// Light falls on what stands out as on hills. `deep` in metres.
vec3 over_hills(vec3 n, float high, float deep) {
  vec3 dx = dFdx(position), dy = dFdy(position), a = cross(dy, n), b = cross(n, dx);
  float area = dot(dx, a);
  return normalize(abs(area) * n - sign(area) * deep * (dFdx(high) * a + dFdy(high) * b));
}

void dress(inout Surface s) {
  float rough = uv.x;
  vec3 root = s.albedo / dye.rgb, p = rest_position;
  s.albedo = root * root;
  s.roughness = rough;
  if (rough < LIGHT) {
    float restless = sin(23.0 * time + 9.0 * p.x) * sin(7.1 * time + 5.0 * p.y);
    s.emission = 1.7 * s.albedo * (1.0 + uv.y * restless);
    return;
  }
  s.albedo *= mix(vec3(1.0), dye.rgb, uv.y);
  if (rough > CLOTH) {
    vec2 folded = texture(folds, vec2(abs(p.x) / 0.912, 1.0 - p.y / 1.824)).rg;
    s.normal = over_hills(s.normal, folded.x, 0.008);
    s.albedo *= mix(0.55, 1.15, folded.x) * mix(0.5, 1.0, folded.y);
    return;
  }
  float near_by = 1.0 - smoothstep(7.0, 14.0, far_off), wear = 0.5;
  if (near_by > 0.0) wear = mix(0.5, 0.65 * noise(31.0 * p) + 0.35 * noise(97.0 * p), near_by);
  if (rough < METAL) {
    s.metallic = 0.8;
    s.roughness = rough + 0.35 * (wear - 0.4);
    s.albedo *= 0.6 + 0.8 * wear;
  } else if (rough < ENAMEL) {  // flakes off, and shows the iron
    float bare = uv.y * smoothstep(0.72, 0.74, wear);
    s.albedo = mix(s.albedo * (0.8 + 0.4 * wear), vec3(0.09, 0.085, 0.08), bare);
    s.metallic = 0.6 * bare;
  } else {
    s.normal = over_hills(s.normal, wear, 0.002 * near_by);
    s.albedo *= 0.75 + 0.5 * wear;
  }
}

// From far away he is not as dark as the wall behind him.
void shade(inout Surface s) {
  dress(s);
  float away = smoothstep(9.0, 26.0, far_off), rim = 1.0 - abs(dot(s.normal, view));
  s.emission += away * (0.12 * s.albedo + 0.08 * rim * rim);
}
)";

const std::shared_ptr<const Shader>& shader() {
  static const auto SHADER =
      std::make_shared<const Shader>(Shader{.name = "hero suit",
                                            .code = std::string(SHADER_NOISE) + SUIT,
                                            .values = {{"dye", Color{}}, {"folds", TexturePtr()}}});
  return SHADER;
}

TexturePtr folds_of_all(Assets& assets) {
  const ModelPtr anybody = assets.model("Art/Characters/Rocketbox/Male_Adult_04/Male_Adult_04.fbx");
  if (!anybody) return nullptr;
  for (const BodySurface& surface : body_surfaces(anybody->root()))
    if (surface.own->roughness_texture) return surface.own->roughness_texture;
  return nullptr;
}

}  // namespace

MaterialPtr hero_suit(const Color& color, Assets& assets) {
  MaterialPtr suit = plain_material(color, 0.08f, 0.74f);
  suit->shader = shader();
  suit->set("dye", color);
  suit->set("folds", folds_of_all(assets));
  return suit;
}

}  // namespace zrv
