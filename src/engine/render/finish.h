// From the light that the scene sends out to the finished picture: glow, film curve, smooth edges.
#pragma once

#include <array>

#include "engine/gl/program.h"
#include "engine/render/target.h"
#include "engine/scene/environment.h"

namespace zrv {

class Finish {
 public:
  Finish();

  struct Goal {
    unsigned framebuffer = 0;
    Vec2i size{0};
    bool picture = false;  // a texture: its first row is the top, as in loaded pictures
  };
  void draw(const Target& scene, const Environment& environment, bool fxaa, const Goal& goal);

  // Exposure, curve value of the white point, contrast, saturation: for the shaders.
  static Vec4f grade_of(const Environment& environment);
  int draws() const { return draws_; }

 private:
  const Target& draw_glow(const Target& scene, const Environment::Glow& glow);
  void screen();

  GlProgram first_, down_, up_, finish_, finish_with_glow_, finish_with_smooth_glow_, fxaa_, copy_;
  std::array<Target, 7> levels_;
  Target graded_;
  GlVertexArray nothing_;
  int draws_ = 0;
};

}  // namespace zrv
