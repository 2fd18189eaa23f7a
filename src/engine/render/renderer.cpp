#include "engine/render/renderer.h"

#include <algorithm>
#include <span>
#include <type_traits>
#include <utility>

#include <GLES3/gl3.h>

#include "base/clock.h"
#include "engine/gl/device.h"
#include "engine/gl/fence.h"
#include "engine/gl/timer.h"
#include "engine/render/draw_list.h"
#include "engine/render/finish.h"
#include "engine/render/frame_data.h"
#include "engine/render/gpu_meshes.h"
#include "engine/render/linear_color.h"
#include "engine/render/shaders.h"
#include "engine/render/surface_programs.h"
#include "engine/ui/canvas_renderer.h"
#include "engine/ui/drawn_picture.h"

namespace zrv {
namespace {

constexpr float NEAREST_PART = 0.1f;   // of the depths, for what is drawn before all else
constexpr int REFLECTION_SAMPLES = 4;  // a pixel: neon tubes are thinner
// No power of two, nor are its halves: some devices have programs of their own for those.
constexpr Vec2i SAMPLE_SIZE{192, 192};

// Browsers take a length of 0 for all the memory from there on: half a second.
template <class T>
void fill(const GlBuffer& buffer, GLenum kind, const T* data, std::size_t count) {
  glBindBuffer(kind, buffer.id());
  glBufferData(kind, static_cast<GLsizeiptr>(count * sizeof(T)), count > 0 ? data : nullptr, GL_STREAM_DRAW);
}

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

SurfacePrograms::Use reflected_use(const Batch& batch) {
  return {.skinned = batch.pose >= 0, .reflected = true};
}

std::uint32_t picture_id(const Stage& stage) {
  return stage.picture() ? stage.picture()->id() : 0;
}

}  // namespace

struct Renderer::Passes {
  Passes(GlTextures& shared, const Fonts* fonts);

  void upload(const FrameBlock& frame);
  void draw_shadows(Target& shadow);
  void draw_shadow(const Batch& batch, const Mat4& matrix);
  SurfacePrograms::Use use_of(const Batch& batch, const Stage& stage) const;
  void draw_colors(std::span<const Batch> batches, const Stage& stage);
  void draw_reflection(const Stage& stage, FrameBlock block, Vec2i size, Target& into);
  void draw_reflected(std::span<const Batch> batches, const RenderQuality& quality);
  GlProgram& sky(bool reflected);
  void draw_sky(const Environment::Heavens& heavens, const Mat4& view_projection, bool reflected = false);
  void wear(const Material& material, GlProgram& program);
  void set_own_values(const Material& material, GlProgram& program);
  void draw_batch(const Batch& batch);
  void keep_cores_busy();
  bool request_programs(const Stage& stage);
  void draw_samples(const Stage& stage);
  void draw_sample(const Batch& batch, const Stage& stage);
  void finish_sample(const Stage& stage);

