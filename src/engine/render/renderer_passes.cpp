#include "engine/render/renderer_passes.h"

#include <string>
#include <vector>

#include <GLES3/gl3.h>

#include "engine/render/linear_color.h"
#include "engine/render/shaders.h"

namespace zrv {
namespace {

// Browsers take a length of 0 for all the memory from there on: half a second.
template <class T>
void fill(const GlBuffer& buffer, GLenum kind, const T* data, std::size_t count) {
  glBindBuffer(kind, buffer.id());
  glBufferData(kind, static_cast<GLsizeiptr>(count * sizeof(T)), count > 0 ? data : nullptr, GL_STREAM_DRAW);
}

}  // namespace

Renderer::Passes::Passes(GlTextures& shared, const Fonts* used_fonts)
    : textures(shared), list(used_fonts), fonts(used_fonts) {
  glActiveTexture(GL_TEXTURE0 + Slot::LAMP_GRID);
  glBindTexture(GL_TEXTURE_2D, grid.id());
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

void Renderer::Passes::upload(const FrameBlock& block) {
  const LampBlock lamp_data = lamp_block(list.lamps);
  const std::vector<Vec4f> rows = pose_rows(list.poses);
  fill(frame, GL_UNIFORM_BUFFER, &block, 1);
  fill(lamps, GL_UNIFORM_BUFFER, &lamp_data, 1);
  fill(poses, GL_UNIFORM_BUFFER, rows.data(), rows.size());
  glBindBufferBase(GL_UNIFORM_BUFFER, Slot::FRAME_BLOCK, frame.id());
  glBindBufferBase(GL_UNIFORM_BUFFER, Slot::LAMP_BLOCK, lamps.id());
  fill(instances, GL_ARRAY_BUFFER, list.instances.data(), list.instances.size());
  glActiveTexture(GL_TEXTURE0 + Slot::LAMP_GRID);
  glBindTexture(GL_TEXTURE_2D, grid.id());
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32UI, GRID_SIDE, GRID_SIDE, 0, GL_RGBA_INTEGER, GL_UNSIGNED_INT,
               list.lamps.cells().data());
}

void Renderer::Passes::draw_shadows(Target& shadow) {
  shadow.prepare({2 * SunShadow::SIZE, SunShadow::SIZE}, Target::Format::shadow, false);
  shadow.draw_into();
  glDepthMask(GL_TRUE);
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 0, SunShadow::SIZE * (list.sun_shadow.draws_far ? 2 : 1), SunShadow::SIZE);
  glClear(GL_DEPTH_BUFFER_BIT);
  glDisable(GL_SCISSOR_TEST);
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDisable(GL_BLEND);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(1.5f, 2.0f);
  for (std::size_t map = 0; map < 2; ++map) {
    glViewport(static_cast<GLint>(map) * SunShadow::SIZE, 0, SunShadow::SIZE, SunShadow::SIZE);
    for (const Batch& batch : list.shadows[map]) draw_shadow(batch, list.sun_shadow.matrices[map]);
  }
  glDisable(GL_POLYGON_OFFSET_FILL);
}

// Draws the street as it stands on its head below the ground. Wet asphalt and puddles show it.
void Renderer::Passes::draw_reflection(const Stage& stage, FrameBlock block, Vec2i size, Target& into) {
  into.prepare(glm::max(Vec2i(Vec2f(size) * REFLECTION_SCALE), Vec2i(1)), Target::Format::screen, true,
               REFLECTION_SAMPLES);
  into.draw_into();
  glDepthMask(GL_TRUE);
  glDepthFunc(GL_LEQUAL);
  glClearColor(0.0f, 0.0f, 0.0f, 0.0f);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  block.view_projection = block.view_projection * UPSIDE_DOWN;
  block.eye.y = -block.eye.y;
  fill(reflected_frame, GL_UNIFORM_BUFFER, &block, 1);
  glBindBufferBase(GL_UNIFORM_BUFFER, Slot::FRAME_BLOCK, reflected_frame.id());
  draw_reflected(list.reflected, stage.quality);
  if (stage.environment->background == Environment::Background::sky) draw_sky(stage, true);
  into.resolve();
  into.bind(Slot::REFLECTION);
  glBindBufferBase(GL_UNIFORM_BUFFER, Slot::FRAME_BLOCK, frame.id());
}

GlProgram& Renderer::Passes::sky(bool reflected) {
  std::optional<GlProgram>& made = sky_programs[reflected ? 1 : 0];
  if (made) return *made;
  const std::string scene(shaders::SCENE);
  std::vector<std::string> defines;
  if (reflected)
    defines.emplace_back("REFLECTED");
  else if (!Target::has_light())
    defines.emplace_back("DIRECT");
  made.emplace("sky", scene + std::string(shaders::SKY_VERTEX),
               scene + std::string(shaders::GRADE) + std::string(shaders::SKY_FRAGMENT), defines);
  return *made;
}

void Renderer::Passes::draw_sky(const Stage& stage, bool reflected) {
  const Environment::Heavens& heavens = stage.environment->heavens;
  const Camera& camera = *stage.camera();
  glBindVertexArray(nothing.id());
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  glDepthMask(GL_FALSE);
  GlProgram& program = sky(reflected);
  program.use();
  program.bind_block("Frame", Slot::FRAME_BLOCK);
  // Only the way that the eye looks counts: with its place in the sum the stars would tremble.
  const Mat4 around = camera.projection() * Mat4(Mat3(camera.view()));
  program.set("from_clip", glm::inverse(reflected ? around * UPSIDE_DOWN : around));
  textures.bind(Slot::ALBEDO, heavens.picture);
  program.set("heavens", Slot::ALBEDO);
  program.set("cloudy", heavens.picture ? 1.0f : 0.0f);
  program.set("clouds", Vec4f(to_linear(heavens.clouds) * heavens.cloud_energy, heavens.star_energy));
  program.set("to_moon", Vec4f(heavens.to_moon, 1.0f / heavens.moon_radius));
  program.set("moonlight", to_linear(heavens.moon) * heavens.moon_energy);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  ++counters.draws;
}

}  // namespace zrv
