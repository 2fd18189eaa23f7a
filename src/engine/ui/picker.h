// A drop-down button: a press shows its choices in a list over everything else.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/button.h"

namespace zrv {

// The list is a control of the UiRoot; while it is open the focus stays inside, and a press beside it closes
// it.
class Picker : public Button {
 public:
  Picker(std::string name, std::vector<std::string> choices);
  std::string_view type_name() const override { return "Picker"; }

  const std::vector<std::string>& choices() const { return choices_; }
  int chosen() const { return chosen_; }
  void choose(int index);  // ignored when there is no such choice
  void choose_quietly(int index);
  Signal<int> changed;

  bool is_open() const { return static_cast<bool>(list_); }
  void close();

 private:
  void open();
  Rect list_place(const Vec2f& wanted) const;

  std::vector<std::string> choices_;
  int chosen_ = 0;
  NodeRef<Control> list_;
  std::vector<Connection> presses_;  // of the list that is open
  Connection opening_;
};

}  // namespace zrv
