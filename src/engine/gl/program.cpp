#include "engine/gl/program.h"

#include <array>

#include <GLES3/gl3.h>

#include "base/log.h"

namespace zrv {
namespace {

constexpr std::string_view HEAD = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2DShadow;
precision highp usampler2D;
)";

void log_fault(const std::string& name, const char* where, GLuint id, bool program) {
  std::array<char, 4096> text{};
  if (program)
    glGetProgramInfoLog(id, text.size(), nullptr, text.data());
  else
    glGetShaderInfoLog(id, text.size(), nullptr, text.data());
  log_error("shader " + name + ", " + where + ": " + text.data());
}

GLuint compile(const std::string& name, GLenum kind, const std::string& defines, std::string_view source) {
  const std::array<const char*, 3> parts{HEAD.data(), defines.data(), source.data()};
  const std::array<GLint, 3> lengths{static_cast<GLint>(HEAD.size()), static_cast<GLint>(defines.size()),
                                     static_cast<GLint>(source.size())};
  const GLuint id = glCreateShader(kind);
  glShaderSource(id, 3, parts.data(), lengths.data());
  glCompileShader(id);
  GLint done = 0;
  glGetShaderiv(id, GL_COMPILE_STATUS, &done);
  if (!done) log_fault(name, kind == GL_VERTEX_SHADER ? "vertex" : "fragment", id, false);
  return id;
}

}  // namespace

GlProgram::GlProgram(const std::string& name, std::string_view vertex, std::string_view fragment,
                     const std::vector<std::string>& defines) {
  std::string lines;
  for (const std::string& define : defines) lines += "#define " + define + "\n";
  const GLuint first = compile(name, GL_VERTEX_SHADER, lines, vertex);
  const GLuint second = compile(name, GL_FRAGMENT_SHADER, lines, fragment);
  id_ = glCreateProgram();
  glAttachShader(id_, first);
  glAttachShader(id_, second);
  glLinkProgram(id_);
  for (const GLuint shader : {first, second}) {
    glDetachShader(id_, shader);  // or it lives as long as the program
    glDeleteShader(shader);
  }
  GLint done = 0;
  glGetProgramiv(id_, GL_LINK_STATUS, &done);
  if (done) return;
  log_fault(name, "link", id_, true);
  glDeleteProgram(id_);
  id_ = 0;
}

GlProgram::GlProgram(GlProgram&& other) noexcept
    : id_(std::exchange(other.id_, 0u)), places_(std::move(other.places_)) {}

GlProgram& GlProgram::operator=(GlProgram&& other) noexcept {
  std::swap(id_, other.id_);
  std::swap(places_, other.places_);
  return *this;
}

GlProgram::~GlProgram() {
  if (id_) glDeleteProgram(id_);
}

void GlProgram::use() const {
  glUseProgram(id_);
}

int GlProgram::place(std::string_view uniform) {
  for (const auto& [name, at] : places_)
    if (name == uniform) return at;
  const std::string name(uniform);
  places_.emplace_back(name, glGetUniformLocation(id_, name.c_str()));
  return places_.back().second;
}

void GlProgram::set(std::string_view uniform, int value) {
  glUniform1i(place(uniform), value);
}
void GlProgram::set(std::string_view uniform, float value) {
  glUniform1f(place(uniform), value);
}
void GlProgram::set(std::string_view uniform, const Vec2f& v) {
  glUniform2f(place(uniform), v.x, v.y);
}
void GlProgram::set(std::string_view uniform, const Vec3f& v) {
  glUniform3f(place(uniform), v.x, v.y, v.z);
}
void GlProgram::set(std::string_view uniform, const Vec4f& v) {
  glUniform4f(place(uniform), v.x, v.y, v.z, v.w);
}
void GlProgram::set(std::string_view uniform, const Mat4& value) {
  glUniformMatrix4fv(place(uniform), 1, GL_FALSE, &value[0][0]);
}

void GlProgram::bind_block(const char* block, unsigned slot) {
  const GLuint index = glGetUniformBlockIndex(id_, block);
  if (index != GL_INVALID_INDEX) glUniformBlockBinding(id_, index, slot);
}

}  // namespace zrv
