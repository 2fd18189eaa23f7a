// The look of the game's screens. A screen sets no fonts and no theme:
//   box.add<Label>("Title", texts.message("Choose a mode"), TextTier::section).set_wrap(Wrap::words);
//   ZrvUiTheme::primary(box.add<Button>("Start", texts.message("Start")));
// Sizes follow the player's text scale by themselves, and what is made for fingers follows the screen
// (track_touch_target, track_touch_gap of Control).
#pragma once

#include "engine/ui/theme.h"

namespace zrv {
class Button;
class Label;
}  // namespace zrv

namespace zrv::ZrvUiTheme {

constexpr float MENU_WIDTH_CAP = 1120.0f;  // of a menu's column of content
constexpr float MENU_COLUMN_BREAKPOINT = 960.0f;
constexpr float COMPACT_HEIGHT_BREAKPOINT = 600.0f;

// For the root of an interface, and for what has a text scale of its own. All below follow.
ThemePtr create(float text_scale = 1.0f);

// Sizes are those of the safe area.
inline bool compact(const Vec2f& safe_size) {
  return safe_size.y < COMPACT_HEIGHT_BREAKPOINT;
}
inline int menu_columns(const Vec2f& safe_size) {
  return safe_size.x >= MENU_COLUMN_BREAKPOINT && !compact(safe_size) ? 2 : 1;
}

// What a screen wants to be done next: gold. One at a time.
void emphasis(Button& button, bool primary);
inline void primary(Button& button) {
  emphasis(button, true);
}

// For texts that hold the focus where nothing can be pressed.
void focusable_label(Label& label);

}  // namespace zrv::ZrvUiTheme
