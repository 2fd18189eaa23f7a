#include "engine/text/distance_field.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

namespace zrv {
namespace {

constexpr float FAR = 1e10f;

// For every place along a line the least of value + distance², taken over all places. Each place is a
// parabola; the least of all is found in one pass, as the lower rim of them (Felzenszwalb and Huttenlocher).
class Line {
 public:
  explicit Line(std::size_t longest) : given_(longest), lowest_(longest), from_(longest + 1) {}

  void spread(std::span<float> values, std::size_t step, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) given_[i] = values[i * step];
    std::size_t last = 0;
    lowest_[0] = 0;
    from_[0] = -FAR;
    from_[1] = FAR;
    for (std::size_t i = 1; i < count; ++i) {
      float meet = meeting(lowest_[last], i);
      while (last > 0 && meet <= from_[last]) meet = meeting(lowest_[--last], i);
      lowest_[++last] = i;
      from_[last] = meet;
      from_[last + 1] = FAR;
    }
    last = 0;
    for (std::size_t i = 0; i < count; ++i) {
      while (from_[last + 1] < static_cast<float>(i)) ++last;
      const float away = static_cast<float>(i) - static_cast<float>(lowest_[last]);
      values[i * step] = given_[lowest_[last]] + away * away;
    }
  }

 private:
  // Where the parabola of `b` falls below that of `a`.
  float meeting(std::size_t a, std::size_t b) const {
    const auto x = static_cast<float>(a), y = static_cast<float>(b);
    return (given_[b] - given_[a] + y * y - x * x) / (2.0f * (y - x));
  }

  std::vector<float> given_;
  std::vector<std::size_t> lowest_;
  std::vector<float> from_;
};

void spread(std::vector<float>& values, std::size_t width, std::size_t height, Line& line) {
  for (std::size_t x = 0; x < width; ++x) line.spread(std::span(values).subspan(x), width, height);
  for (std::size_t y = 0; y < height; ++y) line.spread(std::span(values).subspan(y * width), 1, width);
}

}  // namespace

Image distance_field(const Image& mask, int reach) {
  Image field(mask.width + 2 * reach, mask.height + 2 * reach, 1);
  const auto width = static_cast<std::size_t>(field.width), height = static_cast<std::size_t>(field.height);
  std::vector<float> outside(width * height, FAR), inside(width * height, 0.0f);  // squares of distances
  for (int y = 0; y < mask.height; ++y)
    for (int x = 0; x < mask.width; ++x) {
      // A pixel that the edge crosses tells by its grey how far away it runs.
      const float cover = static_cast<float>(*mask.at(x, y)) / 255.0f, off = 0.5f - cover;
      const auto at = static_cast<std::size_t>(field.at(x + reach, y + reach) - field.pixels.data());
      outside[at] = cover <= 0.0f ? FAR : off > 0.0f ? off * off : 0.0f;
      inside[at] = cover >= 1.0f ? FAR : off < 0.0f ? off * off : 0.0f;
    }
  Line line(std::max(width, height));
  spread(outside, width, height, line);
  spread(inside, width, height, line);
  for (std::size_t i = 0; i < field.pixels.size(); ++i) {
    const float depth = (std::sqrt(inside[i]) - std::sqrt(outside[i])) / static_cast<float>(reach);
    field.pixels[i] =
        static_cast<std::uint8_t>(std::lround(std::clamp(0.5f + 0.5f * depth, 0.0f, 1.0f) * 255.0f));
  }
  return field;
}

}  // namespace zrv
