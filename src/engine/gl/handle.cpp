#include "engine/gl/handle.h"

#include <GLES3/gl3.h>

namespace zrv {

unsigned gl_make(GlKind kind) {
  GLuint id = 0;
  switch (kind) {
    case GlKind::buffer:
      glGenBuffers(1, &id);
      break;
    case GlKind::texture:
      glGenTextures(1, &id);
      break;
    case GlKind::vertex_array:
      glGenVertexArrays(1, &id);
      break;
    case GlKind::framebuffer:
      glGenFramebuffers(1, &id);
      break;
    case GlKind::renderbuffer:
      glGenRenderbuffers(1, &id);
      break;
    case GlKind::query:
      glGenQueries(1, &id);
      break;
  }
  return id;
}

void gl_delete(GlKind kind, unsigned id) {
  switch (kind) {
    case GlKind::buffer:
      return glDeleteBuffers(1, &id);
    case GlKind::texture:
      return glDeleteTextures(1, &id);
    case GlKind::vertex_array:
      return glDeleteVertexArrays(1, &id);
    case GlKind::framebuffer:
      return glDeleteFramebuffers(1, &id);
    case GlKind::renderbuffer:
      return glDeleteRenderbuffers(1, &id);
    case GlKind::query:
      return glDeleteQueries(1, &id);
  }
}

}  // namespace zrv
