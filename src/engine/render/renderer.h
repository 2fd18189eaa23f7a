// Draws stages with OpenGL ES 3.0. One for the whole program, made once the window is open.
#pragma once

#include <memory>

#include "engine/gl/textures.h"
#include "engine/scene/stage.h"

namespace zrv {

class Fonts;

class Renderer {
 public:
  // Text in the world needs the fonts; without them it is not shown.
  explicit Renderer(GlTextures& textures, const Fonts* fonts = nullptr);
  ~Renderer();

  // All stages below `root` that are on screen: first those with pictures of their own (and drawn pictures),
  // then the others into the window's framebuffer. `seconds` is any clock's time, for shaders that move.
  void draw(const Node& root, Vec2i window, double seconds);

  // Makes the device ready for what stands below `things`, before it is seen on `stage`; otherwise the first
  // shot takes a third of a second. The things may be hidden or stand in no tree; the stage is shown, but
  // need not draw. For some milliseconds at a time, and only once the device has done what it got before:
  // call it once a frame, until it is true.
  bool prepare(const Node& things, const Stage& stage);

  struct Counters {
    int draws = 0;
    int new_shaders = 0;  // each of them takes many milliseconds
    int objects = 0;
    int triangles = 0;
    double cpu_ms = 0.0;  // the processor's part; the device may still be drawing
    double gpu_ms = 0.0;  // the device's part some frames ago; 0 unless it is measured and can be
  };
  const Counters& counters() const { return counters_; }  // of the last draw()
  bool measures_device = false;

 private:
  struct Passes;
  void draw_pictures(const Node& root);
  void draw_stage(const Stage& stage, Vec2i window, double seconds);

  GlTextures& textures_;
  std::unique_ptr<Passes> passes_;
  Counters counters_;
};

}  // namespace zrv
