// An interface without a window.
#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "base/resources.h"
#include "engine/input/events.h"
#include "engine/scene/scene_tree.h"
#include "engine/ui/button.h"
#include "engine/ui/ui_root.h"

namespace zrv {

inline const Fonts& shared_fonts() {
  static const Fonts fonts(shipped_resources());
  return fonts;
}

struct Screen {
  explicit Screen(const Vec2i& size = {800, 600}) {
    tree.controls = [this](const InputEvent& event, bool used_up) { return ui.input(event, used_up); };
    ui.show_on({.pixels = size}, 1.0f);
    ui.layout();
  }

  bool touch(int finger, const Vec2f& at, bool pressed = true) {
    return tree.input(
        {.kind = InputEvent::Kind::touch, .device = finger, .pressed = pressed, .position = at});
  }
  bool drag(int finger, const Vec2f& at) {
    return tree.input({.kind = InputEvent::Kind::drag, .device = finger, .position = at});
  }
  bool key(int code, bool pressed = true) { return tree.input({.code = code, .pressed = pressed}); }
  // Pressed and let go. True when somebody had a use for the press.
  bool pad(PadButton button) {
    InputEvent event{.kind = InputEvent::Kind::pad_button, .code = static_cast<int>(button), .pressed = true};
    const bool used = tree.input(event);
    event.pressed = false;
    tree.input(event);
    return used;
  }
  void tap(const Control& control) {
    const Vec2f at = control.screen_rect().centre();
    touch(0, at);
    touch(0, at, false);
  }

  // As the main loop does it: steps, what was put off, frees, and places as they would be drawn.
  void frame(double seconds = 1.0 / 60.0) {
    tree.frame(seconds);
    tree.free_marked();
    ui.layout();
  }

  SceneTree tree;
  UiRoot& ui = tree.root().add<UiRoot>(shared_fonts());
};

// Needs a fixed area, as a text that wraps does.
class Dough : public Control {
 public:
  Dough(std::string name, float narrowest, float area)
      : Control(std::move(name)), narrowest_(narrowest), area_(area) {}
  void set_area(float area) {
    area_ = area;
    content_changed();
  }

 protected:
  float content_width() const override { return narrowest_; }
  float content_height(float width) const override { return std::ceil(area_ / width); }

 private:
  float narrowest_;
  float area_;
};

inline Control& add_block(Control& parent, const Vec2f& size, std::string name = {}) {
  auto& block = parent.add<Control>(std::move(name));
  block.set_min_size(size);
  return block;
}

inline Button& add_button(Control& parent, const std::string& name, const Rect& place) {
  auto& button = parent.add<Button>(name);
  button.set_rect(place);
  return button;
}

// Writes the pressed buttons' signals into a list: "A down".
struct Heard {
  std::vector<std::string> all;
  std::vector<Connection> connections;

  void follow(Button& button) {
    const std::string name = button.name();
    connections.push_back(button.down.connect([=, this] { all.push_back(name + " down"); }));
    connections.push_back(button.pressed.connect([=, this] { all.push_back(name + " pressed"); }));
    connections.push_back(button.up.connect([=, this] { all.push_back(name + " up"); }));
  }
};

}  // namespace zrv
