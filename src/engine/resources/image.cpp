#include "engine/resources/image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <string_view>

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_NO_STDIO
#define STBI_NO_GIF
#define STBI_NO_PSD
#define STBI_NO_PIC
#define STBI_NO_PNM
#define STBI_NO_TGA
#define STBI_NO_BMP
#define STBI_NO_HDR
#define STBI_NO_LINEAR
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#if defined(__GNUC__)
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#endif
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <webp/decode.h>
#if defined(__GNUC__)
#pragma GCC diagnostic pop
#endif

namespace zrv {

Color Image::color(int x, int y) const {
  const std::uint8_t* p = at(x, y);
  const auto part = [&](int i) { return static_cast<float>(p[channels < 3 ? 0 : i]) / 255.0f; };
  return {part(0), part(1), part(2), channels == 4 ? part(3) : 1.0f};
}

void Image::set_color(int x, int y, const Color& color) {
  const std::array<float, 4> parts{color.r, color.g, color.b, color.a};
  std::uint8_t* p = at(x, y);
  for (std::size_t i = 0; i < static_cast<std::size_t>(channels); ++i)
    p[i] = static_cast<std::uint8_t>(std::lround(std::clamp(parts[i], 0.0f, 1.0f) * 255.0f));
}

Image Image::resized(int new_width, int new_height) const {
  Image out(new_width, new_height, channels);
  for (int y = 0; y < new_height; ++y)
    for (int x = 0; x < new_width; ++x) {
      const float sx = std::clamp(
          (static_cast<float>(x) + 0.5f) * static_cast<float>(width) / static_cast<float>(new_width) - 0.5f,
          0.0f, static_cast<float>(width - 1));
      const float sy = std::clamp(
          (static_cast<float>(y) + 0.5f) * static_cast<float>(height) / static_cast<float>(new_height) - 0.5f,
          0.0f, static_cast<float>(height - 1));
      const int x0 = static_cast<int>(sx), y0 = static_cast<int>(sy);
      const int x1 = std::min(x0 + 1, width - 1), y1 = std::min(y0 + 1, height - 1);
      const float fx = sx - static_cast<float>(x0), fy = sy - static_cast<float>(y0);
      for (int c = 0; c < channels; ++c) {
        const float above =
            static_cast<float>(at(x0, y0)[c]) * (1 - fx) + static_cast<float>(at(x1, y0)[c]) * fx;
        const float below =
            static_cast<float>(at(x0, y1)[c]) * (1 - fx) + static_cast<float>(at(x1, y1)[c]) * fx;
        out.at(x, y)[c] = static_cast<std::uint8_t>(above * (1 - fy) + below * fy + 0.5f);
      }
    }
  return out;
}

namespace {

bool is_webp(std::span<const std::uint8_t> file) {
  constexpr std::string_view WEBP = "WEBP";  // after "RIFF" and the length
  return file.size() > 12 && std::equal(WEBP.begin(), WEBP.end(), file.begin() + 8);
}

std::optional<Image> decode_other(std::span<const std::uint8_t> file, int channels, int largest_side) {
  int width = 0, height = 0, found = 0;
  const int size = static_cast<int>(std::min<std::size_t>(file.size(), 1u << 30));
  if (!stbi_info_from_memory(file.data(), size, &width, &height, &found)) return std::nullopt;
  if (width > largest_side || height > largest_side) return std::nullopt;
  const int wanted = channels != 0 ? channels : (found == 2 ? 4 : found);
  const std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
      stbi_load_from_memory(file.data(), size, &width, &height, &found, wanted), stbi_image_free);
  if (!pixels) return std::nullopt;
  Image image(width, height, wanted);
  std::copy_n(pixels.get(), image.pixels.size(), image.pixels.data());
  return image;
}

Image to_grey(const Image& image) {
  Image grey(image.width, image.height, 1);
  for (std::size_t i = 0; i < grey.pixels.size(); ++i) {
    const std::uint8_t* p = &image.pixels[i * 3];
    grey.pixels[i] = static_cast<std::uint8_t>((p[0] * 77 + p[1] * 150 + p[2] * 29) >> 8);
  }
  return grey;
}

}  // namespace

struct ImageReader::Webp {
  Image image;
  std::unique_ptr<WebPIDecoder, void (*)(WebPIDecoder*)> decoder{nullptr, WebPIDelete};
  std::size_t taken = 0;  // bytes of the file
  bool whole = false;
};

ImageReader::ImageReader(std::span<const std::uint8_t> file, int channels, int largest_side)
    : file_(file),
      channels_(channels),
      largest_side_(largest_side),
      webp_(is_webp(file) ? std::make_unique<Webp>() : nullptr) {}
ImageReader::~ImageReader() = default;
ImageReader::ImageReader(ImageReader&& other) noexcept = default;

bool ImageReader::read_on() {
  constexpr std::size_t PIECE = 16 * 1024;
  if (!webp_ || webp_->taken == file_.size()) return false;
  Image& image = webp_->image;
  if (!webp_->decoder) {
    WebPBitstreamFeatures found;
    if (WebPGetFeatures(file_.data(), file_.size(), &found) != VP8_STATUS_OK) return false;
    if (found.width > largest_side_ || found.height > largest_side_) return false;
    const bool clear = channels_ == 0 ? found.has_alpha != 0 : channels_ == 4;
    image = Image(found.width, found.height, clear ? 4 : 3);
    webp_->decoder.reset(WebPINewRGB(clear ? MODE_RGBA : MODE_RGB, image.pixels.data(), image.pixels.size(),
                                     image.width * image.channels));
    return webp_->decoder != nullptr;
  }
  webp_->taken = std::min(webp_->taken + PIECE, file_.size());
  const VP8StatusCode state = WebPIUpdate(webp_->decoder.get(), file_.data(), webp_->taken);
  webp_->whole = state == VP8_STATUS_OK;
  return state == VP8_STATUS_SUSPENDED;
}

std::optional<Image> ImageReader::image() {
  if (!webp_) return decode_other(file_, channels_, largest_side_);
  if (!webp_->whole) return std::nullopt;
  return channels_ == 1 ? to_grey(webp_->image) : std::move(webp_->image);
}

std::optional<Image> decode_image(std::span<const std::uint8_t> file, int channels, int largest_side) {
  ImageReader reader(file, channels, largest_side);
  while (reader.read_on()) {
  }
  return reader.image();
}

std::vector<std::uint8_t> encode_png(const Image& image) {
  std::vector<std::uint8_t> out;
  const auto append = [](void* to, void* data, int size) {
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    static_cast<std::vector<std::uint8_t>*>(to)->insert(static_cast<std::vector<std::uint8_t>*>(to)->end(),
                                                        bytes, bytes + size);
  };
  stbi_write_png_to_func(append, &out, image.width, image.height, image.channels, image.pixels.data(),
                         image.width * image.channels);
  return out;
}

}  // namespace zrv
