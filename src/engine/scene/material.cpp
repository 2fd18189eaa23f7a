#include "engine/scene/material.h"

namespace zrv {

void Material::set(const std::string& uniform, Value value) {
  for (auto& [key, old] : values)
    if (key == uniform) {
      old = std::move(value);
      return;
    }
  values.emplace_back(uniform, std::move(value));
}

MaterialPtr plain_material(const Color& color, float metallic, float roughness) {
  auto material = std::make_shared<Material>();
  material->color = color;
  material->metallic = metallic;
  material->roughness = roughness;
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

}  // namespace zrv
