// A menu screen as a screen reader knows it: what can be read and used on it, in which order the focus goes
// through, and the dialogues that keep it to a part of the screen. Knows no controls: whoever shows a screen
// describes it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/rect.h"

namespace zrv {

enum class MenuRole : std::uint8_t { button, checkbox, slider, textbox, label };
constexpr std::array<std::string_view, 5> names_of(MenuRole) {
  return {"button", "checkbox", "slider", "textbox", "label"};
}

enum class MenuUse : std::uint8_t { none, activate, increase, decrease, edit };

struct MenuNode {
  std::string id;  // lower-case letters, digits and "_"
  std::string name;
  MenuRole role = MenuRole::label;
  std::string value;
  bool enabled = true;
  bool selected = false;
  Rect bounds;                    // inside the visible area
  std::optional<MenuUse> action;  // unset: what the role is for
  std::string disabled_reason;    // of whatever could be used, but not now

  bool actionable() const { return action && *action != MenuUse::none; }
  bool focusable() const { return actionable() && enabled; }
};

class ZrvMenuSemantics {
 public:
  // In characters.
  static constexpr std::size_t MAX_ID_LENGTH = 64, MAX_NAME_LENGTH = 120, MAX_VALUE_LENGTH = 120;
  static constexpr std::size_t MAX_MODAL_DEPTH = 8;

  // In the order of the focus. False, and nothing changes, when something on the screen has no name of its
  // own or can't be used and doesn't say why. Another screen ends all dialogues.
  bool describe(std::string_view screen, std::vector<MenuNode> nodes, const Rect& visible);
  // Their ids are whole from here on: "screen.id".
  const std::vector<MenuNode>& nodes() const { return nodes_; }

  // Keeps the focus to some nodes that it can reach now. `focused` gets it back afterwards.
  bool open_modal(std::string_view id, std::vector<std::string> allowed, const std::string& focused);
  // Who should have the focus now; empty: nobody.
  std::string close_modal();

  // The neighbour in that direction, from the last on to the first. With 0 the node itself, if it can have
  // the focus. From anywhere else the first, or backwards the last.
  std::string next_focus(std::string_view current, int direction) const;

 private:
  struct Modal {
    std::vector<std::string> allowed;
    std::string focused_before;
  };
  std::vector<std::string> focusable() const;

  std::string screen_;
  std::vector<MenuNode> nodes_;
  std::vector<Modal> modals_;
};

}  // namespace zrv
