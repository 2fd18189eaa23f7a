#include "engine/render/finish.h"

#include <algorithm>
#include <string>
#include <vector>

#include <GLES3/gl3.h>

#include "engine/render/shaders.h"

namespace zrv {
namespace {

float film(float c) {
  return (c * (c + 0.0245786f) - 0.000090537f) / (c * (0.983729f * c + 0.4329510f) + 0.238081f);
}

// The finest and the coarsest level that have a weight; both -1 when none has.
std::pair<int, int> levels_of(const Environment::Glow& glow) {
  int first = -1, last = -1;
  for (std::size_t i = 0; i < glow.levels.size(); ++i)
    if (glow.on && glow.levels[i] > 0.0f) {
      last = static_cast<int>(i);
      if (first < 0) first = last;
    }
  return {first, last};
}

}  // namespace

GlProgram& Finish::program(Pass pass) {
  std::optional<GlProgram>& made = programs_[pass];
  if (made) return *made;
  const auto make = [&](const char* name, std::string_view fragment, std::vector<std::string> defines = {}) {
    made.emplace(name, shaders::SCREEN_VERTEX, fragment, defines);
  };
  const std::string finish =
      "uniform vec4 grade;\n" + std::string(shaders::GRADE) + std::string(shaders::FINISH_FRAGMENT);
  switch (pass) {
    case FIRST_GLOW:
      make("glow first", shaders::GLOW_DOWN_FRAGMENT, {"FIRST"});
      break;
    case GLOW_DOWN:
      make("glow down", shaders::GLOW_DOWN_FRAGMENT);
      break;
    case GLOW_UP:
      make("glow up", shaders::GLOW_UP_FRAGMENT);
      break;
    case GLOW_ROUND:
      make("glow round", shaders::GLOW_ROUND_FRAGMENT);
      break;
    case PLAIN:
      make("finish", finish);
      break;
    case WITH_GLOW:
      make("finish with glow", finish, {"GLOW"});
      break;
    case FXAA:
      make("fxaa", shaders::FXAA_FRAGMENT);
      break;
    case COPY:
      make("copy", shaders::FXAA_FRAGMENT, {"COPY"});
      break;
  }
  return *made;
}

Vec4f Finish::grade_of(const Environment& e) {
  // The film's curve deepens colours by itself; this is what leaves 1 natural.
  constexpr float NATURAL = 0.82f;
  return {e.exposure, film(e.white * 1.8f), e.contrast, e.saturation * NATURAL};
}

void Finish::screen() {
  glDrawArrays(GL_TRIANGLES, 0, 3);
  ++draws_;
}

bool Finish::request(const Environment& environment, bool fxaa) {
  bool ready = !fxaa || program(FXAA).ready();
  if (!Target::has_light()) return ready && (fxaa || program(COPY).ready());
  if (levels_of(environment.glow).first < 0) return program(PLAIN).ready() && ready;
  for (const Pass pass : {FIRST_GLOW, GLOW_DOWN, GLOW_UP, WITH_GLOW}) ready &= program(pass).ready();
  if (fxaa) ready &= program(GLOW_ROUND).ready();
  return ready;
}

void Finish::draw(const Target& scene, const Environment& environment, bool fxaa, const Goal& goal) {
  draws_ = 0;
  glBindVertexArray(nothing_.id());
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  const auto into_goal = [&] {
    glBindFramebuffer(GL_FRAMEBUFFER, goal.framebuffer);
    glViewport(0, 0, goal.size.x, goal.size.y);
  };
  const bool direct = !Target::has_light();
  const bool glows = !direct && levels_of(environment.glow).first >= 0;
  const Target* glow = glows ? &draw_glow(scene, environment.glow, fxaa) : nullptr;
  const Target* last = &scene;
  // A picture that gets stretched is graded before: there are fewer pixels, and no bright edge is stretched
  // before the film has tamed it.
  const bool stretched = scene.size() != goal.size;
  const bool apart = fxaa || stretched;
  if (!direct) {
    if (apart) {
      graded_.prepare(scene.size(), Target::Format::screen, false);
      graded_.draw_into();
      last = &graded_;
    } else {
      into_goal();
    }
    GlProgram& finish = program(glows ? WITH_GLOW : PLAIN);
    finish.use();
    scene.bind(0);
    finish.set("source", 0);
    finish.set("grade", grade_of(environment));
    finish.set("clear", environment.background == Environment::Background::clear ? 1 : 0);
    finish.set("upside_down", !apart && goal.picture ? 1 : 0);
    if (glows) {
      glow->bind(1);
      finish.set("glow", 1);
      const auto [finest, coarsest] = levels_of(environment.glow);
      const float alone =
          finest == coarsest ? environment.glow.levels[static_cast<std::size_t>(finest)] : 1.0f;
      finish.set("glow_intensity", environment.glow.intensity * alone);
    }
    screen();
    if (!apart) return;
  }
  into_goal();
  GlProgram& copy = program(fxaa ? FXAA : COPY);
  copy.use();
  last->bind(0);
  copy.set("source", 0);
  copy.set("texel", 1.0f / Vec2f(last->size()));
  copy.set("upside_down", goal.picture ? 1 : 0);
  screen();
}

const Target& Finish::draw_glow(const Target& scene, const Environment::Glow& glow, bool round) {
  const auto [first, last] = levels_of(glow);
  const auto weight = [&](int level) { return glow.levels[static_cast<std::size_t>(level)]; };
  const auto target = [&](int level) -> Target& { return levels_[static_cast<std::size_t>(level)]; };
  std::vector<int> made;
  const Target* from = &scene;
  for (int i = 0; i <= last; ++i) {
    // Each pass may take two steps at once, past a level that has no weight of its own.
    const int shrink = i < last && weight(i) <= 0.0f ? 4 : 2;
    if (shrink == 4) ++i;
    target(i).prepare(glm::max(from->size() / shrink, Vec2i(1)), Target::Format::light, false);
    target(i).draw_into();
    GlProgram& down = program(made.empty() ? FIRST_GLOW : GLOW_DOWN);
    down.use();
    from->bind(0);
    down.set("source", 0);
    down.set("texel", 1.0f / Vec2f(from->size()));
    down.set("threshold", glow.threshold);
    down.set("gain", glow.strength);
    screen();
    made.push_back(i);
    from = &target(i);
  }
  // On the way back up each level keeps its own weight and takes on what the coarser ones have gathered. The
  // finest with a weight is the result; it is smooth enough to be stretched.
  GlProgram& up = program(GLOW_UP);
  up.use();
  up.set("coarser", 0);
  glEnable(GL_BLEND);
  for (; made.back() > first; made.pop_back()) {
    const int coarser = made.back(), finer = made[made.size() - 2];
    glBlendColor(weight(finer), weight(finer), weight(finer), weight(finer));
    glBlendFunc(GL_ONE, GL_CONSTANT_COLOR);
    target(finer).draw_into();
    target(coarser).bind(0);
    up.set("texel", 1.0f / Vec2f(target(coarser).size()));
    up.set("weight", coarser == last ? weight(last) : 1.0f);
    screen();
  }
  glDisable(GL_BLEND);
  if (!round) return target(first);
  // From twice its size straight lines are smooth enough.
  round_glow_.prepare(target(first).size() * 2, Target::Format::light, false);
  round_glow_.draw_into();
  GlProgram& spline = program(GLOW_ROUND);
  spline.use();
  target(first).bind(0);
  spline.set("source", 0);
  screen();
  return round_glow_;
}

}  // namespace zrv
