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

std::string_view device_name() {
  return reinterpret_cast<const char*>(glGetString(GL_RENDERER));
}

std::string_view device_version() {
  return reinterpret_cast<const char*>(glGetString(GL_VERSION));
}

bool is_software_device() {
  static const bool IS = device_name().find("llvmpipe") != std::string_view::npos;
  return IS;
}

}  // namespace zrv
