// A picture that passes draw into.
#pragma once

#include "engine/gl/handle.h"
#include "engine/math.h"

namespace zrv {

class Target {
 public:
  enum class Format { light, screen, shadow };  // light: float colours where the device can draw them

  // Gives the picture this size and format, if it has others. `samples` above 1 need resolve() before
  // reading.
  void prepare(Vec2i size, Format format, bool depth, int samples = 1);
  void draw_into() const;
  void resolve() const;
  void bind(unsigned unit) const;
  Vec2i size() const { return size_; }
  unsigned framebuffer() const { return framebuffer_.id(); }  // of the resolved picture

  // Whether the device draws float colours. If not, materials grade their own colours.
  static bool has_light();

 private:
  Vec2i size_{0};
  int samples_ = 0;
  GlFramebuffer framebuffer_;
  GlTexture texture_;
  GlRenderbuffer depth_;
  GlFramebuffer many_;  // with several samples a pixel
  GlRenderbuffer many_colors_;
};

}  // namespace zrv
