// Colours as they are written in design documents and pictures (sRGB, 0 to 1). The renderer converts them;
// nothing else needs to know.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace zrv {

struct Color {
  float r = 1.0f;
  float g = 1.0f;
  float b = 1.0f;
  float a = 1.0f;

  // Color::hex(0xffc845)
  static constexpr Color hex(std::uint32_t rgb, float alpha = 1.0f) {
    return {static_cast<float>((rgb >> 16) & 255u) / 255.0f, static_cast<float>((rgb >> 8) & 255u) / 255.0f,
            static_cast<float>(rgb & 255u) / 255.0f, alpha};
  }
  constexpr Color alpha(float value) const { return {r, g, b, value}; }
  constexpr Color scaled(float k) const { return {r * k, g * k, b * k, a}; }

  bool operator==(const Color&) const = default;
};

constexpr Color mix(const Color& from, const Color& to, float t) {
  return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
          from.a + (to.a - from.a) * t};
}

// "#ffc845"; nothing for any other text.
std::optional<Color> color_from(std::string_view text);

}  // namespace zrv