  GlTextures& textures;
  DrawList list;
  GpuMeshes meshes;
  SurfacePrograms programs;
  Finish finish;
  std::array<std::optional<GlProgram>, 2> sky_programs;  // the second for reflections
  struct StageTargets {
    Target scene;
    Target shadow;
    Target reflection;
    std::optional<SunShadow> sun_shadow;  // what the maps in `shadow` show
  };
  std::unordered_map<std::uint32_t, StageTargets> targets;  // by the stage's picture; 0 is the window
  StageTargets samples;
  Target finished;                // the samples' picture
  const Node* sampled = nullptr;  // what is being made ready, and how far that is
  std::size_t next_sample = 0;    // in the list's opaque things, then in what is reflected
  GlFence told;                   // what the device has got for it
  GlBuffer frame = GlBuffer::make();
  GlBuffer reflected_frame = GlBuffer::make();
  Vec2f picture_texel{1.0f};  // 1 / size of the stage's picture
  GlBuffer lamps = GlBuffer::make();
  GlBuffer poses = GlBuffer::make();
  GlBuffer instances = GlBuffer::make();
  GlTexture grid = GlTexture::make();
  GlVertexArray nothing = GlVertexArray::make();
  Counters counters;
  GpuTimer timer;
  int begun = 0;   // triangles that the device has been told to draw
  GlFence begins;  // behind them
  const Fonts* fonts;
  std::optional<CanvasRenderer> canvas;  // for drawn pictures
  Drawing drawing;
};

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

// All of them every time: another material of the same shader may have set others.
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

// The street as it stands on its head below the ground. Wet asphalt and puddles show it.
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
  if (stage.environment->background == Environment::Background::sky)
    draw_sky(stage.environment->heavens, block.view_projection, true);
  into.resolve();
  into.bind(Slot::REFLECTION);
  glBindBufferBase(GL_UNIFORM_BUFFER, Slot::FRAME_BLOCK, frame.id());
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

void Renderer::Passes::draw_sky(const Environment::Heavens& heavens, const Mat4& view_projection,
                                bool reflected) {
  glBindVertexArray(nothing.id());
  glEnable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  glDepthMask(GL_FALSE);
  GlProgram& program = sky(reflected);
  program.use();
  program.bind_block("Frame", Slot::FRAME_BLOCK);
  program.set("from_clip", glm::inverse(view_projection));
  textures.bind(Slot::ALBEDO, heavens.picture);
  program.set("heavens", Slot::ALBEDO);
  program.set("cloudy", heavens.picture ? 1.0f : 0.0f);
  program.set("clouds", Vec4f(to_linear(heavens.clouds) * heavens.cloud_energy, heavens.star_energy));
  program.set("to_moon", Vec4f(heavens.to_moon, 1.0f / heavens.moon_radius));
  program.set("moonlight", to_linear(heavens.moon) * heavens.moon_energy);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  ++counters.draws;
}

Renderer::Renderer(GlTextures& textures, const Fonts* fonts)
    : textures_(textures), passes_(std::make_unique<Passes>(textures, fonts)) {}
Renderer::~Renderer() = default;

void Renderer::draw(const Node& root, Vec2i window, double seconds) {
  const SystemClock clock;
  const std::int64_t start_us = clock.us();
  passes_->counters = {};
  passes_->begun = 0;
  const int known_shaders = passes_->programs.used();
  if (measures_device) passes_->timer.begin();
  draw_pictures(root);
  std::vector<Stage*> stages = root.all<Stage>();
  std::erase_if(stages, [](const Stage* s) { return !s->camera() || !s->on_screen(); });
  // Closed previews give their memory back.
  std::erase_if(passes_->targets, [&](const auto& entry) {
    return std::ranges::none_of(stages, [&](const Stage* s) { return picture_id(*s) == entry.first; });
  });
  std::erase_if(stages, [](const Stage* s) { return !s->drawing; });
  for (const bool pictures : {true, false})
    for (const Stage* stage : stages)
      if ((stage->picture() != nullptr) == pictures) draw_stage(*stage, window, seconds);
  if (std::ranges::all_of(stages, [](const Stage* stage) { return stage->picture() != nullptr; })) {
    // Only an interface is to be seen, and it lies over what is there.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0.0f, 0.0f, 0.0f, 1.0f);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  passes_->timer.end();
  counters_ = passes_->counters;
  counters_.new_shaders = passes_->programs.used() - known_shaders;
  counters_.gpu_ms = measures_device ? passes_->timer.ms() : 0.0;
  counters_.cpu_ms = static_cast<double>(clock.us() - start_us) * 1e-3;
  textures_.drop_unused();
  passes_->meshes.drop_unused();
}

// All shaders are asked for before one is used, as some devices compile them side by side.
bool Renderer::Passes::request_programs(const Stage& stage) {
  constexpr std::int64_t ENOUGH_US = 8'000;
  const SystemClock clock;
  const std::int64_t end_us = clock.us() + ENOUGH_US;
  const int known = programs.requested();
  const Environment& air = *stage.environment;
  bool ready = finish.request(air, stage.quality.fxaa);
  if (air.background == Environment::Background::sky)
    ready &= sky(false).ready() && (list.reflected.empty() || sky(true).ready());
  for (const Batch& batch : list.opaque) {
    const SurfacePrograms::Use use = use_of(batch, stage);
    ready &= programs.request(*batch.material, use, stage.quality);
    if (use.shadows && !batch.blended)
      ready &= programs.request_depth(use.skinned, batch.material->blend == Material::Blend::cut);
    if (programs.requested() > known && clock.us() > end_us) return false;
  }
  for (const Batch& batch : list.reflected)
    ready &= programs.request(*batch.material, reflected_use(batch), stage.quality);
  return ready;
}

// They finish each program when it first draws, for the kind of picture that it draws into.
bool Renderer::prepare(const Node& things, const Stage& stage) {
  Passes& p = *passes_;
  if (!p.told.passed()) return false;  // or one of the next calls would wait for the device
  if (std::exchange(p.sampled, &things) != &things) p.next_sample = 0;
  p.list.build_samples(things, stage);
  if (!p.request_programs(stage)) return false;
  p.upload({});
  p.samples.shadow.prepare({2, 1}, Target::Format::shadow, false);
  p.samples.scene.prepare(SAMPLE_SIZE, Target::Format::light, true, stage.quality.samples);
  p.samples.reflection.prepare(SAMPLE_SIZE, Target::Format::screen, true, REFLECTION_SAMPLES);
  const std::size_t samples = p.list.opaque.size() + p.list.reflected.size();
  if (p.next_sample < samples)
    p.draw_samples(stage);
  else if (p.next_sample == samples)
    p.samples.scene.resolve();
  else if (p.next_sample == samples + 1)
    p.finish_sample(stage);
  else
    p.sampled = nullptr;
  if (p.next_sample >= samples) ++p.next_sample;
  p.told.set();
  return !p.sampled;
}

void Renderer::Passes::finish_sample(const Stage& stage) {
  finished.prepare(SAMPLE_SIZE, Target::Format::screen, false);
  finish.draw(samples.scene, *stage.environment, stage.quality.fxaa,
              {finished.framebuffer(), SAMPLE_SIZE, stage.picture() != nullptr});
}

void Renderer::Passes::draw_sample(const Batch& batch, const Stage& stage) {
  samples.scene.draw_into();
  draw_colors({&batch, 1}, stage);
  if (batch.blended || !use_of(batch, stage).shadows) return;
  Batch shadow = batch;
  if (batch.material->blend != Material::Blend::cut) shadow.material = nullptr;
  samples.shadow.draw_into();
  draw_shadow(shadow, Mat4(1.0f));
}

void Renderer::Passes::draw_samples(const Stage& stage) {
  constexpr int FEW = 2;
  constexpr std::int64_t ENOUGH_US = 8'000;
  const SystemClock clock;
  const std::int64_t end_us = clock.us() + ENOUGH_US;
  const int known = programs.used();
  // On a busy machine time is up after the first, and there are hundreds.
  const std::size_t least = next_sample + 40;
  const auto draw = [&](std::span<const Batch> all, std::size_t before, const auto& draw_one) {
    while (next_sample - before < all.size() && programs.used() < known + FEW &&
           (next_sample < least || clock.us() < end_us))
      draw_one(all.subspan(next_sample++ - before, 1));
  };
  samples.shadow.bind(Slot::SHADOW);
  samples.reflection.bind(Slot::REFLECTION);
  glDepthFunc(GL_LEQUAL);
  draw(list.opaque, 0, [&](std::span<const Batch> one) { draw_sample(one.front(), stage); });
  if (next_sample < list.opaque.size()) return;
  samples.reflection.draw_into();
  draw(list.reflected, list.opaque.size(),
       [&](std::span<const Batch> one) { draw_reflected(one, stage.quality); });
}

void Renderer::draw_pictures(const Node& root) {
  Passes& p = *passes_;
  if (!p.fonts) return;
  for (const DrawnPicture* drawn : root.all<DrawnPicture>()) {
    if (!drawn->drawing) continue;
    if (!p.canvas) p.canvas.emplace(textures_);
    p.drawing.clear();
    Canvas canvas(p.drawing, *p.fonts, 1.0f);
    drawn->draw(canvas);
    const Vec2i size(drawn->picture()->width(), drawn->picture()->height());
    p.canvas->begin(size, 1.0f, p.fonts->atlas());
    p.canvas->add(p.drawing, {.clip = {{0.0f, 0.0f}, Vec2f(size)}});
    p.counters.draws += p.canvas->end(drawn->picture());
  }
}

void Renderer::draw_stage(const Stage& stage, Vec2i window, double seconds) {
  const TexturePtr& picture = stage.picture();
  const Vec2i size = picture ? Vec2i(picture->width(), picture->height()) : window;
  if (size.x <= 0 || size.y <= 0) return;
  Camera& camera = *stage.camera();
  camera.aspect = static_cast<float>(size.x) / static_cast<float>(size.y);
  Passes& p = *passes_;
  Passes::StageTargets& targets = p.targets[picture_id(stage)];
  p.list.build(stage, camera, size, targets.sun_shadow ? &*targets.sun_shadow : nullptr);
  p.counters.objects += p.list.objects;
  const FrameBlock block = frame_block(stage, camera, p.list, seconds);
  p.upload(block);
  const bool shadows = p.list.sun && p.list.sun->shadows;
  targets.sun_shadow.reset();
  if (shadows) {
    p.draw_shadows(targets.shadow);
    targets.sun_shadow = p.list.sun_shadow;
  }

  Target& scene = targets.scene;
  const Vec2i inner = glm::max(Vec2i(Vec2f(size) * stage.quality.scale + 0.5f), Vec2i(1));
  p.picture_texel = 1.0f / Vec2f(inner);
  if (std::ranges::any_of(p.list.opaque, [](const Batch& b) { return b.material->baked_light != nullptr; }))
    p.draw_reflection(stage, block, inner, targets.reflection);
  scene.prepare(inner, Target::Format::light, true, stage.quality.samples);
  scene.draw_into();
  if (shadows) targets.shadow.bind(Slot::SHADOW);
  glDepthMask(GL_TRUE);
  glDepthFunc(GL_LEQUAL);
  const Environment& e = *stage.environment;
  const bool solid = e.background == Environment::Background::color;
  const auto shown = [&](float c) { return solid ? c * c : 0.0f; };
  glClearColor(shown(e.background_color.r), shown(e.background_color.g), shown(e.background_color.b),
               solid ? 1.0f : 0.0f);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  p.draw_colors(p.list.opaque, stage);
  if (e.background == Environment::Background::sky) p.draw_sky(e.heavens, block.view_projection);
  p.draw_colors(p.list.blended, stage);
  glDepthMask(GL_TRUE);
  scene.resolve();

  GlFramebuffer into;
  if (picture) {
    const unsigned texture = textures_.target(picture);
    into = GlFramebuffer::make();
    glBindFramebuffer(GL_FRAMEBUFFER, into.id());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  }
  p.finish.draw(scene, e, stage.quality.fxaa, {into.id(), size, picture != nullptr});
  p.counters.draws += p.finish.draws();
}

}  // namespace zrv
