#include "engine/gl/device.h"

#include <GLES3/gl3.h>

namespace zrv {

bool device_has(std::string_view extension) {
  GLint count = 0;
  glGetIntegerv(GL_NUM_EXTENSIONS, &count);
  for (GLuint i = 0; i < static_cast<GLuint>(count); ++i)
    if (reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i)) == extension) return true;
  return false;
}

bool is_software_device() {
  static const bool IS = [] {
    const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") != name.npos;
  }();
  return IS;
}

}  // namespace zrv
