#include "assets/lib/image.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include <zlib.h>

// The way in which stb packs PNG files by itself leaves them a third larger.
static unsigned char* packed(unsigned char* data, int size, int* packed_size, int) {
  uLongf length = compressBound(static_cast<uLong>(size));
  auto* out = static_cast<unsigned char*>(std::malloc(length));
  if (!out || compress2(out, &length, data, static_cast<uLong>(size), Z_BEST_COMPRESSION) != Z_OK)
    std::abort();
  *packed_size = static_cast<int>(length);
  return out;
}

#define STBIW_ZLIB_COMPRESS packed
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#include <stb/stb_image_write.h>
#include <webp/encode.h>

namespace zrv::assets {
namespace {

void collect(void* to, void* data, int size) {
  const auto* first = static_cast<const std::uint8_t*>(data);
  auto* bytes = static_cast<Bytes*>(to);
  bytes->insert(bytes->end(), first, first + size);
}

bool is_opaque(const Image& image) {
  for (std::size_t i = 3; i < image.rgba.size(); i += 4)
    if (image.rgba[i] != 255) return false;
  return true;
}

std::vector<std::uint8_t> without_alpha(const Image& image) {
  std::vector<std::uint8_t> rgb;
  rgb.reserve(image.rgba.size() / 4 * 3);
  for (std::size_t i = 0; i < image.rgba.size(); ++i)
    if (i % 4 != 3) rgb.push_back(image.rgba[i]);
  return rgb;
}

std::size_t offset(const Image& image, int x, int y) {
  return (static_cast<std::size_t>(y) * static_cast<std::size_t>(image.width) + static_cast<std::size_t>(x)) *
         4;
}

}  // namespace

Image::Image(int w, int h, glm::vec4 fill)
    : width(w), height(h), rgba(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4) {
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) set(x, y, fill);
}

void Image::set(int x, int y, glm::vec4 colour) {
  if (x < 0 || y < 0 || x >= width || y >= height) return;
  for (int k = 0; k < 4; ++k)
    rgba[offset(*this, x, y) + static_cast<std::size_t>(k)] =
        static_cast<std::uint8_t>(std::clamp(colour[k], 0.0f, 1.0f) * 255 + 0.5f);
}

glm::vec4 Image::get(int x, int y) const {
  const auto wrap = [](int v, int size) { return (v % size + size) % size; };
  const std::size_t at = offset(*this, wrap(x, width), wrap(y, height));
  return glm::vec4(rgba[at], rgba[at + 1], rgba[at + 2], rgba[at + 3]) / 255.0f;
}

Bytes png(const Image& image) {
  const bool opaque = is_opaque(image);
  Bytes out;
  const int channels = opaque ? 3 : 4;
  const std::vector<std::uint8_t> pixels = opaque ? without_alpha(image) : image.rgba;
  stbi_write_png_to_func(collect, &out, image.width, image.height, channels, pixels.data(),
                         image.width * channels);
  return out;
}

Bytes webp(const Image& image) {
  WebPConfig config;
  WebPPicture picture;
  WebPMemoryWriter out;
  if (!WebPConfigInit(&config) || !WebPPictureInit(&picture)) return {};
  WebPMemoryWriterInit(&out);
  config.lossless = image.quality == 0;
  config.near_lossless = 40;  // where a picture is restless anyway, it may be 2 % off
  config.quality = config.lossless ? 75 : static_cast<float>(image.quality);
  config.method = 6;                 // the smallest file, for a few seconds more
  config.exact = !is_opaque(image);  // alpha may be a mask: colours stay where it is 0
  config.use_sharp_yuv = 1;          // edges between colours, and the slopes of normal maps
  picture.use_argb = 1;
  picture.width = image.width;
  picture.height = image.height;
  picture.writer = WebPMemoryWrite;
  picture.custom_ptr = &out;
  const bool done =
      WebPPictureImportRGBA(&picture, image.rgba.data(), image.width * 4) && WebPEncode(&config, &picture);
  Bytes file;
  if (done) file.assign(out.mem, out.mem + out.size);
  WebPPictureFree(&picture);
  WebPMemoryWriterClear(&out);
  return file;
}

glm::vec3 hex(std::uint32_t rgb) {
  return glm::vec3((rgb >> 16) & 255, (rgb >> 8) & 255, rgb & 255) / 255.0f;
}

glm::vec3 to_linear(glm::vec3 stored) {
  const auto one = [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); };
  return {one(stored.x), one(stored.y), one(stored.z)};
}

glm::vec3 to_stored(glm::vec3 linear) {
  const auto one = [](float c) {
    return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f;
  };
  return {one(linear.x), one(linear.y), one(linear.z)};
}

}  // namespace zrv::assets
