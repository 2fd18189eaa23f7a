// Pictures in memory, decoded from PNG, JPEG or WebP.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/color.h"

namespace zrv {

// Rows from top to bottom, 1 (grey or mask), 3 or 4 bytes a pixel.
struct Image {
  int width = 0;
  int height = 0;
  int channels = 4;
  std::vector<std::uint8_t> pixels;

  Image() = default;
  Image(int w, int h, int bytes_a_pixel = 4)
      : width(w),
        height(h),
        channels(bytes_a_pixel),
        pixels(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) *
               static_cast<std::size_t>(bytes_a_pixel)) {}

  bool empty() const { return pixels.empty(); }
  std::uint8_t* at(int x, int y) { return pixels.data() + offset(x, y); }
  const std::uint8_t* at(int x, int y) const { return pixels.data() + offset(x, y); }
  Color color(int x, int y) const;
  void set_color(int x, int y, const Color& color);  // of one channel: its red
  Image resized(int new_width, int new_height) const;

 private:
  std::size_t offset(int x, int y) const {
    return (static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + static_cast<std::size_t>(x)) *
           static_cast<std::size_t>(channels);
  }
};

// Decodes a file. Nothing when the bytes are no picture, or one larger than `largest_side`. 0 channels: as in
// the file.
std::optional<Image> decode_image(std::span<const std::uint8_t> file, int channels = 0,
                                  int largest_side = 8192);
std::vector<std::uint8_t> encode_png(const Image& image);

// Decodes bit by bit, for programs that have no thread for it. Only WebP has bits; the others come at once.
class ImageReader {
 public:
  // The file outlives it.
  explicit ImageReader(std::span<const std::uint8_t> file, int channels = 0, int largest_side = 8192);
  ~ImageReader();
  ImageReader(ImageReader&& other) noexcept;

  // Decodes for some milliseconds; false when nothing is left.
  bool read_on();
  // Hands the picture over, once it is decoded.
  std::optional<Image> image();

 private:
  struct Webp;
  std::span<const std::uint8_t> file_;
  int channels_;
  int largest_side_;
  std::unique_ptr<Webp> webp_;  // null for other kinds
};

}  // namespace zrv
