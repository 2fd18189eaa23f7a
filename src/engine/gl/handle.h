// Names of OpenGL objects that delete themselves. Make and destroy them while the context lives.
#pragma once

#include <utility>

namespace zrv {

enum class GlKind { buffer, texture, vertex_array, framebuffer, renderbuffer, query };

unsigned gl_make(GlKind kind);
void gl_delete(GlKind kind, unsigned id);

template <GlKind K>
class GlHandle {
 public:
  GlHandle() = default;
  static GlHandle make() {
    GlHandle made;
    made.id_ = gl_make(K);
    return made;
  }
  GlHandle(GlHandle&& other) noexcept : id_(std::exchange(other.id_, 0u)) {}
  GlHandle& operator=(GlHandle&& other) noexcept {
    std::swap(id_, other.id_);
    return *this;
  }
  ~GlHandle() {
    if (id_) gl_delete(K, id_);
  }

  unsigned id() const { return id_; }
  explicit operator bool() const { return id_ != 0; }

 private:
  unsigned id_ = 0;
};

using GlBuffer = GlHandle<GlKind::buffer>;
using GlTexture = GlHandle<GlKind::texture>;
using GlVertexArray = GlHandle<GlKind::vertex_array>;
using GlFramebuffer = GlHandle<GlKind::framebuffer>;
using GlRenderbuffer = GlHandle<GlKind::renderbuffer>;
using GlQuery = GlHandle<GlKind::query>;

}  // namespace zrv
