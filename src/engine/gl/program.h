// A vertex and a fragment shader, compiled and linked. The device does so beside the program, until it is
// asked.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/color.h"
#include "engine/math.h"

namespace zrv {

class GlProgram {
 public:
  GlProgram() = default;
  // The sources are GLSL ES 3.00 without the #version line; `defines` ("SKINNED", "CELLS 8") go before both.
  // Unusable when they do not compile; the log has the lines at fault.
  GlProgram(const std::string& name, std::string_view vertex, std::string_view fragment,
            const std::vector<std::string>& defines = {});
  GlProgram(GlProgram&& other) noexcept;
  GlProgram& operator=(GlProgram&& other) noexcept;
  ~GlProgram();

  // Whether the device is done with it. Whoever wants more before that waits for it.
  bool ready();
  explicit operator bool();
  void use();

  // These set values of the program in use. Names that the shader does not have are skipped.
  void set(std::string_view uniform, int value);
  void set(std::string_view uniform, float value);
  void set(std::string_view uniform, const Vec2f& value);
  void set(std::string_view uniform, const Vec3f& value);
  void set(std::string_view uniform, const Vec4f& value);
  void set(std::string_view uniform, const Mat4& value);
  void bind_block(const char* block, unsigned slot);

 private:
  int place(std::string_view uniform);
  void settle();

  unsigned id_ = 0;
  std::string name_;
  std::array<unsigned, 2> shaders_{};  // until it is settled whether they are good
  std::vector<std::pair<std::string, int>> places_;
};

}  // namespace zrv
