// The passes of a frame and what the device has for them; for the sources of Renderer.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>

#include "engine/gl/fence.h"
#include "engine/gl/timer.h"
#include "engine/render/draw_list.h"
#include "engine/render/finish.h"
#include "engine/render/frame_data.h"
#include "engine/render/gpu_meshes.h"
#include "engine/render/renderer.h"
#include "engine/render/surface_programs.h"
#include "engine/ui/canvas_renderer.h"

namespace zrv {

inline constexpr int REFLECTION_SAMPLES = 4;  // a pixel: neon tubes are thinner

struct Renderer::Passes {
  Passes(GlTextures& shared, const Fonts* fonts);

  void upload(const FrameBlock& frame);
  void draw_shadows(Target& shadow);
  void draw_reflection(const Stage& stage, FrameBlock block, Vec2i size, Target& into);
  GlProgram& sky(bool reflected);
  void draw_sky(const Stage& stage, bool reflected = false);

  // Draws into the pass that has begun.
  void draw_colors(std::span<const Batch> batches, const Stage& stage);
  void draw_reflected(std::span<const Batch> batches, const RenderQuality& quality);
  void draw_shadow(const Batch& batch, const Mat4& matrix);
  SurfacePrograms::Use use_of(const Batch& batch, const Stage& stage) const;
  static SurfacePrograms::Use reflected_use(const Batch& batch);
  void wear(const Material& material, GlProgram& program);
  void set_own_values(const Material& material, GlProgram& program);
  void draw_batch(const Batch& batch);
  void keep_cores_busy();

  // Has programs compiled for things that nobody has seen yet.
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

}  // namespace zrv
