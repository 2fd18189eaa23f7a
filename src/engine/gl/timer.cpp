#include "engine/gl/timer.h"

#include <GLES3/gl3.h>

#include "engine/gl/device.h"

namespace zrv {
namespace {

constexpr GLenum TIME_ELAPSED = 0x88BF;  // EXT_disjoint_timer_query

}  // namespace

GpuTimer::GpuTimer()
    : can_(device_has("GL_EXT_disjoint_timer_query") || device_has("EXT_disjoint_timer_query_webgl2")) {}

void GpuTimer::begin() {
  Query& query = queries_[next_];
  if (!can_) return;
  if (!query.gl) query.gl = GlQuery::make();
  if (query.waiting) {
    GLuint done = 0, nanoseconds = 0;
    glGetQueryObjectuiv(query.gl.id(), GL_QUERY_RESULT_AVAILABLE, &done);
    if (!done) return;
    glGetQueryObjectuiv(query.gl.id(), GL_QUERY_RESULT, &nanoseconds);
    ms_ = static_cast<double>(nanoseconds) * 1e-6;
  }
  glBeginQuery(TIME_ELAPSED, query.gl.id());
  running_ = true;
}

void GpuTimer::end() {
  if (!running_) return;
  glEndQuery(TIME_ELAPSED);
  running_ = false;
  queries_[next_].waiting = true;
  next_ = (next_ + 1) % queries_.size();
}

}  // namespace zrv
