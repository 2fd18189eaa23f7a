#include "engine/render/surface_programs.h"

#include <array>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/render/shaders.h"
#include "engine/render/target.h"

namespace zrv {
namespace {

enum Trait : std::uint32_t {
  SKINNED = 1u << 0,
  TEXTURE = 1u << 1,
  NORMAL_MAP = 1u << 2,
  ROUGHNESS_MAP = 1u << 3,
  EMISSION_MAP = 1u << 4,
  TRIPLANAR = 1u << 5,
  TRIPLANAR_WORLD = 1u << 6,
  CUT = 1u << 7,
  UNLIT = 1u << 8,
  SHADOWS = 1u << 9,
  LAMP_HIGHLIGHTS = 1u << 10,
  NEAR_FADE = 1u << 11,
  ADDED = 1u << 12,
  DEPTH_ONLY = 1u << 13,
  COATED = 1u << 14,
  PANORAMA = 1u << 15,
  BAKED = 1u << 16,
  REFLECTED = 1u << 17,
  MIXED = 1u << 18,
};

constexpr std::array<std::pair<std::uint32_t, const char*>, 19> NAMES{{{SKINNED, "SKINNED"},
                                                                       {TEXTURE, "TEXTURE"},
                                                                       {NORMAL_MAP, "NORMAL_MAP"},
                                                                       {ROUGHNESS_MAP, "ROUGHNESS_MAP"},
                                                                       {EMISSION_MAP, "EMISSION_MAP"},
                                                                       {TRIPLANAR, "TRIPLANAR"},
                                                                       {TRIPLANAR_WORLD, "TRIPLANAR_WORLD"},
                                                                       {CUT, "CUT"},
                                                                       {UNLIT, "UNLIT"},
                                                                       {SHADOWS, "SHADOWS"},
                                                                       {LAMP_HIGHLIGHTS, "LAMP_HIGHLIGHTS"},
                                                                       {NEAR_FADE, "NEAR_FADE"},
                                                                       {ADDED, "ADDED"},
                                                                       {DEPTH_ONLY, "DEPTH_ONLY"},
                                                                       {COATED, "COATED"},
                                                                       {PANORAMA, "PANORAMA"},
                                                                       {BAKED, "BAKED"},
                                                                       {REFLECTED, "REFLECTED"},
                                                                       {MIXED, "MIXED"}}};

std::uint32_t when(bool condition, Trait trait) {
  return condition ? trait : 0u;
}

std::uint32_t traits_of(const Material& m, const SurfacePrograms::Use& use, const RenderQuality& quality) {
  std::uint32_t traits = when(use.skinned, SKINNED) | when(m.texture != nullptr, TEXTURE) |
                         when(m.emission_texture != nullptr, EMISSION_MAP) |
                         when(m.triplanar != Material::Triplanar::off, TRIPLANAR) |
                         when(m.triplanar == Material::Triplanar::world, TRIPLANAR_WORLD) |
                         when(m.blend == Material::Blend::cut, CUT) | when(m.near_fade.y > 0.0f, NEAR_FADE) |
                         when(m.blend == Material::Blend::add, ADDED) |
                         when(m.blend == Material::Blend::alpha && m.near_fade.y > 0.0f, MIXED);
  if (use.reflected) return (traits & ~NEAR_FADE) | REFLECTED | when(!m.lit, UNLIT);
  // An unlit look of our own may still ask for the shadow.
  if (!m.lit) return traits | UNLIT | when(m.shader && use.shadows && m.receives_shadow, SHADOWS);
  return traits | when(m.normal_texture && m.use_normals && quality.normal_maps, NORMAL_MAP) |
         when(m.roughness_texture && (quality.lamp_highlights || m.baked_light), ROUGHNESS_MAP) |
         when(use.shadows && m.receives_shadow, SHADOWS) |
         when(quality.lamp_highlights && m.shiny() && !m.baked_light, LAMP_HIGHLIGHTS) |
         when(m.coated(), COATED) | when(m.baked_light != nullptr, BAKED) |
         when(use.mirrored && m.shiny() && !m.baked_light, PANORAMA);
}

constexpr std::array KINDS{"float", "int", "vec2", "vec3", "vec4", "vec4", "sampler2D"};  // of Shader::Value

std::string declared(const Shader& shader) {
  std::string lines;
  for (const auto& [name, value] : shader.values)
    lines += "uniform " + std::string(KINDS[value.index()]) + " " + name + ";\n";
  return lines;
}

GlProgram compile(std::uint32_t traits, const Shader* shader) {
  std::vector<std::string> defines;
  for (const auto& [trait, name] : NAMES)
    if (traits & trait) defines.emplace_back(name);
  if (shader) defines.emplace_back("CUSTOM");
  // Some shaders ask where on the mesh at rest a fragment lies.
  if (shader || (traits & (TRIPLANAR | TRIPLANAR_WORLD)) == TRIPLANAR) defines.emplace_back("RESTING");
  if (!Target::has_light() && !(traits & REFLECTED)) defines.emplace_back("DIRECT");
  const std::string vertex = std::string(shaders::SCENE) + std::string(shaders::SURFACE_VERTEX);
  std::string fragment(shaders::DEPTH_FRAGMENT);
  if (!(traits & DEPTH_ONLY)) {
    fragment =
        std::string(shaders::SCENE) + std::string(shaders::GRADE) + std::string(shaders::SURFACE_FRAGMENT);
    if (shader) fragment += declared(*shader) + shader->code;
    fragment += shaders::SURFACE_MAIN;
  }
  return GlProgram(shader ? shader->name : "surface", vertex, fragment, defines);
}

void connect(GlProgram& program) {
  program.use();
  program.bind_block("Frame", Slot::FRAME_BLOCK);
  program.bind_block("Lamps", Slot::LAMP_BLOCK);
  program.bind_block("Pose", Slot::POSE_BLOCK);
  program.set("albedo_map", Slot::ALBEDO);
  program.set("normal_map", Slot::NORMAL);
  program.set("roughness_map", Slot::ROUGHNESS);
  program.set("emission_map", Slot::EMISSION);
  program.set("lamp_grid", Slot::LAMP_GRID);
  program.set("shadow_map", Slot::SHADOW);
  program.set("panorama", Slot::PANORAMA);
  program.set("baked_map", Slot::BAKED_LIGHT);
  program.set("reflection_map", Slot::REFLECTION);
}

}  // namespace

SurfacePrograms::Entry& SurfacePrograms::find(std::uint32_t traits,
                                              const std::shared_ptr<const Shader>& shader) {
  Entries* programs = &standard_;
  if (shader) {
    Custom& custom = custom_[shader.get()];
    custom.shader = shader;
    programs = &custom.programs;
  }
  const auto [at, is_new] = programs->try_emplace(traits);
  if (is_new) {
    at->second.program = compile(traits, shader.get());
    ++requested_;
  }
  return at->second;
}

GlProgram& SurfacePrograms::get(std::uint32_t traits, const std::shared_ptr<const Shader>& shader) {
  Entry& entry = find(traits, shader);
  if (!std::exchange(entry.used, true)) {
    ++used_;
    if (entry.program) connect(entry.program);
  }
  return entry.program;
}

bool SurfacePrograms::request(const Material& material, const Use& use, const RenderQuality& quality) {
  return find(traits_of(material, use, quality), material.shader).program.ready();
}

GlProgram& SurfacePrograms::color(const Material& material, const Use& use, const RenderQuality& quality) {
  return get(traits_of(material, use, quality), material.shader);
}

GlProgram& SurfacePrograms::depth(bool skinned, bool cut) {
  return get(DEPTH_ONLY | when(skinned, SKINNED) | when(cut, CUT), nullptr);
}

bool SurfacePrograms::request_depth(bool skinned, bool cut) {
  return find(DEPTH_ONLY | when(skinned, SKINNED) | when(cut, CUT), nullptr).program.ready();
}

}  // namespace zrv
