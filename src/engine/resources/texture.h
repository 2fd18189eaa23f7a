// A picture that can be drawn: in materials and on the interface alike. Shared; uploaded when first drawn.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/math.h"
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
  // Makes a texture of a file's bytes, which stay in memory in place of the pixels once the device has those.
  // Null when damaged.
  static std::shared_ptr<Texture> read(std::span<const std::uint8_t> file, Options options,
                                       std::string name = {});
  // Makes the same texture of a file that has been decoded.
  static std::shared_ptr<Texture> of_file(std::span<const std::uint8_t> file, std::optional<Image> decoded,
                                          Options options, std::string name);

  std::uint32_t id() const { return id_; }
  int width() const { return width_; }
  int height() const { return height_; }
  const Options& options() const { return options_; }
  const std::string& name() const { return name_; }
  // The pixels, decoded anew when they have been dropped.
  const Image& image() const;

  std::span<const std::uint8_t> file() const { return file_; }
  // Gives the pixels' memory back: the device has them, and the file can be read again.
  void drop_pixels();
  // Replaces the pixels; the next drawing uploads them. The size may change.
  void set_image(Image image);
  void set_size(int width, int height);
  // Copies the part to that place; only the rows it touches are uploaded again. Both have one byte a pixel.
  void set_part(const Image& part, Vec2i at);
  std::uint32_t revision() const { return revision_; }
  // The first row that has changed since then, and the first after the last one.
  std::pair<int, int> rows_changed_since(std::uint32_t revision) const;

 private:
  std::uint32_t id_;
  std::uint32_t revision_ = 1;
  int width_;
  int height_;
  Options options_;
  mutable Image image_;
  std::vector<std::uint8_t> file_;
  std::vector<std::uint32_t> rows_;  // the revision of each row's last change by set_part
  std::string name_;
};

using TexturePtr = std::shared_ptr<Texture>;

// Equal files are one texture: models bring copies of pictures that others have, too.
class KnownPictures {
 public:
  // Reads a texture that repeats at its edges. Null when damaged.
  TexturePtr read(std::span<const std::uint8_t> file, std::string name);
  // The same in two steps, with time to decode the file between them: null when it is not known yet, then add
  // it.
  TexturePtr find(std::span<const std::uint8_t> file);
  TexturePtr add(std::span<const std::uint8_t> file, std::optional<Image> decoded, std::string name);

 private:
  std::vector<std::weak_ptr<Texture>> all_;
};

// A texture that stands for a normal map that is not there.
const TexturePtr& flat_normal();

}  // namespace zrv
