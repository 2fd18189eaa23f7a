// The device's copies of textures, made when first used and dropped when nobody has the texture any more. One
// for the whole program, shared by the 3D renderer and the interface.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "engine/gl/device.h"
#include "engine/gl/handle.h"
#include "engine/resources/texture.h"

namespace zrv {

class GlTextures {
 public:
  // In haste each look at a texture takes few samples: software renderers pay for them with processor time.
  explicit GlTextures(bool in_haste = is_software_device());

  // Binds the texture to the unit. Null gives the white pixel.
  void bind(unsigned unit, const TexturePtr& texture);
  void bind_white(unsigned unit);
  // The storage of a texture whose pixels are drawn rather than loaded, of the texture's present size.
  unsigned target(const TexturePtr& texture);
  // Frees the copies of textures that are gone. Call it once a frame.
  void drop_unused();

 private:
  struct Entry {
    std::weak_ptr<Texture> owner;
    GlTexture gl;
    std::uint32_t revision = 0;
    int width = 0;
    int height = 0;
    int channels = 0;
  };
  Entry& entry(const TexturePtr& texture);
  void upload(Entry& entry, const Texture& texture);

  std::unordered_map<std::uint32_t, Entry> entries_;
  GlTexture white_;
  int frames_ = 0;
  float anisotropy_ = 1.0f;  // below 1: not even between mipmaps
};

}  // namespace zrv
