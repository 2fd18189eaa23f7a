// Pictures in memory, eight bits a channel as they go into files, and the forms of those files.
#pragma once

#include <cstdint>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <string>
#include <vector>

namespace zrv::assets {

using Bytes = std::vector<std::uint8_t>;

struct Image {
  int width = 0, height = 0;
  std::vector<std::uint8_t> rgba;  // four bytes a pixel, top row first
  int quality = 0;                 // of its WebP form, up to 100; 0: for data, which keep each channel apart

  // Where it lies below the resource folder when several models show it: "Art/Street/tar_Rough.webp". Empty:
  // in the model.
  std::string file{};

  Image() = default;
  Image(int w, int h, glm::vec4 fill = {0, 0, 0, 1});

  // Colours as stored, 0 to 1. Outside the picture `set` does nothing and `get` wraps around.
  void set(int x, int y, glm::vec4 colour);
  glm::vec4 get(int x, int y) const;
};

Bytes png(const Image& image);   // without the alpha channel where all is opaque
Bytes webp(const Image& image);  // much smaller; what models hold

// "#ed4054" as it is stored, and between stored and linear light.
glm::vec3 hex(std::uint32_t rgb);
glm::vec3 to_linear(glm::vec3 stored);
glm::vec3 to_stored(glm::vec3 linear);

}  // namespace zrv::assets
