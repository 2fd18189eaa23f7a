// A picture that can be drawn: in materials and on the interface alike. Shared; uploaded when first drawn.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/resources/image.h"

namespace zrv {

class Texture {
 public:
  struct Options {
    bool repeat = false;
    bool mipmaps = true;
    bool smooth = true;
  };

  // The picture of an off-screen view or canvas has a size and no pixels here.
  Texture(Image image, Options options, std::string name = {});
  Texture(int width, int height);

  std::uint32_t id() const { return id_; }
  int width() const { return width_; }
  int height() const { return height_; }
  const Options& options() const { return options_; }
  const std::string& name() const { return name_; }
  const Image& image() const { return image_; }

  // Replaces the pixels; the next drawing uploads them. The size may change.
  void set_image(Image image);
  void set_size(int width, int height);
  std::uint32_t revision() const { return revision_; }

 private:
  std::uint32_t id_;
  std::uint32_t revision_ = 1;
  int width_;
  int height_;
  Options options_;
  Image image_;
  std::string name_;
};

using TexturePtr = std::shared_ptr<Texture>;

// Stands for a normal map that is not there.
const TexturePtr& flat_normal();

}  // namespace zrv
