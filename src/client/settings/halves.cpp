#include "client/settings/halves.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zrv {
namespace {

constexpr float LEAST = 360.0f;  // for texts of the standard size
constexpr float GAP = 32.0f;

}  // namespace

Halves::Halves(std::string name)
    : Control(std::move(name)), first_(add<VBox>("First")), second_(add<VBox>("Second")) {
  filter = Filter::ignore;
}

float Halves::part(float width) const {
  const float half = std::floor((width - GAP) * 0.5f);
  return half >= std::max(content_width(), LEAST * text_scale()) ? half : width;
}

float Halves::content_width() const {
  return std::max(first_.min_width(), second_.min_width());
}

float Halves::content_height(float width) const {
  const float each = part(width), one = first_.min_height(each), other = second_.min_height(each);
  return each < width ? std::max(one, other) : one + first_.gap(Look::separation) + other;
}

void Halves::on_layout() {
  const float each = part(size().x), height = first_.min_height(each);
  const Vec2f second =
      each < size().x ? Vec2f(size().x - each, 0.0f) : Vec2f(0.0f, height + first_.gap(Look::separation));
  place(first_, {{0.0f, 0.0f}, {each, height}});
  place(second_, {second, {each, second_.min_height(each)}});
}

}  // namespace zrv
