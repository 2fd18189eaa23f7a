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

// All that can be said about a look; what is not set is asked for further on.
struct Look {
  enum State : std::uint8_t { normal, hover, pressed, disabled, focus, STATES };
  enum Gap : std::uint8_t { separation, h_separation, v_separation, GAPS };

  std::optional<Font> font;
  std::optional<Outline> outline;
  std::array<std::optional<Color>, STATES> text;      // normal speaks for all but disabled
  std::array<std::optional<StyleBox>, STATES> style;  // focus: the ring, drawn over the others
  std::array<std::optional<float>, GAPS> gap;
};

class Theme {
 public:
  // Kinds are "Label", "Button", "CheckButton", "OptionButton", "TextField", "Slider", "ProgressBar",
  // "Scroll", "Panel", "PickerList", "Tooltip", "VBox", "HBox", "Grid", "Flow", and the variations that
  // controls name, such as "PrimaryButton". The empty kind speaks for all.
  const Look* look(std::string_view kind) const;
  // For changes, at any time: every control that uses the theme follows in the next frame.
  Look& change(std::string_view kind = {});
  std::uint32_t revision() const { return revision_; }
  // Its boxes' gaps follow the size of fingers on the present screen; whoever keeps them so reads this.
  bool owned_touch_theme = false;

  // The look of the whole game at a text scale.
  static Theme standard(float text_scale = 1.0f);

  static StyleBox action_style(const Color& fill);
  static StyleBox focus_style();

 private:
  std::map<std::string, Look, std::less<>> looks_;
  std::uint32_t revision_ = 0;
};

// Screens share themes.
using ThemePtr = std::shared_ptr<Theme>;

}  // namespace zrv
