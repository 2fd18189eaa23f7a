#include "engine/resources/texture.h"

#include <atomic>
#include <utility>

namespace zrv {
namespace {

// Textures are also made on the loading thread.
std::uint32_t next_id() {
  static std::atomic<std::uint32_t> last{0};
  return ++last;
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
  set_size(image_.width, image_.height);
  ++revision_;
}

void Texture::set_size(int width, int height) {
  width_ = width;
  height_ = height;
}

}  // namespace zrv
