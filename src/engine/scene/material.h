// How a surface looks. Shared: changing one changes everything that wears it; take a copy to animate one
// thing.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/color.h"
#include "engine/math.h"
#include "engine/resources/texture.h"
#include "engine/scene/tags.h"

namespace zrv {

// A look of our own in place of the standard one: GLSL (ES 3.00) that declares its uniforms and defines
//   void shade(inout Surface s)
// Surface holds albedo, alpha, metallic, roughness, normal and emission, filled from the material, and
// `discard` works. In reach besides: position and rest_position (metres), rest_normal, uv, view (towards the
// camera), time, and shadow(), which is 1 where the sun shines.
struct Shader {
  std::string name;
  std::string code;
};

struct Material {
  enum class Blend { opaque, cut, alpha, add };  // cut: solid where alpha is at least 0.45
  enum class Faces { front, both, back };
  enum class Triplanar { off, object, world };          // textures by place instead of by uv
  enum class Facing { fixed, camera, camera_upright };  // turns the whole mesh towards the camera

  std::string name;
  Color color{};
  float metallic = 0.0f;
  float roughness = 0.8f;
  float clear_coat = 0.0f;
  Color emission{0.0f, 0.0f, 0.0f};
  float emission_energy = 1.0f;  // above 1.6 on bright colours it glows

  TexturePtr texture;
  TexturePtr roughness_texture;
  TexturePtr normal_texture;
  TexturePtr emission_texture;
  float normal_strength = 1.0f;
  bool use_normals = true;
  Triplanar triplanar = Triplanar::off;
  Vec2f uv_scale{1.0f};  // repeats; with triplanar: repeats a metre
  Vec2f uv_offset{0.0f};

  Blend blend = Blend::opaque;
  Faces faces = Faces::front;
  Facing facing = Facing::fixed;
  bool lit = true;
  bool depth_test = true;
  bool receives_shadow = true;
  bool vertex_colors = true;  // meshes without colours read as white
  int priority = 0;           // among blended surfaces; higher is drawn later
  // Dithered away when nearer to the camera than `near_fade`.x, whole from .y on. 0, 0: off.
  Vec2f near_fade{0.0f};

  std::shared_ptr<const Shader> shader;
  using Value = std::variant<float, Vec2f, Vec3f, Vec4f, Color, TexturePtr>;
  std::vector<std::pair<std::string, Value>> values;  // the shader's uniforms
  void set(const std::string& uniform, Value value);

  // Rough surfaces show no highlights of lamps, so none are worked out for them.
  bool shiny() const { return roughness < 0.7f || clear_coat > 0.0f || shader; }

  Tags tags;
};

using MaterialPtr = std::shared_ptr<Material>;

MaterialPtr plain_material(const Color& color, float metallic = 0.0f, float roughness = 0.8f);
// Unlit and added to what is behind it: flashes, beams, sparks.
MaterialPtr glow_material(const Color& color, TexturePtr texture = nullptr);

}  // namespace zrv
