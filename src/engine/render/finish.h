// From the light that the scene sends out to the finished picture: glow, film curve, smooth edges.
#pragma once

#include <array>
#include <cstddef>
#include <optional>

#include "engine/gl/program.h"
#include "engine/render/target.h"
#include "engine/scene/environment.h"

namespace zrv {

class Finish {
 public:
  Finish() : nothing_(GlVertexArray::make()) {}

  struct Goal {
    unsigned framebuffer = 0;
    Vec2i size{0};
    bool picture = false;  // a texture: its first row is the top, as in loaded pictures
  };
  void draw(const Target& scene, const Environment& environment, bool fxaa, const Goal& goal);
  // Has the programs for this environment compiled without waiting. True once the device is done with them.
  bool request(const Environment& environment, bool fxaa);

  // Exposure, curve value of the white point, contrast, saturation: for the shaders.
  static Vec4f grade_of(const Environment& environment);
  int draws() const { return draws_; }

 private:
  enum Pass : std::size_t { FIRST_GLOW, GLOW_DOWN, GLOW_UP, GLOW_ROUND, PLAIN, WITH_GLOW, FXAA, COPY };
  // Programs are compiled when first needed: no picture takes them all.
  GlProgram& program(Pass pass);
  const Target& draw_glow(const Target& scene, const Environment::Glow& glow, bool round);
  void screen();

  std::array<std::optional<GlProgram>, COPY + 1> programs_;
  std::array<Target, 7> levels_;
  Target round_glow_;
  Target graded_;
  GlVertexArray nothing_;
  int draws_ = 0;
};

}  // namespace zrv
