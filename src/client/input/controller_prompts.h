// Which control does what, in words, with the player's own bindings. English, as the text catalogue's keys
// are.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "client/input/device_choice.h"
#include "client/input/input_preferences.h"
#include "engine/input/input_state.h"

namespace zrv::ZrvControllerPrompts {

enum class Action : std::uint8_t {
  move,
  look,
  fire,
  aim,
  reload,
  jump,
  sprint,
  weapon_change,
  interact,
  menu,
  back,
  navigate,
  activate
};
constexpr std::array<std::string_view, 13> names_of(Action) {
  return {"move",          "look",     "fire", "aim",  "reload",   "jump",    "sprint",
          "weapon_change", "interact", "menu", "back", "navigate", "activate"};
}

struct Glyph {
  std::string action_label;     // "Fire"
  std::string glyph_text;       // "RT"
  std::string accessible_name;  // "Fire: RT"
};
Glyph get_glyph(Action action, ControlLayout layout, const ZrvInputPreferences& preferences = {},
                const InputState& keyboard = {});
// What keys and buttons do besides. Empty for fingers, who see a button for each.
std::vector<Glyph> fixed_controls(ControlLayout layout, const ZrvInputPreferences& preferences = {},
                                  const InputState& keyboard = {});

// What the first start says about controllers.
struct Introduction {
  bool show = true;
  std::string_view title, body, status, primary_label, secondary_label, pairing_help;
  bool touch_overlay_visible = true;
};
Introduction onboarding_model(bool connected, bool dismissed, ActiveInput active_input);

}  // namespace zrv::ZrvControllerPrompts
