#include "engine/gl/device.h"

#include <GLES3/gl3.h>
#ifdef __EMSCRIPTEN__
#include <emscripten/html5.h>
#endif

namespace zrv {

bool device_has(std::string_view extension) {
  GLint count = 0;
  glGetIntegerv(GL_NUM_EXTENSIONS, &count);
  for (GLuint i = 0; i < static_cast<GLuint>(count); ++i)
    if (reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i)) == extension) return true;
  return false;
}

std::string_view device_name() {
  GLenum which = GL_RENDERER;
#ifdef __EMSCRIPTEN__  // which browsers answer all alike; the real name has to be asked for
  constexpr GLenum UNMASKED_RENDERER = 0x9246;
  if (emscripten_webgl_enable_extension(emscripten_webgl_get_current_context(), "WEBGL_debug_renderer_info"))
    which = UNMASKED_RENDERER;
#endif
  const GLubyte* name = glGetString(which);
  return name ? reinterpret_cast<const char*>(name) : "";
}

std::string_view device_version() {
  return reinterpret_cast<const char*>(glGetString(GL_VERSION));
}

bool is_software_device() {
  static const bool IS = [] {
    const std::string_view name = device_name();
    return name.find("llvmpipe") != name.npos || name.find("SwiftShader") != name.npos;
  }();
  return IS;
}

}  // namespace zrv
