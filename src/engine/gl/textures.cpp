#include "engine/gl/textures.h"

#include <algorithm>
#include <array>

#include <GLES3/gl3.h>

#include "engine/gl/device.h"

namespace zrv {
namespace {

constexpr GLenum MAX_ANISOTROPY = 0x84FF;  // EXT_texture_filter_anisotropic
constexpr GLenum ANISOTROPY = 0x84FE;

struct Format {
  GLint kept;
  GLenum given;
};

// Pixels stay as they are written, also colours: the interface blends them so, and the 3D shaders convert.
Format format_of(const Image& image) {
  switch (image.channels) {
    case 1:  // reads as the same value in red, green and blue
      return {GL_LUMINANCE, GL_LUMINANCE};
    case 3:
      return {GL_RGB8, GL_RGB};
    default:
      return {GL_RGBA8, GL_RGBA};
  }
}

// The next mipmap: each pixel is the mean of four.
Image halved(const Image& from) {
  Image half(std::max(from.width / 2, 1), std::max(from.height / 2, 1), from.channels);
  const int right = from.width > 1 ? from.channels : 0, below = from.height > 1 ? 1 : 0;
  for (int y = 0; y < half.height; ++y) {
    const std::uint8_t *a = from.at(0, 2 * y), *b = from.at(0, 2 * y + below);
    std::uint8_t* to = half.at(0, y);
    for (int x = 0; x < half.width; ++x, a += 2 * from.channels, b += 2 * from.channels)
      for (int c = 0; c < from.channels; ++c)
        *to++ = static_cast<std::uint8_t>((a[c] + a[c + right] + b[c] + b[c + right] + 2) / 4);
  }
  return half;
}

void set_sampling(const Texture::Options& options, float anisotropy) {
  const GLint wrap = options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  const GLint near = options.smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
  const GLint steps = anisotropy < 1.0f ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, options.mipmaps ? steps : near);
  if (options.mipmaps && anisotropy > 1.0f) glTexParameterf(GL_TEXTURE_2D, ANISOTROPY, anisotropy);
}

}  // namespace

GlTextures::GlTextures(bool in_haste) : white_(GlTexture::make()) {
  constexpr std::array<std::uint8_t, 4> WHITE{255, 255, 255, 255};
  glBindTexture(GL_TEXTURE_2D, white_.id());
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, WHITE.data());
  set_sampling({.repeat = true, .mipmaps = false}, 1.0f);
  if (in_haste) {
    anisotropy_ = 0.0f;
  } else if (!is_software_device() && device_has("GL_EXT_texture_filter_anisotropic")) {
    // A software device would look at every texel in a pixel: for minutes, where a floor is seen from its
    // edge.
    glGetFloatv(MAX_ANISOTROPY, &anisotropy_);
    anisotropy_ = std::min(anisotropy_, 4.0f);
  }
}

GlTextures::Entry& GlTextures::entry(const TexturePtr& texture) {
  Entry& found = entries_[texture->id()];
  if (!found.gl) {
    found.owner = texture;
    found.gl = GlTexture::make();
  }
  return found;
}

void GlTextures::bind(unsigned unit, const TexturePtr& texture) {
  if (!texture) return bind_white(unit);
  Entry& found = entry(texture);
  glActiveTexture(GL_TEXTURE0 + unit);
  glBindTexture(GL_TEXTURE_2D, found.gl.id());
  if (found.revision == texture->revision() || texture->image().empty()) return;
  upload(found, *texture);
  texture->drop_pixels();
}

void GlTextures::bind_white(unsigned unit) {
  glActiveTexture(GL_TEXTURE0 + unit);
  glBindTexture(GL_TEXTURE_2D, white_.id());
}

void GlTextures::upload(Entry& found, const Texture& texture) {
  const Image& image = texture.image();
  const auto [kept, given] = format_of(image);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  if (found.revision > 0 && found.width == image.width && found.height == image.height &&
      found.channels == image.channels) {
    const auto [first, end] = texture.rows_changed_since(found.revision);
    if (first < end)
      glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, image.width, end - first, given, GL_UNSIGNED_BYTE,
                      image.at(0, first));
  } else {
    set_sampling(texture.options(), anisotropy_);  // first: devices set memory aside by it, once or twice
    glTexImage2D(GL_TEXTURE_2D, 0, kept, image.width, image.height, 0, given, GL_UNSIGNED_BYTE,
                 image.pixels.data());
    found.width = image.width;
    found.height = image.height;
    found.channels = image.channels;
  }
  // The mipmaps are made here: software devices take ten times as long, and 50 ms more for the first of each
  // format.
  Image smaller;
  for (int level = 1; texture.options().mipmaps && (image.width | image.height) >> level > 0; ++level) {
    smaller = halved(level == 1 ? image : smaller);
    glTexImage2D(GL_TEXTURE_2D, level, kept, smaller.width, smaller.height, 0, given, GL_UNSIGNED_BYTE,
                 smaller.pixels.data());
  }
  found.revision = texture.revision();
}

unsigned GlTextures::target(const TexturePtr& texture) {
  Entry& found = entry(texture);
  if (found.width == texture->width() && found.height == texture->height()) return found.gl.id();
  found.width = texture->width();
  found.height = texture->height();
  glBindTexture(GL_TEXTURE_2D, found.gl.id());
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, found.width, found.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  set_sampling({.mipmaps = false}, 1.0f);
  return found.gl.id();
}

void GlTextures::drop_unused() {
  if (++frames_ % 64 != 0) return;
  std::erase_if(entries_, [](const auto& item) { return item.second.owner.expired(); });
}

}  // namespace zrv
