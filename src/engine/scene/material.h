// How a surface looks. Shared: changing one changes everything that wears it; take a copy to animate one
// thing.
#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/color.h"
#include "engine/math.h"
#include "engine/resources/texture.h"
#include "engine/scene/tags.h"

namespace zrv {

// A look of our own in place of the standard one: GLSL (ES 3.00) that defines
//   void shade(inout Surface s)
// Surface holds albedo, alpha, metallic, roughness, normal, emission, occlusion, clear_coat and
// coat_roughness, filled from the material, and `discard` works. In reach besides:
//   the values below, and instance_value (vec4) of the node that is drawn;
//   position, normal, uv, view (towards the camera), time (seconds), shadow() (1 where the sun shines);
//   rest_position and rest_normal: where the mesh has this point before bones and nodes move it, and
//   to_world(direction), which moves a direction as they do;
//   to_linear(rgb) for what is read from pictures of colours.
struct Shader {
  // A color arrives linear, as vec4.
  using Value = std::variant<float, int, Vec2f, Vec3f, Vec4f, Color, TexturePtr>;

  std::string name;
  std::string code;
  // The shader's values by name, and what each is where a material does not set it. The renderer declares
  // them, so the code does not. A null texture is white; see flat_normal().
  std::vector<std::pair<std::string, Value>> values{};
  // Whether it sets a clear coat or smooth surfaces. Others are cheaper to light.
  bool shiny = true;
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

  // Light that was worked out ahead, for what lies on the ground: rgb is what falls there from the lamps that
  // are baked, alpha how open the place is to the sky.
  TexturePtr baked_light;
  float baked_energy = 1.0f;
  Vec4f baked_place{0.0f, 0.0f, 1.0f, 1.0f};  // least x and z in the world, 1 / width, 1 / depth

  Blend blend = Blend::opaque;
  Faces faces = Faces::front;
  Facing facing = Facing::fixed;
  bool lit = true;
  bool depth_test = true;
  bool receives_shadow = true;
  bool vertex_colors = true;  // meshes without colours read as white
  int priority = 0;           // among blended surfaces; higher is drawn later
  // The surface is dithered away when nearer to the camera than `near_fade`.x, and whole from .y on. 0, 0:
  // never.
  Vec2f near_fade{0.0f};

  std::shared_ptr<const Shader> shader;
  // Sets one of the shader's values; any other name is a mistake.
  void set(std::string_view key, Shader::Value value);
  const Shader::Value& value(std::size_t index) const;  // in the shader's order
  bool shades_like(const Material& other) const { return shader == other.shader && values_ == other.values_; }

  bool coated() const { return clear_coat > 0.0f || (shader && shader->shiny); }
  // Rough surfaces show no highlights of lamps, so none are worked out for them.
  bool shiny() const { return roughness < 0.7f || coated(); }

  // Whether what is behind it shows through, at that part of its own alpha.
  bool see_through(float alpha = 1.0f) const {
    return blend == Blend::alpha || blend == Blend::add || !depth_test || color.a * alpha < 0.999f;
  }

  Tags tags;

 private:
  std::vector<std::pair<std::size_t, Shader::Value>> values_;
};

using MaterialPtr = std::shared_ptr<Material>;

MaterialPtr shader_material(std::shared_ptr<const Shader> shader);
MaterialPtr plain_material(const Color& color, float metallic = 0.0f, float roughness = 0.8f);
// A ground for things that stand before a picture: clear but for the shadow that the sun throws on it.
MaterialPtr shadow_material(float darkness);
// Unlit and added to what is behind it: flashes, beams, sparks.
MaterialPtr glow_material(const Color& color, TexturePtr texture = nullptr);
// Unlit puffs that face the camera and thin out right before it: who stands in them still sees the street.
MaterialPtr smoke_material(const Color& color, TexturePtr texture);

}  // namespace zrv
