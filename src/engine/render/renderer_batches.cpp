#include <type_traits>

#include <GLES3/gl3.h>

#include "engine/gl/device.h"
#include "engine/render/linear_color.h"
#include "engine/render/renderer_passes.h"

namespace zrv {
namespace {

constexpr float NEAREST_PART = 0.1f;  // of the depths, for what is drawn before all else

void set_blending(const Batch& batch) {
  if (!batch.blended) return glDisable(GL_BLEND);
  glEnable(GL_BLEND);
  const bool added = batch.material->blend == Material::Blend::add;
  glBlendFuncSeparate(GL_SRC_ALPHA, added ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                      added ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
}

void set_faces(Material::Faces faces, bool mirrored) {
  if (faces == Material::Faces::both) return glDisable(GL_CULL_FACE);
  glEnable(GL_CULL_FACE);
  glCullFace((faces == Material::Faces::front) != mirrored ? GL_BACK : GL_FRONT);
}

}  // namespace

void Renderer::Passes::draw_batch(const Batch& batch) {
  GpuMeshes::Part& part = meshes.part(batch.mesh, batch.surface);
  if (part.levels.front().second == 0) return;
  glBindVertexArray(part.layout.id());
  const auto [first, count] = GpuMeshes::choose(part, batch.parts, batch.detail);
  glBindBuffer(GL_ARRAY_BUFFER, instances.id());
  for (GLuint i = 0; i < 7; ++i) {
    const std::size_t from = batch.first * sizeof(DrawInstance) + i * sizeof(Vec4f);
    glVertexAttribPointer(6 + i, 4, GL_FLOAT, GL_FALSE, sizeof(DrawInstance),
                          reinterpret_cast<const void*>(from));
    glEnableVertexAttribArray(6 + i);
    glVertexAttribDivisor(6 + i, 1);
  }
  if (batch.pose >= 0)
    glBindBufferRange(GL_UNIFORM_BUFFER, Slot::POSE_BLOCK, poses.id(),
                      static_cast<GLintptr>(static_cast<std::size_t>(batch.pose) * POSE_SIZE), POSE_SIZE);
  glDrawElementsInstanced(part.lines ? GL_LINES : GL_TRIANGLES, static_cast<GLsizei>(count),
                          part.short_indices ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                          reinterpret_cast<const void*>(first * part.index_size()),
                          static_cast<GLsizei>(batch.count));
  ++counters.draws;
  if (!part.lines) counters.triangles += static_cast<int>(count / 3 * batch.count);
  if (batch.material) keep_cores_busy();
}

// Software renderers fill no pixel before they have the whole pass or are told to begin: until then all cores
// but this one would stand idle. Phones must not be interrupted in a pass.
void Renderer::Passes::keep_cores_busy() {
  constexpr int ENOUGH = 5000;  // triangles
  if (counters.triangles < begun + ENOUGH || !is_software_device()) return;
  begins.set();  // browsers begin for nothing less
  glFlush();
  begun = counters.triangles;
}

void Renderer::Passes::draw_shadow(const Batch& batch, const Mat4& matrix) {
  GlProgram& program = programs.depth(batch.pose >= 0, batch.material != nullptr);
  program.use();
  program.set("depth_matrix", matrix);
  set_faces(batch.one_sided ? Material::Faces::front : Material::Faces::both, batch.mirrored);
  if (batch.material) {
    program.set("uv_place", Vec4f(batch.material->uv_scale, batch.material->uv_offset));
    textures.bind(Slot::ALBEDO, batch.material->texture);
  }
  draw_batch(batch);
}

void Renderer::Passes::wear(const Material& m, GlProgram& program) {
  if (m.texture) textures.bind(Slot::ALBEDO, m.texture);
  if (m.normal_texture) {
    textures.bind(Slot::NORMAL, m.normal_texture);
    program.set("bump_strength", m.normal_strength);
  }
  if (m.roughness_texture) textures.bind(Slot::ROUGHNESS, m.roughness_texture);
  if (m.emission_texture) textures.bind(Slot::EMISSION, m.emission_texture);
  if (m.baked_light) {
    textures.bind(Slot::BAKED_LIGHT, m.baked_light);
    program.set("baked_place", m.baked_place);
    program.set("baked_energy", m.baked_energy);
    program.set("picture_texel", picture_texel);
  }
  program.set("uv_place", Vec4f(m.uv_scale, m.uv_offset));
  if (m.triplanar != Material::Triplanar::off) program.set("triplanar_scale", m.uv_scale);
  if (m.near_fade.y > 0.0f) program.set("near_fade", m.near_fade);
  if (m.shader) set_own_values(m, program);
}

// All values are set every time: another material of the same shader may have set others.
void Renderer::Passes::set_own_values(const Material& m, GlProgram& program) {
  int unit = Slot::FIRST_OWN;
  for (std::size_t i = 0; i < m.shader->values.size(); ++i) {
    const std::string& name = m.shader->values[i].first;
    const auto set = [&](const auto& v) {
      using T = std::decay_t<decltype(v)>;
      if constexpr (std::is_same_v<T, TexturePtr>) {
        textures.bind(static_cast<unsigned>(unit), v);
        program.set(name, unit++);
      } else if constexpr (std::is_same_v<T, Color>) {
        program.set(name, Vec4f(to_linear(v), v.a));
      } else {
        program.set(name, v);
      }
    };
    std::visit(set, m.value(i));
  }
}

SurfacePrograms::Use Renderer::Passes::use_of(const Batch& batch, const Stage& stage) const {
  return {.skinned = batch.pose >= 0,
          .shadows = list.sun && list.sun->shadows,
          .mirrored = stage.environment->mirrored != nullptr};
}

SurfacePrograms::Use Renderer::Passes::reflected_use(const Batch& batch) {
  return {.skinned = batch.pose >= 0, .reflected = true};
}

void Renderer::Passes::draw_colors(std::span<const Batch> batches, const Stage& stage) {
  if (stage.environment->mirrored) textures.bind(Slot::PANORAMA, stage.environment->mirrored);
  for (const Batch& batch : batches) {
    const Material& material = *batch.material;
    GlProgram& program = programs.color(material, use_of(batch, stage), stage.quality);
    if (!program) continue;
    program.use();
    wear(material, program);
    set_blending(batch);
    set_faces(material.faces, batch.mirrored);
    glDepthMask(batch.blended ? GL_FALSE : GL_TRUE);
    if (material.depth_test)
      glEnable(GL_DEPTH_TEST);
    else
      glDisable(GL_DEPTH_TEST);
    glDepthRangef(0.0f, batch.before_all ? NEAREST_PART : 1.0f);
    draw_batch(batch);
  }
  glDepthRangef(0.0f, 1.0f);
}

void Renderer::Passes::draw_reflected(std::span<const Batch> batches, const RenderQuality& quality) {
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  for (const Batch& batch : batches) {
    GlProgram& program = programs.color(*batch.material, reflected_use(batch), quality);
    if (!program) continue;
    program.use();
    wear(*batch.material, program);
    set_faces(batch.material->faces, !batch.mirrored);
    draw_batch(batch);
  }
}

}  // namespace zrv
