#include "engine/gl/program.h"

#include <array>

#include <GLES3/gl3.h>

#include "base/log.h"
#include "engine/gl/device.h"

namespace zrv {
namespace {

constexpr std::string_view HEAD = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2DShadow;
precision highp usampler2D;
)";

using InfoLog = void (*)(GLuint, GLsizei, GLsizei*, GLchar*);

void log_fault(const std::string& name, const char* where, GLuint id, InfoLog log_of) {
  std::array<char, 4096> text{};
  log_of(id, text.size(), nullptr, text.data());
  log_error("shader " + name + ", " + where + ": " + text.data());
}

GLuint compile(GLenum kind, const std::string& defines, std::string_view source) {
  const std::array<const char*, 3> parts{HEAD.data(), defines.data(), source.data()};
  const std::array<GLint, 3> lengths{static_cast<GLint>(HEAD.size()), static_cast<GLint>(defines.size()),
                                     static_cast<GLint>(source.size())};
  const GLuint id = glCreateShader(kind);
  glShaderSource(id, 3, parts.data(), lengths.data());
  glCompileShader(id);
  return id;
}

}  // namespace

GlProgram::GlProgram(const std::string& name, std::string_view vertex, std::string_view fragment,
                     const std::vector<std::string>& defines)
    : name_(name) {
  std::string lines;
  for (const std::string& define : defines) lines += "#define " + define + "\n";
  shaders_ = {compile(GL_VERTEX_SHADER, lines, vertex), compile(GL_FRAGMENT_SHADER, lines, fragment)};
  id_ = glCreateProgram();
  for (const GLuint shader : shaders_) glAttachShader(id_, shader);
  glLinkProgram(id_);
}

bool GlProgram::ready() {
  constexpr GLenum COMPLETION_STATUS = 0x91B1;
  static const bool TELLS = device_has("GL_KHR_parallel_shader_compile");
  if (!TELLS || !shaders_[0]) return true;
  GLint done = 0;
  glGetProgramiv(id_, COMPLETION_STATUS, &done);
  if (done) settle();  // in the middle of a picture the answer would wait for what has been drawn of it
  return done != 0;
}

void GlProgram::settle() {
  if (!shaders_[0]) return;
  GLint linked = 0;
  glGetProgramiv(id_, GL_LINK_STATUS, &linked);
  for (std::size_t i = 0; i < shaders_.size(); ++i) {
    const GLuint shader = std::exchange(shaders_[i], 0u);
    GLint compiled = 1;
    if (!linked) glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) log_fault(name_, i == 0 ? "vertex" : "fragment", shader, glGetShaderInfoLog);
    glDetachShader(id_, shader);  // or it lives as long as the program
    glDeleteShader(shader);
  }
  if (linked) return;
  log_fault(name_, "link", id_, glGetProgramInfoLog);
  glDeleteProgram(std::exchange(id_, 0u));
}

GlProgram::GlProgram(GlProgram&& other) noexcept {
  *this = std::move(other);
}

GlProgram& GlProgram::operator=(GlProgram&& other) noexcept {
  std::swap(id_, other.id_);
  std::swap(name_, other.name_);
  std::swap(shaders_, other.shaders_);
  std::swap(places_, other.places_);
  return *this;
}

GlProgram::~GlProgram() {
  for (const GLuint shader : shaders_)
    if (shader) glDeleteShader(shader);
  if (id_) glDeleteProgram(id_);
}

GlProgram::operator bool() {
  settle();
  return id_ != 0;
}

void GlProgram::use() {
  settle();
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
