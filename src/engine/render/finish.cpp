#include "engine/render/finish.h"

#include <algorithm>
#include <string>

#include <GLES3/gl3.h>

#include "engine/render/shaders.h"

namespace zrv {
namespace {

float film(float c) {
  return (c * (c + 0.0245786f) - 0.000090537f) / (c * (0.983729f * c + 0.4329510f) + 0.238081f);
}

std::string with_grade(std::string_view fragment) {
  return "uniform vec4 grade;\n" + std::string(shaders::GRADE) + std::string(fragment);
}

// The coarsest level that has a weight; -1 when none.
int last_level(const Environment::Glow& glow) {
  int last = -1;
  for (std::size_t i = 0; i < glow.levels.size(); ++i)
    if (glow.levels[i] > 0.0f) last = static_cast<int>(i);
  return glow.on ? last : -1;
}

}  // namespace

Finish::Finish()
    : down_("glow down", shaders::SCREEN_VERTEX, shaders::GLOW_DOWN_FRAGMENT),
      up_("glow up", shaders::SCREEN_VERTEX, shaders::GLOW_UP_FRAGMENT),
      finish_("finish", shaders::SCREEN_VERTEX, with_grade(shaders::FINISH_FRAGMENT)),
      finish_with_glow_("finish with glow", shaders::SCREEN_VERTEX, with_grade(shaders::FINISH_FRAGMENT),
                        {"GLOW"}),
      fxaa_("fxaa", shaders::SCREEN_VERTEX, shaders::FXAA_FRAGMENT),
      copy_("copy", shaders::SCREEN_VERTEX, shaders::FXAA_FRAGMENT, {"COPY"}),
      nothing_(GlVertexArray::make()) {}

Vec4f Finish::grade_of(const Environment& e) {
  return {e.exposure, film(e.white * 1.8f), e.contrast, e.saturation};
}

void Finish::screen() {
  glDrawArrays(GL_TRIANGLES, 0, 3);
  ++draws_;
}

void Finish::draw(const Target& scene, const Environment& environment, bool fxaa, const Goal& goal) {
  draws_ = 0;
  glBindVertexArray(nothing_.id());
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  const auto into_goal = [&] {
    glBindFramebuffer(GL_FRAMEBUFFER, goal.framebuffer);
    glViewport(0, 0, goal.size.x, goal.size.y);
  };
  const bool direct = !Target::has_light();
  const bool glows = !direct && last_level(environment.glow) >= 0;
  if (glows) draw_glow(scene, environment.glow);
  const Target* last = &scene;
  if (!direct) {
    if (fxaa) {
      graded_.prepare(scene.size(), Target::Format::screen, false);
      graded_.draw_into();
      last = &graded_;
    } else {
      into_goal();
    }
    GlProgram& program = glows ? finish_with_glow_ : finish_;
    program.use();
    scene.bind(0);
    program.set("source", 0);
    program.set("grade", grade_of(environment));
    if (glows) {
      levels_[0].bind(1);
      program.set("glow", 1);
      const bool only = last_level(environment.glow) == 0;
      program.set("glow_intensity", environment.glow.intensity * (only ? environment.glow.levels[0] : 1.0f));
    }
    screen();
    if (!fxaa) return;
  }
  into_goal();
  GlProgram& program = fxaa ? fxaa_ : copy_;
  program.use();
  last->bind(0);
  program.set("source", 0);
  program.set("texel", 1.0f / Vec2f(last->size()));
  screen();
}

void Finish::draw_glow(const Target& scene, const Environment::Glow& glow) {
  const int last = last_level(glow);
  const Target* from = &scene;
  down_.use();
  down_.set("source", 0);
  down_.set("gain", glow.strength);
  for (int i = 0; i <= last; ++i) {
    Target& level = levels_[static_cast<std::size_t>(i)];
    level.prepare(glm::max(from->size() / 2, Vec2i(1)), Target::Format::light, false);
    level.draw_into();
    from->bind(0);
    down_.set("texel", 1.0f / Vec2f(from->size()));
    down_.set("threshold", i == 0 ? glow.threshold : 0.0f);
    screen();
    from = &level;
  }
  // Back up: each level keeps its own weight and takes on what the coarser ones have gathered.
  up_.use();
  up_.set("coarser", 0);
  glEnable(GL_BLEND);
  for (int i = last; i > 0; --i) {
    const float own = glow.levels[static_cast<std::size_t>(i - 1)];
    glBlendColor(own, own, own, own);
    glBlendFunc(GL_ONE, GL_CONSTANT_COLOR);
    levels_[static_cast<std::size_t>(i - 1)].draw_into();
    levels_[static_cast<std::size_t>(i)].bind(0);
    up_.set("texel", 1.0f / Vec2f(levels_[static_cast<std::size_t>(i)].size()));
    up_.set("weight", i == last ? glow.levels[static_cast<std::size_t>(i)] : 1.0f);
    screen();
  }
  glDisable(GL_BLEND);
}

}  // namespace zrv
