#include "engine/gl/fence.h"

#include <utility>

#include <GLES3/gl3.h>

namespace zrv {

void GlFence::set() {
  clear();
  sync_ = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

bool GlFence::passed() {
  if (!sync_) return true;
  if (glClientWaitSync(static_cast<GLsync>(sync_), GL_SYNC_FLUSH_COMMANDS_BIT, 0) == GL_TIMEOUT_EXPIRED)
    return false;
  clear();
  return true;
}

void GlFence::clear() {
  if (sync_) glDeleteSync(static_cast<GLsync>(std::exchange(sync_, nullptr)));
}

}  // namespace zrv
