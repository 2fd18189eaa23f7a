// What controls look like, by kind. A control asks its own overrides first, then the themes of its ancestors
// from the nearest on, then the standard theme.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/ui/canvas.h"

namespace zrv {

// Texts by the part they play. Sizes and weights stand in theme.cpp.
enum class TextTier : std::uint8_t {
  title,  // in the display face
  section,
  body,
  button,
  price,
  metadata,
  disclosure,
  hud_score,
  hud_status,
  caption,
};
constexpr std::size_t rows_of(TextTier) {
  return static_cast<std::size_t>(TextTier::caption) + 1;
}

// Room between neighbours, in canvas units.
struct Spacing {
  constexpr Spacing(float least = 0.0f, float for_fingers = 0.0f) : units(least), dp(for_fingers) {}

  float units;
  float dp;  // never less than so many density-independent pixels
  bool operator==(const Spacing&) const = default;
};

// All that can be said about a look; what is not set is asked for further on.
struct Look {
  enum State : std::uint8_t { normal, hover, pressed, disabled, focus, STATES };
  enum Gap : std::uint8_t { separation, h_separation, v_separation, GAPS };

  std::optional<Font> font;
  std::optional<Outline> outline;
  std::array<std::optional<Color>, STATES> text;      // normal speaks for all but disabled
  std::array<std::optional<StyleBox>, STATES> style;  // focus: the ring, drawn over the others
  std::array<std::optional<Spacing>, GAPS> gap;
};

class Theme {
 public:
  // Kinds are "Label", "Button", "CheckButton", "OptionButton", "TextField", "Slider", "ProgressBar",
  // "Scroll", "Panel", "PickerList", "Tooltip", "VBox", "HBox", "Grid", "Flow", and the variations that
  // controls name, such as "PrimaryButton". The empty kind speaks for all.
  const Look* look(std::string_view kind) const;
  // Gives a look to change, at any time: every control that uses the theme follows in the next frame.
  Look& change(std::string_view kind = {});
  std::uint32_t revision() const { return revision_; }
  // How much larger than designed the player wants texts. Themes that say nothing leave it to the next one.
  std::optional<float> text_scale() const { return text_scale_; }

  // The look of the whole game at a text scale.
  static Theme standard(float text_scale = 1.0f);
  static Font font_for(TextTier tier);  // at text scale 1

  static constexpr Color GOLD = Color::hex(0xffc845);  // what matters most on a screen
  static StyleBox action_style(const Color& fill);
  static StyleBox focus_style();

 private:
  std::map<std::string, Look, std::less<>> looks_;
  std::uint32_t revision_ = 0;
  std::optional<float> text_scale_;
};

// Screens share themes.
using ThemePtr = std::shared_ptr<Theme>;

}  // namespace zrv
