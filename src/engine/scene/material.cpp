#include "engine/scene/material.h"

#include <algorithm>
#include <cassert>

namespace zrv {

void Material::set(std::string_view key, Shader::Value value) {
  assert(shader);
  const auto& known = shader->values;
  const auto at = std::ranges::find(known, key, &std::pair<std::string, Shader::Value>::first);
  assert(at != known.end() && "the shader has no such value");
  if (at == known.end()) return;
  // Whole numbers are often written where a float is meant.
  if (const int* whole = std::get_if<int>(&value); whole && std::holds_alternative<float>(at->second))
    value = static_cast<float>(*whole);
  assert(value.index() == at->second.index() && "the shader's value is of another kind");
  const auto index = static_cast<std::size_t>(at - known.begin());
  const auto old = std::ranges::find(values_, index, &std::pair<std::size_t, Shader::Value>::first);
  if (old == values_.end())
    values_.emplace_back(index, std::move(value));
  else
    old->second = std::move(value);
}

const Shader::Value& Material::value(std::size_t index) const {
  for (const auto& [own, value] : values_)
    if (own == index) return value;
  return shader->values[index].second;
}

MaterialPtr shader_material(std::shared_ptr<const Shader> shader) {
  auto material = std::make_shared<Material>();
  material->name = shader->name;
  material->shader = std::move(shader);
  return material;
}

MaterialPtr plain_material(const Color& color, float metallic, float roughness) {
  auto material = std::make_shared<Material>();
  material->color = color;
  material->metallic = metallic;
  material->roughness = roughness;
  return material;
}

MaterialPtr shadow_material(float darkness) {
  static const auto SHADER = std::make_shared<const Shader>(
      Shader{"shadow only", "void shade(inout Surface s) { s.alpha *= 1.0 - shadow(); }"});
  const MaterialPtr material = shader_material(SHADER);
  material->color = {0.0f, 0.0f, 0.0f, darkness};
  material->lit = false;  // lamps would lie on the shadow as a brown film
  material->blend = Material::Blend::alpha;
  return material;
}

MaterialPtr glow_material(const Color& color, TexturePtr texture) {
  auto material = std::make_shared<Material>();
  material->color = color;
  material->texture = std::move(texture);
  material->lit = false;
  material->blend = Material::Blend::add;
  material->faces = Material::Faces::both;
  return material;
}

MaterialPtr smoke_material(const Color& color, TexturePtr texture) {
  auto material = std::make_shared<Material>();
  material->color = color;
  material->texture = std::move(texture);
  material->lit = false;
  material->blend = Material::Blend::alpha;
  material->facing = Material::Facing::camera;
  material->near_fade = {0.5f, 2.0f};
  return material;
}

}  // namespace zrv
