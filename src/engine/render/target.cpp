#include "engine/render/target.h"

#include <algorithm>

#include <GLES3/gl3.h>

#include "engine/gl/device.h"

namespace zrv {
namespace {

struct Pixels {
  GLenum kept, given, type;
};

Pixels pixels_of(Target::Format format) {
  if (format == Target::Format::shadow) return {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT};
  if (format == Target::Format::light && Target::has_light()) return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
  return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

void set_sampling(bool shadow) {
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  if (!shadow) return;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
}

// What the device can do. Browsers answer such questions only once the device has done all that it was told:
// so all are asked at once, and early.
struct Abilities {
  bool light = device_has("GL_EXT_color_buffer_float") || device_has("GL_EXT_color_buffer_half_float");
  int light_samples = most_samples(light ? GL_RGBA16F : GL_RGBA8);
  int screen_samples = most_samples(GL_RGBA8);

  // Small devices smooth fewer float colours than others, or none.
  static int most_samples(GLenum format) {
    GLint most = 0;  // the first of a falling list
    glGetInternalformativ(GL_RENDERBUFFER, format, GL_SAMPLES, 1, &most);
    return std::max(most, 1);
  }
};

const Abilities& abilities() {
  static const Abilities FOUND;
  return FOUND;
}

GlRenderbuffer make_storage(Vec2i size, GLenum format, int samples) {
  GlRenderbuffer made = GlRenderbuffer::make();
  glBindRenderbuffer(GL_RENDERBUFFER, made.id());
  if (samples > 1)
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, size.x, size.y);
  else
    glRenderbufferStorage(GL_RENDERBUFFER, format, size.x, size.y);
  return made;
}

}  // namespace

bool Target::has_light() {
  return abilities().light;
}

void Target::prepare(Vec2i size, Format format, bool depth, int samples) {
  if (size == size_ && samples == samples_) return;
  size_ = size;
  samples_ = samples;
  const auto [kept, given, type] = pixels_of(format);
  samples =
      std::min(samples, format == Format::light ? abilities().light_samples : abilities().screen_samples);
  const bool shadow = format == Format::shadow;
  texture_ = GlTexture::make();
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture_.id());
  glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(kept), size.x, size.y, 0, given, type, nullptr);
  set_sampling(shadow);
  framebuffer_ = GlFramebuffer::make();
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.id());
  glFramebufferTexture2D(GL_FRAMEBUFFER, shadow ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                         texture_.id(), 0);
  if (samples > 1) {
    many_ = GlFramebuffer::make();
    glBindFramebuffer(GL_FRAMEBUFFER, many_.id());
    many_colors_ = make_storage(size, kept, samples);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, many_colors_.id());
  } else {
    many_ = {};
    many_colors_ = {};
  }
  if (!depth) return;
  depth_ = make_storage(size, GL_DEPTH_COMPONENT24, samples);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth_.id());
}

void Target::draw_into() const {
  glBindFramebuffer(GL_FRAMEBUFFER, many_ ? many_.id() : framebuffer_.id());
  glViewport(0, 0, size_.x, size_.y);
}

void Target::resolve() const {
  if (!many_) return;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, many_.id());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer_.id());
  glBlitFramebuffer(0, 0, size_.x, size_.y, 0, 0, size_.x, size_.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Target::bind(unsigned unit) const {
  glActiveTexture(GL_TEXTURE0 + unit);
  glBindTexture(GL_TEXTURE_2D, texture_.id());
}

}  // namespace zrv
