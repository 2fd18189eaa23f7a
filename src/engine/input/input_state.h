// What is held down right now, kept from the events.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/input/events.h"

namespace zrv {

class InputState {
 public:
  bool key(int code) const { return keys_.contains(code); }
  bool mouse(MouseButton button) const { return buttons_.contains(static_cast<int>(button)); }
  Vec2f pointer() const { return pointer_; }  // in units of the canvas
  // What the player's own keyboard calls the key: where others have their W, a French one has a Z.
  std::string key_name(int code) const;

  // Connected gamepads in the order of their ids. One that is gone reads as released.
  std::vector<int> pads() const;
  bool has_pad(int pad) const { return pads_.contains(pad); }
  std::string pad_name(int pad) const;
  bool pad_button(int pad, PadButton button) const;
  float pad_axis(int pad, PadAxis axis) const;

  // --- For the window, and for tests.
  void apply(const InputEvent& event);
  void pad_added(int pad, std::string name) { pads_[pad].name = std::move(name); }
  void pad_removed(int pad) { pads_.erase(pad); }
  // `names`: of the keys that have another one than Key::name() says.
  void keyboard_changed(std::map<int, std::string> names) { key_names_ = std::move(names); }
  // Systems number fingers as they like; ours count from 0, and a number is free again after the lift.
  int finger(std::int64_t system_id, bool lifted);
  // Lets go of everything: the window lost the focus.
  void release_all();

 private:
  struct Pad {
    std::string name;
    std::set<int> buttons;
    std::map<int, float> axes;
  };
  std::set<int> keys_;
  std::map<int, std::string> key_names_;
  std::set<int> buttons_;
  std::map<int, Pad> pads_;
  std::vector<std::optional<std::int64_t>> fingers_;
  Vec2f pointer_{0.0f};
};

}  // namespace zrv
