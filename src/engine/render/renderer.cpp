#include "engine/render/renderer.h"

#include <algorithm>

#include <GLES3/gl3.h>

#include "base/clock.h"
#include "engine/render/renderer_passes.h"
#include "engine/ui/drawn_picture.h"

namespace zrv {
namespace {

std::uint32_t picture_id(const Stage& stage) {
  return stage.picture() ? stage.picture()->id() : 0;
}

}  // namespace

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
    // Without a stage there is only the interface, which lies over what is there.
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

void Renderer::draw_pictures(const Node& root) {
  Passes& p = *passes_;
  if (!p.fonts) return;
  for (const DrawnPicture* drawn : root.all<DrawnPicture>()) {
    if (!drawn->due()) continue;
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
  if (e.background == Environment::Background::sky) p.draw_sky(stage);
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
