#include "engine/resources/texture.h"

#include <algorithm>
#include <atomic>
#include <cassert>
#include <cstdlib>
#include <iterator>
#include <utility>

namespace zrv {
namespace {

// Textures are also made on the loading thread.
std::uint32_t next_id() {
  static std::atomic<std::uint32_t> last{0};
  return ++last;
}

// Grey pictures take one byte a pixel in place of three, or four on the device. WebP rounds them unevenly.
std::optional<Image> without_copies(std::optional<Image> image) {
  if (!image || image->channels != 3) return image;
  const std::vector<std::uint8_t>& rgb = image->pixels;
  for (std::size_t i = 0; i < rgb.size(); i += 3)
    if (std::abs(rgb[i] - rgb[i + 1]) > 1 || std::abs(rgb[i] - rgb[i + 2]) > 1) return image;
  Image grey(image->width, image->height, 1);
  for (std::size_t i = 0; i < grey.pixels.size(); ++i) grey.pixels[i] = rgb[3 * i];
  return grey;
}

}  // namespace

Texture::Texture(Image image, Options options, std::string name)
    : id_(next_id()),
      width_(image.width),
      height_(image.height),
      options_(options),
      image_(std::move(image)),
      name_(std::move(name)) {}

Texture::Texture(int width, int height) : id_(next_id()), width_(width), height_(height) {}

TexturePtr Texture::read(std::span<const std::uint8_t> file, Options options, std::string name) {
  return of_file(file, decode_image(file), options, std::move(name));
}

TexturePtr Texture::of_file(std::span<const std::uint8_t> file, std::optional<Image> decoded, Options options,
                            std::string name) {
  std::optional<Image> image = without_copies(std::move(decoded));
  if (!image) return nullptr;
  auto texture = std::make_shared<Texture>(std::move(*image), options, std::move(name));
  texture->file_.assign(file.begin(), file.end());
  return texture;
}

TexturePtr KnownPictures::find(std::span<const std::uint8_t> file) {
  std::erase_if(all_, [](const auto& one) { return one.expired(); });
  for (const auto& one : all_)
    if (TexturePtr known = one.lock(); known && std::ranges::equal(known->file(), file)) return known;
  return nullptr;
}

TexturePtr KnownPictures::add(std::span<const std::uint8_t> file, std::optional<Image> decoded,
                              std::string name) {
  TexturePtr texture = Texture::of_file(file, std::move(decoded), {.repeat = true}, std::move(name));
  if (texture) all_.push_back(texture);
  return texture;
}

TexturePtr KnownPictures::read(std::span<const std::uint8_t> file, std::string name) {
  TexturePtr known = find(file);
  return known ? known : add(file, decode_image(file), std::move(name));
}

const Image& Texture::image() const {
  if (image_.empty() && !file_.empty()) image_ = *without_copies(decode_image(file_));
  return image_;
}

void Texture::drop_pixels() {
  if (!file_.empty()) image_ = {};
}

const TexturePtr& flat_normal() {
  static const TexturePtr FLAT = [] {
    Image pixel(1, 1, 3);
    pixel.pixels = {128, 128, 255};
    return std::make_shared<Texture>(std::move(pixel), Texture::Options{.repeat = true, .mipmaps = false},
                                     "flat normal");
  }();
  return FLAT;
}

void Texture::set_image(Image image) {
  image_ = std::move(image);
  file_.clear();
  set_size(image_.width, image_.height);
  ++revision_;
  rows_.assign(static_cast<std::size_t>(height_), revision_);
}

void Texture::set_part(const Image& part, Vec2i at) {
  assert(image_.channels == 1 && part.channels == 1 && !rows_.empty());
  ++revision_;
  for (int y = 0; y < part.height; ++y) {
    std::copy_n(part.at(0, y), part.width, image_.at(at.x, at.y + y));
    rows_[static_cast<std::size_t>(at.y + y)] = revision_;
  }
}

std::pair<int, int> Texture::rows_changed_since(std::uint32_t revision) const {
  if (rows_.empty()) return {0, height_};
  const auto changed = [=](std::uint32_t row) { return row > revision; };
  const auto first = std::ranges::find_if(rows_, changed);
  const auto end = std::find_if(rows_.rbegin(), std::make_reverse_iterator(first), changed).base();
  return {static_cast<int>(first - rows_.begin()), static_cast<int>(end - rows_.begin())};
}

void Texture::set_size(int width, int height) {
  width_ = width;
  height_ = height;
}

}  // namespace zrv
