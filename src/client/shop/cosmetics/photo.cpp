/*
 * Reads a photo from disk, decodes it and turns it upright. load_photo() takes pixels and
 * orientation from the same bytes: photo_orientation() walks the JPEG's segments to the Exif
 * block, where orientation_in() looks up the number. One that is missing or out of range counts as
 * 1, which leaves the picture as it was decoded.
 */
#include "client/shop/cosmetics/photo.h"

#include <algorithm>
#include <string_view>

#include "base/files.h"

namespace zrv {
namespace {

constexpr std::size_t LARGEST_FILE = std::size_t{32} << 20;
constexpr int LARGEST_SIDE = 8192;
constexpr int AS_IT_IS = 1;

// Numbers of a file that says itself which of their bytes comes first. What lies beyond its end is 0.
struct Numbers {
  std::span<const std::uint8_t> bytes;
  bool small_first = false;

  // With `at` checked first, the subtraction can't wrap. The bytes 01 12 give 0x0112, and so do 12
  // 01 with small_first.
  std::size_t read(std::size_t at, std::size_t size) const {
    if (at > bytes.size() || size > bytes.size() - at) return 0;
    std::size_t value = 0;
    for (std::size_t i = 0; i < size; ++i)
      value = (value << 8) | bytes[small_first ? at + size - 1 - i : at + i];
    return value;
  }
};

int orientation_in(std::span<const std::uint8_t> exif) {
  constexpr std::size_t ENTRY = 12, ORIENTATION = 0x0112;
  const Numbers numbers{exif, !exif.empty() && exif[0] == 'I'};
  // Offsets count from the start of `exif`. With 8 at byte 4, the first entry lies at 10 and its
  // value at 18. A count beyond the end reads as 0 and skips the loop.
  const std::size_t entries = numbers.read(4, 4);
  const std::size_t count = numbers.read(entries, 2);
  for (std::size_t i = 0; i < count; ++i) {
    const std::size_t entry = entries + 2 + i * ENTRY;
    if (entry + ENTRY > exif.size()) break;
    if (numbers.read(entry, 2) != ORIENTATION) continue;
    const std::size_t value = numbers.read(entry + 8, 2);
    return value >= 1 && value <= 8 ? static_cast<int>(value) : AS_IT_IS;
  }
  return AS_IT_IS;
}

}  // namespace

int photo_orientation(std::span<const std::uint8_t> jpeg) {
  constexpr std::size_t MARK = 2, LENGTH = 2;
  constexpr std::string_view EXIF("Exif\0\0", 6);
  constexpr std::size_t START = 0xffd8, EXIF_MARK = 0xffe1, PICTURE = 0xffda;
  const Numbers file{jpeg};
  if (file.read(0, MARK) != START) return AS_IT_IS;
  for (std::size_t at = MARK; at + MARK + LENGTH <= jpeg.size();) {
    const std::size_t mark = file.read(at, MARK);
    // Counts its own two bytes but not the mark: a segment at 2 with length 16 ends at 20. Below
    // 2, the size of `part` would wrap.
    const std::size_t length = file.read(at + MARK, LENGTH);
    if (mark < 0xff00 || mark == PICTURE || length < LENGTH || length > jpeg.size() - at - MARK) break;
    const auto part = jpeg.subspan(at + MARK + LENGTH, length - LENGTH);
    if (mark == EXIF_MARK && part.size() > EXIF.size() && std::equal(EXIF.begin(), EXIF.end(), part.begin()))
      return orientation_in(part.subspan(EXIF.size()));
    at += MARK + length;
  }
  return AS_IT_IS;
}

Image upright(const Image& photo, int orientation) {
  if (orientation <= AS_IT_IS || orientation > 8) return photo;
  const bool lying = orientation >= 5;
  const int right = photo.width - 1, low = photo.height - 1;
  Image turned(lying ? photo.height : photo.width, lying ? photo.width : photo.height, photo.channels);
  for (int y = 0; y < turned.height; ++y)
    for (int x = 0; x < turned.width; ++x) {
      // Goes from the new pixel back to the old one, so that no place stays unfilled. With 6, the
      // new top left comes from (0, low), the old bottom left.
      int from_x = lying ? y : x, from_y = lying ? x : y;
      if (orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8)
        from_x = right - from_x;
      if (orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7) from_y = low - from_y;
      std::copy_n(photo.at(from_x, from_y), photo.channels, turned.at(x, y));
    }
  return turned;
}

std::optional<Image> load_photo(const std::string& path) {
  const auto file = read_file(path, LARGEST_FILE);
  if (!file) return std::nullopt;
  const std::span bytes(reinterpret_cast<const std::uint8_t*>(file->data()), file->size());
  const auto image = decode_image(bytes, 3, LARGEST_SIDE);
  if (!image || image->empty()) return std::nullopt;
  return upright(*image, photo_orientation(bytes));
}

}  // namespace zrv
