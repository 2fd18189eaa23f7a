// Text that lies over the match: readable on any ground, and never in a finger's way.
#pragma once

#include <string>
#include <utility>

#include "engine/ui/label.h"

namespace zrv {

inline constexpr Outline HUD_OUTLINE{Color{0.0f, 0.0f, 0.0f, 0.85f}, 4.0f};

inline Label& add_hud_label(Control& parent, std::string name, TextTier tier) {
  auto& label = parent.add<Label>(std::move(name), std::string(), tier);
  label.set_outline(HUD_OUTLINE);
  return label;
}

}  // namespace zrv
