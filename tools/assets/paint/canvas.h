// Flat shapes and lettering on pictures, with smooth edges. Positions are pixels, y downwards.
#pragma once

#include <cstdint>
#include <functional>
#include <glm/vec2.hpp>
#include <memory>
#include <string_view>
#include <vector>

#include "assets/lib/image.h"

namespace zrv::assets {

struct Area {
  std::function<bool(glm::vec2)> inside;
  glm::vec2 low, high;  // nothing lies outside of them
};

Area disc(glm::vec2 middle, float radius);
Area panel(glm::vec2 from, glm::vec2 to, float round = 0);
Area polygon(std::vector<glm::vec2> corners);
Area line(std::vector<glm::vec2> points, float width);
Area both(const Area& a, const Area& b);
Area without(const Area& a, const Area& b);

inline glm::vec4 ink(std::uint32_t rgb, float alpha = 1) {
  return {hex(rgb), alpha};
}

// Lays the colour (as stored) over what is there.
void fill(Image& image, const Area& area, glm::vec4 colour);

// Writes in the display face, one line at a time.
class Lettering {
 public:
  Lettering();
  ~Lettering();
  // `at` is the middle of the text: half its width, half the height of its capitals.
  void write(Image& image, std::string_view text, glm::vec2 at, float capital, glm::vec4 colour) const;
  float width(std::string_view text, float capital) const;

 private:
  struct Face;
  std::unique_ptr<Face> face_;
};

}  // namespace zrv::assets
