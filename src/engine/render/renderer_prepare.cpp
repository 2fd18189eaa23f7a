#include <utility>

#include <GLES3/gl3.h>

#include "base/clock.h"
#include "engine/render/renderer_passes.h"

namespace zrv {
namespace {

// The size is no power of two, nor are its halves: some devices have programs of their own for those.
constexpr Vec2i SAMPLE_SIZE{192, 192};

}  // namespace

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

// Devices finish each program when it first draws, for the kind of picture that it draws into.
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
  // Some are made ready in any case: on a busy machine time is up after the first, and there are hundreds.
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

}  // namespace zrv
